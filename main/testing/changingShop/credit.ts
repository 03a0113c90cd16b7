/*
 * Plays random steps around what customers owe: paying on account, taking back such a payment or
 * the cash given with a sale, and cheques. The shop is called first and trading.books is moved by
 * the same amounts afterwards, so a call that throws leaves those figures as they were. Money
 * coming in is booked by notePaid and money taken back by takePaymentBack, which mirror each
 * other.
 */
import type { ChangingShop } from '../changingShop.ts';
import type { Paid } from './records.ts';

export async function payOnAccount(trading: ChangingShop) {
  const customer_id = trading.any(trading.customers.filter((id) => trading.books.owed[id]! > 0));
  // Only customers with a debt above zero are drawn, so the range below, from 1 to the debt, is
  // never empty.
  if (!customer_id || !('owner' in trading.books.drawers)) return;
  const amount = trading.random.whole(1, trading.books.owed[customer_id]!);
  const isCash = trading.chance(0.5);
  const { id } = await trading.call('owner', 'payments.record', {
    customer_id,
    amount,
    payment_method_id: trading.till.methodId(isCash ? 'cash' : 'transfer'),
  });
  // A transfer lowers the debt without touching the drawer: 500 by transfer gives amount 500 and
  // cash 0, while 500 in cash gives 500 for both.
  notePaid(trading, { id, customer: customer_id, amount, cash: isCash ? amount : 0 });
}

function notePaid(trading: ChangingShop, paid: Paid) {
  trading.cash('owner', paid.cash);
  trading.books.owed[paid.customer]! -= paid.amount;
  trading.show('on account', paid.amount);
  trading.books.paid.push(paid);
  // The books don't record which sale the money went to, so all of the customer's sales count as
  // settled, and voidSale passes them over.
  for (const sale of trading.books.sales) if (sale.customer === paid.customer) sale.settled = true;
}

export async function voidPayment(trading: ChangingShop) {
  const paid = trading.any(trading.books.paid);
  if (!paid || !('owner' in trading.books.drawers)) return;
  await takePaymentBack(trading, paid, 'account');
  // Compared by identity, so a different payment with the same figures stays in the list.
  trading.books.paid = trading.books.paid.filter((other) => other !== paid);
}

/** What a customer paid with the sale itself. */
export async function voidTender(trading: ChangingShop) {
  const sold = trading.any(trading.books.sales.filter(({ customer, cash }) => customer && cash));
  if (!sold || !('owner' in trading.books.drawers)) return;
  const id = trading.till.value(
    'SELECT id FROM sale_payments WHERE sale_id = ? AND payment_method_id = ?',
    sold.id,
    trading.till.methodId('cash'),
  );
  await takePaymentBack(
    trading,
    { id, customer: sold.customer!, amount: sold.cash, cash: sold.cash },
    'sale',
    trading.till.drawerThatTook('sales', sold.id, 'owner'),
  );
  // What was paid becomes owed: cash 300 and credit 200 turn into cash 0 and credit 500. The
  // credit has to be raised before the cash is cleared, or nothing would be added.
  sold.credit += sold.cash;
  sold.cash = 0;
  sold.settled = true;
}

async function takePaymentBack(
  trading: ChangingShop,
  { id, customer, amount, cash }: Paid,
  kind: 'account' | 'sale',
  drawer = 'owner',
) {
  const authorized_by = trading.till.personId('owner');
  await trading.call('owner', 'payments.void', { id, kind, reason: 'Entered wrongly', authorized_by });
  trading.books.owed[customer]! += amount;
  trading.show('on account', -amount);
  trading.cash(drawer, -cash);
}

/** It pays once the bank has the money. */
export async function cheque(trading: ChangingShop) {
  const { books } = trading;
  const on = books.modules.cheques;
  const cheque = trading.chance(0.6) ? trading.any(books.cheques) : undefined;
  if (!cheque) {
    const customer = trading.any(trading.customers.filter((id) => books.owed[id]! > 0));
    if (!customer) return;
    const amount = trading.random.whole(1, books.owed[customer]!);
    const cheque_no = `${trading.log.length}`;
    const written = { direction: 'received', cheque_no, amount, customer_id: customer } as const;
    const { id } = await trading.when(on, trading.call('owner', 'cheques.record', written));
    const bank_account_id = trading.till.value<number>('SELECT id FROM bank_accounts');
    await trading.call('owner', 'cheques.deposit', { id, bank_account_id });
    // The debt stays as it is while the cheque is with the bank. Only clearing it books the
    // payment.
    books.cheques.push({ id, customer, amount });
    return;
  }
  const { id, customer, amount } = cheque;
  if (trading.chance(0.3))
    await trading.when(on, trading.call('owner', 'cheques.bounce', { id, reason: 'No funds' }));
  else {
    const { payment_id } = await trading.when(on, trading.call('owner', 'cheques.clear', { id }));
    // The money reaches the bank and not a drawer, so cash is 0 and only the debt falls.
    notePaid(trading, { id: payment_id!, customer, amount, cash: 0 });
  }
  // Bounced or cleared, the cheque is finished and can't be drawn again.
  books.cheques = books.cheques.filter((other) => other !== cheque);
}
