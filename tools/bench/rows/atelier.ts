/*
 * Writes 52,000 tailoring orders with their lines, stage history, deposits and fittings into a
 * shop, as one batch of SQL. Values come from arithmetic on the order's number. The orders go in
 * first, since the later inserts select from them, and the history also needs the lines. Customers
 * must already be there.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { DEFAULT_FASHION_STAGES } from '../../../shared/fashion/stages.ts';
import { CUSTOMERS, numbers, setNextNumber, timestampOf, UUID } from './sql.ts';

export const PAST_ORDERS = 50_000;
/**
 * The open orders take the highest numbers, 50,001 to 52,000.
 */
export const OPEN_ORDERS = 2000;
const ORDERS = PAST_ORDERS + OPEN_ORDERS;
const PRICE = 20_000;

/**
 * Orders of two garments with a deposit and a fitting each. The open ones are spread over the stages and fall due
 * six weeks after they were taken. They name no sales: those of `base.ts` stay plain.
 */
export default function addAtelierRows({ db, branchId }: Shop): void {
  const at = timestampOf('n', ORDERS + 1);
  // Gives an SQL expression, not a date: `moment` is a column or expression, and SQLite adds the
  // days row by row and writes ISO text in UTC.
  const daysAfter = (moment: string, days: number) =>
    `strftime('%Y-%m-%dT%H:%M:%fZ', ${moment}, '+${days} days')`;
  // A JSON array inside an SQL string, from which `->>` picks a stage by its index. The remainder
  // is taken by one less than the length, so no open order gets the last stage.
  const stages = `'${JSON.stringify(DEFAULT_FASHION_STAGES.map(({ code }) => code))}'`;
  const past = `n <= ${PAST_ORDERS}`;
  // Customer ids start at 2, which leaves out the walk-in customer. Order 50,001 is open: 40,000
  // in total, 20,000 paid and 20,000 due, with garments ATL-050001-1 and ATL-050001-2. Order
  // 50,000 is delivered with nothing due. The number at the end of the tracking token keeps it
  // unique even if the random part repeats.
  db.exec(`
    INSERT INTO atelier_orders (id, order_no, customer_id, sales_rep_id, designer_id, stage, status, order_date, expected_at,
      delivered_at, subtotal, total, paid, balance_due, deposit_required, track_token,
      uuid, created_at, updated_at, sync_status, branch_id)
    ${numbers(ORDERS)}
    SELECT n, printf('ATL-%06d', n), 2 + n * 7 % ${CUSTOMERS - 1}, 1 + n % 3, 2,
      iif(${past}, 'delivered', ${stages} ->> (n % ${DEFAULT_FASHION_STAGES.length - 1})), iif(${past}, 'delivered', 'open'),
      ${at}, ${daysAfter(at, 40)}, iif(${past}, ${daysAfter(at, 39)}, NULL),
      ${2 * PRICE}, ${2 * PRICE}, iif(${past}, ${2 * PRICE}, ${PRICE}), iif(${past}, 0, ${PRICE}), ${PRICE}, hex(randomblob(6)) || n,
      ${UUID}, ${at}, ${at}, 'synced', ${branchId}
    FROM numbers;

    INSERT INTO atelier_order_lines (order_id, garment_type, unit_price, line_total, stage, work_order_code, sort_order)
    SELECT o.id, g.value, ${PRICE}, ${PRICE}, o.stage, o.order_no || '-' || (g.key + 1), g.key
    FROM atelier_orders o CROSS JOIN json_each('["Kaftan", "Gown"]') g;

    INSERT INTO order_status_history (order_id, to_stage, user_id, note, created_at)
    SELECT id, 'received', sales_rep_id, 'Order taken', order_date FROM atelier_orders;

    INSERT INTO order_status_history (order_id, line_id, from_stage, to_stage, user_id, created_at)
    SELECT o.id, l.id, 'received', l.stage, 3, COALESCE(o.delivered_at, o.order_date)
    FROM atelier_orders o JOIN atelier_order_lines l ON l.order_id = o.id WHERE l.stage <> 'received';

    INSERT INTO atelier_payments (order_id, kind, amount, payment_method_id, user_id, created_at, uuid)
    SELECT id, 'deposit', ${PRICE}, (SELECT id FROM payment_methods WHERE code = 'cash'), sales_rep_id, order_date, ${UUID}
    FROM atelier_orders;

    INSERT INTO atelier_fittings (order_id, fitting_no, scheduled_at, status, user_id, created_at)
    SELECT id, 1, ${daysAfter('order_date', 30)}, iif(julianday(order_date) + 30 < julianday('now'), 'done', 'booked'), 2, order_date
    FROM atelier_orders;

    ${setNextNumber('atelier_order', 'ATL', ORDERS + 1)};
  `);
}
