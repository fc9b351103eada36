/** Digits from the secure random source, each equally likely; fit for codes and tokens. */
export function randomDigits(count: number, radix = 10): string {
  // Bytes past the last whole run of digits would favour the low ones.
  const limit = 256 - (256 % radix);
  let digits = '';
  while (digits.length < count) {
    for (const byte of crypto.getRandomValues(new Uint8Array(count - digits.length))) {
      if (byte < limit) digits += (byte % radix).toString(radix);
    }
  }
  return digits;
}
