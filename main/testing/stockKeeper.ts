/*
 * Gives tests of stock documents short ways to add goods and warehouses, move stock and read back
 * levels and audit entries. They write through the services and row helpers directly, not through
 * the shop's dispatcher, and share one context of the owner.
 */
import type { StockMovementType } from '../../shared/inventory/stockMovements.ts';
import type { ApprovalArea } from '../../shared/settings/approvals.ts';
import { insertRow, type RowData } from '../db/rows.ts';
import { stockCost } from '../services/inventory/goods.ts';
import { recordMovement, stockLevel } from '../services/inventory/movements.ts';
import { postingStockValue } from '../services/inventory/stockValue.ts';
import { updateSettings } from '../services/settings/settings.ts';
import type { Shop } from './shop.ts';

/** Short steps for tests of stock documents. Stock lands in the shop's own warehouse. */
export function stockKeeperOf(shop: Shop) {
  // Holds the database that is open now. After a test replaces `shop.db`, it needs a new keeper.
  const ctx = shop.ctx();
  // The movement is recorded inside the callback of `postingStockValue`, at the cost that
  // `stockCost` gives for the product or variant at that time.
  const move = (
    product_id: number,
    quantity: number,
    variant_id?: number,
    warehouse_id = shop.warehouseId,
    movement_type: StockMovementType = 'adjustment',
  ) =>
    postingStockValue(ctx, product_id, { memo: 'Opened', kind: 'opening' }, () =>
      recordMovement(ctx, {
        product_id,
        variant_id,
        quantity,
        warehouse_id,
        movement_type,
        unit_cost: stockCost(ctx, { product_id, variant_id }),
      }),
    );
  return {
    move,
    level: (productId: number, warehouseId = shop.warehouseId) => stockLevel(ctx, productId, warehouseId),
    addWarehouse: (name: string) => insertRow(ctx, 'warehouses', { code: name.toUpperCase(), name }),
    addProduct(name: string, stock = 0, columns: RowData<'products'> = {}) {
      // `columns` comes last, so a test can replace the SKU or the cost of 100 too.
      const id = insertRow(ctx, 'products', { name, sku: name, cost_price: 100, ...columns });
      // A stock of 0 records no movement at all.
      if (stock) move(id, stock, undefined, shop.warehouseId, 'opening_stock');
      return id;
    },
    /** One level, which anybody with the area's permission may sign. */
    requireApproval(area: ApprovalArea, min_amount = 0) {
      // The level's own minimum stays 0, so the amount passed in is set for the area alone.
      const levels = [{ name: 'Manager', role_codes: [], permissions: [], min_amount: 0 }];
      updateSettings(ctx, {
        approval_workflows: { [area]: { enabled: true, min_amount, distinct_approvers: true, levels } },
      });
    },
    // What was noted after each such action, oldest first.
    audited: (action: string) =>
      shop.db
        .prepare<{ after_json: string }>('SELECT after_json FROM audit_logs WHERE action = ? ORDER BY id')
        .all(action)
        .map((entry): unknown => JSON.parse(entry.after_json)),
  };
}

export type StockKeeper = ReturnType<typeof stockKeeperOf>;
