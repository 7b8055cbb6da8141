import * as v from 'valibot';

/** A value without which the rest of a record is of no use, such as its uid. */
export const PRESENT = v.custom(Boolean);

/**
 * Returns an answer that has the members named by the shape, and throws for any other. A server that is out of order, or
 * something in front of it, may answer anything, and what an answer leaves out would pass for removed.
 */
export function requireShape<Reply>(shape: v.GenericSchema, reply: Reply): Reply {
  const { issues } = v.safeParse(shape, reply, { abortEarly: true });
  if (!issues) return reply;
  // The issue's own message quotes the answer, which must not get into the log.
  throw new Error(`The answer is incomplete or of another kind: see its ${v.getDotPath(issues[0]) ?? 'root'}`);
}
