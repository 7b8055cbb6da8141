// The tour page's entry.
import { translateName } from 'tour/art/words';
import { TourPage } from 'tour/tour-page';

const canvas = document.querySelector('canvas');
if (!canvas) throw new Error('The tour page has no canvas.');

translateName(canvas);
new TourPage(canvas);
// The covers go last, so if a step above throws, they stay in place.
for (const cover of document.querySelectorAll('#splash, #loader')) cover.remove();
