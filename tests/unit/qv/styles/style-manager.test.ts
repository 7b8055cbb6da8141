import { StyleManager } from 'qv/styles/style-manager';
import { loadChartStyleSheet } from 'support/classic-chart';
import { beforeAll, expect, onTestFinished, test } from 'vitest';

const LABEL = '.chart .axis .category .tick .y .label';

beforeAll(loadChartStyleSheet);

test('answers each selector of a rule, and an empty declaration for any other', () => {
  const manager = new StyleManager('chart.css');
  expect(manager.get_styleDeclaration(LABEL)?.getPropertyValue('font-size')).toBe('9px');
  expect(manager.get_styleDeclaration('.unknown')?.cssText).toBe('');
  expect(manager.get_selectors()).not.toContain('.unknown');
  manager.unloadStyleDeclarations('chart.css');
  expect(manager.get_selectors()).toEqual([]);
});

test('with an id, copies the rules so that they apply inside that element', () => {
  const manager = new StyleManager('chart.css', 'box', '.chart .periods');
  const box = document.body.appendChild(Object.assign(document.createElement('div'), { id: 'box' }));
  onTestFinished(() => box.remove());
  box.innerHTML = '<div class="chart"><div class="periods"><b class="period-1"></b></div></div>';
  const color = () => getComputedStyle(box.getElementsByTagName('b')[0]).backgroundColor;

  expect(manager.get_selectors()).toEqual(['#box .chart .periods .period-1', '#box .chart .periods .period-2']);
  box.style.backgroundColor = 'red';
  manager.set_styleDeclaration('.chart .periods .period-1', box.style);
  expect(color()).toBe('rgb(255, 0, 0)');
  manager.clearStyleDeclaration('.chart .periods .period-1');
  expect(color()).toBe('rgb(0, 0, 0)');
});

test('refuses a sheet that the page has not loaded', () => {
  expect(() => new StyleManager('absent.css')).toThrow('stylesheetUrl not found');
});
