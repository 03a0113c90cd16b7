/** Figures that the fashion reports and the fashion dashboard share. */

import type { ServiceContext } from '../../context.ts';
import { accountMapping, mappedCode, roleOfLine } from '../ledger/mapping.ts';
import { percent, select, selectOne, sum } from './query.ts';
import type { RevenueStream } from './records.ts';
import { onDays, optional, type Sql, sql } from './sql.ts';

/**
 * Customers' deposits: what is held now, what came in during a period, and what sales used up in
 * it.
 */
export type DepositsPosition = { held: number; taken: number; recognised: number };

/** The journal lines `l` of a posting role, wherever the business has pointed it, also those that were moved there by hand. */
function postedTo(ctx: ServiceContext, role: '2200' | '4000'): Sql {
  // With role 4000 pointed at account 4100, lines on either account are looked at, so those posted
  // before the change still count. A line without `posted_as` counts for the role.
  const mapping = accountMapping(ctx);
  const chosen = mappedCode(mapping, role);
  // Lines that carry the chosen account's own code count only if that account answers to this
  // role. Otherwise this falls back to the role, and the list below holds the same code twice,
  // which adds nothing.
  const byHand = roleOfLine(mapping, chosen, chosen) === role ? chosen : role;
  return sql`l.account_id IN (SELECT id FROM accounts WHERE code IN (${role}, ${chosen}))
    AND COALESCE(l.posted_as, ${role}) IN (${role}, ${byHand})`;
}

/** With a seller, only that person's sales count. */
export function revenueByStream(
  ctx: ServiceContext,
  from: string,
  to: string,
  sellerId?: number,
): RevenueStream[] {
  // Order lines are sorted by the SKU of their product first, then by the type of the order; lines
  // from anything else are ready-to-wear. Consignment comes from the ledger instead of the sales.
  // With a seller its condition is false, TOTAL gives 0, and the outer WHERE drops the row.
  const streams = select<Omit<RevenueStream, 'share'>>(
    ctx,
    sql`SELECT * FROM (
      SELECT iif(i.source_kind = 'atelier_order', CASE (SELECT sku FROM products WHERE id = i.product_id)
          WHEN 'ATL-ALTERATION' THEN 'Alterations' WHEN 'ATL-SURCHARGE' THEN 'Rush fees'
          WHEN 'ATL-DELIVERY' THEN 'Delivery fees' WHEN 'ATL-STORAGE' THEN 'Storage fees'
          ELSE iif((SELECT order_type FROM atelier_orders WHERE uuid = i.source_uuid) = 'aso_ebi', 'Group orders', 'Bespoke')
        END, 'Ready-to-wear') AS stream, SUM(i.line_total - i.tax_amount) AS amount
      FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id
      WHERE ${onDays('s.sale_date', { from, to })} AND s.status <> 'voided'
        ${optional(['+s.user_id = ?', sellerId])} GROUP BY 1
      UNION ALL SELECT 'Consignment', TOTAL(l.credit - l.debit) FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id
      WHERE ${sellerId ?? null} IS NULL AND e.reference_type = 'consignment' AND ${onDays('+e.entry_date', { from, to })} AND ${postedTo(ctx, '4000')}
    ) WHERE amount <> 0 ORDER BY amount DESC`,
  );
  // Shares are of the streams listed, after those that came to zero are gone.
  const total = sum(streams, 'amount');
  return streams.map((row) => ({ ...row, share: percent(row.amount, total) }));
}

/** `held` is today's balance; the other two are of the period. */
export function depositsPosition(ctx: ServiceContext, from: string, to: string): DepositsPosition {
  const inPeriod = onDays('e.entry_date', { from, to });
  // Lines are summed per entry first, so an entry that credits 5,000 and debits 2,000 counts as
  // 3,000 taken, not 5,000. `recognised` keeps the full debit of 2,000 if the entry belongs to a
  // sale. `held` has no date filter.
  return selectOne(
    ctx,
    sql`SELECT TOTAL(credit - debit) AS held,
      TOTAL(MAX(credit - debit, 0)) FILTER (WHERE ${inPeriod}) AS taken,
      TOTAL(debit) FILTER (WHERE ${inPeriod} AND e.reference_type = 'sale') AS recognised
    FROM (
      SELECT l.entry_id, SUM(l.credit) AS credit, SUM(l.debit) AS debit
      FROM journal_lines l WHERE ${postedTo(ctx, '2200')} GROUP BY l.entry_id
    ) CROSS JOIN journal_entries e ON e.id = entry_id`,
  );
}
