/*
 * Draws one open sale as a line with its number, the date or source of its money, its status badge
 * and the balance due. The caller decides whether the number leads anywhere: the payment dialog
 * leaves out `to`, because there the whole line is the label of a checkbox.
 */
import { Link } from 'react-router';
import type { OpenSale } from '../../../main/services/receivables/records.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { PaymentStatusBadge } from './PaymentStatusBadge.tsx';
import './receivables.css';

/** A sale that still owes, on one line. With `to`, its number is a link. */
export function OpenSaleSummary({ sale, to }: { sale: OpenSale; to?: string }) {
  const { t } = useT();
  // Collection by the carrier wins over a due date, and without either the plain sale date is
  // shown.
  const name = (
    <>
      <span>
        <strong>{sale.receipt_no}</strong> {sale.invoice_no && <small>{sale.invoice_no}</small>}
      </span>
      <small>
        {sale.carrier_collects
          ? t('settings.online_store.editor.cash_on_delivery.bank')
          : sale.due_date
            ? t('sales.payments.due_on', { date: date(sale.due_date) })
            : date(sale.sale_date)}
      </small>
    </>
  );
  return (
    <span className="open-sale">
      {to ? <Link to={to}>{name}</Link> : <span>{name}</span>}
      <PaymentStatusBadge status={sale.status} />
      <strong className="num">{money(sale.balance_due)}</strong>
    </span>
  );
}
