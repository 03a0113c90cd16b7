import { addDays } from '../../shared/days.ts';
import type { StockMovementType } from '../../shared/inventory/stockMovements.ts';
import type { SqlRow } from '../db/driver.ts';
import { addRow } from './addRow.ts';
import type { Shop } from './shop.ts';
import { momentOf } from './today.ts';

/** Past records, written straight into the tables, for tests of what reads them. Days count back from `today`. */
export function historyOf(shop: Shop, today: string) {
  const day = (daysAgo: number) => addDays(today, -daysAgo);
  const at = (daysAgo: number, time = '12:00') => momentOf(`${day(daysAgo)}T${time}`);
  const add = (table: string, row: SqlRow = {}) => addRow(shop.db, table, row);
  return {
    day,
    at,
    add,

    /** An old product that costs 600 and sells for 1000. */
    product(name: string, stock: number, fields: SqlRow = {}): number {
      const usual = {
        barcode: name,
        cost_price: 600,
        selling_price: 1000,
        track_stock: 1,
        created_at: at(400),
      };
      const id = add('products', { name, ...usual, ...fields });
      if (stock) add('inventory_levels', { product_id: id, warehouse_id: shop.warehouseId, quantity: stock });
      return id;
    },

    /** Goods that a customer or some work took out of stock. Their level is not changed. */
    taken(
      daysAgo: number,
      product_id: number,
      quantity = 1,
      movement_type: StockMovementType = 'sale',
    ): void {
      add('stock_movements', {
        product_id,
        warehouse_id: shop.warehouseId,
        movement_type,
        quantity: -quantity,
        created_at: at(daysAgo),
      });
    },

    /** 1000 at a cost of 600, at noon. With a `line`, that is its one line. */
    sale(daysAgo: number, fields: SqlRow = {}, line?: SqlRow): number {
      const usual = {
        subtotal: 1000,
        total: 1000,
        cost_total: 600,
        sale_date: day(daysAgo),
        created_at: at(daysAgo),
      };
      const id = add('sales', { ...usual, ...fields });
      const usualLine = { name: 'Tea', quantity: 1, unit_price: 1000, cost_price: 600, line_total: 1000 };
      if (line) add('sale_items', { sale_id: id, ...usualLine, ...line });
      return id;
    },
  };
}

export type History = ReturnType<typeof historyOf>;

export function times(count: number, make: (index: number) => unknown): void {
  for (let index = 0; index < count; index++) make(index);
}
