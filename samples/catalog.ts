/*
 * Ties each view type to a file name, a JSON description and a function that generates its rows.
 * The table holds the functions themselves, so no rows exist until packSample calls one, turns the
 * result into CSV and packs that with the description.
 */
import { writeCsv } from 'engine/format/csv';
import { packDocument } from 'engine/format/pack';
import { rows as salesByStore } from './dorvan-sales-by-store/data';
import dorvan from './dorvan-sales-by-store/document.json';
import { rows as prescribers } from './gravo-prescriber-info/data';
import gravo from './gravo-prescriber-info/document.json';
import { rows as pharmaFigures } from './kirvo-pharma-kpi-dashboard/data';
import kirvo from './kirvo-pharma-kpi-dashboard/document.json';
import { rows as salesOverview } from './roven-sales-overview/data';
import roven from './roven-sales-overview/document.json';
import { rows as retailOperations } from './stravel-retail-operations/data';
import stravel from './stravel-retail-operations/document.json';

/** The samples by view type, in the order in which the app lists them. */
export const SAMPLES = {
  ROVEN: { fileName: 'roven-sales-overview.zpx', description: roven, rows: salesOverview },
  DORVAN: { fileName: 'dorvan-sales-by-store.zpx', description: dorvan, rows: salesByStore },
  STRAVEL: { fileName: 'stravel-retail-operations.zpx', description: stravel, rows: retailOperations },
  KIRVO: { fileName: 'kirvo-pharma-kpi-dashboard.zpx', description: kirvo, rows: pharmaFigures },
  GRAVO: { fileName: 'gravo-prescriber-info.zpx', description: gravo, rows: prescribers },
};

/**
 * Derived from the keys of SAMPLES, so a new entry there joins this union by itself.
 */
export type SampleType = keyof typeof SAMPLES;
export type Sample = (typeof SAMPLES)[SampleType];

/** Generates a sample's data and packs it, which takes up to a second. */
export function packSample({ description, rows }: Sample): Uint8Array<ArrayBuffer> {
  // The generators seed a fresh Chance on each call, so packing a sample twice starts from the
  // same numbers.
  return packDocument(description, writeCsv(rows()));
}
