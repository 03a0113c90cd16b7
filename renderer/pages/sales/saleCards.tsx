/*
 * Draws the cards of a sale's page from detail that the parent has loaded. The cards share no
 * state with each other; each takes what it needs through props. Discounts, points and refunds
 * come as positive amounts and are negated only for display. User rights decide who can reprint a
 * payment's receipt or edit custom fields. Custom fields are saved from here, while changing the
 * due date is left to the parent through a callback.
 */
import { Printer, Receipt } from 'lucide-react';
import type {
  SaleDetail,
  SaleItem,
  SaleReturn,
  SaleWithNames,
} from '../../../main/services/sales/records.ts';
import { orderTypeLabel } from '../../../shared/business/labels.ts';
import { isDiscountLine } from '../../../shared/sales/returns.ts';
import { subtotalOf } from '../../../shared/sales/subtotal.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, money, number, paidWith, paymentMoment } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { lineName } from '../../core/lineName.ts';
import { RecordStamp, StampCell } from '../../core/people.tsx';
import { storedText } from '../../core/refusals.ts';
import { CustomFieldsPanel } from '../../features/customFields/index.ts';
import { PaymentStatusBadge, saleStatus, usePaymentReceipt } from '../../features/receivables/index.ts';
import { Badge, Button, Card, CardHeader, Facts, IconButton, List, Stack, Totals } from '../../kit/index.ts';
import { saleSourceText } from './saleSource.ts';

/** The cards of a sale's page. */

/** What was sold on a line, and for whom where the sale pays for several people's work. */
export function nameInSale(item: SaleItem, { works }: Pick<SaleDetail, 'works'>): string {
  // The first work tied to this line is taken. Most of what follows is optional, because a line
  // may have no work at all.
  const work = works.find(({ sale_item_id }) => sale_item_id === item.id);
  const name = lineName(item);
  // The reference is added only if the name doesn't contain it yet. A line named "Repair R-12"
  // with the reference R-12 stays as it is, while plain "Repair" gets R-12 added. The customer's
  // name comes last.
  return dotted(name, !name.includes(work?.ref ?? '') && work?.ref, work?.customer_name);
}

/**
 * Lists the lines of the sale, including those that were returned, which keep their sold quantity
 * and get a badge with the returned one.
 */
export function LinesCard({ detail }: { detail: SaleDetail }) {
  const { t } = useT();
  const title = t('sales.list.detail.items');
  return (
    <Card padded={false} className="sale-lines">
      <CardHeader title={title} />
      <List
        label={title}
        rows={detail.items}
        empty={{ icon: Receipt, title }}
        columns={[
          {
            title: t('sales.list.col_item'),
            field: 'name',
            // A discount line gets no badge even when it has a returned quantity, since no goods
            // came back with it.
            cell: (item) => (
              <>
                {nameInSale(item, detail)}{' '}
                {item.returned_quantity > 0 && !isDiscountLine(item) && (
                  <Badge tone="warn">
                    {t('sales.list.detail.returned', { qty: number(item.returned_quantity) })}
                  </Badge>
                )}
              </>
            ),
            sub: (item) => item.sku,
          },
          { title: t('sales.list.col_qty'), field: 'quantity', as: 'number' },
          { title: t('sales.list.col_price'), field: 'unit_price', as: 'money' },
          {
            title: t('sales.list.col_discount'),
            field: 'discount_amount',
            as: 'money',
            // A discount of 5 is shown as minus 5. A line without one gets a dash, so that a
            // column of zeros doesn't hide the real discounts.
            cell: (item) => (item.discount_amount > 0 ? money(-item.discount_amount) : '—'),
          },
          { title: t('sales.list.col_total'), field: 'line_total', as: 'money', phone: 'end' },
        ]}
      />
    </Card>
  );
}

/**
 * Shows how the total is made up and, for a sale on account, how far it has been paid. The button
 * beside the due date needs both a due date and the callback, so leaving out onChangeDueDate makes
 * the date read-only.
 */
export function TotalsCard(props: { detail: SaleDetail; onChangeDueDate?: () => void }) {
  const { sale, items, account_payments } = props.detail;
  const { t } = useT();
  // This flag decides where the tax goes. Tax that was added on top is listed before the total,
  // and tax that the prices already include is listed after it, as a remark. A sale shows one or
  // the other, not both.
  const { subtotal, taxIncluded } = subtotalOf(sale, items);
  const owing = sale.balance_due > 0;
  // The account's facts stay after a debt is settled: with a balance of 0, a later payment or used
  // credit still brings them up. A sale paid in full at the till, with neither, doesn't show them,
  // nor does a voided sale or one without a customer.
  const onAccount =
    sale.status !== 'voided' &&
    sale.customer_id !== null &&
    (owing || sale.credit_used > 0 || account_payments.length > 0);
  // The total is read from the sale and not added up from the rows above it. Rows with an amount
  // of 0 are left out, apart from the subtotal and the total.
  return (
    <Card className="sale-totals">
      <CardHeader title={t('sales.list.detail.totals')} />
      <Totals
        rows={[
          { label: t('sales.list.detail.subtotal'), amount: subtotal },
          sale.discount_total > 0 && { label: t('sales.list.detail.discount'), amount: -sale.discount_total },
          sale.points_discount > 0 && {
            label: t('sales.list.detail.points'),
            amount: -sale.points_discount,
          },
          sale.tax_total > 0 && !taxIncluded && { label: t('sales.list.detail.tax'), amount: sale.tax_total },
          { label: t('sales.list.detail.total'), amount: sale.total, strong: true },
          sale.tax_total > 0 &&
            taxIncluded && { label: t('printing.receipt.includes_tax'), amount: sale.tax_total },
          sale.change_due > 0 && { label: t('sales.list.detail.change_given'), amount: sale.change_due },
          sale.credit_used > 0 && { label: t('printing.receipt.credit_used'), amount: sale.credit_used },
        ]}
      />
      {onAccount && (
        <Facts
          items={[
            { label: t('sales.list.detail.paid_so_far'), value: money(sale.paid_total) },
            {
              label: t('sales.list.detail.balance_due'),
              value: owing ? <strong className="sale-owed">{money(sale.balance_due)}</strong> : money(0),
            },
            {
              label: t('sales.list.detail.payment_status'),
              value: <PaymentStatusBadge status={saleStatus(sale)} />,
            },
            {
              label: t('sales.list.detail.due_date'),
              value: sale.due_date && (
                <>
                  {date(sale.due_date)}
                  {props.onChangeDueDate && (
                    <Button
                      size="sm"
                      aria-label={t('sales.list.detail.change_due_title')}
                      onClick={props.onChangeDueDate}
                    >
                      {t('sales.list.detail.change_due')}
                    </Button>
                  )}
                </>
              ),
            },
          ]}
        />
      )}
    </Card>
  );
}

/**
 * Keeps apart what was paid with the sale and what came in later on the customer's account. If
 * nothing was paid with the sale, a sentence says that it went on account, and later payments may
 * still be listed beneath it.
 */
export function PaymentsCard({ detail: { payments, account_payments } }: { detail: SaleDetail }) {
  const { t } = useT();
  // The right alone isn't enough for the print button: a later payment without a receipt number
  // has nothing to reprint and gets none.
  const mayReprint = useApp((app) => app.can('sale.reprint'));
  // One preview serves all the rows. The button of a row opens it with that payment's id and
  // number, and it is rendered once at the end of the card.
  const receipt = usePaymentReceipt();
  return (
    <Card>
      <CardHeader title={t('sales.list.detail.payments')} />
      {payments.length === 0 ? (
        <p className="muted">{t('sales.list.detail.on_account')}</p>
      ) : (
        <ul className="sale-entries">
          {payments.map((payment) => (
            <li key={payment.id}>
              <div>{paidWith(payment.method_name, payment)}</div>
              <span className="num">{money(payment.amount)}</span>
            </li>
          ))}
        </ul>
      )}
      {account_payments.length > 0 && (
        <>
          <h3 className="sale-subheading">{t('sales.list.detail.later_payments')}</h3>
          <ul className="sale-entries">
            {account_payments.map(({ id, receipt_no, created_at, method_name, amount }) => (
              <li key={id}>
                <div>
                  {receipt_no}
                  <small>{dotted(paymentMoment(created_at), method_name ?? '—')}</small>
                </div>
                {mayReprint && receipt_no && (
                  <IconButton
                    icon={Printer}
                    label={t('sales.payments.reprint', { number: receipt_no })}
                    onClick={() => receipt.open({ id, receipt_no }, true)}
                  />
                )}
                <span className="num">{money(amount)}</span>
              </li>
            ))}
          </ul>
        </>
      )}
      {receipt.preview}
    </Card>
  );
}

/**
 * Shows who bought, where the sale came from and what was noted about it, with the custom fields
 * and the record's stamp below.
 */
export function DetailsCard({ sale }: { sale: SaleWithNames }) {
  const translator = useT();
  const { t } = translator;
  const termT = useApp((app) => app.termT);
  // Editing the custom fields of a sale takes the right to make sales. Those of a return take the
  // right to refund.
  const mayEdit = useApp((app) => app.can('sale.create'));
  // The panel finds the fields by the sale's uuid, but saving uses its numeric id, so the two must
  // not be swapped. The refresh key is the time of the last update, which changes when the sale is
  // saved here or elsewhere.
  return (
    <Card>
      <CardHeader title={t('sales.list.detail.details')} />
      <Stack gap="s">
        <Facts
          items={[
            {
              label: termT(translator, 'customer', 'Customer'),
              value: sale.customer_name ?? t('sales.list.walk_in'),
            },
            {
              label: t('sales.list.detail.source'),
              value: sale.source && saleSourceText(translator, sale.source),
            },
            {
              label: t('sales.list.detail.note'),
              // A restaurant's till notes there whether the guests ate in.
              value: sale.note && orderTypeLabel(translator, storedText(sale.note)),
            },
            { label: t('sales.list.detail.void_reason'), value: sale.void_reason },
          ]}
        />
        <CustomFieldsPanel
          module="sales"
          recordKey={sale.uuid}
          refreshKey={sale.updated_at}
          editable={mayEdit}
          save={(custom_fields) => call('sales.saveCustomFields', { id: sale.id, custom_fields })}
        />
        <RecordStamp record={sale} />
      </Stack>
    </Card>
  );
}

/**
 * Lists the returns made on the sale. The parent renders this card only when there is at least
 * one, so an empty list has no text of its own.
 */
export function ReturnsCard({ returns }: { returns: readonly SaleReturn[] }) {
  const { t } = useT();
  const mayEdit = useApp((app) => app.can('sale.refund'));
  // A refund of 40 is shown as minus 40. If 25 of it was paid out, a line names the 25; a payout
  // of 40, or null, adds nothing, while a payout of 0 is named. Saving custom fields uses the same
  // call as for a sale, and the kind is what marks the id as that of a return.
  return (
    <Card>
      <CardHeader title={t('sales.list.detail.returns')} />
      <ul className="sale-entries">
        {returns.map((made) => (
          <li key={made.id}>
            <div>
              <strong>{made.return_no}</strong>
              <p dir="auto">{made.reason}</p>
              {/* The rest came off what was owed, or is the work's deposit again. */}
              {made.payout !== null && made.payout !== made.refund_total && (
                <p>{t('sales.list.detail.paid_back', { amount: money(made.payout) })}</p>
              )}
              <StampCell record={made} />
            </div>
            <span className="num">{money(-made.refund_total)}</span>
            <CustomFieldsPanel
              module="sale_returns"
              recordKey={made.uuid}
              refreshKey={made.updated_at}
              editable={mayEdit}
              save={(custom_fields) =>
                call('sales.saveCustomFields', { id: made.id, kind: 'sale_returns', custom_fields })
              }
            />
          </li>
        ))}
      </ul>
    </Card>
  );
}
