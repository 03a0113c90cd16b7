import { minorUnits, type TypedAmount } from '../../../kit/index.ts';

/** An empty field is no amount, which is not the same as 0. */
export function optionalAmount(typed: TypedAmount): number | null {
  return typed === null ? null : minorUnits(typed);
}
