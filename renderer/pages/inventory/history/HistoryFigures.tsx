/*
 * Draws a stock history result that has already been read, and keeps no state of its own. The
 * totals by movement type are first gathered into groups, which serve twice: their number stands
 * under the in and out figures, and they become the bars beside the chart. The chart begins with
 * the opening balance and goes on with the closing balance of each day in the series. A reorder
 * level above 0 also adds a warning tone to the closing figure and a threshold to the chart.
 */
import type { StockHistoryResult } from '../../../../main/services/inventory/history/records.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { date, dotted, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Trans } from '../../../core/Trans.tsx';
import { BarList, Card, CardHeader, Columns, LineChart, Stack, Stat } from '../../../kit/index.ts';
import { byGroup, type GroupTotal } from './historyLabels.ts';

type Props = { history: StockHistoryResult };

/** The product, its four figures, and the card with its balance over the period. */
export function HistoryFigures({ history }: Props) {
  const translator = useT();
  const { t } = translator;
  const { product, opening, closing, per_day, days_of_cover } = history;
  const came = byGroup(history.in_by_type, translator);
  const went = byGroup(history.out_by_type, translator);

  function netChange(): string {
    // Tidied before it is compared with 0, because fractions rarely subtract exactly: 0.1 + 0.2
    // less 0.3 leaves about 0.00000000000000006, which is not 0.
    const net = tidyQuantity(closing - opening);
    const lastDay = date(history.to);
    if (net === 0) return t('inventory.history.stat.no_change', { date: lastDay });
    // The words carry the direction, so the quantity goes in without its sign: opening 10 and
    // closing 7 give -3, which takes the 'down' text with 3.
    return t(`inventory.history.stat.${net > 0 ? 'up' : 'down'}`, {
      quantity: number(Math.abs(net)),
      date: lastDay,
    });
  }

  function pace(): string {
    if (per_day === 0) return t('inventory.history.card.no_pace');
    const rate = number(per_day, 1);
    // A cover of 0 days is treated like a missing one: the rate is shown without a number of days.
    if (!days_of_cover) return t('inventory.history.card.pace_empty', { rate });
    return t('inventory.history.card.pace', { rate, count: days_of_cover, days: number(days_of_cover) });
  }

  // The closing figure warns at the reorder level, not just below it: with a level of 5, a balance
  // of 5 warns and 6 does not. A level of 0 means no warning, even at a balance of 0. The signs of
  // the in and out figures sit in a left-to-right bdi, so they stay in front of the number in
  // right-to-left languages.
  return (
    <>
      <div>
        <h2>{product.name}</h2>
        <p className="muted">
          {dotted(product.sku, !product.track_stock && t('inventory.history.not_tracked'))}
        </p>
      </div>
      <Columns least={150}>
        <Stat
          label={t('inventory.history.stat.opening')}
          value={number(opening)}
          foot={t('inventory.history.stat.opening_foot', { date: date(history.from) })}
        />
        <Stat
          label={t('inventory.history.stat.in')}
          value={<bdi dir="ltr">+{number(history.total_in)}</bdi>}
          foot={t('inventory.history.stat.kinds', { count: came.length })}
        />
        <Stat
          label={t('inventory.history.stat.out')}
          value={<bdi dir="ltr">−{number(history.total_out)}</bdi>}
          foot={t('inventory.history.stat.kinds', { count: went.length })}
        />
        <Stat
          label={t('inventory.history.stat.closing')}
          value={number(closing)}
          foot={netChange()}
          tone={product.reorder_level > 0 && closing <= product.reorder_level ? 'warn' : undefined}
        />
      </Columns>
      <Card padded={false}>
        <CardHeader title={t('inventory.history.card.title')} sub={pace()} />
        <div className="history-figures">
          <BalanceChart history={history} />
          <Stack>
            <Breakdown
              title={t('inventory.history.breakdown.in')}
              total={history.total_in}
              rows={came}
              tone="ok"
            />
            <Breakdown
              title={t('inventory.history.breakdown.out')}
              total={history.total_out}
              rows={went}
              tone="bad"
            />
          </Stack>
        </div>
      </Card>
    </>
  );
}

/**
 * Kept outside the component because it depends on neither the point nor the history.
 */
const BOLD = { b: <b className="num" /> };

/** Point 0 is the start of the period, and each further point the end of a day. */
function BalanceChart({ history: { opening, closing, series, product, from, to } }: Props) {
  const { t } = useT();
  const reorder = product.reorder_level;
  const ends = { opening: number(opening), closing: number(closing) };

  function readout(point: number) {
    // Point 0 looks up series[-1], which is undefined, and so falls back to the opening balance
    // and the text for the start. Point 1 reads series[0], the first day.
    const day = series[point - 1];
    return (
      <>
        <strong>{day ? date(day.day) : t('inventory.history.chart.start')}</strong>
        <span>
          <Trans
            k={day ? 'inventory.history.chart.closed_on' : 'inventory.history.chart.opened_on'}
            params={{ quantity: number(day?.closing ?? opening) }}
            components={BOLD}
          />
        </span>
        {day && (
          <span className="muted">
            {t('inventory.history.chart.in_out', { came: number(day.in), went: number(day.out) })}
          </span>
        )}
      </>
    );
  }

  // Labels and values must stay equally long and in the same order, each with one entry for the
  // start before the days: a series of 30 days makes 31 points. Whoever changes one of them has to
  // change the other, and the offset in readout too.
  return (
    <LineChart
      label={
        reorder > 0
          ? t('inventory.history.chart.summary_reorder', { ...ends, reorder: number(reorder) })
          : t('inventory.history.chart.summary', ends)
      }
      labels={[from, ...series.map(({ day }) => day)]}
      lines={[
        {
          name: product.name,
          values: [opening, ...series.map((day) => day.closing)],
          colour: 'accent',
          filled: true,
        },
      ]}
      threshold={
        reorder > 0
          ? { value: reorder, label: t('inventory.history.chart.reorder_at', { quantity: number(reorder) }) }
          : undefined
      }
      ends={[date(from), date(to)]}
      readout={readout}
      frame={{ height: 200, top: 14, bottom: 24, left: 44, headroom: 1.1 }}
    />
  );
}

type BreakdownProps = { title: string; total: number; rows: readonly GroupTotal[]; tone: 'ok' | 'bad' };

function Breakdown({ title, total, rows, tone }: BreakdownProps) {
  const { t } = useT();
  // The bars are measured against the total, not against the longest one, so 30 of 120 counts as a
  // quarter. Without rows, the heading and its total remain and a sentence takes the place of the
  // bars.
  return (
    <Stack gap="xs">
      <h3 className="history-breakdown-title">
        {title}
        <span className="num">{number(total)}</span>
      </h3>
      {rows.length === 0 ? (
        <p className="muted">{t('inventory.history.breakdown.none')}</p>
      ) : (
        <BarList
          label={title}
          max={total}
          colour={tone}
          bars={rows.map(({ label, quantity, movements }) => ({
            label,
            value: quantity,
            text: number(quantity),
            detail: t('inventory.history.breakdown.times', { count: movements }),
          }))}
        />
      )}
    </Stack>
  );
}
