/*
 * Purchase orders are placed, received, paid, returned and corrected here, along with their
 * suppliers. The buyer helper does the ordering, receiving and returning, and the rest goes
 * straight to shop calls. Actions choose orders by status or by the presence of a goods receipt,
 * so that goods are received before they are returned or repriced.
 */
import { buyerOf } from '../../buyer.ts';
import type { Computer, DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';

/**
 * The order is read through the shop after the lookup, because callers work with its lines and not
 * just its id.
 */
function orderOf({ shop, any }: Computer, where: string) {
  return shop.call('purchasing.get', { id: any('purchase_orders', where).id });
}

export const purchasingActions: DomainActions = {
  modules: ['purchasing', 'suppliers'],
  actions: {
    'add a supplier': ({ shop, unique }) => buyerOf(shop).supplier(unique('Supplier')),
    'order goods': ({ shop, any, int }) => {
      // The function runs once per line, so product and cost are drawn anew and both lines may
      // hold the same product.
      const line = (quantity: number) => ({
        product_id: any('products', GOODS).id,
        quantity,
        unit_cost: int(1, 9) * 100,
      });
      return buyerOf(shop).order([line(10), line(20)], {
        supplier_id: any('suppliers').id,
        warehouse_id: shop.warehouseId,
      });
    },
    'receive part of an order': async (computer) =>
      buyerOf(computer.shop).receive(await orderOf(computer, `status <> 'received'`), [2, 5]),
    'close an order whose rest never comes': ({ shop, any }) => {
      const { id } = any('purchase_orders', `status = 'partially_received'`);
      return shop.call('purchasing.setStatus', { id, status: 'received' });
    },
    'pay a supplier for an order': ({ shop, any }) => {
      // The supplier is taken from the order's own row, so that the payment and the order name the
      // same one.
      const { id, supplier_id } = any('purchase_orders', `status <> 'draft'`);
      return shop.call('suppliers.pay', { supplier_id, purchase_order_id: id, amount: 100, discount: 2 });
    },
    'void a payment to a supplier': ({ shop, any }) =>
      shop.call('suppliers.voidPayment', { id: any('supplier_payments', 'voids_uuid IS NULL').id }),
    'move an order to another supplier': ({ shop, any }) =>
      shop.call('purchasing.changeSupplier', {
        ...{ id: any('purchase_orders').id, supplier_id: any('suppliers').id },
      }),
    'return goods of an order': async (computer) => {
      // A goods receipt is the test, rather than the status, so partly received orders count too.
      const received = 'id IN (SELECT purchase_order_id FROM goods_receipts)';
      const order = await orderOf(computer, received);
      // Of some orders only one line has come so far.
      const left = order.items.map((line) => Math.min(1, line.received_quantity - line.returned_quantity));
      // The quantities stand in the order of the lines. A line with 2 received and none returned
      // gives 1; one with nothing received, or with 1 received and 1 returned, gives 0.
      return buyerOf(computer.shop).sendBack(order, left);
    },
    'correct what a supplier charged': async (computer) => {
      const received = 'id IN (SELECT purchase_order_id FROM goods_receipts)';
      const { id, items } = await orderOf(computer, received);
      // The correction names either one receipt, looked up within this order, or null. Just the
      // first line is repriced, at 100 to 900, with a tax rate of 20 or null.
      return computer.shop.call('purchasing.correctPrices', {
        ...{ purchase_order_id: id, reason: 'Credit note' },
        goods_receipt_id: computer.int(0, 1)
          ? computer.any('goods_receipts', `purchase_order_id = ${id}`).id
          : null,
        items: [
          {
            ...{ item_id: items[0]!.id, unit_cost: computer.int(1, 9) * 100 },
            tax_rate: computer.int(0, 1) ? 20 : null,
          },
        ],
      });
    },
    'add a carrier’s bill to what goods cost': ({ shop, any, int }) =>
      shop.call('purchasing.addCosts', {
        purchase_order_id: any('purchase_orders', 'id IN (SELECT purchase_order_id FROM goods_receipts)').id,
        ...{ supplier_id: any('suppliers').id, reason: 'Waybill', amount: int(1, 9) * 10, tax_rate: 7.5 },
      }),
  },
};
