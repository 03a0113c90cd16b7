import { Trash2 } from 'lucide-react';
import { Fragment, type KeyboardEvent, type ReactNode, useRef } from 'react';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { IconButton } from '../buttons/Button.tsx';
import { classes } from '../classes.ts';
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
  /** The first one says what the line is. A column that is `false` is left out. */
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

/** The editable lines of an order, a quote or a recipe. Where it is narrow, each line becomes a small form. */
export function LineItems<Line>(props: LineItemsProps<Line>) {
  const { lines, onChange, lineKey, removable = onChange !== undefined } = props;
  const { t } = useT();
  const root = useRef<HTMLDivElement>(null);
  const columns = props.columns.filter((column) => column !== false);

  // Several lines may change before the next drawing, as when their units arrive together.
  const newest = useRef(lines);
  newest.current = lines;
  function update(next: Line[]) {
    newest.current = next;
    onChange?.(next);
  }

  const change = (key: string | number) => (patch: Partial<Line>) =>
    update(newest.current.map((line) => (lineKey(line) === key ? { ...line, ...patch } : line)));

  function remove(key: string | number, button: HTMLElement) {
    // The button goes with its line; the focus stays in the editor.
    const buttons = [...(root.current?.querySelectorAll('.line-remove > button') ?? [])];
    const place = buttons.indexOf(button);
    const next = buttons[place + 1] ?? buttons[place - 1] ?? root.current?.querySelector(ADDER);
    if (next instanceof HTMLElement) next.focus();
    update(newest.current.filter((line) => lineKey(line) !== key));
  }

  // Enter moves on, as in a spreadsheet, and never saves a half-written order.
  function onKeyDown(event: KeyboardEvent) {
    const { target } = event;
    if (event.key !== 'Enter' || event.defaultPrevented || !(target instanceof HTMLInputElement)) return;
    const stops = [...(root.current?.querySelectorAll<HTMLElement>(`td input:enabled, ${ADDER}`) ?? [])];
    if (!stops.includes(target)) return;
    event.preventDefault();
    stops[stops.indexOf(target) + 1]?.focus();
  }

  function rowBelow(line: Line) {
    const content = props.below?.(line, change(lineKey(line)));
    if (!content) return null;
    return (
      <tr className="line-below">
        <td colSpan={columns.length + (removable ? 1 : 0)}>{content}</td>
      </tr>
    );
  }

  return (
    <div className="line-items" ref={root}>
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
              <Fragment key={lineKey(line)}>
                <tr>
                  {columns.map(({ header, numeric, cell }) => (
                    <td key={header} data-label={header} className={classes(numeric && 'numeric num')}>
                      {cell(line, change(lineKey(line)))}
                    </td>
                  ))}
                  {removable && (
                    <td className="line-remove">
                      <IconButton
                        icon={Trash2}
                        label={
                          props.removeLabel?.(line) ??
                          t('common.lines.remove', { name: props.lineName?.(line) ?? '' })
                        }
                        onClick={(event) => remove(lineKey(line), event.currentTarget)}
                      />
                    </td>
                  )}
                </tr>
                {rowBelow(line)}
              </Fragment>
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
