import type { Shop } from '../../../main/testing/shop.ts';
import { OPENED, UUID } from './sql.ts';

/**
 * Groups, and the reminders that the debtors with an e-mail address have had: all three for a sale that was due over
 * three weeks ago.
 */
export default function addCustomerRows({ db }: Shop): void {
  db.exec(`
    INSERT INTO customer_groups (name, uuid, created_at, updated_at)
    SELECT value, ${UUID}, ${OPENED}, ${OPENED} FROM json_each('["Staff", "Trade", "VIP"]');

    UPDATE customers SET customer_group_id = (SELECT MIN(id) FROM customer_groups) + id % 3 WHERE id % 10 = 0;

    INSERT INTO payment_reminders (customer_id, sale_id, kind, rule, channel, recipient, balance, dedupe_key, created_at)
    SELECT c.id, due.id, 'auto', step.value, 'email', c.email, c.account_balance,
      concat_ws(':', 'auto', c.id, due.id, step.value, 'email'), due.due_date || 'T09:00:00.000Z'
    FROM (SELECT id, customer_id, MIN(due_date) AS due_date FROM sales WHERE balance_due > 0 GROUP BY customer_id) due
    JOIN customers c ON c.id = due.customer_id AND c.email IS NOT NULL
    CROSS JOIN json_each('["before", "due", "after:1"]') step
    WHERE due.due_date < date('now', '-21 days');
  `);
}
