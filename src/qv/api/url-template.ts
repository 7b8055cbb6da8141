import type { RequestFields } from 'qv/api/network-operation';

/** The error for a request that lacks something it needs. */
export function missing(name: string, resource: string): Error {
  return new Error(`Missing ${name} for request to ${resource}`);
}

/** A copy of the fields that have a value. */
export function givenFields(fields: RequestFields): RequestFields {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value != null));
}

/** How one API version writes the parameters of its URL templates. */
export interface TemplateSyntax {
  /** Matches every parameter; its first group is the name. */
  pattern: RegExp;
  encode(value: string): string;
}

/** Fills in a URL template. Returns the address and the fields that it did not use. */
export function fillTemplate(
  template: string,
  { pattern, encode }: TemplateSyntax,
  fields: RequestFields,
  resource: string,
): { url: string; data: RequestFields } {
  const data = { ...fields };
  const url = template.replace(pattern, (_parameter, name: string) => {
    if (!(name in fields)) throw missing(name, resource);
    delete data[name];
    return encode(String(fields[name]));
  });
  return { url, data };
}
