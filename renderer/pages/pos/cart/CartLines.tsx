import { ScanLine } from 'lucide-react';
import { type ComponentType, memo, useDeferredValue, useEffect, useRef } from 'react';

import { computeCartTotals } from '../../../../shared/sales/cart.ts';
import { useT } from '../../../core/language.ts';
import { Icon } from '../../../kit/index.ts';
import { Motif } from '../../../theme/Motif.tsx';
import { workLabel } from '../actions/work.ts';
import type { SaleLine } from '../sale/lines.ts';
import type { PricedSale } from '../sale/pricing.ts';
import { billOf, type Sale } from '../sale/sale.ts';
import { useTillState } from '../tillContext.ts';

export type LineRowProps = {
  line: SaleLine;
  total: number;
  /** The price before its discount, when it has one. */
  was: number | null;
  selected: boolean;
  work: string | null;
};

/** The browser skips a block that is out of sight as a whole, which costs less than skipping its lines one by one. */
const BLOCK = 10;

type CartLinesProps = { Row: ComponentType<LineRowProps>; emptyTitle: string; emptyHint?: string };

/** The scrolling list, which keeps the selected line in sight. */
export function CartLines({ Row, emptyTitle, emptyHint }: CartLinesProps) {
  const { t } = useT();
  const sale = useTillState((state) => state.sale);
  const priced = useTillState((state) => state.priced);
  const empty = priced.lines.length === 0;
  const wasEmpty = useDeferredValue(empty);
  const leaving = empty && !wasEmpty;
  const list = useRef<HTMLDivElement>(null);
  const selected = priced.lines.findIndex((line) => line.key === sale.selected);
  const quantity = priced.lines[selected]?.quantity;
  useEffect(() => {
    if (selected < 0) return;
    const frame = requestAnimationFrame(() =>
      list.current?.querySelector('.cart-line[data-selected]')?.scrollIntoView({ block: 'nearest' }),
    );
    return () => cancelAnimationFrame(frame);
  }, [selected, quantity]);

  return (
    <>
      {empty && (
        <div className="cart-empty motif-host">
          <Motif />
          <Icon icon={ScanLine} size={32} />
          <strong>{emptyTitle}</strong>
          {emptyHint && <p>{emptyHint}</p>}
        </div>
      )}
      {/* biome-ignore lint/a11y/useSemanticElements: a <ul> may not hold the blocks around its items */}
      <div
        ref={list}
        role="list"
        className="cart-lines"
        hidden={empty && wasEmpty}
        data-leaving={leaving || undefined}
        aria-label={t('pos.cart.lines')}
      >
        <Rows Row={Row} sale={sale} priced={priced} stay={leaving} />
      </div>
    </>
  );
}

/** What the customer would have paid, tax included, as the line's total is. */
const withoutDiscount = (line: SaleLine) =>
  computeCartTotals([{ ...line, discount_amount: 0, discount_percent: 0 }]).total;

type BlockProps = Pick<CartLinesProps, 'Row'> & { rows: readonly LineRowProps[] };

const isSameRow = (row: LineRowProps, before: LineRowProps | undefined) =>
  row.line === before?.line &&
  row.total === before.total &&
  row.was === before.was &&
  row.selected === before.selected &&
  row.work === before.work;

/** React passes over a block in which nothing changed, and doesn't look at each line of a long cart after every scan. */
const Block = memo(
  ({ Row, rows }: BlockProps) => (
    <div
      role="presentation"
      className="cart-block"
      data-shown={rows.some(({ selected }) => selected) || undefined}
    >
      {rows.map((row) => (
        <Row key={row.line.key} {...row} />
      ))}
    </div>
  ),
  (before, { Row, rows }) =>
    Row === before.Row &&
    rows.length === before.rows.length &&
    rows.every((row, index) => isSameRow(row, before.rows[index])),
);

type RowsProps = Pick<CartLinesProps, 'Row'> & { sale: Sale; priced: PricedSale; stay: boolean };

/** A cart that was sold goes out of sight at once, and its rows are taken down once the change due is on the screen. */
const Rows = memo(
  ({ Row, sale, priced: { lines, totals } }: RowsProps) => {
    const rows = lines.map((line, index): LineRowProps => {
      const { line_total = 0, discount_amount = 0 } = totals.lines[index] ?? {};
      const bill = billOf(sale, line);
      return {
        line,
        total: line_total,
        was: discount_amount > 0 ? withoutDiscount(line) : null,
        selected: line.key === sale.selected,
        work: bill ? workLabel(bill, sale.customer) : null,
      };
    });
    return Array.from({ length: Math.ceil(rows.length / BLOCK) }, (_, block) => (
      <Block key={block} Row={Row} rows={rows.slice(block * BLOCK, (block + 1) * BLOCK)} />
    ));
  },
  (_, { stay }) => stay,
);
