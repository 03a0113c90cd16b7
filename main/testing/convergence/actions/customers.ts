/*
 * Adds, renames and deletes customers, and works on what they owe, pay and hold: payments, points,
 * group prices, gift cards and quotes. A step finds its customer, sale or card by a condition in
 * SQL and passes the id on. Conditions keep a step to rows that suit it, such as a deletion to
 * customers with no positive balance. Voided payments also name the owner as the one who
 * authorized them.
 */
import type { DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';

/**
 * Shuts out the walk-in customer. Other action files use this condition too wherever work must
 * belong to a real customer record.
 */
export const NAMED_CUSTOMERS = 'is_walk_in = 0';

export const customerActions: DomainActions = {
  actions: {
    'add a customer': ({ till, unique }) => till.customer({ name: unique('Customer') }),
    'rename a customer': ({ shop, any, unique }) =>
      shop.call('customers.save', { id: any('customers', NAMED_CUSTOMERS).id, name: unique('Customer') }),
    'take over what a customer owed before': ({ shop, any, int }) => {
      const { id, name } = any('customers', NAMED_CUSTOMERS);
      // The draw gives 0, 1000, 2000 or 3000, so an earlier debt may also be set back to nothing.
      return shop.call('customers.save', { id, name, owed_before: int(0, 3) * 1000 });
    },
    'delete a customer who owes nothing': ({ shop, any }) =>
      shop.call('customers.delete', {
        id: any('customers', `${NAMED_CUSTOMERS} AND account_balance <= 0`).id,
      }),
    'take a payment for a sale': ({ shop, till, any }) => {
      // Voided sales are left out even if they still show a balance.
      const sale = any('sales', `balance_due > 0 AND status <> 'voided'`);
      const payment = { sale_id: sale.id, amount: 100, payment_method_id: till.methodId('cash') };
      return shop.call('payments.record', { customer_id: sale.customer_id!, ...payment });
    },
    'void a payment on account': ({ shop, till, any }) =>
      shop.call('payments.void', {
        id: any('customer_payments', 'amount > 0').id,
        reason: 'Bounced',
        authorized_by: till.personId('owner'),
      }),
    'void a payment that came with its sale': ({ shop, till, any }) => {
      // Finds sales of named customers that have a cash payment above zero. The same method id is
      // used again below to find the payment itself.
      const paid = `SELECT s.id FROM sales s JOIN sale_payments p ON p.sale_id = s.id JOIN customers c ON c.id = s.customer_id
        WHERE p.payment_method_id = ${till.methodId('cash')} AND p.amount > 0 AND c.is_walk_in = 0`;
      const { id: sale_id } = any('sales', `status <> 'voided' AND id IN (${paid})`);
      // The void needs the id of the payment row, not of the sale, so it is looked up by sale and
      // method.
      const cash = 'SELECT id FROM sale_payments WHERE sale_id = ? AND payment_method_id = ?';
      return shop.call('payments.void', {
        id: till.value<number>(cash, sale_id, till.methodId('cash')),
        kind: 'sale',
        reason: 'Entered wrongly',
        authorized_by: till.personId('owner'),
      });
    },
    'give a customer points': ({ shop, any, int }) =>
      shop.call('customers.adjustPoints', {
        customer_id: any('customers', NAMED_CUSTOMERS).id,
        points: int(1, 50),
      }),
    'give a customer group a price, or take it away': async ({ shop, any, unique, int }) => {
      // One draw in five adds a group, so the number of groups grows slowly.
      if (int(0, 4) === 0) await shop.call('customerGroups.save', { name: unique('Group') });
      // A 0 gives null, which takes the price away; 1, 2 and 3 give a price from 1 to 900.
      const price = int(0, 3) ? int(1, 900) : null;
      const prices = [{ group_id: any('customer_groups').id, price }];
      await shop.call('customerGroups.setPrices', { product_id: any('products', GOODS).id, prices });
    },
    'issue a gift card': ({ shop }) => shop.call('giftcards.issue', { amount: 100_000 }),
    'top up a gift card': ({ shop, any }) =>
      shop.call('giftcards.topUp', { id: any('gift_cards', `status <> 'void'`).id, amount: 500 }),
    'cancel a gift card': ({ shop, any }) =>
      shop.call('giftcards.void', { id: any('gift_cards', `status <> 'void'`).id, reason: 'Lost' }),
    'spend from any gift card': ({ till, any }) => {
      const product = any('products', GOODS);
      // The card pays the selling price of one product, and its code travels as the payment's
      // reference.
      const payment = till.pay('gift_card', product.selling_price, {
        reference: any('gift_cards', `status <> 'void'`).code,
      });
      return till.sell([till.line(product)], [payment]);
    },
    'write a quote': ({ shop, any }) =>
      shop.call('invoices.save', {
        customer_id: any('customers', NAMED_CUSTOMERS).id,
        lines: [{ product_id: any('products', GOODS).id, quantity: 2 }],
      }),
  },
};
