import { Trash2 } from 'lucide-react';
import { type KeyboardEvent, memo, type ReactNode, useCallback, useMemo, useRef } from 'react';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { IconButton } from '../buttons/Button.tsx';
import { classes } from '../classes.ts';
import { useWidth } from '../useWidth.ts';
import './lineItems.css';

export type LineColumn<Line> = {
  header: string;
  /** Give every input an `aria-label` that names its line. */
  cell: (line: Line, change: (patch: Partial<Line>) => void) => ReactNode;
  /** A figure: aligned to the end. */
  numeric?: boolean;
  /** In pixels. Columns of inputs need one; the others share what is left. */
  width?: number;
};

export type LineItemsProps<Line> = {
  /** Names the table. */
  label: string;
  lines: readonly Line[];
  /** Without it the lines are only shown, and none can be removed. */
  onChange?: (lines: Line[]) => void;
  lineKey: (line: Line) => string | number;
  /** Names the line's remove button, unless `removeLabel` does. */
  lineName?: (line: Line) => string;
  removeLabel?: (line: Line) => string;
  /**
   * The first one says what the line is. A column that is `false` is left out. Keep them and `below` in a memo where
   * there may be hundreds of lines: then typing draws only its own line again.
   */
  columns: readonly (LineColumn<Line> | false)[];
  /** A further row under a line, across all columns. */
  below?: LineColumn<Line>['cell'];
  /** False where the lines are given, as when an order is received. */
  removable?: boolean;
  /** Shown while there are no lines. */
  empty?: ReactNode;
  totals?: TotalsProps['rows'];
  /** What adds a line: a `ProductPicker` or a button. */
  children?: ReactNode;
};

/** In pixels: below it a line's fields no longer fit side by side. */
const NARROW = 480;

/** The editable lines of an order, a quote or a recipe. Where it is narrow, each line becomes a small form. */
export function LineItems<Line>(props: LineItemsProps<Line>) {
  const { lines, onChange, lineKey, below, removable = onChange !== undefined } = props;
  const { t } = useT();
  const root = useRef<HTMLDivElement>(null);
  // No container query: where one stands in a sheet that is just opening, the browser now and then draws nothing in it.
  const width = useWidth(root);
  const columns = useMemo(() => props.columns.filter((column) => column !== false), [props.columns]);

  // Several lines may change before the next drawing, as when their units arrive together.
  const newest = useRef({ lines, onChange, lineKey });
  newest.current = { lines, onChange, lineKey };
  const update = useCallback((edit: (lines: readonly Line[]) => Line[]) => {
    const next = edit(newest.current.lines);
    newest.current.lines = next;
    newest.current.onChange?.(next);
  }, []);

  const change = useCallback(
    (key: string | number, patch: Partial<Line>) =>
      update((now) =>
        now.map((line) => (newest.current.lineKey(line) === key ? { ...line, ...patch } : line)),
      ),
    [update],
  );
  const remove = useCallback(
    (key: string | number, button: HTMLElement) => {
      // The button goes with its line; the focus stays in the editor.
      const buttons = [...(root.current?.querySelectorAll('.line-remove > button') ?? [])];
      const place = buttons.indexOf(button);
      const next = buttons[place + 1] ?? buttons[place - 1] ?? root.current?.querySelector(ADDER);
      if (next instanceof HTMLElement) next.focus();
      update((now) => now.filter((line) => newest.current.lineKey(line) !== key));
    },
    [update],
  );

  // Enter moves on, as in a spreadsheet, and never saves a half-written order.
  function onKeyDown(event: KeyboardEvent) {
    const { target } = event;
    if (event.key !== 'Enter' || event.defaultPrevented || !(target instanceof HTMLInputElement)) return;
    const stops = [...(root.current?.querySelectorAll<HTMLElement>(`td input:enabled, ${ADDER}`) ?? [])];
    if (!stops.includes(target)) return;
    event.preventDefault();
    stops[stops.indexOf(target) + 1]?.focus();
  }

  const removeLabel = (line: Line) =>
    props.removeLabel?.(line) ?? t('common.lines.remove', { name: props.lineName?.(line) ?? '' });

  return (
    <div className={classes('line-items', width > 0 && width < NARROW && 'narrow')} ref={root}>
      {lines.length > 0 && (
        <table aria-label={props.label} onKeyDown={onKeyDown}>
          <thead>
            <tr>
              {columns.map(({ header, numeric, width }) => (
                <th key={header} scope="col" className={classes(numeric && 'numeric')} style={{ width }}>
                  {header}
                </th>
              ))}
              {removable && <td className="line-remove" />}
            </tr>
          </thead>
          <tbody>
            {lines.map((line) => (
              <LineRow
                key={lineKey(line)}
                id={lineKey(line)}
                line={line}
                columns={columns}
                below={below}
                onChange={change}
                removeLabel={removable ? removeLabel(line) : undefined}
                onRemove={remove}
              />
            ))}
          </tbody>
        </table>
      )}
      {lines.length === 0 && props.empty && <p className="line-items-empty">{props.empty}</p>}
      {props.children && <div className="line-adder">{props.children}</div>}
      {props.totals && lines.length > 0 && <Totals rows={props.totals} />}
    </div>
  );
}

type LineRowProps<Line> = {
  id: string | number;
  line: Line;
  columns: readonly LineColumn<Line>[];
  below?: LineColumn<Line>['cell'];
  onChange: (id: string | number, patch: Partial<Line>) => void;
  /** Absent where the line can't be removed. */
  removeLabel?: string;
  onRemove: (id: string | number, button: HTMLElement) => void;
};

const LineRow = memo(function LineRow<Line>(props: LineRowProps<Line>) {
  const { id, line, columns, removeLabel } = props;
  const change = (patch: Partial<Line>) => props.onChange(id, patch);
  const below = props.below?.(line, change);
  return (
    <>
      <tr>
        {columns.map(({ header, numeric, cell }) => (
          <td key={header} data-label={header} className={classes(numeric && 'numeric num')}>
            {cell(line, change)}
          </td>
        ))}
        {removeLabel !== undefined && (
          <td className="line-remove">
            <IconButton
              icon={Trash2}
              label={removeLabel}
              onClick={(event) => props.onRemove(id, event.currentTarget)}
            />
          </td>
        )}
      </tr>
      {below && (
        <tr className="line-below">
          <td colSpan={columns.length + (removeLabel === undefined ? 0 : 1)}>{below}</td>
        </tr>
      )}
    </>
  );
}) as <Line>(props: LineRowProps<Line>) => ReactNode;

const ADDER = '.line-adder :is(input, button)';

export type TotalRow = {
  label: string;
  /** In minor units. */
  amount: number;
  /** The sum that counts: larger, under a rule. */
  strong?: boolean;
};

export type TotalsProps = { rows: readonly (TotalRow | false)[] };

/** Subtotal, tax and total under a list of lines. A row that is `false` is left out. */
export function Totals({ rows }: TotalsProps) {
  return (
    <dl className="totals-block">
      {rows.map(
        (row) =>
          row && (
            <div key={row.label} className={classes(row.strong && 'strong')}>
              <dt>{row.label}</dt>
              <dd className="num">{money(row.amount)}</dd>
            </div>
          ),
      )}
    </dl>
  );
}
