/*
 * Adds three cash sums to every shift and fills them for existing ones, from cash_movements where
 * the shift has any there, otherwise from what its expected cash leaves unexplained.
 */
import type { Migration } from '../migrate.ts';

/**
 * What went into and out of each drawer beside its sales. The single movements stay on their computer, and the others
 * see these sums.
 */
export const cashMoved: Migration = {
  id: 107,
  name: 'cash_moved',
  up(db) {
    // TOTAL gives 0 where SUM would give NULL, which these NOT NULL columns would refuse. In the
    // second update, 500 expected, a float of 100 and cash payments of 350 leave moved at 50, so
    // cash_in is 50 and cash_out 0; with payments of 430 it is -30, and cash_out becomes 30.
    db.exec(`
ALTER TABLE cash_shifts ADD COLUMN cash_in INTEGER NOT NULL DEFAULT 0;
ALTER TABLE cash_shifts ADD COLUMN cash_out INTEGER NOT NULL DEFAULT 0;
ALTER TABLE cash_shifts ADD COLUMN cash_refunded INTEGER NOT NULL DEFAULT 0;

UPDATE cash_shifts SET cash_in = m.cash_in, cash_out = m.cash_out, cash_refunded = m.cash_refunded
FROM (SELECT shift_id, TOTAL(amount) FILTER (WHERE kind = 'cash_in') AS cash_in,
    TOTAL(amount) FILTER (WHERE kind IN ('cash_out', 'expense', 'petty_cash')) AS cash_out,
    TOTAL(amount) FILTER (WHERE kind = 'refund') AS cash_refunded
  FROM cash_movements GROUP BY shift_id) m WHERE m.shift_id = cash_shifts.id;

-- Of a drawer that was counted on another computer, only the balance is known.
UPDATE cash_shifts SET cash_in = MAX(moved, 0), cash_out = MAX(-moved, 0)
FROM (SELECT h.id AS counted, h.expected_cash - h.opening_float - (
    SELECT TOTAL(p.amount) FROM sales s CROSS JOIN sale_payments p ON p.sale_id = s.id
    JOIN payment_methods m ON m.id = p.payment_method_id WHERE s.shift_id = h.id AND m.kind = 'cash') AS moved
  FROM cash_shifts h WHERE expected_cash IS NOT NULL AND id NOT IN (SELECT shift_id FROM cash_movements))
WHERE id = counted;`);
  },
};
