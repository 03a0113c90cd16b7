import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import type { Computer, DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';
import { NAMED_CUSTOMERS } from './customers.ts';

function cart({ till, any, int }: Computer) {
  const lines = Array.from({ length: int(1, 3) }, () => till.line(any('products', GOODS), int(1, 3)));
  return { lines, total: lines.reduce((sum, line) => sum + line.quantity * line.unit_price, 0) };
}

/** Bills a part of some trade work and pays it in cash. */
export async function payForWork({ shop, till }: Computer, work: ChannelInput<'tradeWork.bill'>) {
  const bill = await shop.call('tradeWork.bill', work);
  const lines = bill.lines.map(({ key, product_id, name, quantity, unit_price, source }) => ({
    key,
    product_id,
    name,
    quantity,
    unit_price,
    source,
  }));
  return shop.call('sales.checkout', { lines, payments: [till.pay('cash', bill.due)] });
}

export const salesActions: DomainActions = {
  prepare: ({ till }) => till.openShifts(),
  actions: {
    'sell for cash': (computer) => {
      const { lines, total } = cart(computer);
      return computer.till.sell(lines, [computer.till.pay('cash', total)], { as: 'cashier' });
    },
    'sell on credit': (computer) => {
      const customer_id = computer.any('customers', NAMED_CUSTOMERS).id;
      return computer.till.sell(cart(computer).lines, [computer.till.pay('card', 100)], { customer_id });
    },
    'void a sale': ({ till, any }) =>
      till.voidSale(any('sales', `status = 'completed' AND source = 'pos'`).id),
    'take back the last line of a sale': ({ shop, till, any }) => {
      const { id } = any('sales', `status = 'completed' AND source = 'pos'`);
      const sale_item_id = till.value('SELECT MAX(id) FROM sale_items WHERE sale_id = ?', id);
      const approved = { reason: 'Not wanted', authorized_by: till.personId('owner') };
      return shop.call('sales.refund', { sale_id: id, items: [{ sale_item_id, quantity: 1 }], ...approved });
    },
    'take goods back onto an account': ({ till, shop, any }) => {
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
      const actual_cash = Math.max(0, (await till.expectedCash('manager')) ?? 0);
      await shop.call('cash.closeShift', { actual_cash }, { as: 'manager' });
      await till.openShifts(['manager']);
    },
  },
};
