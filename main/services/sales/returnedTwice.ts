import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { backOnce } from '../../db/documentSums.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { now } from '../../db/time.ts';
import { notify } from '../notifications/notifications.ts';
import { takeBackCreditedTwice } from './creditedTwice.ts';
import { takeOffPaidOut } from './layby.ts';
import { takeOffRestockedTwice } from './restockedTwice.ts';
import { correctReturns, memoOf, OF_A_CORRECTION, type ReturnedTwice } from './returnCorrection.ts';

/** A computer that joins the business reads returns of all years, which were looked into long ago. */
const DAYS = 30;

/** SQL for whether more came back of one of the `sales` than was sold. */
export const RETURNED_TWICE = `(status = 'voided' AND EXISTS (SELECT 1 FROM sale_returns WHERE sale_id = sales.id)
  OR EXISTS (SELECT 1 FROM sale_items WHERE sale_id = sales.id AND returned_quantity > quantity))`;

const RECENTLY_RETURNED = `SELECT sales.id, sales.uuid, receipt_no, r.id AS return_id, r.device_id,
    MAX(r.created_at, COALESCE(voided_at, '')) AS returned_at
  FROM sales JOIN sale_returns r ON r.id = (SELECT id FROM sale_returns WHERE sale_id = sales.id
    ORDER BY created_at DESC, uuid DESC LIMIT 1)
  WHERE sales.id IN (SELECT value FROM json_each(?)) AND ${RETURNED_TWICE} AND returned_at > ?`;

/**
 * Two computers that worked apart may each have taken the same goods back: both returned them, or one voided the sale.
 * Both stay in the books, and what the program itself keeps is put right: the goods are on the shelf once, and so are
 * the tax and the credit on an account or a gift card. Only people know how much money went out.
 */
export function settleReturnedTwice(ctx: ServiceContext, saleIds: readonly number[]): void {
  const since = addDays(now().slice(0, 10), -DAYS);
  const sales = ctx.db.prepare<ReturnedTwice>(RECENTLY_RETURNED).all(JSON.stringify(saleIds), since);
  for (const sale of sales) {
    takeBackCreditedTwice(ctx, sale);
    takeOffRestockedTwice(ctx, sale);
    oweTaxAgain(ctx, sale);
    takeOffPaidOut(ctx, sale.id);
    notify(ctx, {
      kind: 'sale_returned_twice',
      title: memoOf(sale),
      body: english('notifications.notice.returned_twice_help'),
      level: 'warning',
      entity: 'sale',
      entity_id: sale.id,
      dedupe_key: `returned-twice-${sale.uuid}`,
      push: isMadeHere(ctx, sale.device_id),
    });
  }
}

const TAX = `SELECT TOTAL(l.tax_amount - (${backOnce('tax_amount', 'tax_amount')})) AS twice,
    (SELECT TOTAL(j.credit - j.debit) FROM sale_returns own
      CROSS JOIN journal_entries e ON e.reference_type = 'sale_return' AND e.reference_id = own.id AND e.${OF_A_CORRECTION}
      CROSS JOIN journal_lines j ON j.entry_id = e.id AND j.posted_as = '2100' WHERE own.sale_id = ?1) AS corrected
  FROM sale_returns r CROSS JOIN sale_return_items l ON l.return_id = r.id JOIN sale_items i ON i.id = l.sale_item_id
  WHERE r.sale_id = ?1`;

/** The tax of a sale comes back once. */
function oweTaxAgain(ctx: ServiceContext, sale: ReturnedTwice): void {
  const { twice, corrected } = ctx.db.prepare<{ twice: number; corrected: number }>(TAX).get(sale.id)!;
  if (twice === corrected) return;
  correctReturns(ctx, sale, ['taxed twice', twice, corrected], {
    ...{ amount: corrected - twice, from: '4000', to: '2100' },
    write() {},
  });
}
