/*
 * Shows per person what they sold, voided, refunded, discounted and approved in the chosen days,
 * and marks discounts that stand out. The mark is relative: the rows are first added up to a
 * discount rate for the whole shop, and each person's rate is then held against a limit drawn from
 * it. The rows are read by the panel's own query and reloaded with the dashboard's live updates.
 */
import type { ExceptionRow } from '../../../main/services/dashboard/records.ts';
import type { Days } from '../../../main/services/reports/records.ts';
import { sellerName } from '../../../shared/reports/seller.ts';
import { money, number, percent } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Card, CardHeader, Table } from '../../kit/index.ts';
import { DASHBOARD_QUERY, useDashboardLive } from './hooks.ts';
import { Empty } from './parts.tsx';

/**
 * Gives the headings after the person column. The cells in the body are written out by hand, so
 * their order must match this one.
 */
const FIGURES = ['sales', 'voids', 'refunds', 'discounts', 'approvals'] as const;

export function ExceptionsPanel({ from, to }: Days) {
  const { t, tk } = useT();
  const { data: rows, revalidate } = useQuery('dashboard.exceptions', { from, to }, DASHBOARD_QUERY);
  useDashboardLive(revalidate);
  // Draws nothing until there are rows to judge. An empty list is different: it passes on and
  // shows the text for no exceptions.
  if (!rows) return null;
  // Twice the shop's rate, but at least 5 percent, so small discounts aren't marked in a shop that
  // gives few. A shop rate of 2 gives a limit of 5, and a rate of 4 gives 8. A person exactly at
  // the limit is marked.
  const highRate = Math.max(5, 2 * shopDiscountRate(rows));
  return (
    <Card padded={false}>
      <CardHeader title={t('dashboard.exceptions.title')} sub={t('dashboard.exceptions.hint')} />
      {rows.length === 0 ? (
        <Empty>{t('dashboard.exceptions.none')}</Empty>
      ) : (
        <Table className="dashboard-exceptions">
          <thead>
            <tr>
              <th>{t('dashboard.exceptions.person')}</th>
              {FIGURES.map((key) => (
                <th key={key} className="num">
                  {t(`dashboard.exceptions.${key}`)}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.map((row) => (
              <tr key={row.user_id}>
                <td>
                  <strong>{sellerName({ tk }, row.name)}</strong>
                </td>
                <td className="num" data-sort-value={row.takings}>
                  {number(row.sales)} · {money(row.takings)}
                </td>
                <CountAndValue count={row.voids} value={row.void_value} tone="bad" />
                <CountAndValue count={row.refunds} value={row.refund_value} tone="warn" />
                <td className="num" data-sort-value={row.discount_value}>
                  <Discounts row={row} high={row.discount_rate >= highRate} />
                </td>
                <td className="num" data-sort-value={row.approvals_given}>
                  {row.approvals_given || '—'}
                </td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
    </Card>
  );
}

/**
 * The shop's discounts as a percentage of sales before discount. It is weighted by money, not an
 * average of the people's rates, so somebody with few sales hardly moves it.
 */
function shopDiscountRate(rows: readonly ExceptionRow[]): number {
  const discounts = rows.reduce((sum, row) => sum + row.discount_value, 0);
  // The sum starts at the discounts, which adds them back to the takings: takings of 900 and
  // discounts of 100 make 1000, so the rate is 10. A total of zero gives 0 and avoids dividing by
  // it.
  const gross = rows.reduce((sum, row) => sum + row.takings, discounts);
  return gross ? (discounts / gross) * 100 : 0;
}

/**
 * The cell carries the value, not the count, as its sort value, and does so even when a count of
 * zero is shown as a dash.
 */
function CountAndValue({ count, value, tone }: { count: number; value: number; tone: 'bad' | 'warn' }) {
  return (
    <td className="num" data-sort-value={value}>
      {count > 0 ? (
        <span data-tone={tone}>
          {number(count)} · {money(value)}
        </span>
      ) : (
        '—'
      )}
    </td>
  );
}

/**
 * No discounts gives a dash whatever the limit says. Otherwise the text is the same in both cases,
 * and a high rate adds bold type and the bad tone.
 */
function Discounts({ row, high }: { row: ExceptionRow; high: boolean }) {
  if (row.discounts === 0) return '—';
  const text = `${money(row.discount_value)} · ${percent(row.discount_rate)}`;
  return high ? <strong data-tone="bad">{text}</strong> : text;
}
