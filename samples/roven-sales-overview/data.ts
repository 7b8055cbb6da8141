/*
 * Generates monthly sales figures for each product line in each market, a market being a state
 * with all its stores. The rows combine two parts: regionColumns supplies contact details and
 * commentary, which repeat throughout a region, and figures supplies the money. Amounts that
 * reduce sales or profit are stored as negatives, so that the columns can simply be added up. One
 * seeded Chance runs through all the rows, which makes the order of the draws part of the result.
 */
import { sumBy } from 'es-toolkit';
import { isoDate, MONTHS, YEAR } from '../business/calendar';
import { Chance } from '../business/chance';
import {
  DEPARTMENTS,
  type Department,
  growthOf,
  PLANNED_GROWTH,
  REGIONS,
  type Region,
  STORES,
  type Store,
  usualSales,
} from '../business/outfitter';

/** The report follows a department's two main product lines, which make up nearly all of its sales. */
const LINE_SHARES = [0.5626, 0.3818];
/**
 * Counted from 0: January, February and August.
 */
const CLEARANCE_MONTHS = [0, 1, 7];

/**
 * Keyed by region name. A region without an entry would read "undefined" in its commentary.
 */
const HIGHLIGHTS: Record<string, string> = {
  Northwest: 'Bend had its best year since opening, helped by a new trail running club that meets at the store.',
  Pacific: 'City stores held steady, while a short ski season kept snow sports below what Truckee had hoped for.',
  Mountain: 'Early snow brought the winter trade forward, and Bozeman outgrew its stockroom by November.',
  Southwest: 'Roadworks outside the Houston store cost it a quarter of its visitors and will last until spring.',
  'Great Lakes': 'A wet spring delayed the camping season, and the stores made up only part of it over the summer.',
  Southeast: 'Guided weekend hikes brought in many first-time customers, most of whom came back for footwear.',
  'Mid-Atlantic': 'Baltimore traded from a smaller unit during its refit, which weighed on the whole region.',
  'New England': 'A long foliage season and reliable snow made for a strong second half.',
};

function regionColumns({ name, growth, director, hub, areaCode }: Region) {
  const slug = name.toLowerCase().replace(' ', '-');
  // Growth of 1.07 is ahead of plan, 1.04 is close to it and 0.99 is behind. Exactly 1.05 counts
  // as close.
  const verdict = growth > PLANNED_GROWTH ? 'ahead of plan' : growth > 1 ? 'close to plan' : 'behind plan';
  return {
    region: name,
    director,
    email: `${slug}@example.com`,
    phone: `+1 ${areaCode} 555 0142`,
    office: `200 Commerce Street, ${hub}`,
    intranet: `https://example.com/regions/${slug}`,
    review: `[Annual review ${YEAR}](https://example.com/reviews/${slug})`,
    focus: 'More room for trail running and climbing',
    commentary:
      `The ${name} region closed ${YEAR} ${verdict}. ${HIGHLIGHTS[name]} ` +
      'Trail running and climbing grew fastest, while cycling and paddling slowed as they did across the trade. ' +
      'Online orders gained share through the year, and markdowns were concentrated in the January and August ' +
      'clearances. For next year the region is shifting floor space towards footwear and extending boot fitting ' +
      'to every store.',
  };
}

/**
 * The stores must be a non-empty list from one region, because the first one's winter stands for
 * all of them. The share is the line's part of the department.
 */
function figures(chance: Chance, stores: Store[], department: Department, month: number, share: number) {
  const usual = share * sumBy(stores, (store) => usualSales(store, department, month));
  // Growth applies before the sum, since each store has its own form.
  const expected =
    share * sumBy(stores, (store) => usualSales(store, department, month) * growthOf(store, department, month));
  const sales = Math.round(expected * chance.wobble(0.08));
  const lastYear = Math.round(usual * chance.wobble(0.08));
  const markdowns = Math.round(sales * (CLEARANCE_MONTHS.includes(month) ? 0.17 : 0.07) * chance.wobble(0.15));
  const returns = Math.round(sales * 0.055 * chance.wobble(0.2));
  // Sales of 10,000 at a margin of 0.48 cost 5,200, and markdowns of 700 add 245, before the
  // wobble.
  const cost = Math.round(sales * (1 - department.margin) * chance.wobble(0.02) + markdowns * 0.35);
  // Shoppers who are snowed in order online.
  const onlineShare = 0.14 + 0.05 * stores[0].region.winter + 0.008 * month;
  const online = Math.round(sales * onlineShare * chance.wobble(0.1));
  // The plan builds on the usual sales rather than on lastYear, so it doesn't inherit that
  // figure's wobble. Gross sales plus the negative markdowns and returns give sales again, and
  // sales plus the negative cost give the profit. Units stay at 1 or more, even where sales fall
  // short of half a unit's price.
  return {
    sales,
    plan: Math.round(usual * PLANNED_GROWTH),
    lastYear,
    change: sales - lastYear,
    grossSales: sales + markdowns + returns,
    markdowns: -markdowns,
    returns: -returns,
    cost: -cost,
    profit: sales - cost,
    units: Math.max(1, Math.round((sales / department.price) * chance.wobble(0.05))),
    online,
    inStore: sales - online,
  };
}

/** One row per market, product line and month. */
export function rows() {
  const chance = new Chance(101);
  return REGIONS.flatMap((region) =>
    Object.keys(region.markets).flatMap((market) => {
      // Stores are matched by market name alone, so no two regions may list the same state.
      const stores = STORES.filter((store) => store.market === market);
      return DEPARTMENTS.flatMap((department) =>
        department.lines.flatMap((line, index) => {
          // Drawn once per market and line, outside the months, so that a line keeps its share all
          // year.
          const share = LINE_SHARES[index] * chance.wobble(0.1);
          return MONTHS.map((month) => ({
            ...regionColumns(region),
            market,
            division: department.division,
            department: department.name,
            line,
            month: isoDate(YEAR, month),
            ...figures(chance, stores, department, month, share),
          }));
        }),
      );
    }),
  );
}
