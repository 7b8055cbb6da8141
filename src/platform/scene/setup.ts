// Fits the scene-graph library to the app. Imported by whatever creates a renderer or measures text.
import { AccessibilityManager, EventSystem, extensions, GraphicsGeometry, settings, TextMetrics } from 'pixi.js-legacy';

// `SceneInput` takes their place. Both listen to the whole page, and the first also keeps a ticker running.
extensions.remove(EventSystem, AccessibilityManager);

settings.ROUND_PIXELS = true;

// On WebGL, a drawing with more vertices gets a draw call of its own. At the usual 100, every micro chart would.
GraphicsGeometry.BATCHABLE_SIZE = 400;

// The library counts graphemes in every measurement, for letter spacing; `Intl.Segmenter` costs more than measuring.
TextMetrics.graphemeSegmenter = (text) => [...text];

// The library wraps lines only at spaces, which these scripts don't put between words.
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hira}\p{Script=Kana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmr}\p{Script=Mymr}]/u;
const words = new Intl.Segmenter(undefined, { granularity: 'word' });
TextMetrics.canBreakWords = (text) => UNSPACED.test(text);
TextMetrics.wordWrapSplit = (text) => Array.from(words.segment(text), ({ segment }) => segment);
// No line begins with a full stop or a closing bracket, or ends with an opening one.
TextMetrics.canBreakChars = (word, next) => !/[\p{Ps}\p{Pi}]$/u.test(word) && !/^[\p{Pe}\p{Pf}\p{Po}]/u.test(next);
