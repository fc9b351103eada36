/** `HALF_UP` takes an exact half towards positive infinity; `DOWN` takes everything towards negative infinity. */
export type RoundingMode = 'HALF_UP' | 'HALF_AWAY_FROM_ZERO' | 'HALF_EVEN' | 'DOWN';

/** An amount that is not rounded yet. The denominator is positive. */
export interface Fraction {
  readonly numerator: bigint;
  readonly denominator: bigint;
}

function greatestCommonDivisor(a: bigint, b: bigint): bigint {
  return b === 0n ? (a < 0n ? -a : a) : greatestCommonDivisor(b, a % b);
}

function reduced(numerator: bigint, denominator: bigint): Fraction {
  if (denominator === 0n) throw new RangeError('You must not divide by zero.');
  const divisor = greatestCommonDivisor(numerator, denominator) * (denominator < 0n ? -1n : 1n);
  return { numerator: numerator / divisor, denominator: denominator / divisor };
}

/** The number as it is written: 0.07 is seven hundredths, not the binary value next to it. */
export function fractionOf(value: number): Fraction {
  if (!Number.isFinite(value)) throw new TypeError('You must provide a finite number.');
  if (Number.isSafeInteger(value)) return { numerator: BigInt(value), denominator: 1n };
  const [mantissa = '', exponent] = value.toExponential().split('e');
  const [whole, decimals = ''] = mantissa.split('.');
  const digits = BigInt(whole + decimals);
  const shift = BigInt(Number(exponent) - decimals.length);
  return shift < 0n ? reduced(digits, 10n ** -shift) : reduced(digits * 10n ** shift, 1n);
}

export function times(a: Fraction, b: Fraction): Fraction {
  return reduced(a.numerator * b.numerator, a.denominator * b.denominator);
}

export function over(a: Fraction, b: Fraction): Fraction {
  return reduced(a.numerator * b.denominator, a.denominator * b.numerator);
}

export function sumFractions(fractions: readonly Fraction[]): Fraction {
  return fractions.reduce(
    (a, b) => reduced(a.numerator * b.denominator + b.numerator * a.denominator, a.denominator * b.denominator),
    fractionOf(0),
  );
}

/** The whole number at or below the fraction, and the numerator of what is left. */
function split({ numerator, denominator }: Fraction): { floor: bigint; rest: bigint } {
  const rest = ((numerator % denominator) + denominator) % denominator;
  return { floor: (numerator - rest) / denominator, rest };
}

const HALF_GOES_UP = {
  HALF_UP: () => true,
  HALF_AWAY_FROM_ZERO: (floor: bigint) => floor >= 0n,
  HALF_EVEN: (floor: bigint) => floor % 2n !== 0n,
};

export function roundFraction(fraction: Fraction, mode: RoundingMode = 'HALF_UP'): number {
  const { floor, rest } = split(fraction);
  const pastHalf = 2n * rest - fraction.denominator;
  const goesUp = mode !== 'DOWN' && (pastHalf === 0n ? HALF_GOES_UP[mode](floor) : pastHalf > 0n);
  const rounded = Number(goesUp ? floor + 1n : floor);
  if (!Number.isSafeInteger(rounded)) throw new RangeError('The amount is too large.');
  return rounded;
}

/**
 * Rounds each part so that together they make their sum, rounded once. All are rounded down, and the units left over
 * go to the largest remainders; among equal ones, to the earliest.
 */
export function roundParts(parts: readonly Fraction[]): number[] {
  const pieces = parts.map((part) => ({ ...split(part), denominator: part.denominator }));
  const leftOver = roundFraction(sumFractions(parts)) - Number(pieces.reduce((sum, { floor }) => sum + floor, 0n));
  const byRemainder = pieces.toSorted((a, b) => Number(b.rest * a.denominator - a.rest * b.denominator));
  const roundedUp = new Set(byRemainder.slice(0, leftOver));
  return pieces.map((piece) => Number(piece.floor) + (roundedUp.has(piece) ? 1 : 0));
}
