// Tamarack & Tarn, an invented chain of outdoor shops. Three samples look at it from different sides.
import { Chance } from './chance';

export interface Region {
  name: string;
  /** Sales against the year before. */
  growth: number;
  /** How much of the trade depends on snow, from 0 to 1. */
  winter: number;
  director: string;
  hub: string;
  areaCode: number;
  /** Cities by state, the largest store first. */
  markets: Record<string, string[]>;
}

export const REGIONS: Region[] = [
  {
    name: 'Northwest',
    growth: 1.11,
    winter: 0.7,
    director: 'Maya Lindqvist',
    hub: 'Tacoma, WA',
    areaCode: 253,
    markets: {
      Washington: ['Seattle', 'Bellevue', 'Spokane', 'Tacoma', 'Bellingham'],
      Oregon: ['Portland', 'Bend', 'Eugene', 'Hood River'],
      Idaho: ['Boise', 'Ketchum'],
      Alaska: ['Anchorage'],
    },
  },
  {
    name: 'Pacific',
    growth: 1.04,
    winter: 0.3,
    director: 'Daniel Okafor',
    hub: 'Reno, NV',
    areaCode: 775,
    markets: {
      California: [
        'San Francisco',
        'Los Angeles',
        'San Diego',
        'San Jose',
        'Sacramento',
        'Berkeley',
        'Pasadena',
        'Santa Cruz',
        'Truckee',
      ],
      Nevada: ['Reno', 'Las Vegas'],
      Hawaii: ['Honolulu'],
    },
  },
  {
    name: 'Mountain',
    growth: 1.15,
    winter: 1,
    director: 'Elena Vasquez',
    hub: 'Denver, CO',
    areaCode: 303,
    markets: {
      Colorado: ['Denver', 'Boulder', 'Fort Collins', 'Aspen', 'Durango'],
      Utah: ['Salt Lake City', 'Park City', 'Moab'],
      Montana: ['Bozeman', 'Missoula', 'Whitefish'],
      Wyoming: ['Jackson'],
    },
  },
  {
    name: 'Southwest',
    growth: 0.96,
    winter: 0.1,
    director: 'Marcus Whitfield',
    hub: 'Dallas, TX',
    areaCode: 214,
    markets: {
      Texas: ['Austin', 'Dallas', 'Houston', 'San Antonio', 'El Paso'],
      Arizona: ['Phoenix', 'Tucson', 'Flagstaff'],
      'New Mexico': ['Albuquerque', 'Santa Fe'],
    },
  },
  {
    name: 'Great Lakes',
    growth: 1.02,
    winter: 0.6,
    director: 'Priya Raman',
    hub: 'Joliet, IL',
    areaCode: 815,
    markets: {
      Illinois: ['Chicago', 'Evanston', 'Naperville'],
      Minnesota: ['Minneapolis', 'St. Paul', 'Duluth'],
      Michigan: ['Ann Arbor', 'Grand Rapids', 'Traverse City'],
      Wisconsin: ['Madison', 'Milwaukee'],
    },
  },
  {
    name: 'Southeast',
    growth: 1.08,
    winter: 0.1,
    director: 'Caroline Boyd',
    hub: 'Atlanta, GA',
    areaCode: 404,
    markets: {
      'North Carolina': ['Charlotte', 'Asheville', 'Raleigh'],
      Georgia: ['Atlanta', 'Savannah'],
      Tennessee: ['Nashville', 'Chattanooga', 'Knoxville'],
      Florida: ['Miami', 'Tampa', 'Orlando'],
    },
  },
  {
    name: 'Mid-Atlantic',
    growth: 0.99,
    winter: 0.4,
    director: 'Jonah Feldman',
    hub: 'Allentown, PA',
    areaCode: 610,
    markets: {
      'New York': ['Manhattan', 'Brooklyn', 'Albany', 'Ithaca'],
      Pennsylvania: ['Philadelphia', 'Pittsburgh'],
      Virginia: ['Arlington', 'Richmond', 'Roanoke'],
      Maryland: ['Baltimore', 'Annapolis'],
    },
  },
  {
    name: 'New England',
    growth: 1.07,
    winter: 0.9,
    director: 'Hannah Thibault',
    hub: 'Nashua, NH',
    areaCode: 603,
    markets: {
      Massachusetts: ['Boston', 'Cambridge', 'Northampton'],
      Vermont: ['Burlington', 'Stowe'],
      'New Hampshire': ['Portsmouth', 'North Conway'],
      Connecticut: ['New Haven', 'Hartford'],
      Maine: ['Bangor'],
    },
  },
];

export interface Department {
  name: string;
  division: Division;
  /** Of a store's sales. */
  share: number;
  margin: number;
  /** Dollars per unit. */
  price: number;
  /** From -1, which peaks in January, to 1, which peaks in July. */
  season: number;
  growth: number;
  lines: [larger: string, smaller: string];
}

export const DIVISIONS = ['Apparel', 'Equipment', 'Footwear', 'Accessories'] as const;
export type Division = (typeof DIVISIONS)[number];

const DEPARTMENT_ROWS: [string, Division, number, number, number, number, number, string, string][] = [
  ['Outerwear', 'Apparel', 0.15, 0.48, 165, -0.45, 1.02, 'Rain shells', 'Down jackets'],
  ['Activewear', 'Apparel', 0.11, 0.54, 52, 0.25, 1.06, 'Trail pants', 'Sun shirts'],
  ['Base Layers', 'Apparel', 0.06, 0.56, 44, -0.5, 1, 'Merino tops', 'Fleece'],
  ['Camping', 'Equipment', 0.13, 0.41, 128, 0.6, 0.97, 'Tents', 'Sleeping bags'],
  ['Cycling', 'Equipment', 0.1, 0.31, 340, 0.5, 0.88, 'Gravel bikes', 'Bike parts'],
  ['Snow Sports', 'Equipment', 0.08, 0.36, 295, -0.9, 1.04, 'Skis', 'Snowboards'],
  ['Climbing', 'Equipment', 0.04, 0.43, 68, 0.2, 1.14, 'Ropes', 'Harnesses'],
  ['Paddling', 'Equipment', 0.04, 0.34, 260, 0.85, 0.92, 'Kayaks', 'Paddleboards'],
  ['Hiking Boots', 'Footwear', 0.09, 0.45, 148, 0.2, 0.99, 'Day hikers', 'Alpine boots'],
  ['Trail Running', 'Footwear', 0.08, 0.44, 124, 0.3, 1.18, 'Trail shoes', 'Road shoes'],
  ['Packs & Bags', 'Accessories', 0.07, 0.5, 96, 0.3, 1.01, 'Daypacks', 'Duffels'],
  ['Electronics', 'Accessories', 0.05, 0.24, 210, -0.1, 0.95, 'GPS watches', 'Headlamps'],
];

export const DEPARTMENTS: Department[] = DEPARTMENT_ROWS.map(
  ([name, division, share, margin, price, season, growth, ...lines]) => ({
    name,
    division,
    share,
    margin,
    price,
    season,
    growth,
    lines,
  }),
);

export interface Store {
  name: string;
  market: string;
  region: Region;
  /** Last year's sales in an average month, in dollars. */
  size: number;
  /** Against its region. */
  form: number;
}

const TYPICAL_STORE = 310_000;
/** Head office asks the same growth of everyone. */
export const PLANNED_GROWTH = 1.05;
/** Spring is quiet, summer is busy, and the holidays are busier. */
const TRADING_PATTERN = [0.84, 0.76, 0.86, 0.94, 1.06, 1.12, 1.1, 1.04, 0.95, 0.92, 1.1, 1.36];
/** A store that everyone talks about, and one behind roadworks. */
const OUTLIERS: Record<string, number> = { Bend: 1.26, Bozeman: 1.19, Houston: 0.74, Baltimore: 0.82 };

const chance = new Chance(1987);

export const STORES: Store[] = REGIONS.flatMap((region) =>
  Object.entries(region.markets).flatMap(([market, cities]) =>
    cities.map((name, rank) => ({
      name,
      market,
      region,
      size: (TYPICAL_STORE * (cities.length + 4) * chance.wobble(0.14)) / (rank * 1.2 + 5),
      form: OUTLIERS[name] ?? chance.wobble(0.045),
    })),
  ),
);

/** What a department of a store sold in a month of last year, before chance has its say. `month` may be fractional. */
export function usualSales(store: Store, department: Department, month: number): number {
  const summer = -Math.cos((month / 12) * 2 * Math.PI);
  const climate = department.name === 'Snow Sports' ? 1.6 * store.region.winter : 1;
  const from = Math.floor(month);
  const trading = TRADING_PATTERN[from] + (month - from) * (TRADING_PATTERN[(from + 1) % 12] - TRADING_PATTERN[from]);
  return store.size * department.share * climate * trading * (1 + department.season * summer);
}

/** This year's sales over last year's. A store's form shows more as the year goes on. */
export function growthOf(store: Store, department: Department, month: number): number {
  return store.region.growth * department.growth * store.form ** (0.5 + month / 11);
}
