/*
 * Draws the lines of a stock count as a table with an input for each counted quantity, and moves
 * the focus between those inputs by key. It keeps no state of its own: texts and expected figures
 * come from the caller's functions, and typing goes back through onType. Each render thus works
 * out the differences from the text as it stands, saved or not.
 */
import type { KeyboardEvent } from 'react';
import type { CountLine, StockCount } from '../../../../main/services/inventory/counts/records.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { useT } from '../../../core/language.ts';
import { Quantity } from '../../../features/stock/index.ts';
import { NumberInput, VirtualTable } from '../../../kit/index.ts';
import { readCounted } from './figures.ts';
import '../inventory.css';

type Props = {
  count: StockCount;
  editable: boolean;
  textOf: (line: CountLine) => string;
  /**
   * Asked for both the expected column and the difference, so the two rest on the same figure.
   */
  expectedOf: (line: CountLine) => number;
  onFocus: () => void;
  onType: (line: CountLine, text: string) => void;
  /** Hears each key before it changes the line. */
  onKey: (line: CountLine, event: KeyboardEvent) => void;
};

export function CountLines({ count, editable, textOf, expectedOf, onFocus, onType, onKey }: Props) {
  const { t } = useT();

  // Counted minus expected: 8 against 10 gives -2 and 'bad', 12 gives 2 and 'ok', and 10 has no
  // tone. Text that does not read as a number gives a dash rather than a difference.
  function difference(line: CountLine) {
    const counted = readCounted(textOf(line));
    if (typeof counted !== 'number') return '—';
    const value = tidyQuantity(counted - expectedOf(line));
    return <Quantity signed value={value} tone={value > 0 ? 'ok' : value < 0 ? 'bad' : undefined} />;
  }

  return (
    <div className="count-lines">
      <VirtualTable
        aria-label={count.count_no}
        rows={count.items}
        rowKey={(line) => line.id}
        columns={[
          {
            key: 'name',
            title: t('inventory.counts.sheet.column.product'),
            cell: (line) => (
              <>
                <span className="count-line-name">{line.name}</span>
                <small>{line.sku}</small>
              </>
            ),
          },
          {
            key: 'expected',
            title: t('inventory.counts.sheet.column.expected'),
            numeric: true,
            width: '18%',
            cell: (line) => (
              <>
                <Quantity value={expectedOf(line)} /> {line.unit && <small>{line.unit}</small>}
              </>
            ),
          },
          {
            key: 'counted',
            title: t('inventory.counts.sheet.column.counted'),
            numeric: true,
            width: '24%',
            cell: (line) => (
              <NumberInput
                // While it has the focus, it would go on showing what nobody can save any more.
                key={String(editable)}
                min={0}
                aria-label={t('inventory.counts.sheet.counted_for', { name: line.name })}
                disabled={!editable || line.applied_at !== null}
                value={textOf(line)}
                onFocus={onFocus}
                onChange={(text) => onType(line, text)}
                onKeyDown={(event) => {
                  // The caller comes first: if it calls preventDefault, moveToNextLine leaves the
                  // focus where it is.
                  onKey(line, event);
                  moveToNextLine(event);
                }}
                {...SCANNED}
              />
            ),
          },
          {
            key: 'difference',
            title: t('inventory.counts.sheet.column.difference'),
            numeric: true,
            width: '20%',
            cell: difference,
          },
        ]}
      />
    </div>
  );
}

/** A code scanned while a quantity is typed, or the search, names the next product. */
export const SCANNED = { 'data-scan-input': 'true' };

/**
 * The sheet's search field carries the same marker but lies outside .count-lines, so it is not
 * matched. Lines already applied are disabled and are skipped.
 */
export const QUANTITIES = '.count-lines [data-scan-input]:enabled';

const STEPS = new Map([
  ['Enter', 1],
  ['ArrowDown', 1],
  ['ArrowUp', -1],
]);

function moveToNextLine(event: KeyboardEvent<HTMLInputElement>): void {
  const step = STEPS.get(event.key);
  if (!step || event.defaultPrevented) return;
  event.preventDefault();
  // Looked up at each key press, in document order, so only rows the table has rendered at that
  // moment can be reached.
  const inputs = [...document.querySelectorAll<HTMLInputElement>(QUANTITIES)];
  // On the first line ArrowUp gives index -1, and on the last Enter runs past the end. Both yield
  // undefined, and the focus stays.
  const next = inputs[inputs.indexOf(event.currentTarget) + step];
  next?.focus();
  // With the old figure selected, typing replaces it.
  next?.select();
}
