/*
 * Draws three charts from fixed figures: stock against a threshold, sales with a forecast and its
 * band, and a bar for each sample product. Days, amounts and counts go through the shared
 * formatting as they are drawn, so they follow the chosen locale.
 */
import { addDays } from '../../../shared/days.ts';
import { date, money, number } from '../../core/formatting.ts';
import { BarList, Card, Columns, colourInTurn, LineChart } from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/**
 * Fourteen days, of which only the seventh, at 9, falls below the threshold of 12.
 */
const STOCK = [48, 44, 37, 31, 22, 14, 9, 57, 51, 46, 38, 35, 27, 24];
const SALES = [3200, 4100, 3800, 5200, 4700, 6100, 5800, null, null, null];
/**
 * Lines up with `SALES` place by place. Both hold 5800 in the seventh place, so the dashed line
 * starts where the solid one ends, without a gap.
 */
const AHEAD = [null, null, null, null, null, null, 5800, 6200, 6500, 6900];

/**
 * Null passes through unchanged and so stays a gap instead of becoming 0. With a factor of 0.85,
 * 6200 becomes 52700.
 */
const cents = (values: (number | null)[], factor = 1) => values.map((value) => value && value * factor * 10);

export function ChartsSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // One label for each stock figure, from 1 to 14 March.
  const days = STOCK.map((_, place) => date(addDays('2026-03-01', place)));
  return (
    <Specimen title="Charts">
      <Columns least={420}>
        <Card>
          <LineChart
            label={w.stock}
            labels={days}
            ends={[days[0]!, days.at(-1)!]}
            lines={[{ name: w.stock, values: STOCK, colour: 'accent', filled: true }]}
            threshold={{ value: 12, label: `${w.quantity} ${number(12)}` }}
            frame={{ height: 200, top: 14, bottom: 24, left: 44, headroom: 1.1 }}
          />
        </Card>
        <Card>
          <LineChart
            label={w.sales}
            labels={SALES.map((_, place) => `${place + 1}/3`)}
            format={money}
            lines={[
              { name: w.sales, values: cents(SALES) },
              { name: w.month, values: cents(AHEAD), dashed: true },
            ]}
            band={{
              label: w.salesFoot,
              low: { name: '−15%', values: cents(AHEAD, 0.85) },
              high: { name: '+15%', values: cents(AHEAD, 1.15) },
            }}
          />
        </Card>
        <Card>
          <BarList
            label={w.stock}
            bars={w.products.map(({ name, stock }, place) => ({
              label: name,
              value: stock,
              text: number(stock),
              colour: colourInTurn(place),
              detail: place === 0 && w.groceries,
            }))}
          />
        </Card>
      </Columns>
    </Specimen>
  );
}
