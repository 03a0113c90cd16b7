import type { Migration } from '../migrate.ts';

/** Of payments that a restored backup lacks it is only known whose they were: something has to come off their accounts again. */
export const debtsSinceBackup: Migration = {
  id: 142,
  name: 'debts_since_backup',
  up: (db) =>
    db.exec(`INSERT OR REPLACE INTO settings (key, value, updated_at)
        SELECT 'settled_before_restore', json_group_object(c.uuid, 1 - c.account_balance
          + (SELECT TOTAL(total - (SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = s.id AND created_at <= s.created_at))
             FROM sales s WHERE customer_id = c.id AND due_date <> '')), n.updated_at
        FROM settings n, customers c WHERE n.key = 'changed_since_backup' AND EXISTS (
          SELECT 1 FROM json_each(n.value) WHERE value ->> 'kind' = 'customer_payments' AND value ->> 'customer' = c.uuid
            AND NOT EXISTS (SELECT 1 FROM customer_payments WHERE customer_id = c.id AND updated_at > value ->> 'at'))
        HAVING COUNT(*) > 0;
      UPDATE settings SET value = (
          SELECT json_group_array(json(value)) FROM json_each(settings.value) WHERE value ->> 'kind' <> 'customer_payments')
        WHERE key = 'changed_since_backup'`),
};
