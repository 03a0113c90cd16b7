/*
 * Supplies actions whose paperwork carries an earlier date than the day they are entered, such as
 * expenses, deliveries, voided payments and ledger entries. Their dates usually come from
 * earlierDay, which counts back from the simulated today and stops at the first day in the
 * journal. The actions that use it take the whole computer, because it needs the till to look that
 * day up. A drawn date can fall in a month that has already been closed, which is the case these
 * actions bring about.
 */
import { addDays } from '../../../shared/days.ts';
import { buyerOf } from '../buyer.ts';
import { GOODS } from '../convergence/actions/catalogue.ts';
import { type Computer, type DomainActions, NothingToChoose } from '../convergence/computer.ts';
import { today } from '../today.ts';

/** A day of the last weeks, but none from before the shop began. */
export function earlierDay({ till }: Computer, daysAgo: number): string {
  // ISO dates sort as text in calendar order, so the second of the two is the later one. With a
  // first entry on 2026-01-19 and today 2026-01-25, 30 days ago would be 2025-12-26, and
  // 2026-01-19 is returned. The journal needs at least one entry for this limit to exist.
  const first = till.value<string>('SELECT MIN(entry_date) FROM journal_entries');
  return [addDays(today(), -daysAgo), first].sort()[1]!;
}

/** What people enter days later, with the day that is on its paper. The month may be over by then. */
export const lateActions: DomainActions = {
  actions: {
    'enter an expense of another day': (computer) => {
      const { shop, till, any, int } = computer;
      return shop.call('expenses.save', {
        category_id: any('expense_categories').id,
        amount: int(1, 9999),
        expense_date: earlierDay(computer, int(1, 30)),
        payment_method_id: till.methodId(int(0, 1) ? 'cash' : 'card'),
        from_drawer: int(0, 1) === 1,
      });
    },
    'correct an expense on its own day': ({ shop, till, any, int }) => {
      // The filter on category_id is what makes the non-null assertion below hold. The expense
      // keeps its own date, so the new amount may change an earlier month.
      const { id, category_id, expense_date } = any('expenses', 'category_id IS NOT NULL');
      return shop.call('expenses.save', {
        id,
        category_id: category_id!,
        amount: int(1, 9999),
        expense_date,
        payment_method_id: till.methodId(int(0, 1) ? 'cash' : 'card'),
      });
    },
    'void a payment on the day on which it was entered wrongly': (computer) => {
      const { id } = computer.any('customer_payments', 'amount > 0');
      const approved = { reason: 'Of another customer', authorized_by: computer.till.personId('owner') };
      // The day is drawn without looking at the payment's own date. A draw of 0 means today.
      const voided_on = earlierDay(computer, computer.int(0, 30));
      return computer.shop.call('payments.void', { id, ...approved, voided_on });
    },
    'bank the takings of another day': (computer) =>
      computer.shop.call('finance.bank', {
        amount: computer.int(1, 9000),
        date: earlierDay(computer, computer.int(1, 30)),
      }),
    'enter an asset that was bought weeks ago': (computer) =>
      computer.shop.call('finance.addAsset', {
        name: computer.unique('Shelf'),
        cost: computer.int(1000, 90_000),
        purchase_date: earlierDay(computer, computer.int(1, 40)),
        life_months: computer.int(1, 24),
      }),
    'enter the sale of an asset days later': (computer) =>
      computer.shop.call('finance.disposeAsset', {
        id: computer.any('fixed_assets', `status = 'active'`).id,
        proceeds: computer.int(0, 50_000),
        date: earlierDay(computer, computer.int(0, 9)),
      }),
    'receive a delivery of another day': async (computer) => {
      const { shop, any, int } = computer;
      const buyer = buyerOf(shop);
      // A function rather than a value, so that the two lines of the order get separate draws.
      const line = () => ({
        product_id: any('products', GOODS).id,
        quantity: int(1, 20),
        unit_cost: int(1, 999),
        tax_rate: int(0, 2) * 7.5,
      });
      const place = { supplier_id: any('suppliers').id, warehouse_id: shop.warehouseId };
      const order = await buyer.order([line(), line()], place);
      const received_on = earlierDay(computer, int(1, 14));
      // Receives each line in full by passing back the ordered quantities in the order of the
      // items. The delivery is dated 1 to 14 days ago, although the order was placed just now.
      await buyer.receive(
        order,
        order.items.map(({ quantity }) => quantity),
        { received_on, before_count: int(0, 1) === 1 },
      );
    },
    'type a count that was done on paper yesterday': async ({ shop, any, int }) => {
      const { id: product_id } = any('products', GOODS);
      const { id } = await shop.call('inventory.startCount', {
        kind: 'cycle',
        warehouse_id: shop.warehouseId,
        product_ids: [product_id],
      });
      const lines = shop.db
        .prepare<{ id: number; expected_quantity: number }>(
          'SELECT * FROM stock_count_items WHERE count_id = ?',
        )
        .all(id);
      // A count without lines has nothing to type in, so the action gives up in the same way as
      // when no record can be chosen.
      if (lines.length === 0) throw new NothingToChoose('Nothing to count');
      // The counted figure is the expected one, rounded, give or take 3, and never below zero:
      // 10.4 becomes 7 to 13, and 1 with a draw of -3 becomes 0. The age is 1 to 40 whole hours in
      // milliseconds. Completing comes after this, once the figures are saved.
      await shop.call('inventory.saveCountItems', {
        count_id: id,
        items: lines.map((line) => ({
          id: line.id,
          counted_quantity: Math.max(0, Math.round(line.expected_quantity) + int(-3, 3)),
          age: int(1, 40) * 3_600_000,
        })),
      });
      await shop.call('inventory.completeCount', { id });
    },
    'enter what was bought last month by hand': (computer) => {
      // The amount is drawn once and used on both sides, which keeps the entry balanced.
      const amount = computer.int(1, 9999);
      return computer.shop.call('accounting.postManual', {
        memo: 'Rent owed for last month',
        entry_date: earlierDay(computer, computer.int(1, 40)),
        lines: [
          { account: '6000', debit: amount },
          { account: '3000', credit: amount },
        ],
      });
    },
  },
};
