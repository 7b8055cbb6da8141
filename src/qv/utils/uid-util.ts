function randomDigits(count: number): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(count)), (byte) => (byte % 16).toString(16)).join('');
}

/** Identifiers made on the device. */
export const UidUtil = {
  /** `XXXXXXXX-XXXX-XXXX-XXXX-TTTTTTTTXXXX` in hexadecimal: X is random, T the low digits of the clock. */
  generateUID(): string {
    const time = Date.now().toString(16).padStart(8, '0').slice(-8);
    return [...[8, 4, 4, 4].map(randomDigits), time + randomDigits(4)].join('-').toUpperCase();
  },
};
