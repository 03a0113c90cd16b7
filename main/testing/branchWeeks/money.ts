/*
 * Plays the steps that move money outside a sale: payments on account, the owner's cash, gift
 * cards, expenses and the handover of a drawer. A step makes its call, moves the expected cash of
 * a drawer with week.cash if notes changed hands, and gives week.happen the signed amounts for the
 * figures. Cash coming in is positive in 'ledger 1000', cash going out negative. Where a step
 * can't go on without a debtor, an earlier payment or a free colleague, it returns false before
 * any call.
 */
import type { Code } from '../branches.ts';
import type { BranchWeeks } from '../branchWeeks.ts';
import type { Card, Expense, Paid } from './records.ts';

export async function payOnAccount(week: BranchWeeks, on: number, as: string, branch: Code) {
  // The filter leaves customers who owe something as far as this computer knows, which also keeps
  // the range for the amount valid. Somebody who owes 300 pays between 1 and 300.
  const customer = week.any(week.customers.filter(({ uuid }) => week.figure(on, `balance ${uuid}`) > 0));
  if (!customer) return false;
  const amount = week.random.whole(1, week.figure(on, `balance ${customer.uuid}`));
  const method = week.random.pick(['cash', 'card']);
  await week.call(on, as, branch, 'payments.record', {
    customer_id: week.id(on, 'customers', customer.uuid),
    amount,
    payment_method_id: week.tills[on]!.methodId(method),
  });
  // A card payment lowers the debt just the same, but leaves the drawer and 'ledger 1000' alone.
  if (method === 'cash') week.cash(on, as, branch, amount);
  // The newest row is taken for the payment just made, so no other payment may be recorded in
  // between.
  const uuid = week.tills[on]!.value<string>('SELECT uuid FROM customer_payments ORDER BY id DESC LIMIT 1');
  const made: Paid = { uuid, customer: customer.uuid, amount, method, history: [] };
  week.happen(
    on,
    `${amount} on account at ${branch}`,
    {
      [`balance ${customer.uuid}`]: -amount,
      [`${week.day} ${branch} on account`]: amount,
      'ledger 1100': -amount,
      'ledger 1000': method === 'cash' ? amount : 0,
    },
    made,
  );
  week.paid.push(made);
}

/** A payment that was entered wrongly is taken back where somebody notices it: its cash leaves a drawer there. */
export async function voidPayment(week: BranchWeeks, on: number, as: string, branch: Code) {
  const paid = week.any(week.paid.filter((one) => week.knows(on, one)));
  if (!paid) return false;
  const { customer, amount, method } = paid;
  const id = week.id(on, 'customer_payments', paid.uuid);
  // The cash may have to leave another drawer than that of the person who voids, so the drawer
  // found here takes the place of `as` below.
  const drawer = week.tills[on]!.drawerThatTook('customer_payments', id, as, branch);
  await week.call(on, as, branch, 'payments.void', {
    id,
    reason: 'Entered wrongly',
    authorized_by: week.userId(on, as),
  });
  if (method === 'cash') week.cash(on, drawer, branch, -amount);
  // The reversal counts for today and for the branch where it is done, not for the day and branch
  // of the payment. If 120 was paid at one branch yesterday and is voided at another today, the
  // second gets -120 on account today.
  week.happen(on, `${amount} on account taken back at ${branch}`, {
    [`balance ${customer}`]: amount,
    [`${week.day} ${branch} on account`]: -amount,
    'ledger 1100': amount,
    'ledger 1000': method === 'cash' ? -amount : 0,
  });
  // Once out of the list, the payment can't be picked and voided again.
  week.paid = week.paid.filter((one) => one !== paid);
}

/** The owner takes money out of a drawer, or puts some in. */
export async function ownersCash(week: BranchWeeks, on: number, as: string, branch: Code) {
  const amount = week.random.whole(1, 20) * 100;
  const kind = week.random.pick(['cash_in', 'cash_out'] as const);
  // The sign is settled once and serves both the drawer and the ledger. Nothing here looks at what
  // the drawer holds, so taking money out may bring the expected cash below zero; handOver turns
  // such a drawer down.
  const paidIn = kind === 'cash_in' ? amount : -amount;
  await week.call(on, as, branch, 'cash.movement', { kind, amount, reason: 'Family', is_owners: true });
  week.cash(on, as, branch, paidIn);
  week.happen(on, `owner ${paidIn}`, { 'ledger 1000': paidIn });
}

/**
 * Tops up a gift card that this computer knows, or issues a new card or voucher. Without a known
 * gift card it is always a new one. The card gains its full worth even when nobody paid for it;
 * then the drawer and 'ledger 1000' stay as they are.
 */
export async function sellCard(week: BranchWeeks, on: number, as: string, branch: Code) {
  // Vouchers are left out because only gift cards are topped up here.
  const card = week.any(week.cards.filter((one) => one.kind === 'gift' && week.knows(on, one)));
  const amount = week.random.whole(5, 50) * 100;
  const paid = week.chance(0.5) ? 'cash' : 'not';
  const cash = { 'ledger 1000': paid === 'cash' ? amount : 0 };
  if (card && week.chance(0.4)) {
    await week.call(on, as, branch, 'giftcards.topUp', {
      id: week.id(on, 'gift_cards', card.uuid),
      amount,
      paid,
    });
    week.happen(on, `topped up ${amount}`, { [`card ${card.uuid}`]: amount, ...cash });
  } else {
    const kind = week.random.pick(['gift', 'voucher'] as const);
    const { id, code } = await week.call(on, as, branch, 'giftcards.issue', {
      amount,
      kind,
      paid,
    });
    const made: Card = { uuid: week.uuid(on, 'gift_cards', id), code, kind, history: [] };
    week.happen(on, `issued ${kind} ${amount}`, { [`card ${made.uuid}`]: amount, ...cash }, made);
    week.cards.push(made);
  }
  if (paid === 'cash') week.cash(on, as, branch, amount);
}

/**
 * Deletes or corrects an earlier expense, or else enters a new one. Changes to an earlier expense
 * count for its own day and branch, whatever today is and wherever the change is made.
 */
export async function spend(week: BranchWeeks, on: number, as: string, branch: Code) {
  const stored = week.chance(0.3) ? week.any(week.expenses.filter((one) => week.knows(on, one))) : undefined;
  const till = week.tills[on]!;
  const amount = week.random.whole(1, 500);
  const category_id = till.value('SELECT id FROM expense_categories ORDER BY name LIMIT 1');
  if (stored) {
    const id = week.id(on, 'expenses', stored.uuid);
    if (week.chance(0.5)) {
      await week.call(on, as, branch, 'expenses.delete', { id });
      week.happen(
        on,
        'expense deleted',
        { [`${stored.day} ${stored.branch} expenses`]: -stored.amount, 'ledger 1000': stored.amount },
        stored,
      );
      week.expenses = week.expenses.filter((one) => one !== stored);
    } else {
      await week.call(on, as, branch, 'expenses.save', {
        id,
        category_id,
        amount,
        payment_method_id: till.methodId('cash'),
        expense_date: stored.day,
      });
      // The figures get the difference, not the new amount: 300 corrected to 120 adds -180 to the
      // expenses and 180 to 'ledger 1000'.
      week.happen(
        on,
        'expense corrected',
        {
          [`${stored.day} ${stored.branch} expenses`]: amount - stored.amount,
          'ledger 1000': stored.amount - amount,
        },
        stored,
      );
      // This has to come after the event, since the differences above are reckoned from the old
      // amount and would otherwise be zero.
      stored.amount = amount;
    }
    return;
  }
  const from_drawer = week.chance(0.5);
  await week.call(on, as, branch, 'expenses.save', {
    category_id,
    amount,
    from_drawer,
    payment_method_id: till.methodId('cash'),
    expense_date: week.day,
  });
  // Both ways of paying lower 'ledger 1000' below, but the drawer is touched only if the money
  // came out of it.
  if (from_drawer) week.cash(on, as, branch, -amount);
  const made: Expense = {
    uuid: till.value<string>('SELECT uuid FROM expenses ORDER BY id DESC LIMIT 1'),
    branch,
    day: week.day,
    amount,
    history: [],
  };
  week.happen(
    on,
    `expense ${amount}`,
    { [`${week.day} ${branch} expenses`]: amount, 'ledger 1000': -amount },
    made,
  );
  // What a drawer paid stays as it is.
  if (!from_drawer) week.expenses.push(made);
}

/** The drawer's cash goes to whoever comes next, less what is brought to the bank. */
export async function handOver(week: BranchWeeks, on: number, as: string, branch: Code) {
  // The next person must be somebody else at this branch without an open drawer on this computer,
  // because a new shift is opened for them at the end.
  const next = week.any(
    week.staff(branch).filter((one) => one !== as && !week.drawers.has(week.drawer(on, one, branch))),
  );
  if (!next) return false;
  // The caller must see to it that `as` has an open drawer here. From now on the local `cash`
  // follows what is left in it; the entry in week.drawers is dropped once the shift is closed.
  let cash = week.drawers.get(week.drawer(on, as, branch))!;
  if (cash < 0) return false;
  // At most half goes to the bank, rounded down to a whole amount: 501 in the drawer allows up to
  // 250.
  const banked = week.random.whole(0, Math.floor(cash / 2));
  if (banked > 0) {
    await week.call(on, as, branch, 'cash.movement', {
      kind: 'cash_out',
      amount: banked,
      reason: 'To the bank',
    });
    await week.call(on, 'owner', branch, 'finance.bank', { amount: banked });
    week.happen(on, `banked ${banked}`, { 'ledger 1000': -banked });
    cash -= banked;
  }
  // Three draws in five count exactly right, one finds 7 too much and one 3 too little.
  const off = week.random.pick([0, 0, 0, 7, -3]);
  // A count can't be negative. With 2 in the drawer and a draw of -3 it is 0, so the difference is
  // -2; that is why the checks below use counted - cash instead of off.
  const counted = Math.max(0, cash + off);
  const { shift } = await week.call(on, as, branch, 'cash.closeShift', { actual_cash: counted });
  if (shift.difference !== counted - cash)
    week.say(`Shift of ${as}: ${shift.difference}, should be ${counted - cash}`);
  week.happen(on, 'shift closed', { 'ledger 1000': counted - cash });
  week.drawers.delete(week.drawer(on, as, branch));
  // The next shift starts from what was counted, so a surplus or shortage stays with the shift
  // that is closed and isn't carried over.
  await week.call(on, next, branch, 'cash.openShift', { opening_float: counted });
  week.drawers.set(week.drawer(on, next, branch), counted);
}
