/*
 * Generates weekly figures for each store over two years, the second grown from the first. For
 * each week, rows calls weekSales twice: once for the divisions' sales, and once for a fresh draw
 * behind the comparison with the year before. All draws come from one seeded Chance, so adding,
 * removing or reordering a draw changes the numbers after it.
 */
import { range, sum, sumBy } from 'es-toolkit';
import { isoDate, YEAR } from '../business/calendar';
import { Chance } from '../business/chance';
import {
  DEPARTMENTS,
  DIVISIONS,
  growthOf,
  PLANNED_GROWTH,
  STORES,
  type Store,
  usualSales,
} from '../business/outfitter';

const WEEKS_PER_YEAR = 52;
const WEEKS_PER_MONTH = WEEKS_PER_YEAR / 12;
const THANKSGIVING_WEEK = 46;
const AVERAGE_BASKET = 118;

/** Sales by division in one of the weeks since the start of last year. */
function weekSales(chance: Chance, store: Store, week: number): number[] {
  // Week 51 gives month 11.77, which usualSales blends from December towards January. Week 52
  // starts again at 0.
  const month = (week % WEEKS_PER_YEAR) / WEEKS_PER_MONTH;
  // Zero in the first 52 weeks, so growth raised to it is 1.
  const years = Math.floor(week / WEEKS_PER_YEAR);
  const weather = chance.wobble(0.05) * (week % WEEKS_PER_YEAR === THANKSGIVING_WEEK ? 1.3 : 1);
  return DIVISIONS.map((division) => {
    const departments = DEPARTMENTS.filter((department) => department.division === division);
    const monthly = sumBy(departments, (it) => usualSales(store, it, month) * growthOf(store, it, month) ** years);
    return Math.round((monthly / WEEKS_PER_MONTH) * weather * chance.wobble(0.06));
  });
}

/** One row per store and week, over two years. */
export function rows() {
  const chance = new Chance(303);
  return STORES.flatMap((store) => {
    const basket = AVERAGE_BASKET * chance.wobble(0.08);
    const conversion = chance.between(0.2, 0.32);
    return range(2 * WEEKS_PER_YEAR).map((week) => {
      // The names must keep the order of DIVISIONS, which weekSales follows.
      const [apparel, equipment, footwear, accessories] = weekSales(chance, store, week);
      const sales = apparel + equipment + footwear + accessories;
      // Divides out the region's growth and the store's form. For Bend that is 1.11 × 1.26, or
      // about 1.40.
      const lastYear = Math.round(sum(weekSales(chance, store, week)) / (store.region.growth * store.form));
      const orders = Math.round((sales / basket) * chance.wobble(0.04));
      // Last year began on a Monday.
      const monday = isoDate(YEAR - 1, 0, 1 + 7 * week);
      return {
        region: store.region.name,
        store: store.name,
        month: `${monday.slice(0, 7)}-01`,
        week: monday,
        sales,
        lastYear,
        plan: Math.round(lastYear * PLANNED_GROWTH),
        profit: Math.round(
          (apparel * 0.52 + equipment * 0.37 + footwear * 0.45 + accessories * 0.39) * chance.wobble(0.03),
        ),
        apparel,
        equipment,
        footwear,
        accessories,
        orders,
        visitors: Math.round((orders / conversion) * chance.wobble(0.05)),
      };
    });
  });
}
