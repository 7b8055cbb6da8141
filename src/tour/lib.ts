/*
 * Joins the layer lists of the timeline modules into one root symbol and pairs it with the stage's
 * settings. The lists are copied once, on loading, so a layer added to one of them later does not
 * show up here.
 */
import type { TourSymbol } from 'tour/runtime/symbol';
import { controlLayers } from 'tour/timeline/controls';
import { dataSourceLayers, swingingCloudLayer } from 'tour/timeline/data-sources';
import { deviceIconLayers, deviceLayers } from 'tour/timeline/devices';
import { LAST_FRAME, SCREEN_FRAMES } from 'tour/timeline/frames';
import { openingLayers } from 'tour/timeline/opening';
import { laptopLayers, publishingCopyLayer } from 'tour/timeline/publishing';
import { viewTypeLayers } from 'tour/timeline/view-types';

/**
 * The root symbol's bounds are read from this size, so the two cannot drift apart.
 */
const properties = { width: 1536, height: 1536, color: '#FFFFFF' };

/**
 * Frames count from 0, so the duration is one more than the last frame's number. Labels count from
 * 1: the first entry of `SCREEN_FRAMES` becomes "1 screen".
 */
const tabletSquareTourcrossPlatform: TourSymbol = {
  nominalBounds: [0, 0, properties.width, properties.height],
  duration: LAST_FRAME + 1,
  labels: Object.fromEntries(SCREEN_FRAMES.map((frame, index) => [`${index + 1} screen`, frame])),
  layers: [
    ...controlLayers,
    ...deviceLayers,
    ...laptopLayers,
    ...deviceIconLayers,
    publishingCopyLayer,
    ...viewTypeLayers,
    ...dataSourceLayers,
    ...openingLayers,
    swingingCloudLayer,
  ],
};

/** The tour's animation: the stage's size and colour, and the symbol that holds all the others. */
export const lib = { properties, tabletSquareTourcrossPlatform };
