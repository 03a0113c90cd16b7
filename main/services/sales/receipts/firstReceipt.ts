import type { ServiceContext } from '../../../context.ts';
import { printersWithPaper } from '../../printing/jobs.ts';

const RECEIPTED = {
  sale: 'sales',
  deposit: 'deposit_receipts',
  customer_payment: 'customer_payments',
} as const;

/** The person's own latest sale, deposit or payment at one till. What comes in from a website under their name has no shift. */
export function isOwnLatest(
  { db, user }: ServiceContext,
  source: keyof typeof RECEIPTED,
  id: number,
): boolean {
  const table = RECEIPTED[source];
  const found = db
    .prepare(
      `SELECT 1 FROM ${table} s WHERE s.id = ? AND s.user_id = ?
         AND NOT EXISTS (
           SELECT 1 FROM ${table} later WHERE later.id > s.id AND +later.user_id = s.user_id
             AND later.device_id IS s.device_id AND later.shift_id IS NOT NULL)`,
    )
    .get(id, user?.id);
  return Boolean(found);
}

/** Whether no printer can have had a receipt of it yet. */
export function awaitsFirstReceipt(ctx: ServiceContext, source: keyof typeof RECEIPTED, id: number): boolean {
  return isOwnLatest(ctx, source, id) && printersWithPaper(ctx, source, id).length === 0;
}
