/*
 * Fills an empty shop with products, customers, sales, stock and journal entries, mostly with SQL
 * that computes each row from its number. Each step builds on the ones before it: sales pick
 * products and customers, opening stock is worked back from what was sold, and the journal is
 * derived from the finished sales. Large intermediate results live in temporary tables, which are
 * dropped at the end of their step. The document counters are moved past the numbers used here, so
 * that new documents do not collide.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import {
  accountId,
  CUSTOMERS,
  numbers,
  OPENED,
  PRODUCTS,
  SALES,
  setNextNumber,
  timestampOf,
  UUID,
} from './sql.ts';

/**
 * Three years of trading, up to now. The figures agree as real ones do: levels are the sums of their movements,
 * every sale has a balanced journal entry and a shift, and customers owe what their sales left open.
 */
export default function addBaseRows(shop: Shop): void {
  addProducts(shop);
  addCustomers(shop);
  // Inside this step the shifts are written before the sales, because each sale carries the id of
  // the shift that its user had on that day.
  addSales(shop);
  // Has to follow the sales: the opening quantity of a product is what is left today plus all that
  // was sold.
  addStock(shop);
  addJournal(shop);
}

/** Every 50th is not kept in stock, every 4th is taxed, and two in three have a reorder level. */
function addProducts({ db }: Shop): void {
  // Prices run from 100 to 9099, and cost is 50 to 79 percent of the price. Product 10 sells at
  // 100 + 70 = 170, costs 170 × 60 / 100 = 102, has a reorder level of 20 and no tax. The factor
  // 7919 scatters the times of the last change, so they do not follow the ids. The search text is
  // put together afterwards from the finished columns.
  db.exec(`
    INSERT INTO categories (name, uuid, created_at, updated_at)
    ${numbers(40)} SELECT 'Category ' || n, ${UUID}, ${OPENED}, ${OPENED} FROM numbers;

    INSERT INTO brands (name, uuid, created_at, updated_at)
    ${numbers(200)} SELECT 'Brand ' || n, ${UUID}, ${OPENED}, ${OPENED} FROM numbers;

    INSERT INTO products (name, sku, barcode, category_id, brand_id, unit_id, tax_rate_id, cost_price, selling_price,
      reorder_level, track_stock, uuid, created_at, updated_at, sync_status)
    ${numbers(PRODUCTS)}
    SELECT 'Product ' || n || ' of a usual length', 'SKU-' || n, 4000000000000 + n, 1 + n % 40, 1 + n * 13 % 200,
      (SELECT MIN(id) FROM units), iif(n % 4, NULL, (SELECT id FROM tax_rates WHERE rate = 7.5)),
      (100 + n * 7 % 9000) * (50 + n % 30) / 100, 100 + n * 7 % 9000, n % 3 * 20, n % 50 > 0,
      ${UUID}, ${OPENED}, ${timestampOf(`n * 7919 % ${PRODUCTS}`, PRODUCTS)}, 'synced'
    FROM numbers;

    UPDATE products SET search_text = lower(concat_ws(' ', name, sku, barcode));
  `);
}

/**
 * Eleven first names and nine last names share no factor, so 99 customers pass before a pair comes
 * again. The number at the end keeps even those apart.
 */
const FIRST_NAMES = ['Ada', 'Musa', 'Chi', 'Omar', 'Lena', 'Tunde', 'Priya', 'Wei', 'Sofia', 'Kofi', 'Amina'];
const LAST_NAMES = ['Okafor', 'Haddad', 'Silva', 'Mensah', 'Novak', 'Patel', 'Chen', 'Bello', 'Garcia'];

/** Ids 2 and up: the walk-in customer is 1. */
function addCustomers({ db }: Shop): void {
  // An SQL expression that picks a name by the remainder of `n`. The list goes into an SQL string
  // unescaped, so a name with an apostrophe would break it.
  const oneOf = (names: string[]) => `('${JSON.stringify(names)}' ->> (n % ${names.length}))`;
  // Every second customer, the odd numbers, has an email address. Codes run up to `CUSTOMERS`, so
  // the counter goes on one above that.
  db.exec(`
    INSERT INTO customers (name, code, phone, email, uuid, created_at, updated_at, sync_status)
    ${numbers(CUSTOMERS)}
    SELECT concat_ws(' ', ${oneOf(FIRST_NAMES)}, ${oneOf(LAST_NAMES)}, n), printf('CUS-%05d', n),
      '+234800' || (1000000 + n), iif(n % 2, 'customer' || n || '@example.com', NULL), ${UUID}, ${OPENED}, ${OPENED},
      'synced'
    FROM numbers;

    ${setNextNumber('customer', 'CUS', CUSTOMERS + 1)};
  `);
}

/**
 * One to four lines each, a million in all, with low product ids selling far more often. A third of the sales name a
 * customer, and one in eleven of those is still owed; the rest is paid in cash or by card. Each of the three users
 * has one closed shift a day.
 */
function addSales({ db, branchId, warehouseId }: Shop): void {
  // Sale 6 has 6 % 4 + 1 = 3 lines. `chance` is a fixed scatter from 0 to just under 1, and its
  // square favours low ids: 0.5 lands a quarter of the way up the products. Integer division makes
  // the quantity 2 when the remainder by 7 is 5 or 6, else 1. Owed sales are multiples of 33,
  // hence of 3, so they name a customer and never the walk-in. `n % 5 < 2` means card; the shift's
  // cash, the payments and the journal all repeat that test and must change together.
  db.exec(`
    CREATE TEMP TABLE sold AS
    ${numbers(SALES)}, picks AS (
      SELECT n, line.value AS line, (n * 2654435761 + line.value * 40503) % 1000003 / 1000003.0 AS chance
      FROM numbers, json_each('[0, 1, 2, 3]') line WHERE line.value <= n % 4
    )
    SELECT n AS sale_id, p.id AS product_id, p.name, p.sku, 1 + (n + line) % 7 / 5 AS quantity, p.selling_price,
      p.cost_price, iif(p.tax_rate_id, 7.5, 0) AS tax_rate
    FROM picks CROSS JOIN products p ON p.id = 1 + CAST(chance * chance * ${PRODUCTS} AS INTEGER);

    CREATE TEMP TABLE sale_totals AS
    SELECT sale_id AS n, ${timestampOf('sale_id', SALES)} AS at, 1 + sale_id / 7 % 3 AS user_id,
      SUM(quantity * selling_price) AS net, SUM(ROUND(quantity * selling_price * tax_rate / 100)) AS tax,
      SUM(quantity * cost_price) AS cost, sale_id % 33 = 0 AS owed
    FROM sold GROUP BY sale_id;

    INSERT INTO cash_shifts (user_id, opened_at, closed_at, status, opening_float, expected_cash, actual_cash,
      difference, closed_by, uuid, created_at, updated_at, sync_status, branch_id, device_id)
    SELECT user_id, opened, closed, 'closed', 10000, 10000 + cash, 10000 + cash, 0, user_id, ${UUID}, opened, closed,
      'synced', ${branchId}, 'test-till'
    FROM (SELECT user_id, MIN(at) AS opened, MAX(at) AS closed, SUM(iif(owed OR n % 5 < 2, 0, net + tax)) AS cash
      FROM sale_totals GROUP BY date(at), user_id);

    CREATE TEMP TABLE shift_of (day TEXT, user_id INTEGER, id INTEGER, PRIMARY KEY (day, user_id));
    INSERT INTO shift_of SELECT date(opened_at), user_id, id FROM cash_shifts;

    INSERT INTO sales (id, receipt_no, customer_id, user_id, shift_id, warehouse_id, subtotal, tax_total, total,
      paid_total, balance_due, due_date, cost_total, idempotency_key, sale_date, uuid, created_at, updated_at,
      sync_status, branch_id, device_id, created_by_user_id, updated_by_user_id)
    SELECT n, printf('SALE-%06d', n), iif(n % 3, 1, 2 + n / 3 * 7 % ${CUSTOMERS}), t.user_id, s.id, ${warehouseId},
      net, tax, net + tax, iif(owed, 0, net + tax), iif(owed, net + tax, 0), iif(owed, date(at, '+30 days'), NULL),
      cost, ${UUID}, date(at), ${UUID}, at, at, 'synced', ${branchId}, 'test-till', t.user_id, t.user_id
    FROM sale_totals t CROSS JOIN shift_of s ON s.day = date(at) AND s.user_id = t.user_id;

    INSERT INTO sale_items (sale_id, product_id, name, sku, quantity, unit_price, cost_price, tax_rate, tax_amount,
      line_total)
    SELECT sale_id, product_id, name, sku, quantity, selling_price, cost_price, tax_rate,
      ROUND(quantity * selling_price * tax_rate / 100),
      quantity * selling_price + ROUND(quantity * selling_price * tax_rate / 100)
    FROM sold;

    INSERT INTO sale_payments (sale_id, payment_method_id, amount, created_at)
    SELECT s.id, m.id, s.paid_total, s.created_at
    FROM sales s CROSS JOIN payment_methods m ON m.code = iif(s.id % 5 < 2, 'card', 'cash') WHERE s.paid_total > 0;

    UPDATE customers SET account_balance = owing.total
    FROM (SELECT customer_id, SUM(balance_due) AS total FROM sales GROUP BY customer_id) owing
    WHERE owing.customer_id = customers.id;

    INSERT INTO audit_logs (user_id, user_name, action, entity, entity_id, after_json, device_id, branch_id, created_at)
    SELECT s.user_id, u.full_name, 'sale.completed', 'sale', s.id,
      json_object('receipt_no', s.receipt_no, 'total', s.total), s.device_id, s.branch_id, s.created_at
    FROM sales s CROSS JOIN users u ON u.id = s.user_id;

    ${setNextNumber('sale', 'SALE', SALES + 1)};
    DROP TABLE sold; DROP TABLE sale_totals; DROP TABLE shift_of;
  `);
}

/**
 * The main store opens with what it will sell plus the `id % 300` that is left today. A back store gets one
 * adjustment of most products, at some time between the sales. Every 60th product is sold out in both.
 */
function addStock({ db, branchId, warehouseId }: Shop): void {
  // `moved` gathers the movements with their signs, sales being negative. Product 100 with 250
  // sold opens with 100 + 250 = 350, and gets 700 % 40 = 20 in the back store, found as the
  // highest warehouse id. Product 67 opens with just what it sells. A running sum by time gives
  // the level after each movement, and subtracting the movement gives the level before it. The
  // stock levels are summed from the same rows, so they equal the last running level. Movements of
  // zero are left out of both.
  db.exec(`
    INSERT INTO warehouses (code, name, branch_id, uuid, created_at, updated_at, sync_status)
    VALUES ('BACK', 'Back store', ${branchId}, ${UUID}, ${OPENED}, ${OPENED}, 'synced');

    CREATE TEMP TABLE moved AS
    SELECT i.product_id, ${warehouseId} AS warehouse_id, 'sale' AS type, -i.quantity AS quantity, i.cost_price,
      'sale' AS reference_type, s.id AS reference_id, s.receipt_no AS note, s.user_id, s.created_at AS at
    FROM sale_items i CROSS JOIN sales s ON s.id = i.sale_id
    CROSS JOIN products p ON p.id = i.product_id WHERE p.track_stock;

    INSERT INTO moved
    SELECT p.id, ${warehouseId}, 'opening_stock', iif(p.id % 60 = 7, 0, p.id % 300) - COALESCE(sold.quantity, 0),
      p.cost_price, 'product', p.id, 'Opening stock', 1, ${OPENED}
    FROM products p LEFT JOIN (SELECT product_id, SUM(quantity) AS quantity FROM moved GROUP BY 1) sold
      ON sold.product_id = p.id
    WHERE p.track_stock;

    INSERT INTO moved
    SELECT id, (SELECT MAX(id) FROM warehouses), 'adjustment', id * 7 % 40, cost_price, 'adjustment', NULL,
      printf('ADJ-%06d', id), 2, ${timestampOf('id', PRODUCTS)}
    FROM products WHERE track_stock AND id % 60 <> 7;

    INSERT INTO stock_movements (product_id, warehouse_id, movement_type, quantity, before_quantity, after_quantity,
      unit_cost, reference_type, reference_id, note, user_id, created_at, updated_at, uuid, sync_status, branch_id,
      device_id, created_by_user_id, updated_by_user_id)
    SELECT product_id, warehouse_id, type, quantity, level - quantity, level, cost_price, reference_type, reference_id,
      note, user_id, at, at, ${UUID}, 'synced', ${branchId}, 'test-till', user_id, user_id
    FROM (SELECT *, rowid AS place, SUM(quantity) OVER (PARTITION BY product_id, warehouse_id ORDER BY at, rowid) AS level
      FROM moved WHERE quantity <> 0 ORDER BY at, place);

    INSERT INTO inventory_levels (product_id, warehouse_id, quantity, updated_at)
    SELECT product_id, warehouse_id, SUM(quantity), MAX(at) FROM moved WHERE quantity <> 0 GROUP BY 1, 2;

    ${setNextNumber('adjustment', 'ADJ', PRODUCTS + 1)};
    DROP TABLE moved;
  `);
}

/** An entry has the id of its sale. */
function addJournal({ db }: Shop): void {
  // The whole total is debited to one account: 1100 if the sale is owed, else 1010 for a card or
  // 1000 for cash. A cash sale of 1000 plus 75 tax that cost 600 debits 1075 and 600, and credits
  // 1000, 75 and 600: 1675 on both sides. Entry numbers begin again each year, while the ids run
  // on. Sorting by the entry's id keeps its lines next to each other.
  db.exec(`
    INSERT INTO journal_entries (id, entry_no, entry_date, memo, reference_type, reference_id, user_id, created_at,
      updated_at, uuid, branch_id, device_id, created_by_user_id, updated_by_user_id)
    SELECT id, printf('JE-%s-%06d', substr(sale_date, 1, 4), ROW_NUMBER() OVER (PARTITION BY substr(sale_date, 1, 4) ORDER BY id)),
      sale_date, 'Sale ' || receipt_no, 'sale', id, user_id, created_at, created_at, ${UUID}, branch_id, device_id,
      user_id, user_id
    FROM sales;

    INSERT INTO journal_lines (entry_id, account_id, debit, credit)
    SELECT * FROM (
      SELECT id, CASE WHEN balance_due > 0 THEN ${accountId('1100')} WHEN id % 5 < 2 THEN ${accountId('1010')}
        ELSE ${accountId('1000')} END, total, 0 FROM sales
      UNION ALL SELECT id, ${accountId('4000')}, 0, subtotal FROM sales
      UNION ALL SELECT id, ${accountId('2100')}, 0, tax_total FROM sales WHERE tax_total > 0
      UNION ALL SELECT id, ${accountId('5000')}, cost_total, 0 FROM sales
      UNION ALL SELECT id, ${accountId('1200')}, 0, cost_total FROM sales
      ORDER BY 1
    );
  `);
  // Since numbering begins again each year, the entries are counted by year, after they have all
  // been written.
  const years = db
    .prepare<{ year: string; entries: number }>(
      'SELECT substr(entry_date, 1, 4) AS year, COUNT(*) AS entries FROM journal_entries GROUP BY 1',
    )
    .all();
  // A year with 300 entries gets 301 as its next number.
  for (const { year, entries } of years) db.exec(setNextNumber('journal', 'JE', entries + 1, year));
}
