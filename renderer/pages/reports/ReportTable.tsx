/*
 * Draws a report's rows as a table that can be sorted, with bars, trend marks and links into more
 * detailed reports. The rows are sorted in memory first, and then only the first part of them is
 * drawn, growing as the frame is scrolled. Printing lifts that limit so that paper gets every row.
 * Each cell asks targetOf whether it leads anywhere, and pressing one that does passes the target
 * and the cell's text to onDrill.
 */
import { ArrowDown, ArrowUp, ChevronRight, Minus } from 'lucide-react';
import { type UIEvent, useEffect, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ReportColumn } from '../../../shared/reports/columns.ts';
import type { DrillTarget } from '../../../shared/reports/drill.ts';
import type { ReportResult, ReportRow, ReportValue } from '../../../shared/reports/report.ts';
import { useT } from '../../core/language.ts';
import { Icon, sortedBy, useServerSort } from '../../kit/index.ts';
import { cellText, isEmpty } from './cellText.ts';
import type { DrillStep } from './useDrillPath.ts';

type Props = {
  result: ReportResult;
  columns: readonly ReportColumn[];
  targetOf: (row: ReportRow, column: string) => DrillTarget | undefined;
  onDrill: (step: DrillStep) => void;
};

/** Rows are drawn as the reader scrolls: ten thousand at once would freeze the window for seconds. */
const ROWS_AT_A_TIME = 100;

/**
 * Gives the size without the sign. Null, a missing value and text that is no number all count as
 * 0, so a bar's width is never NaN.
 */
const magnitude = (value: ReportValue | undefined) => Math.abs(Number(value) || 0);
const cellClass = ({ align, type }: ReportColumn) =>
  align ? 'num' : type === 'text' ? undefined : 'one-line';

export function ReportTable({ result, columns, targetOf, onDrill }: Props) {
  const translator = useT();
  const { t } = translator;
  const { totals } = result;
  // The hook supplies the chosen order and the props for the table element. Headings are told
  // apart by their data-sort-key, which has to be a column key because the rows are looked up by
  // it.
  const { params: order, table } = useServerSort();
  const [drawn, setDrawn] = useState(ROWS_AT_A_TIME);
  const printing = usePrinting();
  // With no column chosen the rows keep the order of the result. The memo saves sorting them again
  // each time scrolling adds more.
  const rows = useMemo(
    () =>
      order.sort
        ? sortedBy(result.rows, (row) => row[order.sort!] ?? null, order.dir === 'desc')
        : result.rows,
    [result.rows, order],
  );
  // Only bar columns get an entry, so a missing one later means no bar. The largest value is taken
  // over all rows, not just those drawn, or the bars would change length while scrolling. With
  // -200 and 50 it is 200, giving widths of 100% and 25%.
  const largest = new Map(
    columns
      .filter(({ visual }) => visual === 'bar')
      .map(({ key }) => [key, rows.reduce((most, row) => Math.max(most, magnitude(row[key])), 0)]),
  );

  function drawMore({ currentTarget: frame }: UIEvent<HTMLElement>) {
    // The difference includes the visible part. In a frame 400 high, more rows come once it falls
    // below 1000, which leaves under 600 beneath the visible part.
    const nearEnd = frame.scrollHeight - frame.scrollTop < 2.5 * frame.clientHeight;
    if (nearEnd && drawn < rows.length) setDrawn(drawn + ROWS_AT_A_TIME);
  }

  // The text doubles as the label of the drill step, so the breadcrumb shows just what was
  // pressed. When a column's largest value is 0 the bar gets a width of 0%, which avoids dividing
  // by zero.
  function cell(row: ReportRow, column: ReportColumn) {
    const value = row[column.key];
    const text = cellText(column, value, translator);
    const most = largest.get(column.key);
    const content = (
      <>
        {most !== undefined && (
          <span className="report-bar" aria-hidden>
            <span style={{ width: `${most ? Math.round((magnitude(value) / most) * 100) : 0}%` }} />
          </span>
        )}
        {column.visual === 'trend' && !isEmpty(value) && <TrendMark value={Number(value)} />}
        <bdi>{text}</bdi>
      </>
    );
    const target = targetOf(row, column.key);
    // Without a target the cell is no button. Columns with a bar or trend still need a wrapper to
    // hold the mark and the text together.
    if (!target) return column.visual ? <span className="report-figure">{content}</span> : content;
    return (
      <button
        type="button"
        className="report-link"
        title={t('reports.table.open_detail', { value: text })}
        onClick={() => onDrill({ ...target, label: text })}
      >
        {content}
        <Icon icon={ChevronRight} size={13} />
      </button>
    );
  }

  // aria-rowcount covers all the rows plus the heading and any totals row, because the table may
  // hold only some of them. In the totals row the first column carries the caption, and other
  // columns stay empty unless totals has their key.
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the frame takes the focus, for scrolling by keyboard
    <div className="list-rows" tabIndex={0} onScroll={drawMore}>
      <table
        {...table}
        className="table"
        aria-label={result.title}
        aria-rowcount={rows.length + (totals ? 2 : 1)}
      >
        <thead>
          <tr>
            {columns.map(({ key, label, align }) => (
              <th key={key} data-sort-key={key} className={align && 'num'}>
                {label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {(printing ? rows : rows.slice(0, drawn)).map((row, index) => (
            <tr key={index}>
              {columns.map((column) => (
                <td key={column.key} className={cellClass(column)}>
                  {cell(row, column)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
        {totals && (
          <tfoot>
            <tr>
              {columns.map((column, index) => (
                <td key={column.key} className={cellClass(column)}>
                  {index === 0
                    ? t(result.meta.totals_of_shown ? 'reports.table.total_shown' : 'reports.table.total')
                    : column.key in totals && <bdi>{cellText(column, totals[column.key], translator)}</bdi>}
                </td>
              ))}
            </tr>
          </tfoot>
        )}
      </table>
    </div>
  );
}

/**
 * The keys are also the last part of the wording keys that TrendMark looks up.
 */
const TRENDS = {
  up: { icon: ArrowUp, tone: 'ok' },
  down: { icon: ArrowDown, tone: 'bad' },
  no_change: { icon: Minus, tone: 'muted' },
};

function TrendMark({ value }: { value: number }) {
  const { t } = useT();
  // Zero gets the neutral mark, and so does NaN, since both comparisons fail for it.
  const trend = value > 0 ? 'up' : value < 0 ? 'down' : 'no_change';
  return (
    <span role="img" aria-label={t(`reports.table.${trend}`)} data-tone={TRENDS[trend].tone}>
      <Icon icon={TRENDS[trend].icon} size={14} />
    </span>
  );
}

/** True while the browser lays the page out for paper. */
function usePrinting(): boolean {
  const [printing, setPrinting] = useState(false);
  useEffect(() => {
    const listening = new AbortController();
    // The browser takes the page as it stands when this handler returns. flushSync makes React
    // draw all the rows before that, where an ordinary state update could come too late. The
    // controller serves as the listener options because it has a signal property.
    window.addEventListener('beforeprint', () => flushSync(() => setPrinting(true)), listening);
    window.addEventListener('afterprint', () => setPrinting(false), listening);
    // One abort removes both listeners.
    return () => listening.abort();
  }, []);
  return printing;
}
