/*
 * Lets a caller see which values a document's parameters can take, and then download the document
 * generated for the values it chose. The route reads the possible values from the document's
 * source. withParameters works inside a download instead: it leaves an ordinary one alone and
 * swaps the bytes of one that carries a value set.
 */
import { documentFor } from '../access';
import type { PublishedDocument } from '../catalog';
import { type Call, escapeMarkup, type Reply, refuse, xml } from '../http';
import { type Choices, generate, parseValueSet, possibleValues } from '../parameters';
import { type Route, type Site, V1 } from '../site';

function valueElement(id: string, value: string): string {
  const text = escapeMarkup(value);
  return `<ParameterValue ParameterId="${escapeMarkup(id)}" Value="${text}" Description="${text}"/>`;
}

/**
 * Without the flag it gives no reply, so a later route may still answer the same address. A
 * document without a source yields an empty list, not an error.
 */
function listValues(call: Call, site: Site): Reply | undefined {
  if (call.fields.get('request_parameter_values') !== 'true') return undefined;
  const { source } = documentFor(call, site, call.fields.get('entry'));
  const values = source ? [...possibleValues(source)] : [];
  const elements = values.flatMap(([id, texts]) => texts.map((text) => valueElement(id, text)));
  return xml(`<ParameterValues>${elements.join('')}</ParameterValues>`);
}

/**
 * Both a broken URI encoding and text that is not a value set make the parser throw, and either
 * ends as a 400.
 */
function choicesOf(call: Call): Choices {
  try {
    return parseValueSet(call.fields.get('changed_parameter_value_set') ?? '');
  } catch {
    return refuse(400, 'invalid_request', 'The parameter values cannot be read.');
  }
}

/** What a download delivers: the document, or for a parameter set one that is generated for its values. */
export function withParameters(call: Call, document: PublishedDocument): PublishedDocument {
  if (call.fields.get('changed_parameter') !== 'true') return document;
  if (!document.source) refuse(400, 'invalid_request', 'This document cannot be generated for other values.');
  const bytes = generate(document.source, choicesOf(call));
  // The spread makes a new object, so the catalog's document keeps its published bytes for the
  // next caller.
  return bytes ? { ...document, bytes } : refuse(422, 'no_data', 'There is no data for these parameter values.');
}

/** Both versions list a document's possible parameter values at version 1's kind of address. */
export const PARAMETER_ROUTES: Route[] = ['', V1].map((root) => ({
  methods: ['POST'],
  path: `${root}/SourceManager/:portalUid/:entry`,
  answer: listValues,
}));
