/*
 * Reports the value of batches that have expired or soon will, and the dispensing done in the
 * period. One shared batch fragment feeds three expiry windows and the list of what expires first,
 * so they all select from the same stock. Expiry is measured from the last day of the period,
 * while quantities are those stored now. Dispensing comes from its own query over records that
 * aren't voided.
 */
import { addDays } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { IN_USE } from '../../inventory/batches.ts';
import { GOODS_NAME, STOCK_COST } from '../../inventory/goods.ts';
import { select, selectOne } from '../../reports/query.ts';
import type { Period } from '../../reports/records.ts';
import { during, onDays, Sql, sql } from '../../reports/sql.ts';
import { clockDays } from '../../settings/clock.ts';
import type { InsightSection } from '../records.ts';
import { finding, hint, section } from '../wording.ts';

/**
 * Ends inside its WHERE clause, so whatever follows it must begin with AND. The left join keeps
 * batches that belong to no variant.
 */
const BATCHES = sql`product_batches b JOIN products p ON p.id = b.product_id LEFT JOIN product_variants v ON v.id = b.variant_id
  WHERE ${new Sql(IN_USE)} AND b.quantity > 0 AND b.expiry_date <> ''`;

export function pharmacy(ctx: ServiceContext, period: Period): InsightSection {
  const at = period.to;
  // Counts and values the batches that meet one expiry condition. A batch cost of zero or NULL
  // falls back to STOCK_COST, so such a batch isn't valued at nothing for want of its own price.
  // With a batch cost of 250, 12 units add 3000.
  const expiring = (when: Sql) =>
    selectOne<{ count: number; value: number }>(
      ctx,
      sql`SELECT COUNT(*) AS count, ROUND(TOTAL(b.quantity * COALESCE(NULLIF(b.cost_price, 0), ${new Sql(STOCK_COST)}))) AS value
      FROM ${BATCHES} AND ${when}`,
    );
  const expired = expiring(sql`b.expiry_date < ${at}`);
  // A batch expiring on the period's last day belongs here, not with the expired, which must be
  // strictly earlier. The next window starts at day 31, so no batch is counted in two.
  const soon = expiring(onDays('b.expiry_date', { from: at, to: addDays(at, 30) }));
  const later = expiring(onDays('b.expiry_date', { from: addDays(at, 31), to: addDays(at, 90) }));
  // Lines count dispensed records and scripts count distinct prescription numbers: three lines
  // under one number are 3 lines and 1 script.
  const dispensed = selectOne<{ lines: number; restricted: number; scripts: number }>(
    ctx,
    sql`SELECT COUNT(*) AS lines, TOTAL(is_restricted = 1) AS restricted, COUNT(DISTINCT NULLIF(prescription_no, '')) AS scripts
    FROM dispense_records WHERE voided_at IS NULL AND ${during('created_at', clockDays(ctx, period))}`,
  );
  // Already expired batches are left out. Ordering by id after the date settles which batches make
  // the five when several expire on the same day.
  const first = select<{ name: string; batch_no: string; expiry_date: string; quantity: number }>(
    ctx,
    sql`SELECT ${new Sql(GOODS_NAME)} AS name, b.batch_no, b.expiry_date, b.quantity FROM ${BATCHES} AND b.expiry_date >= ${at}
    ORDER BY b.expiry_date, b.id LIMIT 5`,
  );
  return section('pharmacy', {
    stats: {
      expired_value: [expired.value, 'money'],
      expiring_30: [soon.value, 'money', msg('dashboard.family.hint.batches', { count: soon.count })],
      expiring_90: [later.value, 'money', msg('dashboard.family.hint.batches', { count: later.count })],
      dispensed: [dispensed.lines, 'number'],
      scripts: [dispensed.scripts, 'number'],
      restricted: [dispensed.restricted, 'number'],
    },
    lists: {
      expiring_first: first.map(({ name, batch_no, expiry_date, quantity }) => ({
        label: name,
        value: expiry_date,
        ...hint(msg('dashboard.family.hint.batch_left', { batch: batch_no, count: quantity })),
      })),
    },
    inferences: [
      expired.count > 0 &&
        finding(
          'expired_stock',
          'act',
          msg('dashboard.insight.expired_stock.title', { count: expired.count }),
          msg('dashboard.insight.expired_stock.detail'),
          '/inventory/batches?tab=expiry',
        ),
      soon.count > 0 &&
        finding(
          'expiring_30',
          'watch',
          msg('dashboard.insight.expiring_30.title', { count: soon.count }),
          msg('dashboard.insight.expiring_30.detail'),
          '/inventory/batches?tab=expiry',
        ),
    ],
  });
}
