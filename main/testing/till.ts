import type { PermissionCode } from '../../shared/permissions/catalog.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import type { CheckoutResult } from '../services/sales/records.ts';
import type { TradeBill } from '../services/tradeWork/records.ts';
import { tableNames } from './addRow.ts';
import type { Shop, ShopPerson } from './shop.ts';

/** Selling in tests: everything goes through the channels, as the till sends it. */

export type Checkout = ChannelInput<'sales.checkout'>;
export type Line = Checkout['lines'][number];
export type Payment = NonNullable<Checkout['payments']>[number];
export type Goods = { id: number; name: string; selling_price: number };

/** The cart lines of billed trade work, as the till takes them over. */
export const billedLines = ({ lines }: Pick<TradeBill, 'lines'>): Line[] =>
  lines.map(({ key, product_id, name, quantity, unit_price, source }) => ({
    key,
    product_id,
    name,
    quantity,
    unit_price,
    source,
  }));

const MANAGER_PIN = '2222';

export type Till = ReturnType<typeof tillOf>;

export function tillOf(shop: Shop) {
  let serial = 0;
  const value = <T = number>(sql: string, ...params: (string | number | null)[]) =>
    Object.values(shop.db.prepare<Record<string, T>>(sql).get(...params) ?? {})[0] as T;
  const methodId = (code: string) => value('SELECT id FROM payment_methods WHERE code = ?', code);
  const personId = (person: ShopPerson) => value('SELECT id FROM users WHERE username = ?', person);

  const balances = (where: string): Record<string, number> => {
    const accounts = shop.db.prepare<{ code: string; balance: number }>(
      `SELECT a.code, SUM(l.debit - l.credit) AS balance FROM journal_lines l JOIN accounts a ON a.id = l.account_id
       ${where} GROUP BY a.id HAVING balance <> 0`,
    );
    return Object.fromEntries(accounts.all().map(({ code, balance }) => [code, balance]));
  };

  return {
    /** The first column of a query's first row. */
    value,
    methodId,
    personId,

    async openShifts(people: readonly ShopPerson[] = ['owner', 'manager', 'cashier']): Promise<void> {
      for (const as of people) await shop.call('cash.openShift', { opening_float: 0 }, { as });
    },

    /** Costs 600 and sells for 1000 without tax, with 10 in stock, unless `fields` say otherwise. */
    product(fields: Partial<ChannelInput<'products.save'>> = {}): Promise<Goods> {
      const usual = { name: `Product ${++serial}`, cost_price: 600, selling_price: 1000, opening_stock: 10 };
      return shop.call('products.save', { ...usual, tax_rate_id: null, ...fields });
    },

    /** A variant at the product's prices, with 10 in stock, unless `fields` say otherwise. */
    async variant(
      { id: product_id }: { id: number },
      name: string,
      fields: Partial<ChannelInput<'products.saveVariant'>> = {},
    ): Promise<number> {
      const variant = { product_id, name, opening_stock: 10, ...fields };
      const saved = await shop.call('products.saveVariant', variant);
      return saved.find((one) => one.name === name)!.id;
    },

    /** An empty store behind the shop, which is the default warehouse from now on. The till goes on selling from the shop. */
    async backStore(): Promise<void> {
      const store = { code: 'BACK', name: 'Back store', branch_id: shop.branchId, purpose: 'store' } as const;
      await shop.call('inventory.saveWarehouse', { ...store, is_default: true, is_active: true });
    },

    /** A kitchen or workshop, and what has been brought there from the shop. Returns its id. */
    async workshop(...brought: { product_id: number; quantity: number }[]): Promise<number> {
      const workshop = {
        code: 'WORK',
        name: 'Workshop',
        branch_id: shop.branchId,
        purpose: 'processing',
      } as const;
      await shop.call('inventory.saveWarehouse', { ...workshop, is_active: true });
      const to_warehouse_id = value(`SELECT id FROM warehouses WHERE code = 'WORK'`);
      const places = { from_warehouse_id: shop.warehouseId, to_warehouse_id };
      const { id } = await shop.call('inventory.saveTransfer', { ...places, items: brought });
      await shop.call('inventory.dispatchTransfer', { id });
      await shop.call('inventory.receiveTransfer', { id });
      return to_warehouse_id;
    },

    async customer(fields: Partial<ChannelInput<'customers.save'>> = {}): Promise<number> {
      return (await shop.call('customers.save', { name: `Customer ${++serial}`, ...fields })).id;
    },

    line({ id, name, selling_price }: Goods, quantity = 1, fields: Partial<Line> = {}): Line {
      return {
        key: `line-${++serial}`,
        product_id: id,
        name,
        quantity,
        unit_price: selling_price,
        ...fields,
      };
    },

    pay(code: string, amount: number, fields: Partial<Payment> = {}): Payment {
      return { payment_method_id: methodId(code), amount, ...fields };
    },

    async sell(
      lines: Line[],
      payments: Payment[],
      { as, ...fields }: Partial<Checkout> & { as?: ShopPerson } = {},
    ): Promise<CheckoutResult> {
      const result = await shop.call('sales.checkout', { lines, payments, ...fields }, { as });
      if (result.kind !== 'sale') throw new Error('The cart became a deposit');
      return result;
    },

    /** The manager types their PIN on the cashier's screen. Returns what goes into `authorized_by`. */
    async approval(permission: PermissionCode): Promise<number> {
      return (await shop.call('auth.authorize', { permission, pin: MANAGER_PIN }, { as: 'cashier' })).id;
    },

    voidSale(id: number) {
      return shop.call('sales.void', { id, reason: 'Rung up by mistake', authorized_by: personId('owner') });
    },

    /** Returns so many units of each of the sale's lines, in their order. */
    refund(sold: CheckoutResult, quantities: number[], fields: Partial<ChannelInput<'sales.refund'>> = {}) {
      const items = quantities
        .map((quantity, index) => ({ sale_item_id: sold.items[index]!.id, quantity }))
        .filter(({ quantity }) => quantity !== 0);
      const request = {
        sale_id: sold.sale.id,
        items,
        reason: 'Not wanted',
        authorized_by: personId('owner'),
      };
      return shop.call('sales.refund', { ...request, ...fields });
    },

    stock({ id }: { id: number }): number {
      return value('SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = ?', id);
    },

    /** Debits less credits of every account that has a balance, by code. */
    ledger: () => balances(''),
    /** The same without what the shop opened with: its stock. */
    posted: () =>
      balances(`WHERE l.entry_id NOT IN (SELECT entry_id FROM journal_lines WHERE posted_as = '3000')`),

    async expectedCash(as: ShopPerson = 'owner'): Promise<number | undefined> {
      return (await shop.call('cash.currentShift', undefined, { as })).report?.expectedCash;
    },

    /**
     * Whose drawer gives back the cash of a voided document: the one that took it while it is open, or else that of `voider`, who
     * may work in another `branch`.
     */
    drawerThatTook<Person extends string>(
      table: 'sales' | 'customer_payments' | 'deposit_receipts' | 'cash_movements',
      id: number,
      voider: Person,
      branch?: string,
    ): Person {
      const sql = `SELECT u.username FROM ${table} d JOIN cash_shifts s ON s.id = d.shift_id AND s.status = 'open'
        JOIN branches b ON b.id = s.branch_id AND b.code = COALESCE(?, b.code)
        JOIN users u ON u.id = s.user_id WHERE d.id = ? AND s.device_id = ?`;
      return value<Person | undefined>(sql, branch ?? null, id, shop.platform.deviceId()) ?? voider;
    },

    /** Every row of the database, to show that a refusal left nothing behind. */
    dump(): Record<string, unknown[]> {
      // Any request notes when its person was last seen.
      const tables = tableNames(shop.db).filter((table) => table !== 'users');
      return Object.fromEntries(
        tables.map((table) => [table, shop.db.prepare(`SELECT * FROM ${table}`).all()]),
      );
    },
  };
}
