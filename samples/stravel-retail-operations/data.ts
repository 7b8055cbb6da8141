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

function departmentRows(chance: Chance, store: Store, department: Department) {
  const fit = chance.wobble(0.16);
  const form = chance.wobble(0.05);
  const rating = chance.between(3.7, 4.8);
  const stockCover = chance.between(0.1, 0.19);
  const staffing = chance.wobble(0.07);
  const stockoutRate = chance.happens(0.3) ? 0 : chance.between(0.1, 0.9);
  const lastCount = isoDate(YEAR, 8, Math.ceil(chance.between(0, 110)));

  return MONTHS.map((month) => {
    const usual = fit * usualSales(store, department, month);
    const sales = Math.round(usual * form * growthOf(store, department, month) * chance.wobble(0.07));
    const plan = Math.round(usual * PLANNED_GROWTH);
    const online = Math.round(sales * (0.11 + month * 0.006) * chance.wobble(0.2));
    const pickup = Math.round(sales * 0.08 * chance.wobble(0.25));
    const labor = usual * 0.13;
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
  return STORES.flatMap((store) => DEPARTMENTS.flatMap((department) => departmentRows(chance, store, department)));
}
