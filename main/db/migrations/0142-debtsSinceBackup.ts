import type { Migration } from '../migrate.ts';

/** What was noted of payments that a restored backup lacks is noted of the sales that they were for. */
export const debtsSinceBackup: Migration = {
  id: 142,
  name: 'debts_since_backup',
  up: (db) =>
    db.exec(`UPDATE settings SET value = (SELECT json_group_array(json(note)) FROM (
        SELECT value AS note FROM json_each(settings.value) WHERE value ->> 'kind' <> 'customer_payments'
        UNION SELECT json_set(n.value, '$.kind', 'sales', '$.record', s.uuid, '$.state', json_array(balance_due - 1) || '')
        FROM json_each(settings.value) n JOIN customers c ON c.uuid = n.value ->> 'customer'
        JOIN sales s ON s.customer_id = c.id AND s.balance_due > 0 AND s.created_at < n.value ->> 'at'
        WHERE n.value ->> 'kind' = 'customer_payments'
          AND NOT EXISTS (SELECT 1 FROM customer_payments WHERE customer_id = c.id AND updated_at > n.value ->> 'at')))
      WHERE key = 'changed_since_backup'`),
};
