/** What each file in `specimens/` exports. */
export interface Specimen {
  /** Fills the holder, which is in the page, positioned, and as large as the window allows. */
  show(holder: HTMLElement): void | Promise<void>;
}

/** Adds a titled card to the holder, which then scrolls, and answers the card's body. */
export function section(holder: HTMLElement, title: string): HTMLElement {
  const heading = document.createElement('h2');
  heading.textContent = title;
  const body = document.createElement('div');
  const card = document.createElement('section');
  card.className = 'dev-section';
  card.append(heading, body);
  holder.append(card);
  return body;
}

/** A colour token of the current skin as a number, for specimens that draw on a canvas. */
export function tokenColor(token: string): number {
  const digits = getComputedStyle(document.body).getPropertyValue(token).trim().slice(1);
  return Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16);
}
