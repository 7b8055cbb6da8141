/** The members of a JSON object that came from outside; undefined for any other text. */
export function parseJsonBody<Body extends object>(text: string | null | undefined): Partial<Body> | undefined {
  try {
    const value = JSON.parse(text ?? '');
    return typeof value === 'object' && value !== null ? value : undefined;
  } catch {
    return undefined;
  }
}
