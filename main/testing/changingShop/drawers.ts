/*
 * Moves cash in and out of open drawers and closes shifts while trading goes on. An entry in
 * books.drawers lasts as long as the shift and holds the cash expected in it, so both steps have
 * to keep it in line with what they ask of the shop.
 */
import type { ChangingShop } from '../changingShop.ts';

export async function moveCash(trading: ChangingShop) {
  const as = trading.who('cash.movement');
  const kind = trading.random.pick(['cash_in', 'cash_out'] as const);
  const amount = trading.random.whole(1, 2000);
  if (trading.chance(0.3)) {
    // The owner does the banking, but the money leaves the drawer of the person drawn above.
    const banked = trading.call('owner', 'finance.bank', { amount, drawer: trading.shiftOf(as) });
    await trading.when(trading.books.modules.accounting, banked);
    return trading.cash(as, -amount);
  }
  const is_owners = trading.chance(0.3);
  await trading.call(as, 'cash.movement', { kind, amount, reason: 'Change', is_owners });
  trading.cash(as, kind === 'cash_in' ? amount : -amount);
}

/** A supervisor closes somebody's shift in the middle of the day, and they may go on with a new one. */
export async function changeShift(trading: ChangingShop) {
  const { drawers } = trading.books;
  const as = trading.any(Object.keys(drawers));
  // With a single drawer open the step is skipped, so closing one never leaves the shop without
  // any.
  if (!as || Object.keys(drawers).length < 2) return;
  const difference = trading.random.whole(-5, 5);
  const { shift } = await trading.call('owner', 'cash.closeShift', {
    shift_id: trading.shiftOf(as),
    actual_cash: Math.max(0, drawers[as]! + difference),
  });
  // In a nearly empty drawer the count may have been cut off at zero: 3 expected with a difference
  // of -5 counts 0, which is only -3. Above 5 that can't happen.
  if (drawers[as]! > 5 && shift.difference !== difference)
    trading.say(`Shift of ${as} is off by ${shift.difference}, not ${difference}`);
  delete drawers[as];
  const person = trading.people.find(({ username }) => username === as)!;
  if (person.works && trading.may(person, 'cash.shift')) await trading.openShift(as);
}
