/*
 * Renders the rows of a stock history in the order in which they come, without sorting or paging
 * them. Callers may replace the first heading, the reference and the change; without that, these
 * cells hold plain text. Rows for a balance at the edge of the period can be put above and below
 * the movements.
 */
import type { ReactNode } from 'react';
import type {
  StockHistoryResult,
  StockHistoryRow,
} from '../../../../main/services/inventory/history/records.ts';
import { dateTime, dotted, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import { Quantity } from '../../../features/stock/index.ts';
import { Table } from '../../../kit/index.ts';
import { counterpartyWording, movementWording } from './historyLabels.ts';

export type LedgerProps = {
  history: StockHistoryResult;
  /** Where the movements are of several warehouses. */
  showWarehouse: boolean;
};

/** A balance at the start or the end of the period. */
type EdgeRow = { when?: string; label: string; balance: number };

type Props = LedgerProps & {
  /**
   * False is allowed so that a caller can write a condition and the row in one expression.
   */
  above?: EdgeRow | false;
  below?: EdgeRow;
  /** The screen's controls; paper gets plain text. */
  whenHeading?: ReactNode;
  /**
   * Asked just for rows that have a reference. Where it returns null or undefined, the plain
   * reference is shown.
   */
  reference?: (row: StockHistoryRow) => ReactNode;
  change?: (row: StockHistoryRow) => ReactNode;
};

/** The movements with their balances, for the screen and for paper. */
export function LedgerTable({
  history,
  showWarehouse,
  above,
  below,
  whenHeading,
  reference,
  change = signedQuantity,
}: Props) {
  const translator = useT();
  const { t } = translator;
  // The table has eight columns: the one for the time, and the seven named in the list. The cells
  // of a movement follow the same order by hand, so a new column needs a change in the list, in
  // the row and in the spans of Edge. A given whenHeading takes the place of the whole first th
  // and must bring its own.
  return (
    <Table
      className="stock-ledger"
      data-sort-managed
      aria-label={t('inventory.history.table_label', { product: history.product.name })}
    >
      <thead>
        <tr>
          {whenHeading ?? <th>{t('inventory.history.col.when')}</th>}
          {(['what', 'reference', 'change', 'balance', 'by', 'counterparty', 'note'] as const).map(
            (column) => (
              <th key={column} className={column === 'change' || column === 'balance' ? 'num' : undefined}>
                {t(`inventory.history.col.${column}`)}
              </th>
            ),
          )}
        </tr>
      </thead>
      <tbody>
        {above && <Edge {...above} />}
        {history.rows.map((row) => (
          <tr key={row.id}>
            <td className="one-line">{dateTime(row.created_at)}</td>
            <td>
              {movementWording(translator, row)}
              <small>{dotted(row.variant_name, showWarehouse && row.warehouse_name)}</small>
            </td>
            <td className="one-line">{row.reference ? (reference?.(row) ?? row.reference) : '—'}</td>
            <td className="num">{change(row)}</td>
            <Balance value={row.balance} />
            <td>{row.user_name ?? t('inventory.history.system')}</td>
            <td>{counterpartyWording(translator, row) || '—'}</td>
            <td>{row.note ? storedText(row.note) : '—'}</td>
          </tr>
        ))}
        {below && <Edge {...below} />}
      </tbody>
    </Table>
  );
}

/**
 * The sign is written here and the number formatted without one, so -2.5 gets a single minus. The
 * bdi keeps the sign on the left in right-to-left languages.
 */
export function signedQuantity({ quantity }: StockHistoryRow): ReactNode {
  return <bdi dir="ltr">{`${quantity > 0 ? '+' : '−'}${number(Math.abs(quantity))}`}</bdi>;
}

/**
 * Its cells have to fill the same eight columns as a movement: 1 for the time, 3 for the label, 1
 * for the balance and 3 left empty. That keeps its balance under the heading for balances.
 */
function Edge({ when, label, balance }: EdgeRow) {
  return (
    <tr>
      <td>{when}</td>
      <td colSpan={3}>
        <strong>{label}</strong>
      </td>
      <Balance value={balance} />
      <td colSpan={3} />
    </tr>
  );
}

function Balance({ value }: { value: number }) {
  return (
    <td className="num">
      <strong>
        <Quantity value={value} />
      </strong>
    </td>
  );
}
