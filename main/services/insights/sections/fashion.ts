/*
 * Builds the atelier figures and findings of the insights dashboard. Order counts and the amount
 * owing come from one query over uncancelled orders, the deposits held from depositsPosition, and
 * both feed the stats and the wording of the findings. The period reaches only depositsPosition.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { now } from '../../../db/time.ts';
import { ORDER_OWING } from '../../atelier/orderSql.ts';
import { depositsPosition } from '../../reports/fashionFigures.ts';
import { selectOne } from '../../reports/query.ts';
import type { Period } from '../../reports/records.ts';
import { Sql, sql } from '../../reports/sql.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import type { InsightSection } from '../records.ts';
import { finding, money, section } from '../wording.ts';

/** The house as it stands now, whatever the period. */
export function fashion(ctx: ServiceContext, period: Period): InsightSection {
  // With the module off the table isn't queried, and the zeros keep both findings from appearing.
  // TOTAL over a comparison adds 1 for each row where it is true and skips NULL, so an order with
  // no expected_at is never late. An open order whose stage is 'ready' isn't late either, however
  // old its date.
  const { open, late, owing } = moduleEnabled(ctx.db, 'atelier')
    ? selectOne<{ open: number; late: number; owing: number }>(
        ctx,
        sql`SELECT TOTAL(status = 'open') AS open, TOTAL(${new Sql(ORDER_OWING)}) AS owing,
          TOTAL(status = 'open' AND stage <> 'ready' AND expected_at < ${now()}) AS late
        FROM atelier_orders o WHERE deleted_at IS NULL AND status <> 'cancelled'`,
      )
    : { open: 0, late: 0, owing: 0 };
  const { held } = depositsPosition(ctx, period.from, period.to);
  return section('fashion', {
    stats: { open: [open, 'number'], late: [late, 'number'], held: [held, 'money'], owing: [owing, 'money'] },
    inferences: [
      late > 0 &&
        finding(
          'fashion_late',
          'act',
          msg('dashboard.insight.fashion_late.title', { count: late }),
          msg('dashboard.insight.fashion_late.detail'),
          '/atelier?tab=late',
        ),
      owing > 0 &&
        finding(
          'fashion_owing',
          'info',
          msg('dashboard.insight.fashion_owing.title', { amount: money(ctx, owing) }),
          msg('dashboard.insight.fashion_owing.detail', { amount: money(ctx, held) }),
          '/atelier?tab=owing',
        ),
    ],
  });
}
