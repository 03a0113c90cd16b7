import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import { invalid } from '../../errors.ts';

/** A rate or price times a count may pass the largest amount, although each of them is allowed. */
export function checkedCost(amount: number): number {
  if (amount > LARGEST_AMOUNT) throw invalid(msg('errors.production.cost_too_large'));
  return amount;
}
