import type { ChartColorRgba } from 'qv/chartkit/view/utils/chart-color-rgba';
import { forSkin, isDarkSkin } from 'qv/styles/skin';
import { ColorUtil } from 'qv/utils/color-util';

export type AlertLevel = 'good' | 'fair' | 'bad' | 'neutral' | 'neutral_negative';

/** Numbers are for the scene graph, texts for the page. `GS` marks the grey bands behind a comparison. */
const COLORS = {
  GOOD_COLOR: 0x75e300,
  FAIR_COLOR: 0xffc800,
  BAD_COLOR: 0xff1900,
  NEUTRAL_COLOR: 0xd2d2d2,
  GOOD_COLOR_STRING: '#3AA003',
  FAIR_COLOR_STRING: '#E5B010',
  BAD_COLOR_STRING: '#E33101',
  NEUTRAL_COLOR_STRING: '#D2D2D2',
  GOOD_COLOR_TEXT: 0x3aa003,
  FAIR_COLOR_TEXT: 0xe5b010,
  BAD_COLOR_TEXT: 0xe33101,

  GOOD_COLOR_GS: 0xe5e5e5,
  FAIR_COLOR_GS: 0xbfbfbf,
  BAD_COLOR_GS: 0x999999,
  NETURAL_COLOR_TEXT_GS: 0x666666,
  GOOD_COLOR_GS_STRING: '#F0F0F0',
  FAIR_COLOR_GS_STRING: '#DFDFDF',
  BAD_COLOR_GS_STRING: '#C6C6C6',
  NETURAL_COLOR_TEXT_GS_STRING: '#666666',

  GOOD_COLOR_DARK: 0x75e300,
  FAIR_COLOR_DARK: 0xffc800,
  BAD_COLOR_DARK: 0xff1900,
  GOOD_COLOR_DARK_STRING: '#83FF00',
  FAIR_COLOR_DARK_STRING: '#FFCB0D',
  BAD_COLOR_DARK_STRING: '#FF2D16',
  GOOD_COLOR_DARK_TEXT: 0x83ff00,
  FAIR_COLOR_DARK_TEXT: 0xffcb0d,
  BAD_COLOR_DARK_TEXT: 0xff2d16,

  GOOD_COLOR_DARK_GS: 0xe5e5e5,
  FAIR_COLOR_DARK_GS: 0xbfbfbf,
  BAD_COLOR_DARK_GS: 0x999999,
  NETURAL_COLOR_DARK_TEXT_GS: 0xbbbbbb,
  GOOD_COLOR_DARK_GS_STRING: '#E5E5E5',
  FAIR_COLOR_DARK_GS_STRING: '#BFBFBF',
  BAD_COLOR_DARK_GS_STRING: '#999999',
  NETURAL_COLOR_DARK_TEXT_GS_STRING: '#BBBBBB',
} as const;

const COLOR_NAMES: Partial<Record<AlertLevel, 'GOOD_COLOR' | 'FAIR_COLOR' | 'BAD_COLOR'>> = {
  good: 'GOOD_COLOR',
  fair: 'FAIR_COLOR',
  bad: 'BAD_COLOR',
};

/** The colours above suit bars and arrows. Small text needs a deeper shade on white, and a lighter red on black. */
const TEXT_COLORS = {
  GOOD_COLOR: { LIGHT: '#2E8000', DARK: '#75E300' },
  FAIR_COLOR: { LIGHT: '#946400', DARK: '#FFC800' },
  BAD_COLOR: { LIGHT: '#D61C08', DARK: '#FF6352' },
  NEUTRAL_COLOR: { LIGHT: '#6E6E6E', DARK: '#A0A0A0' },
};

/** A level's colour in the current skin. Levels other than good, fair and bad are grey. */
function getColor(level: AlertLevel | null | undefined, asNumber?: true, greyscale?: boolean): number;
function getColor(level: AlertLevel | null | undefined, asNumber: false, greyscale?: boolean): string;
function getColor(level: AlertLevel | null | undefined, asNumber: boolean, greyscale?: boolean): number | string;
function getColor(level: AlertLevel | null | undefined, asNumber = true, greyscale = false): number | string {
  const skin = isDarkSkin() ? '_DARK' : '';
  const base = level && COLOR_NAMES[level];
  const name = base ? (`${base}${skin}${greyscale ? '_GS' : ''}` as const) : 'NEUTRAL_COLOR';
  return asNumber ? COLORS[name] : COLORS[`${name}_STRING`];
}

/** The colour of good, fair and bad on either skin. Other levels are no verdict, and have none. */
function getVerdictColor(level: AlertLevel | null | undefined): ChartColorRgba | undefined {
  const name = level && COLOR_NAMES[level];
  return name ? ColorUtil.rgbToColorRGBA(COLORS[name]) : undefined;
}

/** The shade of a level's colour that can be read on the current skin. */
function getTextColor(level: AlertLevel | null | undefined): string {
  return forSkin(TEXT_COLORS[(level && COLOR_NAMES[level]) ?? 'NEUTRAL_COLOR']);
}

/** How a value fares against its thresholds, and the colours that say so. */
export const AlertType = {
  GOOD: 'good',
  FAIR: 'fair',
  BAD: 'bad',
  NEUTRAL: 'neutral',
  NEUTRAL_NEGATIVE: 'neutral_negative',
  ...COLORS,
  getColor,
  getVerdictColor,
  getTextColor,
} as const;
