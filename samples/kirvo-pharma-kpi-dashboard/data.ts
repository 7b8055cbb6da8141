/*
 * Generates a year of monthly figures for each brand in each territory. For each pair,
 * territoryRows first draws lasting traits such as size and form, then derives the months from
 * them. Goals, quotas and budgets come from the traits without monthly noise, while the actual
 * figures get a wobble of their own.
 */
import { round } from 'es-toolkit';
import { isoDate, MONTHS, YEAR } from '../business/calendar';
import { Chance } from '../business/chance';
import { BRANDS, TERRITORIES } from '../business/pharma';

/** Prescriptions dip over the summer and peak before insurance deductibles reset. */
const SEASON = [0.97, 0.94, 1.03, 1.01, 1.02, 0.97, 0.93, 0.96, 1, 1.05, 1.03, 1.09];
/** This territory changed hands, and has no quota for the last quarter. */
const WITHOUT_QUOTA = 'Buffalo';
const FOURTH_QUARTER = 9;

function territoryRows(chance: Chance, brand: (typeof BRANDS)[number], territory: string) {
  const size = chance.between(0.55, 1.6);
  const form = chance.wobble(0.07);
  const effort = chance.wobble(0.08);
  const thrift = chance.wobble(0.06);
  // The divisor is the brand's rough share of its market: a volume of 2,400 at 0.2 makes a market
  // of 12,000.
  const market = (size * brand.volume) / chance.between(0.14, 0.24);
  const access = chance.between(0.68, 0.86);

  return MONTHS.map((month) => {
    const expected = size * brand.volume * SEASON[month] * brand.growth ** month;
    // The exponent rises from 0.4 to about 1.62, so a form of 1.05 adds 2 percent in January and 8
    // percent in December.
    const scripts = Math.round(expected * form ** (0.4 + month / 9) * chance.wobble(0.03));
    // Months count from 0, so the quota is missing from October on. The prescription goals remain.
    const hasQuota = territory !== WITHOUT_QUOTA || month < FOURTH_QUARTER;
    // Calls grow more slowly than size: a territory of size 1.44 plans 180 calls, not 216.
    const callPlan = Math.round(150 * Math.sqrt(size));
    const budget = Math.round(size * 320) * 100;
    // Better access means fewer rejections: before the wobble, 0.68 gives about 0.078 and 0.86
    // gives 0.063.
    return {
      brand: brand.name,
      territory,
      month: isoDate(YEAR, month),
      sales: Math.round(scripts * brand.price * chance.wobble(0.02)),
      quota: hasQuota ? Math.round((expected * brand.price) / 100) * 100 : null,
      scripts,
      scriptsGoal: Math.round(expected),
      newScripts: Math.round(scripts * 0.31 * chance.wobble(0.07)),
      newScriptsGoal: Math.round(expected * 0.3),
      marketScripts: Math.round(market * SEASON[month] * chance.wobble(0.02)),
      newPrescribers: Math.round(size * 22 * chance.wobble(0.16)),
      calls: Math.round(callPlan * effort * chance.wobble(0.07)),
      callPlan,
      samples: Math.round(size * 900 * effort * chance.wobble(0.1)),
      sampleAllocation: Math.round(size * 900),
      spend: Math.round(budget * thrift * chance.wobble(0.06)),
      budget,
      coverage: round((access + month * 0.005) * chance.wobble(0.008), 3),
      adherence: round(0.74 * form ** 0.5 * chance.wobble(0.03), 3),
      daysToFill: round((4.6 - month * 0.09) * chance.wobble(0.1), 1),
      daysOnHand: Math.round(21 * chance.wobble(0.14)),
      attendees: Math.round(size * 46 * chance.wobble(0.22)),
      rejections: round(0.085 * (1.6 - access) * chance.wobble(0.14), 3),
    };
  });
}

/** One row per brand, territory and month. */
export function rows() {
  const chance = new Chance(442);
  return BRANDS.flatMap((brand) => TERRITORIES.flatMap(({ city }) => territoryRows(chance, brand, city)));
}
