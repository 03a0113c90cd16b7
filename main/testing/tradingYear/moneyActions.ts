/*
 * Supplies actions that move money: refunds, payments, lay-bys, deposits, cheques, banking and
 * fixed assets. The prepare step creates the bank account in the ledger and for cheques, and the
 * banking of takings pays into the same account code. An action typically picks a record whose
 * state or balance allows the step, then draws an amount within what is owed or left. Where
 * several calls follow each other, the later ones use ids and balances returned by the earlier
 * ones, so their order matters. When nothing suits, the helpers throw NothingToChoose.
 */
import { OPEN_HELD_SALES } from '../../db/heldSales.ts';
import { atelierOf } from '../atelier.ts';
import { GOODS } from '../convergence/actions/catalogue.ts';
import { NAMED_CUSTOMERS } from '../convergence/actions/customers.ts';
import { cart, payForWork } from '../convergence/actions/sales.ts';
import { type Computer, type DomainActions, NothingToChoose } from '../convergence/computer.ts';
import type { Line } from '../till.ts';
import { today } from '../today.ts';
import { earlierDay } from './lateActions.ts';

/** Some payments are entered days after the money moved. */
const enteredLate = (computer: Computer, amount: number) => earlierDay(computer, amount % 9);

/**
 * Ledger code that ties the account made in prepare to the later banking of takings, so both must
 * use this constant.
 */
export const BANK = '1020';

/**
 * Picks one open lay-by at random. The rows are ordered by id so that the same draw finds the same
 * lay-by in a repeated run, and an empty list ends in NothingToChoose before an index is drawn.
 */
function openLayby({ shop, int }: Computer) {
  const laybys = shop.db
    .prepare<{ id: number; total: number }>(
      `SELECT id, total FROM ${OPEN_HELD_SALES} WHERE layby = 1 ORDER BY id`,
    )
    .all();
  if (laybys.length === 0) throw new NothingToChoose('No lay-by to choose from');
  return laybys[int(0, laybys.length - 1)]!;
}

/**
 * Records a cheque from a party that is not a customer and returns the new record, whose id the
 * caller needs to deposit and clear it. The unique number keeps cheques from different turns
 * apart.
 */
async function addCheque({ shop, any, unique, int }: Computer) {
  return shop.call('cheques.record', {
    direction: 'received',
    purpose: 'other',
    party_name: 'Tenant',
    cheque_no: unique('R'),
    amount: int(1, 9000),
    bank_account_id: any('bank_accounts').id,
  });
}

/** What only one computer does in the year of trading, beside the actions of every domain. */
export const moneyActions: DomainActions = {
  modules: ['accounting', 'cheques', 'layby'],
  prepare: async ({ shop }) => {
    // The ledger account comes first because the bank account refers to it by its code.
    await shop.call('accounting.saveAccount', { code: BANK, name: 'Current account', type: 'asset' });
    await shop.call('cheques.saveBankAccount', { name: 'Current account', ledger_code: BANK });
  },
  actions: {
    'take back a part of any sale': async ({ shop, till, any, int }) => {
      const { id, customer_id } = any('sales', `status <> 'voided'`);
      const { items } = await shop.call('sales.get', { id });
      // Gives 1 for a named customer and 0 for a walk-in. A sale without a customer also gives 0,
      // since comparing an id with NULL matches no row.
      const registered = till.value(
        'SELECT COUNT(*) FROM customers WHERE is_walk_in = 0 AND id = ?',
        customer_id,
      );
      // Credit needs a customer to hold it, so for others the third choice falls back to cash,
      // which then comes up two times in three.
      const method = ['cash', 'card', registered ? 'credit' : 'cash'][int(0, 2)]!;
      // Each line gives back 0.5 to 2 pieces, but no more than is left: with 3 sold and 2.5
      // returned, a draw of 1.5 is cut to 0.5. A line that was fully returned is sent with a
      // quantity of 0. Three refunds in four put the goods back into stock.
      await shop.call('sales.refund', {
        sale_id: id,
        items: items.map((item) => ({
          sale_item_id: item.id,
          quantity: Math.min(item.quantity - item.returned_quantity, int(1, 4) / 2),
        })),
        restock: int(0, 3) > 0,
        refund_method_id: till.methodId(method),
        reason: 'Not wanted',
        authorized_by: till.personId('owner'),
      });
    },
    'void any sale': ({ till, any }) => till.voidSale(any('sales', `status = 'completed'`).id),
    'pay on account': (computer) => {
      const { shop, till, any, int } = computer;
      const { id, account_balance } = any('customers', 'account_balance > 0');
      const payment_method_id = till.methodId(int(0, 1) ? 'cash' : 'card');
      // The filter on a positive balance keeps this range from being empty, and the customer never
      // pays more than is owed.
      const amount = int(1, account_balance);
      // The number of days follows from the amount and needs no further draw: 25 gives 25 % 9 = 7
      // days ago, and multiples of 9 give today.
      const paid_on = enteredLate(computer, amount);
      return shop.call('payments.record', { customer_id: id, amount, payment_method_id, paid_on });
    },
    'start a lay-by': async (computer) => {
      const { shop, till, any, int } = computer;
      const { lines, total } = cart(computer);
      // The deposit stays at least 1 below the total, so something is left to pay when the lay-by
      // ends.
      await shop.call('layby.create', {
        lines,
        total,
        deposit: int(1, total - 1),
        payment_method_id: till.methodId(int(0, 1) ? 'cash' : 'card'),
        customer_id: any('customers', NAMED_CUSTOMERS).id,
      });
    },
    'end a lay-by': async (computer) => {
      const { shop, till, int } = computer;
      const { id, total } = openLayby(computer);
      const { lines, customer, paid } = await shop.call('sales.resumeHeld', { id });
      // One lay-by in three is cancelled here, and the return keeps the payment and the sale below
      // from running on it.
      if (int(0, 2) === 0)
        return void (await shop.call('layby.cancel', { id, reason: 'Changed their mind' }));
      // Leaves at least 1 for the final sale. With a total of 1000 and 400 paid, the instalment is
      // 1 to 599; a draw of 250 leaves 350 due. If just 1 is open, there is no instalment and that
      // 1 is paid at the end.
      const instalment = total - paid > 1 ? int(1, total - paid - 1) : 0;
      if (instalment > 0)
        await shop.call('layby.pay', { id, amount: instalment, payment_method_id: till.methodId('cash') });
      const due = total - paid - instalment;
      // The held_sale_id ties this sale to the lay-by, so the till is handed just what remains due
      // instead of the full total.
      await till.sell(lines as Line[], [till.pay('cash', due)], {
        held_sale_id: id,
        customer_id: customer?.id,
      });
    },
    'sell what was quoted': async ({ shop, till, any }) => {
      const { id } = any('invoices', `status IN ('draft', 'sent')`);
      const { lines, customer_id } = await shop.call('invoices.toCart', { id });
      // No payment is handed over, so the whole invoice is sold on account to its customer.
      await till.sell(lines as Line[], [], { customer_id, invoice_id: id });
    },
    'take a deposit for any work': async ({ shop, till, int }) => {
      const works = (await shop.call('tradeWork.open', {})).filter(({ parts }) => parts.includes('deposit'));
      // With an empty list this is undefined whatever index is drawn, and the check below turns
      // that into NothingToChoose.
      const work = works[int(0, works.length - 1)];
      if (!work) throw new NothingToChoose('No work takes a deposit');
      const { kind, id } = work;
      const bill = await shop.call('tradeWork.bill', { kind, id, part: 'deposit', amount: int(1, 99) });
      const payments = [till.pay(int(0, 1) ? 'cash' : 'card', bill.due)];
      const taken = await shop.call('sales.checkout', { lines: bill.lines as Line[], payments });
      const approved = { reason: 'Wrong job', authorized_by: till.personId('owner') };
      // A checkout can have other outcomes than a deposit, so the kind is tested before the
      // deposit's id is read. About one deposit in three is then voided.
      if (taken.kind === 'deposit' && int(0, 2) === 0)
        await shop.call('deposits.void', { id: taken.deposit.id, ...approved });
    },
    'cancel laundry': ({ shop, any, int }) =>
      shop.call('laundry.cancel', {
        id: any('laundry_tickets', `status = 'received'`).id,
        refund: int(0, 1) === 1,
      }),
    'cancel a pre-order': ({ shop, any, int }) =>
      shop.call('rtw.cancelPreorder', {
        id: any('preorders', `status IN ('waiting', 'ready')`).id,
        reason: 'Too late',
        refund_as: int(0, 1) ? 'cash' : 'store_credit',
      }),
    'finish a bespoke order': async (computer) => {
      const { id, order_no } = computer.any('atelier_orders', `status = 'open'`);
      // A failed scan is ignored on purpose, so the balance is still asked for when the order
      // could not be moved to ready.
      await atelierOf(computer.shop)
        .scan(order_no, 'ready')
        .catch(() => {});
      await payForWork(computer, { kind: 'atelier_order', id, part: 'balance' });
    },
    'top a gift card up': ({ shop, any, int }) =>
      shop.call('giftcards.topUp', { id: any('gift_cards').id, amount: int(1, 900) }),
    'pay a supplier': (computer) => {
      const { shop, any, int } = computer;
      const { id, balance } = any('suppliers', 'balance > 0');
      // Paying at most the balance keeps the supplier from being overpaid. The discount is a
      // fiftieth rounded down: 120 gives 2, and anything below 50 gives 0. Tax withheld is 0 or 5
      // percent.
      const amount = int(1, balance);
      return shop.call('suppliers.pay', {
        supplier_id: id,
        amount,
        paid_on: enteredLate(computer, amount),
        discount: Math.floor(amount / 50),
        withholding_rate: int(0, 1) * 5,
      });
    },
    async 'pay a supplier from the drawer, who returns what was too much'({ shop, till, any, int }) {
      const cash = { payment_method_id: till.methodId('cash'), from_drawer: true };
      const supplier_id = any('suppliers', 'balance > 0').id;
      // The amount is drawn without regard to the debt, so it may be too much. Paying 500 on a
      // debt of 300 returns a balance of -200, and the second call takes those 200 back into the
      // drawer.
      const { balance } = await shop.call('suppliers.pay', { supplier_id, amount: int(1, 900), ...cash });
      if (balance < 0)
        await shop.call('suppliers.pay', { supplier_id, amount: -balance, refund: true, ...cash });
    },
    'pay two bills with one transfer, less what came back': async ({ shop, till, any, int }) => {
      // Finds named customers with at least two sales that are still owed, because the steps below
      // need two bills. GROUP BY 1 groups by the first selected column, the customer.
      const twoBills = `SELECT customer_id FROM sales WHERE balance_due > 1 AND status <> 'voided'
        AND customer_id IN (SELECT id FROM customers WHERE is_walk_in = 0) GROUP BY 1 HAVING COUNT(*) > 1`;
      const { id: customer_id } = any('customers', `id IN (${twoBills})`);
      const open = await shop.call('receivables.openSales', { customer_id });
      const [first, second] = [open.at(-1)!, open.at(-2)!];
      const { items } = await shop.call('sales.get', { id: first.id });
      // Keeps items of which something can still be returned and which cost something. If none is
      // left, the refund is skipped and both bills are paid as they stand.
      const left = items.filter((item) => item.quantity > item.returned_quantity && item.line_total > 0);
      const item = left[int(0, left.length - 1)];
      if (item)
        await shop.call('sales.refund', {
          sale_id: first.id,
          items: [{ sale_item_id: item.id, quantity: item.quantity - item.returned_quantity }],
          refund_method_id: till.methodId('credit'),
          reason: 'Broken',
          authorized_by: till.personId('owner'),
        });
      // Read from the database after the refund, because the figures fetched earlier no longer
      // count what came back. Bills of 500 and 300 with 120 refunded on the first give 380 + 300 =
      // 680.
      const due = (id: number) => till.value('SELECT balance_due FROM sales WHERE id = ?', id);
      const amount = due(first.id) + due(second.id);
      const transfer = { customer_id, amount, payment_method_id: till.methodId('transfer') };
      // The transfer names the second bill as long as something is owed on it, and otherwise names
      // no bill.
      await shop.call('payments.record', { ...transfer, sale_id: due(second.id) ? second.id : null });
    },
    'take back a lay-by instalment': async (computer) => {
      const [payment] = await computer.shop.call('layby.payments', { id: openLayby(computer).id });
      await computer.shop.call('layby.voidPayment', { id: payment!.id });
    },
    'send goods back to a supplier without an order': ({ shop, any, int }) => {
      const item = { product_id: any('products', GOODS).id, quantity: int(1, 3), unit_cost: int(1, 900) };
      const items = [{ ...item, tax_rate: int(0, 1) * 7.5 }];
      return shop.call('purchasing.returnToSupplier', {
        ...{ supplier_id: any('suppliers').id, reason: 'Empties', items },
      });
    },
    'bank the takings': ({ shop, int }) => shop.call('finance.bank', { amount: int(1, 90_000), to: BANK }),
    'put cash into the drawer or take it out': ({ shop, int }) => {
      const kind = int(0, 1) ? 'cash_in' : 'cash_out';
      const amount = int(1, 50);
      // Whether the money is the owner's follows from the amount without another draw: 20 is, 21
      // is not.
      return shop.call('cash.movement', { kind, amount, reason: 'Change', is_owners: amount % 2 === 0 });
    },
    'have a cheque cleared': async (computer) => {
      // A new cheque is recorded each time, so this does not wait for one in the right state. It
      // has to be deposited before it can clear.
      const { id } = await addCheque(computer);
      await computer.shop.call('cheques.deposit', { id, bank_account_id: computer.any('bank_accounts').id });
      await computer.shop.call('cheques.clear', { id });
    },
    'have a customer’s cheque cleared or bounced': async ({ shop, any, unique, int }) => {
      const customer = any('customers', 'account_balance > 0');
      const bank_account_id = any('bank_accounts').id;
      const amount = int(1, customer.account_balance);
      const cheque = { direction: 'received', cheque_no: unique('A'), amount, customer_id: customer.id };
      const { id } = await shop.call('cheques.record', cheque);
      await shop.call('cheques.deposit', { id, bank_account_id });
      // Zero counts as false, so one cheque in three bounces and the other two clear. Both follow
      // the deposit, and the amount never exceeds what the customer owed.
      if (int(0, 2)) await shop.call('cheques.clear', { id });
      else await shop.call('cheques.bounce', { id, reason: 'No funds' });
    },
    'have a supplier’s cheque bounce': ({ shop, any }) =>
      shop.call('cheques.bounce', {
        id: any('cheques', `direction = 'issued' AND status = 'pending'`).id,
        reason: 'Unsigned',
      }),
    'buy a fixed asset': ({ shop, unique, int }) =>
      shop.call('finance.addAsset', {
        name: unique('Asset'),
        cost: int(1000, 90_000),
        salvage: int(0, 900),
        purchase_date: today(),
        life_months: int(1, 36),
      }),
    'sell a fixed asset': ({ shop, any, int }) =>
      shop.call('finance.disposeAsset', {
        id: any('fixed_assets', `status = 'active'`).id,
        proceeds: int(0, 50_000),
      }),
    'receive a batch': async ({ shop, till, unique, int }) => {
      // Stock starts at 0 so that what is on hand comes from the two batches alone: 12 and 30 make
      // 42.
      const usual = { name: unique('Syrup'), opening_stock: 0, track_batches: true };
      const { id } = await till.product(usual);
      for (const quantity of [int(5, 50), int(5, 50)])
        await shop.call('products.saveBatch', { product_id: id, batch_no: unique('L'), quantity });
    },
  },
};
