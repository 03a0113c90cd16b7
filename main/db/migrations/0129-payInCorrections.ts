/*
 * Adds to payroll adjustments the basic and pensionable pay in them and the contributions that a
 * repayment takes back, then fills the two pay columns for rows that are already linked. A row
 * counts as linked when its corrects_uuid finds a run with a pay line for the same user. The five
 * contribution columns stay 0 for the rows that exist.
 */
import type { Migration } from '../migrate.ts';

/** Bonuses and deductions that correct a payroll were pay without contributions, whatever they corrected. */
export const payInCorrections: Migration = {
  id: 129,
  name: 'pay_in_corrections',
  up(db) {
    // The two-argument MIN caps both at that line's salary: 5000 against a salary of 3000 gives
    // 3000 twice. Without the EXISTS, unmatched rows would get NULL, which the NOT NULL columns
    // refuse.
    db.exec(`
ALTER TABLE payroll_adjustments
ADD COLUMN basic_pay INTEGER NOT NULL DEFAULT 0; -- for a bonus or deduction that corrects a payroll, the basic pay in it
ALTER TABLE payroll_adjustments
ADD COLUMN pensionable_pay INTEGER NOT NULL DEFAULT 0; -- that, and the pensionable allowances in it
-- For a repayment, what each authority is owed less beside the tax.
ALTER TABLE payroll_adjustments ADD COLUMN pension_employee INTEGER NOT NULL DEFAULT 0;
ALTER TABLE payroll_adjustments ADD COLUMN pension_employer INTEGER NOT NULL DEFAULT 0;
ALTER TABLE payroll_adjustments ADD COLUMN housing_fund INTEGER NOT NULL DEFAULT 0;
ALTER TABLE payroll_adjustments ADD COLUMN health_employee INTEGER NOT NULL DEFAULT 0;
ALTER TABLE payroll_adjustments ADD COLUMN health_employer INTEGER NOT NULL DEFAULT 0;
UPDATE payroll_adjustments SET (basic_pay, pensionable_pay) = (
  SELECT MIN(payroll_adjustments.amount, l.salary), MIN(payroll_adjustments.amount, l.salary)
  FROM payroll_runs r JOIN payroll_lines l ON l.run_id = r.id
  WHERE r.uuid = payroll_adjustments.corrects_uuid AND l.user_id = payroll_adjustments.user_id)
WHERE EXISTS (
  SELECT 1 FROM payroll_runs r JOIN payroll_lines l ON l.run_id = r.id
  WHERE r.uuid = payroll_adjustments.corrects_uuid AND l.user_id = payroll_adjustments.user_id);`);
  },
};
