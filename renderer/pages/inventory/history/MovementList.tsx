/*
 * Shows movements on screen: chips that narrow them by group, and the ledger table with links,
 * arrows and a heading that switches the order. Neither the chosen groups nor the order is kept
 * here; a click reports the new value, and the parent passes it back together with the matching
 * rows. The table itself is shared, and this code fills its replaceable parts with controls.
 */
import { ArrowDown, ArrowUp, Clock } from 'lucide-react';
import type {
  StockHistoryResult,
  StockHistoryRow,
} from '../../../../main/services/inventory/history/records.ts';
import {
  STOCK_HISTORY_GROUPS,
  type StockHistoryGroupKey,
} from '../../../../shared/inventory/stockMovements.ts';
import { useApp } from '../../../core/app.ts';
import { date, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { mayOpen } from '../../../core/pages.ts';
import { RecordLink, useRecordLinks } from '../../../core/recordLinks.tsx';
import { Chip, ChipRow, EmptyState, Icon, Row } from '../../../kit/index.ts';
import { type LedgerProps, LedgerTable, signedQuantity } from './LedgerTable.tsx';

type GroupChipsProps = {
  counts: StockHistoryResult['group_counts'];
  value: readonly StockHistoryGroupKey[];
  onChange: (groups: StockHistoryGroupKey[]) => void;
};

/** Narrows the movements to some kinds. A chosen kind keeps its chip in a period without any. */
export function GroupChips({ counts, value, onChange }: GroupChipsProps) {
  // An empty choice stands for everything, so taking away the last chosen group leads back to all
  // movements. A click on a pressed chip removes its group, and a click on another adds it to
  // those already chosen. A group without a count shows 0 as long as it is chosen.
  const { t } = useT();
  return (
    <Row className="history-groups">
      <span className="muted">{t('inventory.history.show')}</span>
      <ChipRow aria-label={t('inventory.history.show')}>
        <Chip pressed={value.length === 0} onClick={() => onChange([])}>
          {t('inventory.history.everything')}
        </Chip>
        {STOCK_HISTORY_GROUPS.filter(({ key }) => counts[key] || value.includes(key)).map(({ key }) => (
          <Chip
            key={key}
            pressed={value.includes(key)}
            count={counts[key] ?? 0}
            onClick={() =>
              onChange(value.includes(key) ? value.filter((other) => other !== key) : [...value, key])
            }
          >
            {t(`inventory.history.group.${key}`)}
          </Chip>
        ))}
      </ChipRow>
    </Row>
  );
}

type Sort = 'asc' | 'desc';
/**
 * The filtered flag just picks the message for an empty list: nothing of the chosen kinds, or
 * nothing moved at all.
 */
type Props = LedgerProps & { filtered: boolean; sort: Sort; onSort: (sort: Sort) => void };

/** One page of the movements, with links to their documents. */
export function MovementList({ filtered, sort, onSort, ...ledger }: Props) {
  const { t } = useT();
  const can = useApp((app) => app.can);
  const { history } = ledger;
  // Both link hooks have to run before the early return for an empty list, since React needs the
  // same hooks in the same order at each render.
  const saleLink = useRecordLinks(
    'sales',
    history.rows.map((row) => row.sale_id),
  );
  const orderLink = useRecordLinks(
    'purchases',
    history.rows.map((row) => row.purchase_order_id),
  );
  const oldestFirst = sort === 'asc';
  if (history.rows.length === 0) {
    return (
      <EmptyState
        icon={Clock}
        title={t('inventory.history.empty.no_movements')}
        message={t(filtered ? 'inventory.history.empty.no_kind' : 'inventory.history.empty.nothing_moved')}
      />
    );
  }

  // The first id that is set decides: a sale comes before a purchase order, and that before a
  // stock issue.
  function documentPath({ sale_id, purchase_order_id, stock_issue_id }: StockHistoryRow): string | undefined {
    if (sale_id) return saleLink(sale_id);
    if (purchase_order_id) return orderLink(purchase_order_id);
    const issue = `/inventory/issues?id=${stock_issue_id}`;
    // The path above is built even without an id, but is returned just when there is one, the
    // person has the permission and the page may be opened. Otherwise the result is undefined.
    return stock_issue_id && can('inventory.issue.request') && mayOpen(issue) ? issue : undefined;
  }

  // The opening balance belongs directly before the oldest movement of the period, so it appears
  // only on page 1 with the oldest first. On page 2, or with the newest first, it would stand next
  // to a movement that it does not precede. The arrow and aria-sort tell the present order, while
  // a click asks for the opposite one.
  return (
    <LedgerTable
      {...ledger}
      above={
        oldestFirst &&
        history.page === 1 && {
          when: date(history.from),
          label: t('inventory.history.period_start'),
          balance: history.opening,
        }
      }
      whenHeading={
        <th aria-sort={oldestFirst ? 'ascending' : 'descending'}>
          <button
            type="button"
            className="history-sort"
            title={t(oldestFirst ? 'inventory.history.sort.oldest' : 'inventory.history.sort.newest')}
            onClick={() => onSort(oldestFirst ? 'desc' : 'asc')}
          >
            {t('inventory.history.col.when')}
            <Icon icon={oldestFirst ? ArrowUp : ArrowDown} size={12} />
          </button>
        </th>
      }
      reference={(row) => <RecordLink to={documentPath(row)}>{row.reference}</RecordLink>}
      change={(row) => <Change row={row} />}
    />
  );
}

/**
 * With the role img, screen readers get the label in words instead of the arrow and the signed
 * number. The label therefore takes the quantity without its sign: -4 becomes the 'out' text with
 * 4.
 */
function Change({ row }: { row: StockHistoryRow }) {
  const { t } = useT();
  const came = row.quantity > 0;
  return (
    <span
      role="img"
      aria-label={t(`inventory.history.change.${came ? 'in' : 'out'}`, {
        quantity: number(Math.abs(row.quantity)),
      })}
      className={`history-change quantity ${came ? 'ok' : 'bad'}`}
    >
      <Icon icon={came ? ArrowUp : ArrowDown} size={14} />
      {signedQuantity(row)}
    </span>
  );
}
