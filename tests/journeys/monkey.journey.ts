// Thousands of random moves across all views. `SEED=7` explores other paths, and `MOVES=1000` follows them further.
import { DEVICES, expect, test } from 'support/journey';
import { Monkey } from 'support/monkey';
import { sceneAtRest } from 'support/page-scene';
import { Chance } from '../../samples/business/chance';

const SEED = Number(process.env.SEED ?? 1);
const MOVES = Number(process.env.MOVES ?? 170);
const TIME_PER_MOVE_MS = 2000;

const VIEWS = [
  { name: 'dashboard', sample: 'ROVEN' },
  { name: 'classic dashboard', sample: 'ROVEN', rovenV1: true },
  { name: 'grid', sample: 'STRAVEL' },
  { name: 'record grid', sample: 'GRAVO' },
  { name: 'indicator board', sample: 'KIRVO' },
  { name: 'drill-down list', sample: 'DORVAN' },
] as const;

for (const [deviceIndex, [device, settings]] of Object.entries(DEVICES).entries()) {
  test.describe(`on a ${device}`, () => {
    test.use(settings);

    for (const [viewIndex, view] of VIEWS.entries()) {
      test(`random use that starts in the ${view.name} raises no error and never gets stuck`, async ({ app, page }) => {
        test.setTimeout(test.info().timeout + MOVES * TIME_PER_MOVE_MS);
        await app.start({ rovenV1: 'rovenV1' in view });
        const chance = new Chance((SEED * 2 + deviceIndex) * VIEWS.length + viewIndex);
        const monkey = await Monkey.on(app, chance);
        await app.openSample(view.sample);
        try {
          await monkey.play(MOVES);
          // A phone on its side shows some views without their bar.
          await page.setViewportSize(settings.viewport);
          while (!(await monkey.pressBack()));
        } finally {
          await test.info().attach('moves, newest first', { body: monkey.trail.toReversed().join('\n') });
        }
        await sceneAtRest(page);
        // The manager comes back as it was left, which may be with Settings open.
        await app.showManager();
        await app.settled();
        if (await page.getByRole('button', { name: 'Done' }).isVisible()) await app.press('Done');
        // The monkey may have filtered the Gallery or emptied it, but its tabs must still answer.
        for (const name of ['Favorites', 'Gallery'] as const) {
          await app.showTab(name);
          await expect(app.manager.getByRole('tab', { name, selected: true })).toBeVisible();
        }
      });
    }
  });
}
