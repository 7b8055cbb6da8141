/*
 * Generates monthly operating figures for each department of each store, at home and abroad. The
 * stores abroad are first given the shape of the domestic ones, so that usualSales and growthOf
 * work for both. Then departmentRows draws the traits that last all year and derives each month
 * from them. They share one seeded Chance, and the stores abroad come last, so adding one at the
 * end leaves the earlier rows as they are.
 */
import { isoDate, MONTHS, YEAR } from '../business/calendar';
import { Chance } from '../business/chance';
import {
  DEPARTMENTS,
  type Department,
  growthOf,
  PLANNED_GROWTH,
  STORES,
  type Store,
  usualSales,
} from '../business/outfitter';

const HOURLY_WAGE = 24;
/** These stores don't run customer surveys yet. */
const UNSURVEYED = ['Bellingham', 'Ketchum', 'Honolulu', 'Bangor'];

/** The business abroad, which only this report covers. */
const ABROAD = [
  {
    name: 'Canada West',
    growth: 1.12,
    winter: 1,
    hub: 'Calgary, AB',
    cities: ['Vancouver', 'Calgary', 'Edmonton', 'Victoria', 'Whistler', 'Banff', 'Kelowna'],
  },
  {
    name: 'Canada East',
    growth: 1.05,
    winter: 0.9,
    hub: 'Toronto, ON',
    cities: ['Toronto', 'Montreal', 'Ottawa', 'Quebec City', 'Halifax', 'Sudbury'],
  },
  {
    name: 'British Isles',
    growth: 0.98,
    winter: 0.2,
    hub: 'Leeds',
    cities: ['London', 'Manchester', 'Edinburgh', 'Dublin', 'Bristol', 'Keswick'],
  },
  {
    name: 'Nordics',
    growth: 1.14,
    winter: 1,
    hub: 'Gothenburg',
    cities: ['Stockholm', 'Oslo', 'Helsinki', 'Copenhagen', 'Bergen'],
  },
  {
    name: 'Alps',
    growth: 1.08,
    winter: 1,
    hub: 'Basel',
    cities: ['Munich', 'Zurich', 'Innsbruck', 'Geneva', 'Chamonix', 'Bolzano'],
  },
  {
    name: 'Japan',
    growth: 1.02,
    winter: 0.6,
    hub: 'Yokohama',
    cities: ['Tokyo', 'Osaka', 'Sapporo', 'Nagano', 'Sendai'],
  },
];
/** Abroad, a region's first store is as large as this, and each further one a little smaller. */
const FLAGSHIP_SIZE = STORES[0].size;

const STORES_ABROAD: Store[] = ABROAD.flatMap(({ cities, ...traits }) => {
  // The copy fills the fields that ABROAD leaves out, such as director and areaCode, with those of
  // the first domestic region. The rows here don't use them.
  const region = { ...STORES[0].region, ...traits };
  // The divisor goes 1.2, 1.45, 1.7 and so on, which makes the second store about 83 percent of
  // the first.
  return cities.map((name, rank) => ({
    name,
    market: region.name,
    region,
    size: FLAGSHIP_SIZE / (1.2 + 0.25 * rank),
    form: 1,
  }));
});

/**
 * The fit scales both sales and plan, so it sets a department's size without favoring either. The
 * form touches sales alone and so shows up in the variance.
 */
function departmentRows(chance: Chance, store: Store, department: Department) {
  const fit = chance.wobble(0.16);
  const form = chance.wobble(0.05);
  const rating = chance.between(3.7, 4.8);
  const stockCover = chance.between(0.1, 0.19);
  const staffing = chance.wobble(0.07);
  // Three departments in ten have no stockouts all year.
  const stockoutRate = chance.happens(0.3) ? 0 : chance.between(0.1, 0.9);
  // Days run on past September, and day 110 is 19 December.
  const lastCount = isoDate(YEAR, 8, Math.ceil(chance.between(0, 110)));

  return MONTHS.map((month) => {
    const usual = fit * usualSales(store, department, month);
    const sales = Math.round(usual * form * growthOf(store, department, month) * chance.wobble(0.07));
    const plan = Math.round(usual * PLANNED_GROWTH);
    const online = Math.round(sales * (0.11 + month * 0.006) * chance.wobble(0.2));
    const pickup = Math.round(sales * 0.08 * chance.wobble(0.25));
    // Based on the usual sales, so a strong month doesn't raise its own labor budget.
    const labor = usual * 0.13;
    // In-store sales are what online and pickup leave, so the three add up to sales. Overtime is
    // paid in whole hours: a labor budget of 1,000 in December gives 300, or 12.5 hours, which
    // rounds to 13 and costs 312 at normal staffing. Ratings are rounded to one decimal and capped
    // at 5, since 4.8 with a wobble of up to 1.09 could exceed it.
    return {
      region: store.region.name,
      store: store.name,
      department: department.name,
      month: isoDate(YEAR, month),
      hub: store.region.hub,
      lastCount,
      sales,
      plan,
      variance: sales - plan,
      lastYear: Math.round(usual * chance.wobble(0.07)),
      profit: Math.round(sales * department.margin * chance.wobble(0.04)),
      inStore: sales - online - pickup,
      online,
      pickup,
      stock: Math.round(sales * stockCover),
      units: Math.round(sales / department.price),
      stockouts: Math.round(stockoutRate * chance.between(0, 3)),
      regularPay: Math.round(labor * 0.8 * staffing),
      overtime: HOURLY_WAGE * Math.round((labor * (month >= 10 ? 0.3 : 0.12) * staffing) / HOURLY_WAGE),
      laborBudget: Math.round(labor),
      rating: UNSURVEYED.includes(store.name) ? null : Math.min(5, Math.round(10 * rating * chance.wobble(0.03)) / 10),
    };
  });
}

/** One row per store, department and month. */
export function rows() {
  const chance = new Chance(202);
  return [...STORES, ...STORES_ABROAD].flatMap((store) =>
    DEPARTMENTS.flatMap((department) => departmentRows(chance, store, department)),
  );
}
