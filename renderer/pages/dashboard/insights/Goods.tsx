/*
 * Draws two cards about goods: stock that needs action, and products that are rising, falling or
 * earning a thin margin. The first is left out when the insights have no stock part, the second
 * when its three lists are all empty. Both pass their rows to Lines, which drops the caption along
 * with an empty list, so single sections vanish without a check here.
 */
import { TrendingDown, TrendingUp } from 'lucide-react';
import type { DashboardInsights } from '../../../../main/services/insights/records.ts';
import { date, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useTradeTerm } from '../../../core/tradeTerms.ts';
import { Icon, TitledCard } from '../../../kit/index.ts';
import { Figures, Line, Lines } from '../parts.tsx';

export function StockToAct({ insights: { stock } }: { insights: DashboardInsights }) {
  const { t } = useT();
  if (!stock) return null;
  // at_risk is a list even when nothing is at risk, while dead and overstock can be missing. A
  // missing one gets no figure, which keeps it apart from a real value of zero. The figure counts
  // the whole at_risk list but only its first five rows are shown, in the order received: with 8
  // at risk it says 8 above five lines.
  const { at_risk, dead, overstock } = stock;
  return (
    <TitledCard title={t('dashboard.stock.title')}>
      <Figures
        items={[
          {
            label: t('dashboard.stock.running_out'),
            value: number(at_risk.length),
            tone: at_risk.length > 0 ? 'bad' : undefined,
          },
          ...(dead ? [{ label: t('dashboard.stock.not_selling'), value: money(dead.value) }] : []),
          ...(overstock ? [{ label: t('dashboard.stock.overstock'), value: money(overstock.value) }] : []),
        ]}
      />
      <Lines caption={t('dashboard.stock.reorder_first')}>
        {at_risk.slice(0, 5).map(({ id, name, on_hand, days_left: days }) => (
          <Line key={id} name={name} to="/purchases">
            {days > 0
              ? t('dashboard.stock.left_days', { left: number(on_hand), days })
              : t('dashboard.stock.left_today', { left: number(on_hand) })}
          </Line>
        ))}
      </Lines>
      <Lines caption={t('dashboard.stock.sitting_still')}>
        {(dead?.items ?? []).map(({ id, name, value, last_sold }) => (
          <Line key={id} name={name}>
            {last_sold
              ? t('dashboard.stock.last_sold', { amount: money(value), date: date(last_sold) })
              : t('dashboard.stock.never_sold', { amount: money(value) })}
          </Line>
        ))}
      </Lines>
    </TitledCard>
  );
}

export function Movers({ insights }: { insights: DashboardInsights }) {
  const { t } = useT();
  // Lowercased because the term is placed inside a longer caption. Without a term this is
  // undefined, and the caption that needs none is used.
  const term = useTradeTerm('products')?.toLowerCase();
  const { rising, falling, thin } = insights.products;
  if (rising.length + falling.length + thin.length === 0) return null;
  // Shared by the rising and falling lists, which differ only in tone. The key joins id and name,
  // so rows with the same id but different names stay distinct. dir="ltr" keeps the earlier number
  // to the left of the arrow in right-to-left languages too: a rise from 4 to 9 reads 4 → 9.
  const moves = (products: typeof rising, tone: 'ok' | 'bad') =>
    products.map(({ id, name, before, now }) => (
      <Line key={`${id} ${name}`} name={name}>
        <strong className="num" dir="ltr" data-tone={tone}>
          {number(before)} → {number(now)}
        </strong>
      </Line>
    ));
  return (
    <TitledCard title={t('dashboard.movers.title')} sub={t('dashboard.movers.subtitle')}>
      <Lines
        caption={
          <>
            <Icon icon={TrendingUp} size={14} />
            {term ? t('dashboard.movers.rising_term', { term }) : t('dashboard.movers.rising')}
          </>
        }
      >
        {moves(rising, 'ok')}
      </Lines>
      <Lines
        caption={
          <>
            <Icon icon={TrendingDown} size={14} />
            {t('dashboard.movers.falling')}
          </>
        }
      >
        {moves(falling, 'bad')}
      </Lines>
      <Lines caption={t('dashboard.movers.thin')}>
        {thin.map(({ id, name, margin, revenue }) => (
          <Line key={`${id} ${name}`} name={name}>
            {t('dashboard.movers.margin_on', { margin, amount: money(revenue) })}
          </Line>
        ))}
      </Lines>
    </TitledCard>
  );
}
