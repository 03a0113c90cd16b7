/*
 * Draws the sales cards of the dashboard from one summary that the caller has already loaded: a
 * daily chart, the payment mix, recent sales, top products and takings by cashier. The cards fetch
 * no figures, keep the order of the lists they receive and only word, colour and format them. The
 * chart's value or count switch is the one piece of state. With an empty list a card says so,
 * except for the cashier card, which vanishes.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { DashboardSummary } from '../../../main/services/dashboard/records.ts';
import { sellerName } from '../../../shared/reports/seller.ts';
import { money, number, relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { useRecordLinks } from '../../core/recordLinks.tsx';
import { useTradeTerm } from '../../core/tradeTerms.ts';
import {
  Button,
  ColumnChart,
  chartColour,
  colourInTurn,
  type DateRange,
  rangeLabel,
  Segmented,
  StatusBadge,
  TitledCard,
} from '../../kit/index.ts';
import { Empty, Line, Lines } from './parts.tsx';
import { periodLabel } from './words.ts';

type Props = { summary: DashboardSummary };

/**
 * Charts one column per entry of weekly. The title counts the entries, so the list need not hold
 * seven days.
 */
export function SalesChart({ summary: { weekly }, phone }: Props & { phone: boolean }) {
  const { t } = useT();
  const term = useTradeTerm('sales');
  const [mode, setMode] = useState<'value' | 'count'>('value');
  // A phone has no switch, so it always charts money. The chosen mode is kept in state, and
  // counting returns if the layout becomes wide again.
  const counting = mode === 'count' && !phone;
  // Words both the peak figure and the column texts, so they follow the mode together with the
  // column values.
  const worded = (value: number) =>
    counting ? t('dashboard.chart.sales_count', { count: value }) : money(value);
  // Picks the one number to draw for each day. The subtitle sums the totals from weekly instead,
  // so it stays an amount of money even while counting: days of 100 and 250 read as 350 in either
  // mode.
  const days = weekly.map(({ date, total, count }) => ({ date, value: counting ? count : total }));
  const count = weekly.length;
  const title = term
    ? t('dashboard.chart.title_term', { term, count })
    : t('dashboard.chart.title', { count });
  // The empty case must be split off before the peak is worked out, because Math.max without
  // arguments gives -Infinity. The column label is the last two characters of the date, so
  // 2024-03-07 is marked 07; phones leave the labels out.
  return (
    <TitledCard
      title={title}
      sub={t('dashboard.chart.in_total', {
        amount: money(weekly.reduce((sum, { total }) => sum + total, 0)),
      })}
      action={
        !phone && (
          <Segmented
            aria-label={t('dashboard.chart.mode')}
            value={mode}
            onChange={setMode}
            options={[
              { value: 'value', label: t('dashboard.chart.value') },
              { value: 'count', label: t('dashboard.chart.count') },
            ]}
          />
        )
      }
    >
      {count === 0 ? (
        <Empty>{t('dashboard.chart.empty')}</Empty>
      ) : (
        <div>
          <p className="dashboard-axis peak">
            <span className="num">{worded(Math.max(...days.map(({ value }) => value)))}</span>
            {t('dashboard.chart.best_day')}
          </p>
          <ColumnChart
            label={title}
            height={180}
            dir="ltr"
            columns={days.map(({ date, value }) => ({
              value,
              text: t('dashboard.chart.bar', { date, value: worded(value) }),
              label: phone ? undefined : date.slice(-2),
            }))}
          />
        </div>
      )}
    </TitledCard>
  );
}

export function PaymentMix({ summary: { payment_mix }, range }: Props & { range: DateRange }) {
  const t = useT();
  // Fixes each method's colour by its position, once, so that the segment in the bar and the
  // swatch in the list below always match.
  const methods = payment_mix.map((method, place) => ({
    ...method,
    background: chartColour(colourInTurn(place)),
  }));
  // Segments share the width through flexGrow: totals of 300 and 100 divide it 3 to 1, with no
  // percentages to compute. Positions serve as keys because no id is read from a method.
  return (
    <TitledCard title={t.t('dashboard.payments.title', { period: periodLabel(t, range) })}>
      {methods.length === 0 ? (
        <Empty>{t.t('dashboard.payments.empty')}</Empty>
      ) : (
        <div className="dashboard-mix">
          {methods.map(({ total, background }, place) => (
            <span key={place} style={{ flexGrow: total, background }} />
          ))}
        </div>
      )}
      <Lines>
        {methods.map(({ name, total, background }, place) => (
          <Line key={place} name={name} lead={<span className="dashboard-swatch" style={{ background }} />}>
            <strong className="num">{money(total)}</strong>
          </Line>
        ))}
      </Lines>
    </TitledCard>
  );
}

export function RecentSales({ summary: { recent_sales } }: Props) {
  const { t } = useT();
  const navigate = useNavigate();
  // One hook call covers all the receipts. The function it returns gives the link for each id in
  // the list.
  const saleLink = useRecordLinks(
    'sales',
    recent_sales.map((sale) => sale.id),
  );
  // Lowercased because the term is placed inside the title. Without a term the optional call gives
  // undefined and the plain title is used.
  const term = useTradeTerm('sales')?.toLowerCase();
  // The "view all" button appears only if the sales page may be opened. An empty customer name
  // counts as a walk-in, just like null, and a status badge is shown only for sales that are not
  // completed.
  return (
    <TitledCard
      title={term ? t('dashboard.recent.title_term', { term }) : t('dashboard.recent.title')}
      action={
        mayOpen('/sales') && (
          <Button size="sm" onClick={() => navigate('/sales')}>
            {t('dashboard.recent.view_all')}
          </Button>
        )
      }
    >
      {recent_sales.length === 0 && <Empty>{t('dashboard.recent.empty')}</Empty>}
      <Lines>
        {recent_sales.map((sale) => (
          <Line
            key={sale.id}
            to={saleLink(sale.id)}
            name={sale.receipt_no}
            note={t('dashboard.recent.who_when', {
              customer: sale.customer_name || t('dashboard.recent.walk_in'),
              when: relative(sale.created_at),
            })}
          >
            {sale.status !== 'completed' && <StatusBadge status={sale.status} />}
            <strong className="num">{money(sale.total)}</strong>
          </Line>
        ))}
      </Lines>
    </TitledCard>
  );
}

/**
 * The rank is the position plus one, so the list must arrive sorted with the best seller first.
 */
export function TopProducts({ summary: { top_products }, range }: Props & { range: DateRange }) {
  const translator = useT();
  const { t } = translator;
  const term = useTradeTerm('products')?.toLowerCase();
  return (
    <TitledCard
      title={term ? t('dashboard.top.title_term', { term }) : t('dashboard.top.title')}
      sub={rangeLabel(translator, range)}
    >
      {top_products.length === 0 && <Empty>{t('dashboard.top.empty')}</Empty>}
      <Lines>
        {top_products.map(({ name, quantity, total }, place) => (
          <Line
            key={place}
            lead={<span className="dashboard-rank num">{place + 1}</span>}
            name={name}
            note={t('dashboard.top.sold', { quantity: number(quantity) })}
          >
            <strong className="num">{money(total)}</strong>
          </Line>
        ))}
      </Lines>
    </TitledCard>
  );
}

export function CashierTakings({ summary: { cashier_activity } }: Props) {
  const { t, tk } = useT();
  // No cashier activity removes the whole card, where the other cards here keep their title and
  // show an empty message.
  if (cashier_activity.length === 0) return null;
  return (
    <TitledCard title={t('dashboard.cashiers.title')}>
      <Lines>
        {cashier_activity.map(({ name, transactions, total }, place) => (
          <Line key={place} name={sellerName({ tk }, name)}>
            <span className="num">
              {number(transactions)} · <strong>{money(total)}</strong>
            </span>
          </Line>
        ))}
      </Lines>
    </TitledCard>
  );
}
