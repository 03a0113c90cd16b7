import { currentT } from '../../core/language.ts';
import { minorUnits, type TypedAmount } from '../../kit/index.ts';

/** For a form's `check`: a message for each of these fields that holds an amount below 0. */
export function negativeAmounts<Name extends string>(amounts: Record<Name, TypedAmount>) {
  const negative = Object.entries<TypedAmount>(amounts).filter(([, amount]) => minorUnits(amount) < 0);
  const message = currentT().t('trades.amount_negative');
  return Object.fromEntries(negative.map(([name]) => [name, message])) as Partial<Record<Name, string>>;
}
