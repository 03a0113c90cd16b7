/*
 * Wraps a shop's channels so that a test can buy goods in a few short calls. `product` and
 * `supplier` make what an order needs, `draft` saves one and `order` approves it; the detail that
 * `order` returns is then handed to `receive` and `sendBack`, which match quantities to its lines
 * by position. Names are numbered by one counter per buyer, so they do not repeat unless a test
 * chooses them.
 */
import type { ChannelInput } from '../ipc/schemas/index.ts';
import type { PurchaseOrderDetail } from '../services/purchasing/records.ts';
import type { Shop, ShopPerson } from './shop.ts';

/** Buying in tests: everything goes through the channels, as the screens send it. */

type Order = ChannelInput<'purchasing.save'>;
type Receipt = ChannelInput<'purchasing.receive'>;
type Return = ChannelInput<'purchasing.returnToSupplier'>;
export type OrderLine = Order['items'][number];
export type Buyer = ReturnType<typeof buyerOf>;

export function buyerOf(shop: Shop) {
  let serial = 0;
  const buyer = {
    async supplier(name = `Supplier ${++serial}`): Promise<number> {
      return (await shop.call('suppliers.save', { name })).id;
    },

    /** A product without stock that costs 100 a piece. With `caseOf` it is bought in cases, whose unit is `unit_id`. */
    async product({ caseOf, ...fields }: Partial<ChannelInput<'products.save'>> & { caseOf?: number } = {}) {
      // `piece` and `other` follow the order of the wanted names, not that of the list, and both
      // units have to exist in the shop.
      const [piece, other] = await shop
        .call('units.list')
        .then((units) => ['Piece', 'Box'].map((wanted) => units.find(({ name }) => name === wanted)!.id));
      const usual = { name: `Goods ${++serial}`, cost_price: 100, selling_price: 200, unit_id: piece };
      // Given fields come last and win over the usual ones, the missing tax included.
      const { id } = await shop.call('products.save', { ...usual, tax_rate_id: null, ...fields });
      if (!caseOf) return { product_id: id, unit_id: null };
      const units = [{ unit_id: other!, factor: caseOf, is_purchase_default: true }];
      await shop.call('productUnits.save', { product_id: id, units });
      return { product_id: id, unit_id: other! };
    },

    async draft(items: OrderLine[], { as, ...fields }: Partial<Order> & { as?: ShopPerson } = {}) {
      // Without a supplier a new one is made, so two such drafts belong to different suppliers.
      const supplier_id = fields.supplier_id ?? (await buyer.supplier());
      return shop.call('purchasing.save', { ...fields, supplier_id, items }, { as });
    },

    /** An approved order. */
    async order(items: OrderLine[], fields: Partial<Order> = {}): Promise<PurchaseOrderDetail> {
      const { id } = await buyer.draft(items, fields);
      return shop.call('purchasing.setStatus', { id, status: 'approved' });
    },

    /** Receives so much of each of the order's lines, in their order. */
    receive(
      order: PurchaseOrderDetail,
      lines: (number | Omit<Receipt['items'][number], 'item_id'>)[],
      fields: Partial<Receipt> = {},
    ) {
      // `[3, { quantity: 2 }]` receives 3 of the first line and 2 of the second. Lines beyond the
      // list are left out; more entries than lines would throw.
      const items = lines.map((line, index) => ({
        item_id: order.items[index]!.id,
        ...(typeof line === 'number' ? { quantity: line } : line),
      }));
      return shop.call('purchasing.receive', { purchase_order_id: order.id, items, ...fields });
    },

    /** Returns so much of each of the order's lines, in their order. */
    sendBack(order: PurchaseOrderDetail, quantities: number[], fields: Partial<Return> = {}) {
      const items = quantities.map((quantity, index) => {
        const { id, product_id } = order.items[index]!;
        return { product_id, purchase_order_item_id: id, quantity };
      });
      const heading = { supplier_id: order.supplier_id, purchase_order_id: order.id, reason: 'Crushed' };
      return shop.call('purchasing.returnToSupplier', { ...heading, items, ...fields });
    },

    // Takes the stored balance straight from the table, past the channels.
    balance({ supplier_id }: { supplier_id: number }): number {
      return shop.db
        .prepare<{ balance: number }>('SELECT balance FROM suppliers WHERE id = ?')
        .get(supplier_id)!.balance;
    },
  };
  return buyer;
}
