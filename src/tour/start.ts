// The tour page's entry.
import { TourPage } from 'tour/tour-page';

const canvas = document.querySelector('canvas');
if (!canvas) throw new Error('The tour page has no canvas.');

new TourPage(canvas);
for (const cover of document.querySelectorAll('#splash, #loader')) cover.remove();
