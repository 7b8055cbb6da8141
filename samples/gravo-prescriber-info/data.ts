/*
 * Generates a directory of invented prescribers, each with a territory, a specialty and the brand
 * that goes with it. First rows collects unique names until there are enough, then it sorts them,
 * and only then does prescriberRow draw the details for each. Names and details share one seeded
 * Chance, so changing a word list or the number of names also changes the details.
 */
import { round } from 'es-toolkit';
import { isoDate, YEAR } from '../business/calendar';
import { Chance } from '../business/chance';
import { BRANDS, TERRITORIES } from '../business/pharma';

/**
 * The family and given names must allow at least this many pairs, or the loop in rows would never
 * end.
 */
const PRESCRIBERS = 3000;

/**
 * Trimming comes first, because the line break that opens a list would otherwise yield an empty
 * first word.
 */
const words = (list: string) => list.trim().split(/\s+/);

const GIVEN_NAMES = words(`
  Aaron Adriana Aisha Alan Alice Amir Ana Andre Anika Ben Bianca Carlos Carmen Chloe Colin Dana David Deepa Diego
  Elise Emma Eric Farah Felix Fiona Grace Hana Henry Ian Imani Irene Ivan James Jin Joanna Jorge Julia Karen Kenji
  Laila Laura Leo Lucas Lydia Marco Maria Mei Miles Nadia Naomi Neil Nina Noah Olga Omar Paul Rachel Ravi Rosa Ruth
  Samuel Sara Simon Sofia Tara Theo Tomas Vera Victor Wendy Yusuf Zoe`);

const FAMILY_NAMES = words(`
  Abbott Acosta Adeyemi Ahmed Alvarez Archer Bailey Banerjee Barnes Becker Bishop Brennan Brooks Burke Campos Carver
  Castillo Chandra Chen Choi Clarke Cohen Conway Cruz Dalton Delgado Desai Dixon Doyle Dubois Duncan Eaton Ellis
  Engel Espinoza Farrell Fischer Fleming Flores Foster Fuentes Gallo Garner Gibson Goldberg Greene Gupta Haddad
  Hansen Harper Hayes Herrera Hoffman Huang Ibarra Ingram Ito Iyer Jacobs Jensen Joshi Kaplan Keller Khan Kim Kowalski
  Lambert Larsen Levin Lin Lowell Maddox Malik Marino Mendez Mercer Meyer Moreau Murphy Nakamura Nguyen Nolan Novak
  Ochoa Okoro Olsen Ortega Owens Palmer Park Patel Perry Petrov Quinn Ramos Reed Reyes Rhodes Romano Rossi Russo
  Salazar Sato Schmidt Shah Silva Singh Sutton Tanaka Torres Tran Turner Underwood Vance Vargas Vogel Wagner Walsh
  Wang Weber Whitaker Wolfe Wu Yang Young Zamora Zhang Zimmer`);

const STREETS = words('Maple Oak Cedar Park Lake Hill Main Union Church Market Spring Harbor');

/**
 * Taken by position, so reordering BRANDS would give the specialties other brands.
 */
const [HEART, LUNGS, NERVES] = BRANDS;

/** General practice is listed more than once, because it is that much more common. */
const SPECIALTIES = [
  { name: 'Family Medicine', volume: 90, brand: LUNGS },
  { name: 'Family Medicine', volume: 80, brand: HEART },
  { name: 'Internal Medicine', volume: 120, brand: HEART },
  { name: 'Internal Medicine', volume: 100, brand: LUNGS },
  { name: 'Cardiology', volume: 310, brand: HEART },
  { name: 'Pulmonology', volume: 340, brand: LUNGS },
  { name: 'Allergy', volume: 190, brand: LUNGS },
  { name: 'Neurology', volume: 150, brand: NERVES },
  { name: 'Geriatrics', volume: 70, brand: NERVES },
];

/**
 * Prescriptions scatter around the specialty's volume by a factor between about 0.12 and 8.2,
 * since the exponent stays within 2.1 of 0. Rounding up leaves everyone at least one.
 */
function prescriberRow(chance: Chance, name: string) {
  const { city, state, areaCode } = chance.pick(TERRITORIES);
  const specialty = chance.pick(SPECIALTIES);
  // A few doctors write most of the prescriptions.
  const scripts = Math.ceil(specialty.volume * Math.exp(chance.wobble(0.7) - 1));
  // Calls grow with the square root of the prescriptions: 100 of them bring 3 to 10 calls, unless
  // the 6 percent chance of none applies.
  const calls = chance.happens(0.06) ? 0 : Math.ceil(Math.sqrt(scripts) * chance.between(0.3, 1));
  // Turns "Abbott, Aaron" into "aaron.abbott". Handles are as unique as the names, which are
  // single words on both sides of the comma.
  const handle = name.toLowerCase().split(', ').reverse().join('.');
  // Growth compounds the brand's monthly rate over six months: 1.045 becomes about 1.302, so 0.302
  // before the wobble. The last call lies fewer than 360 / calls days before 19 December, at most
  // 35 days back for ten calls. Without calls it is null, which also avoids dividing by zero.
  return {
    prescriber: name,
    specialty: specialty.name,
    territory: city,
    brand: specialty.brand.name,
    scripts,
    newScripts: Math.round(scripts * chance.between(0.18, 0.42)),
    growth: round(specialty.brand.growth ** 6 * chance.wobble(0.12) - 1, 3),
    sales: Math.round(scripts * specialty.brand.price * chance.wobble(0.04)),
    calls,
    lastCall: calls > 0 ? isoDate(YEAR, 11, 19 - Math.floor(chance.between(0, 360 / calls))) : null,
    // Numbers from 555-0100 to 555-0199 are set aside for fiction.
    phone: `(${areaCode}) 555-0${Math.floor(chance.between(100, 200))}`,
    email: `${handle}@example.com`,
    address: `${Math.floor(chance.between(10, 990))} ${chance.pick(STREETS)} St, ${city}, ${state}`,
    profile: `[Profile](https://example.com/prescribers/${handle})`,
  };
}

/** One row per prescriber, in alphabetical order. */
export function rows() {
  const chance = new Chance(505);
  const names = new Set<string>();
  while (names.size < PRESCRIBERS) names.add(`${chance.pick(FAMILY_NAMES)}, ${chance.pick(GIVEN_NAMES)}`);
  return [...names].sort().map((name) => prescriberRow(chance, name));
}
