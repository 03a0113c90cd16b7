/*
 * Prints a product's stock history on paper. PrintHeading names the product and period, or shows
 * just the plain page title while there is no history. PrintLedger wraps the result's rows in a
 * LedgerTable between two balance lines and ends with a count of the movements.
 */
import type { StockHistoryResult } from '../../../../main/services/inventory/history/records.ts';
import { date, dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { ReportBrandHeader } from '../../../features/reports/index.ts';
import { type LedgerProps, LedgerTable } from './LedgerTable.tsx';

/** Heads the printed page, which has no filter bar to say what it shows. */
export function PrintHeading({ history }: { history: StockHistoryResult | null }) {
  const { t } = useT();
  if (!history) return <ReportBrandHeader title={t('inventory.history.title')} />;
  const { product, from, to } = history;
  return (
    <>
      <ReportBrandHeader title={t('inventory.history.print.heading', { product: product.name })} />
      <div className="history-print">
        <strong>{dotted(product.name, product.sku)}</strong>
        <p>{t('inventory.history.print.period', { from: date(from), to: date(to) })}</p>
      </div>
    </>
  );
}

/** Every movement of the period between its opening and closing balance. It shows only on paper. */
export function PrintLedger(props: LedgerProps) {
  const { t } = useT();
  const { rows, from, to, opening, closing } = props.history;
  const start = { label: t('inventory.history.print.start', { date: date(from) }), balance: opening };
  const end = { label: t('inventory.history.print.end', { date: date(to) }), balance: closing };
  // The balance lines follow the order of the rows, which is read from their first and last times.
  // With rows from 9 March down to 2 March, the closing balance goes above. Ascending rows, a
  // single row or none put the opening balance first.
  const newestFirst = rows.length > 0 && rows[0]!.created_at > rows.at(-1)!.created_at;
  return (
    <div className="history-print">
      <LedgerTable {...props} above={newestFirst ? end : start} below={newestFirst ? start : end} />
      <p>{t('inventory.history.movements', { count: rows.length })}</p>
    </div>
  );
}
