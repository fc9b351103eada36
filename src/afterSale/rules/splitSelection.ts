import { sumQuantities } from '@/sales/rules/quantities';

/** A line with the units that are still to pay, and how many of those are in the current part. */
export interface OfferedUnits {
  readonly left: number;
  readonly chosen: number;
  /** Its quantity was typed, as a weight is, and it is never divided. */
  readonly isWhole: boolean;
}

export function oneMore({ left, chosen, isWhole }: OfferedUnits): number {
  return isWhole ? left : Math.min(left, sumQuantities(chosen, 1));
}

export function oneLess({ chosen, isWhole }: OfferedUnits): number {
  return isWhole ? 0 : Math.max(0, sumQuantities(chosen, -1));
}
