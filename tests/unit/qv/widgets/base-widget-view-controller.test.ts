/*
 * Shows a BaseWidgetViewController in a real page, at the size of a tablet or a phone, and tests
 * its bar, its selected filter and its popover. Tests start with showDocument, which opens a
 * fixture, pushes the view onto a navigation controller and waits until the bar has buttons. From
 * there they act through taps or the view's own methods, and read the outcome from the page with
 * buttons, subtitle and rows. Much of it arrives after a delay, so those readings are mostly
 * polled. The viewport, the form factor and the back button are shared by all tests.
 */
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { FormFactor } from 'qv/data/device/form-factor';
import { OrlaniData } from 'qv/data/orlani-data';
import { Library } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { NavigationController } from 'qv/ui/navigation-controller';
import { inBarOrder } from 'qv/widgets/base/document-bar';
import { BaseWidgetViewController, type WidgetOptions } from 'qv/widgets/base-widget-view-controller';
import { NavigationControllerItem } from 'qv/widgets/navigation-controller-item';
import { exitApp, useDeviceHost } from 'support/device';
import { type Fixture, shop } from 'support/document-fixtures';
import { openDocument } from 'support/documents';
import { plainScreen, recordEvents, useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

useDeviceHost();
// The tests find and compare items by their English labels, such as More and Help.
beforeAll(() => loadStrings('en'));

const PHONE = [375, 667] as const;
const TABLET = [1024, 768] as const;

/**
 * The form factor is set again after the viewport has its new size; before that it would still
 * reflect the old one.
 */
async function resize([width, height]: readonly [number, number]): Promise<void> {
  await page.viewport(width, height);
  FormFactor.setCurrent();
}

/**
 * Whatever is not size, fixture or items goes to the controller, and wins over the reportID,
 * document, filters and title that showDocument supplies.
 */
interface Setting extends Partial<WidgetOptions> {
  size?: readonly [number, number];
  fixture?: Fixture;
  /** The labels of the view's own items. */
  items?: string[];
}

async function showDocument({ size = TABLET, fixture = shop(), items = [], ...options }: Setting = {}) {
  // Comes before the view is built, so that its first layout already has the right size.
  await resize(size);
  const backButton = BackButtonController2.sharedInstence();
  const { reportID, document } = await openDocument(fixture);
  const filters = await OrlaniData.children(reportID);
  const view = new BaseWidgetViewController({ reportID, document, filters, title: '<b>Shop</b>', ...options });
  const own = items.map((label) => new NavigationControllerItem({ id: label, label, icon: 'sort-icon' }));
  // Info, share and help are pushed last, which makes them the three items that wait behind More.
  view.navItems.push(...own, view.infoNavItem, view.shareNavItem, view.helpNavItem);
  const navigation = new NavigationController();
  useStage({ width: '100%', height: '100%' }).append(navigation.$el);
  navigation.pushViewController(view, null, true, false);
  onTestFinished(() => navigation.destroy());
  // Until the bar has been drawn, buttons gives an empty list and a test would have nothing to
  // tap.
  await expect.poll(buttons).not.toEqual([]);
  return { view, backButton, reportID };
}

const buttons = () => [...$('.document-items > :visible')].map((button) => button.ariaLabel);
const subtitle = () => $('.subtitle').text();
/**
 * Takes in visible rows only, so an empty result means that no list is showing.
 */
const rows = () => [...$('.table-cell:visible .cell-content')].map((row) => row.textContent?.trim());
/**
 * Matches the exact text, so that an element which merely contains the name, as the subtitle may,
 * is not tapped.
 */
const tapRow = (text: string) => page.getByText(text, { exact: true }).click();

describe('the bar', () => {
  test('items that ask for a position take it, the later before the earlier', () => {
    // Items are put in place one after the other: b goes to 0, before a; c goes to 1, between
    // them; d goes to 0 and pushes b along. The result is d, b, c, a.
    const items = [{ id: 'a' }, { id: 'b', index: 0 }, { id: 'c', index: 1 }, { id: 'd', index: 0 }];
    expect(inBarOrder(items).map(({ id }) => id)).toEqual(['d', 'b', 'c', 'a']);
  });

  test('the last three items always wait behind More, and others join them as the window narrows', async () => {
    const { view } = await showDocument({ items: ['One', 'Two', 'Three', 'Four', 'Five', 'Six'] });
    expect(buttons()).toEqual(['Filters', 'One', 'Two', 'Three', 'Four', 'Five', 'Six', 'More']);
    // The title contains tags, and they must appear as text and not take effect.
    expect($('.part-action-show-manager > span').first().text()).toBe('<b>Shop</b>');

    await resize(PHONE);
    view.layout();
    await expect.poll(buttons).not.toContain('Six');
    // Leaves out More itself. The items still in the bar, followed by the rows behind More, must
    // equal navItems in the same order, so none is lost, repeated or moved.
    const inBar = buttons().slice(0, -1);
    view.showOverflow();
    await expect.poll(() => [...inBar, ...rows()]).toEqual(view.navItems.map(({ label }) => label));
  });

  test('a document that can be refreshed has an item for that, which acts only while enabled', async () => {
    const { view } = await showDocument({ fixture: shop({ refreshType: 'MANUAL' }) });
    const events = recordEvents(view, ['refresh']);
    // If the item is not there, unreachable throws at once, which also spares the lines below a
    // null check.
    const item = view.getNavItem('refresh zpx') ?? expect.unreachable();
    item.$button.trigger('tap');
    item.enabled = false;
    item.$button.trigger('tap');
    expect(events).toEqual(['refresh']);
  });

  // A callback with another app's scheme is opened outside. One with the javascript scheme opens
  // nothing, in spite of its leading space and mixed case.
  test.each([
    ['otherapp://done', [['otherapp://done', '_system', 'noopener']]],
    [' JavaScript:alert(1)', []],
  ])('the title of a document opened with the callback "%s" opens %j', async (callback, calls) => {
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    await showDocument({ appServiceResource: setProperties(new AppServiceResource(), { callback }) });
    $('.part-action-show-manager.back-icon').trigger('tap');
    expect(open.mock.calls).toEqual(calls);
  });
});

describe('the selected filter', () => {
  test('a member known only by its reference is found, and a search that was overtaken is dropped', async () => {
    const { view, reportID } = await showDocument();
    // The leaves come in display order, two under North and two under South, so the fourth is
    // Bari, at path [1, 1].
    const [oslo, , , bari] = await OrlaniData.leaves(reportID);
    await expect.poll(subtitle).toBe('North');
    const found: string[] = [];
    // Notes the subtitle at the moment of the event, which shows that it has been updated before
    // PATH_FOUND is sent. Oslo never appears in the list, since its search was overtaken.
    view.on('PATH_FOUND', () => void found.push(subtitle()));
    view.selectedFilter = { reference: oslo.reference };
    // One frame lets the search for Oslo get going, so that the next assignment has something to
    // overtake.
    await new Promise(requestAnimationFrame);
    view.selectedFilter = { reference: bari.reference };
    await expect.poll(subtitle).toBe('South : Bari');
    expect(view.selectedFilterPath).toEqual([1, 1]);
    expect(found).toEqual(['South : Bari']);
  });

  test('without room for the whole path, the chosen member stays legible', async () => {
    const { view, reportID } = await showDocument();
    const bari = (await OrlaniData.leaves(reportID))[3];
    view.selectedFilter = bari;
    await expect.poll(subtitle).toBe('South : Bari');
    $('.subtitle').width(50);
    // Text that is wider than its box is cut off. Of the two spans, the path may be cut and the
    // member may not.
    const isCut = (part: HTMLElement) => part.scrollWidth > part.clientWidth;
    expect($('.subtitle > span').toArray().map(isCut)).toEqual([true, false]);
  });

  test('a walk that is given up changes nothing; one that ends chooses the member and closes the lists', async () => {
    const { view, backButton } = await showDocument();
    const changes = recordEvents(view, ['filterChange']);
    await expect.poll(subtitle).toBe('North');
    view.showFilters();
    await tapRow('South');
    await expect.poll(rows).toEqual(['Rome', 'Bari']);
    // Dismissing halfway leaves the path at [0], which is North, and sends no filterChange. The
    // next showFilters starts again from the top level.
    view.widgetPopover?.dismiss();
    await expect.poll(rows).toEqual([]);
    expect([view.selectedFilterPath, changes]).toEqual([[0], []]);

    view.showFilters();
    await expect.poll(rows).toEqual(['North', 'South']);
    // The arrow is part of its row.
    $('.table-cell:visible:contains(South) .chevron').trigger('tap');
    await tapRow('Bari');
    // The whole walk sends one filterChange, for the final choice and not for the step through
    // South.
    expect([subtitle(), view.selectedFilter?.title, changes]).toEqual(['South : Bari', 'Bari', ['filterChange']]);
    // Neither list has left a handler behind, so the second press finds the stack empty.
    backButton.pop();
    backButton.pop();
    // Once and not twice: the first press is still taken by a handler on the stack.
    expect(exitApp).toHaveBeenCalledOnce();
  });

  test('the members of a date level are written as dates', async () => {
    await showDocument({ fixture: shop({ hierarchy: ['month'] }) });
    await expect.poll(subtitle).toBe('Jan 2025');
  });
});

describe.each([
  ['tablet', TABLET],
  ['phone', PHONE],
] as const)('the popover on a %s', (_name, size) => {
  test('destroys every screen in it once, and says once that it is going', async () => {
    const { view } = await showDocument({ size });
    view.showOverflow();
    const popover = view.widgetPopover ?? expect.unreachable();
    const pushed = plainScreen('Pushed');
    // Puts a second screen on the popover's stack, so that the test covers a screen beneath the
    // top as well as the top itself.
    popover.navController?.pushViewController(pushed, null);
    const destructions = [popover.viewController, pushed].map((screen) => vi.spyOn(screen, 'onDestroyView'));
    const events = recordEvents(popover, ['will_dismiss']);

    popover.dismiss();
    // A second dismissal, made while the first may still be running, must neither destroy the
    // screens again nor repeat the event.
    popover.dismiss();
    await expect.poll(() => destructions.map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
    expect(events).toEqual(['will_dismiss']);
  });

  test('closes when a document opens', async () => {
    const { view } = await showDocument({ size });
    view.showOverflow();
    // Waits for the list to show; otherwise the final check could pass before it had ever
    // appeared.
    await expect.poll(rows).toContain('Help');
    Library.getInstance().trigger(Library.EVENT_OPEN_DOCUMENT, new LibraryItem(), true, null);
    await expect.poll(rows).toEqual([]);
  });

  test('a new bookmark is in the preferences by the time that the view has read the state to store', async () => {
    const { view } = await showDocument({ size });
    const stored: unknown[] = [];
    // The test acts as the one who stores: on the event it reads the state, and takes the
    // bookmarks when that is done. The bookmark has to be there by then. The entries add up over
    // events, so a single entry also means a single save.
    view.on('SAVE_WIDGET_PREFERENCES', () =>
      view.readDataState(() => stored.push(...view.widgetPreferences.bookmarks)),
    );
    view.showBookmarks();
    await page.getByRole('button', { name: 'Add' }).click();
    await page.getByRole('textbox').fill('Mine');
    await page.getByRole('button', { name: 'Save' }).click();
    await expect.poll(() => stored).toMatchObject([{ name: 'Mine', dataState: expect.any(Object) }]);
    await expect.poll(() => $('.bookmarks-view-controller').length).toBe(0);
  });
});
