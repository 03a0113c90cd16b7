/*
 * Sells, voids, refunds and changes shifts at random on a computer of the convergence test.
 * `prepare` opens the shifts and switches loyalty on before the first action. The selling actions
 * draw their lines from `cart`, while the undoing ones look up a completed sale with `any`, which
 * ends the action without failing when there is none.
 */
import { computeCartTotals } from '../../../../shared/sales/cart.ts';
import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { billedLines } from '../../till.ts';
import type { Computer, DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';
import { NAMED_CUSTOMERS } from './customers.ts';

/** A few products and variants, some of them weighed, taxed or discounted. */
export function cart({ till, any, int }: Computer) {
  // One to four lines, each of 0.25 to 3 in steps of a quarter, because a whole number from 1 to
  // 12 is divided by 4.
  const lines = Array.from({ length: int(1, 4) }, () => {
    const shirt = int(0, 2) === 0 ? any('product_variants') : null;
    const product = shirt ? any('products', `id = ${shirt.product_id}`) : any('products', GOODS);
    // `||` and not `??`, so a variant whose own price is null or 0 sells at the price of its
    // product.
    const unit_price = shirt?.selling_price || product.selling_price;
    return till.line({ ...product, selling_price: unit_price }, int(1, 12) / 4, {
      variant_id: shirt?.id,
      tax_rate: [0, 7.5, 20][int(0, 2)],
      tax_inclusive: int(0, 1) === 1,
      discount_percent: [0, 0, 12.5][int(0, 2)],
    });
  });
  return { lines, total: computeCartTotals(lines).total };
}

/** Bills a part of some trade work and pays it in cash. */
export async function payForWork({ shop, till }: Computer, work: ChannelInput<'tradeWork.bill'>) {
  // The bill gives both the lines and the amount. What is paid is its `due`, not a sum made here
  // from the lines.
  const bill = await shop.call('tradeWork.bill', work);
  const lines = billedLines(bill);
  return shop.call('sales.checkout', { lines, payments: [till.pay('cash', bill.due)] });
}

export const salesActions: DomainActions = {
  modules: ['loyalty'],
  prepare: async ({ shop, till }) => {
    await till.openShifts();
    // 'sell with tax, discounts and points' counts on this value of 2 when it works out the total,
    // so the two must change together.
    await shop.call('settings.update', { loyalty: { enabled: true, redemption_value: 2 } });
  },
  actions: {
    'sell for cash': (computer) => {
      const { lines, total } = cart(computer);
      return computer.till.sell(lines, [computer.till.pay('cash', total)], { as: 'manager' });
    },
    'sell on credit': (computer) => {
      const customer_id = computer.any('customers', NAMED_CUSTOMERS).id;
      return computer.till.sell(cart(computer).lines, [computer.till.pay('card', 100)], { customer_id });
    },
    'sell with tax, discounts and points': async (computer) => {
      const { lines } = cart(computer);
      const customer = computer.any('customers', NAMED_CUSTOMERS);
      const redeem_points = Math.min(customer.loyalty_points, 5);
      // The total has to be known before the sale, so the worth of the points is taken off here: 5
      // points lower it by 10.
      const { total } = computeCartTotals(lines, { orderDiscountAmount: 2 * redeem_points });
      const paid = computer.int(0, total);
      // A draw of 0 sends an empty list of payments, not a payment of nothing.
      const payments = paid > 0 ? [computer.till.pay(computer.int(0, 1) ? 'cash' : 'card', paid)] : [];
      await computer.till.sell(lines, payments, { customer_id: customer.id, redeem_points });
    },
    'void a sale': ({ till, any }) =>
      till.voidSale(any('sales', `status = 'completed' AND source = 'pos'`).id),
    'void the sale of some work': ({ till, any }) =>
      till.voidSale(any('sales', `status = 'completed' AND source <> 'pos'`).id),
    'take back the last line of a sale': ({ shop, till, any }) => {
      const { id } = any('sales', `status = 'completed' AND source = 'pos'`);
      const sale_item_id = till.value('SELECT MAX(id) FROM sale_items WHERE sale_id = ?', id);
      const approved = { reason: 'Not wanted', authorized_by: till.personId('owner') };
      return shop.call('sales.refund', { sale_id: id, items: [{ sale_item_id, quantity: 1 }], ...approved });
    },
    'take goods back onto an account': ({ till, shop, any }) => {
      // The refund goes to the `credit` method, so only sales with a named customer are looked at.
      const registered = `customer_id IN (SELECT id FROM customers WHERE ${NAMED_CUSTOMERS})`;
      const { id } = any('sales', `status = 'completed' AND source = 'pos' AND ${registered}`);
      const sale_item_id = till.value('SELECT MAX(id) FROM sale_items WHERE sale_id = ?', id);
      const approved = { reason: 'Exchange', authorized_by: till.personId('owner') };
      const onto = { refund_method_id: till.methodId('credit') };
      return shop.call('sales.refund', {
        sale_id: id,
        items: [{ sale_item_id, quantity: 1 }],
        ...approved,
        ...onto,
      });
    },
    'change shifts': async ({ shop, till }) => {
      // Counts just what the till expects, with 0 in place of a missing or negative amount.
      const actual_cash = Math.max(0, (await till.expectedCash('manager')) ?? 0);
      await shop.call('cash.closeShift', { actual_cash }, { as: 'manager' });
      // 'sell for cash' works as the manager, so the manager needs an open shift again.
      await till.openShifts(['manager']);
    },
  },
};
