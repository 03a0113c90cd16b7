import { openShop, type Shop, type ShopOptions } from '../../main/testing/shop.ts';

export type ShopSize = { products?: number; customers?: number; sales?: number };

/**
 * A shop with years of sales behind it: four lines, a payment and four stock movements each, spread over three
 * years up to today. About 450,000 sales make 1 GB.
 */
export function openLargeShop(
  { products = 5_000, customers = 2_000, sales = 20_000 }: ShopSize = {},
  options?: ShopOptions,
): Shop {
  const shop = openShop(options);
  const { db, branchId, warehouseId } = shop;
  const numbers = (count: number) =>
    `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`;
  const uuid = 'lower(hex(randomblob(16)))';
  const moment = `strftime('%Y-%m-%dT%H:%M:%fZ', 'now', (-1095.0 * (${sales} - n) / ${sales}) || ' days')`;

  // Random uuids reach all over their indexes: without room for them in memory this takes ten times as long.
  // It is all on the disk at the end, or whatever is measured next would wait for that.
  db.exec('PRAGMA journal_mode = MEMORY; PRAGMA cache_size = -1000000; PRAGMA synchronous = FULL');
  db.transaction(() => {
    db.exec(`
      INSERT INTO categories (name, uuid, created_at, updated_at)
      ${numbers(40)} SELECT 'Category ' || n, ${uuid}, '2023-01-01', '2023-01-01' FROM numbers;

      INSERT INTO products (name, sku, barcode, category_id, selling_price, cost_price, uuid, created_at, updated_at)
      ${numbers(products)} SELECT 'Product ' || n || ' of a usual length', 'SKU-' || n, 4000000000000 + n,
        1 + n % 40, 100 + n * 7 % 9000, 60 + n * 4 % 5000, ${uuid}, '2023-01-01',
        strftime('%Y-%m-%dT%H:%M:%fZ', 'now', (n * 7919 % 20000 - 20000) || ' minutes') FROM numbers;
      UPDATE products SET search_text = lower(concat_ws(' ', name, sku, barcode));

      INSERT INTO inventory_levels (product_id, warehouse_id, quantity, updated_at)
      SELECT id, ${warehouseId}, id % 300, updated_at FROM products;

      INSERT INTO customers (name, code, phone, uuid, created_at, updated_at)
      ${numbers(customers)} SELECT 'Customer ' || n, 'C-' || n, '+234800' || (1000000 + n), ${uuid},
        '2023-01-01', '2023-01-01' FROM numbers;

      INSERT INTO sales (receipt_no, status, customer_id, user_id, warehouse_id, subtotal, total, paid_total, cost_total,
        sale_date, uuid, created_at, updated_at, sync_status, branch_id, device_id)
      ${numbers(sales)} SELECT 'INV-' || printf('%07d', n), 'completed', iif(n % 3, 1, 2 + n % ${customers}), 1 + n % 3,
        ${warehouseId}, 4000, 4000, 4000, 2400, ${moment}, ${uuid}, ${moment}, ${moment}, 'synced', ${branchId}, 'test-till'
      FROM numbers;

      INSERT INTO sale_items (sale_id, product_id, name, sku, quantity, unit_price, cost_price, line_total)
      SELECT s.id, p.id, p.name, p.sku, 1, 1000, 600, 1000
      FROM sales s, (SELECT 1 AS line UNION SELECT 2 UNION SELECT 3 UNION SELECT 4)
      JOIN products p ON p.id = 1 + (s.id * 31 + line * 977) % ${products};

      INSERT INTO sale_payments (sale_id, payment_method_id, amount, created_at)
      SELECT id, (SELECT id FROM payment_methods WHERE code = 'cash'), total, created_at FROM sales;

      INSERT INTO stock_movements (product_id, warehouse_id, movement_type, quantity, unit_cost, reference_type,
        reference_id, note, user_id, created_at, uuid, sync_status, branch_id)
      SELECT i.product_id, ${warehouseId}, 'sale', -1, 600, 'sale', s.id, s.receipt_no, s.user_id, s.created_at, ${uuid}, 'synced',
        ${branchId}
      FROM sale_items i JOIN sales s ON s.id = i.sale_id;
    `);
  });
  db.exec('PRAGMA cache_size = -2000; PRAGMA journal_mode = WAL; PRAGMA synchronous = OFF');
  return shop;
}
