/*
 * Shows what has passed between the business and one supplier: the products ordered, then the
 * orders, payments and returns in three cards. The data arrives as props, so nothing here loads
 * it. The one action that changes anything is voiding a payment, which asks for confirmation first
 * and is offered only to users with the 'supplier.manage' permission.
 */
import { Undo2 } from 'lucide-react';
import type { SuppliedItem, SupplierHistory } from '../../../main/services/purchasing/records.ts';
import { useApp, useSeesCost } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { date, dotted, money, number, paymentMoment } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordLink, useRecordLinks } from '../../core/recordLinks.tsx';
import { storedText } from '../../core/refusals.ts';
import {
  Badge,
  Columns,
  IconButton,
  LineItems,
  RecordLines,
  StatusBadge,
  TitledCard,
  useAttempt,
} from '../../kit/index.ts';

/**
 * Lists each product once, keyed by its product id, so the ids in the list must be unique. Without
 * the right to see costs, the two cost columns become false in the array instead of column
 * objects, so neither the last cost nor the money spent is drawn.
 */
export function SuppliedItems({ items }: { items: readonly SuppliedItem[] }) {
  const { t } = useT();
  const seesCost = useSeesCost();
  return (
    <TitledCard title={t('purchasing.suppliers.supplies')} sub={t('purchasing.suppliers.supplies_hint')}>
      <LineItems
        label={t('purchasing.suppliers.supplies')}
        lines={items}
        lineKey={(item) => item.product_id}
        empty={t('purchasing.suppliers.nothing_ordered')}
        columns={[
          {
            header: t('purchasing.suppliers.product'),
            cell: ({ name, sku }) => (
              <>
                {name}
                {sku && <small>{sku}</small>}
              </>
            ),
          },
          { header: t('purchasing.col.ordered'), numeric: true, cell: (item) => number(item.ordered) },
          { header: t('purchasing.col.received'), numeric: true, cell: (item) => number(item.received) },
          seesCost && {
            header: t('purchasing.suppliers.last_cost'),
            numeric: true,
            // The unit belongs to the last cost, as a price per box and a price per piece are not
            // comparable. Without a unit the amount stands alone.
            cell: (item) => (
              <>
                {money(item.last_unit_cost)}
                {item.last_unit && <small>{t('purchasing.orders.per_unit', { unit: item.last_unit })}</small>}
              </>
            ),
          },
          seesCost && {
            header: t('purchasing.suppliers.spent'),
            numeric: true,
            cell: (item) => money(item.spent),
          },
          {
            header: t('purchasing.suppliers.last_ordered'),
            numeric: true,
            cell: (item) => date(item.last_ordered),
          },
        ]}
      />
    </TitledCard>
  );
}

/** The latest orders, payments and returns, side by side. */
export function SupplierDocuments({ supplier }: { supplier: SupplierHistory }) {
  const { t } = useT();
  const once = useOnce();
  // One attempt serves all the payment rows, so while one void is running the void buttons of the
  // others are disabled too.
  const { attempt, busy } = useAttempt();
  const mayManage = useApp((app) => app.can('supplier.manage'));
  // The title shows the amount with its sign, as the payment's row does, while the explanation
  // uses the size alone: for an amount of -50 the title formats -50 and the message 50. The
  // request carries only the payment's id; the amount serves the wording.
  const voidPayment = (id: number, amount: number) =>
    attempt(() => once('suppliers.voidPayment', { id }), {
      ask: {
        title: t('sales.payments.void.action', { number: money(amount) }),
        message: t('purchasing.pay.void_explainer', { name: supplier.name, amount: money(Math.abs(amount)) }),
        confirmLabel: t('sales.payments.void.submit'),
      },
      done: t('sales.payments.void.done'),
      failed: t('sales.payments.void.failed'),
    });
  // Hooks must run at the top level of a component, not inside a row's render function. So the ids
  // of all the orders are handed over once here, and each row then calls the returned function
  // with its own id.
  const orderLink = useRecordLinks(
    'purchases',
    supplier.orders.map((order) => order.id),
  );
  // A payment's state decides what its row offers: null allows voiding, "voided" gets a badge, and
  // any other value gets neither. Its small text is the reference, with the note used only when
  // the reference is null or undefined. Returns are shown with the sign turned round, so a return
  // with a total of 40 reads as -40.
  return (
    <Columns least={320} style={{ alignItems: 'start' }}>
      <TitledCard title={t('purchasing.suppliers.orders')}>
        <RecordLines items={supplier.orders} empty={t('purchasing.suppliers.no_orders')}>
          {({ id, po_number, order_date, status, total }) => (
            <>
              <div>
                <RecordLink to={orderLink(id)}>{po_number}</RecordLink>
                <small>{date(order_date)}</small>
              </div>
              <StatusBadge status={status} />
              <span className="num">{money(total)}</span>
            </>
          )}
        </RecordLines>
      </TitledCard>
      <TitledCard title={t('purchasing.suppliers.payments')}>
        <RecordLines items={supplier.payments} empty={t('purchasing.suppliers.no_payments')}>
          {({ id, created_at, reference, note, amount, state }) => (
            <>
              <div>
                {paymentMoment(created_at)}
                <small>{storedText(reference ?? note ?? '')}</small>
              </div>
              {state === 'voided' && <Badge>{t('sales.payments.status.voided')}</Badge>}
              <span className="num">{money(amount)}</span>
              {mayManage && state === null && (
                <IconButton
                  size="sm"
                  icon={Undo2}
                  disabled={busy}
                  label={t('sales.payments.void.action', { number: money(amount) })}
                  onClick={() => voidPayment(id, amount)}
                />
              )}
            </>
          )}
        </RecordLines>
      </TitledCard>
      <TitledCard title={t('purchasing.suppliers.returns')}>
        <RecordLines items={supplier.returns} empty={t('purchasing.suppliers.no_returns')}>
          {({ return_no, created_at, po_number, reason, total }) => (
            <>
              <div>
                {return_no}
                <small>{dotted(date(created_at), po_number, reason)}</small>
              </div>
              <span className="num">{money(-total)}</span>
            </>
          )}
        </RecordLines>
      </TitledCard>
    </Columns>
  );
}
