import * as v from 'valibot';

/** Checks outside data against a schema. The error names the source and the path of the first fault. */
export function validate<S extends v.GenericSchema>(schema: S, input: unknown, source: string): v.InferOutput<S> {
  const result = v.safeParse(schema, input, { abortEarly: true });
  if (result.success) return result.output;
  const [first] = result.issues;
  // Of a union's choices, the one that got inside the value knows what is wrong with it.
  const inner = first.issues?.find(({ path }) => path);
  const issue = inner ?? first;
  const path = [first, inner].flatMap((each) => each?.path ?? []);
  const place = path.length > 0 ? `, at ${path.map(({ key }) => key).join('.')}${ownerOf(path)}` : '';
  throw new Error(`${source}${place}: ${describe(issue)}`);
}

/** Names the innermost entry of a list that the path leads through, since nobody counts to 17. */
function ownerOf(path: readonly v.IssuePathItem[]): string {
  const ids = path.flatMap(({ type, value }) => (type === 'array' ? idOf(value) : []));
  return ids.length > 0 ? ` of "${ids.at(-1)}"` : '';
}

function idOf(entry: unknown): string[] {
  return typeof entry === 'object' && entry && 'id' in entry && typeof entry.id === 'string' ? [entry.id] : [];
}

function describe(issue: v.BaseIssue<unknown>): string {
  const isMissingKey = issue.path?.at(-1)?.origin === 'key' && issue.expected !== 'never';
  return isMissingKey ? 'this key is required' : issue.message;
}

/** The text of whatever was thrown. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

/** Runs a step, and puts the place in front of the message if it fails. */
export function within<T>(place: string, step: () => T): T {
  try {
    return step();
  } catch (cause) {
    throw new Error(`${place}: ${messageOf(cause)}`, { cause });
  }
}
