/*
 * Gives deposits a place among the payments of a sale, with columns that trace what later became
 * of each deposit line. Migration 90 fills source_uuid and released for older records.
 */
import type { Migration } from '../migrate.ts';

/** Deposits join the sale of their work as payments, and redeemed points stand apart from discounts. */
export const moneyTakenEarlier: Migration = {
  id: 88,
  name: 'money_taken_earlier',
  up: (db) => db.exec(SCHEMA),
};

/**
 * Migration 90 finds the payment method by the code work_deposit, and without this row its INSERT
 * from a SELECT would add no payments and raise no error.
 */
const SCHEMA = `
ALTER TABLE sale_payments ADD COLUMN source_uuid TEXT; -- the work that a deposit was paid on
ALTER TABLE deposit_receipt_lines ADD COLUMN paid_back INTEGER NOT NULL DEFAULT 0; -- by returns of the work
ALTER TABLE deposit_receipt_lines ADD COLUMN released INTEGER NOT NULL DEFAULT 0; -- by cancelling the work
ALTER TABLE deposit_receipt_lines ADD COLUMN kept INTEGER NOT NULL DEFAULT 0; -- of what was released, by the shop
ALTER TABLE sales ADD COLUMN points_discount INTEGER NOT NULL DEFAULT 0; -- not in discount_total
ALTER TABLE sale_items ADD COLUMN points_discount INTEGER NOT NULL DEFAULT 0; -- not in discount_amount

-- Carries deposits into the sale of their work. Inactive, so that the till never offers it.
INSERT INTO payment_methods (code, name, kind, opens_drawer, is_active, sort_order)
SELECT 'work_deposit', 'Paid as deposit', 'custom', 0, 0, 99
WHERE NOT EXISTS (SELECT 1 FROM payment_methods WHERE code = 'work_deposit');
`;
