/*
 * Draws one purchase order as cards: its lines, its totals, what went back and what arrived. The
 * figures come from the order passed in and are formatted here, not recalculated, while quantities
 * go through the unit helpers together with their line. The one action is marking a receipt as a
 * repeat of another, which asks first and needs the right to receive. Two small pieces for showing
 * a line's cost and quantity are exported for use elsewhere.
 */
import type { PurchaseOrderDetail, PurchaseOrderItem } from '../../../main/services/purchasing/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dateTime, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { CustomFieldsView } from '../../features/customFields/index.ts';
import {
  Badge,
  Button,
  LineItems,
  RecordLines,
  Row,
  StatusBadge,
  TitledCard,
  Totals,
  useAttempt,
} from '../../kit/index.ts';
import { InvoiceNumber } from './InvoiceNumber.tsx';
import { dueOf, inUnit, orderedUnit } from './inUnit.ts';

/**
 * The status serves twice: as the badge in the card's title and to decide whether a line still
 * shows what is due.
 */
export function OrderItems({ order: { items, status } }: { order: PurchaseOrderDetail }) {
  const { t } = useT();
  return (
    <TitledCard title={t('purchasing.col.items')} action={<StatusBadge status={status} />}>
      <LineItems
        label={t('purchasing.col.items')}
        lines={items}
        lineKey={(line) => line.id}
        columns={[
          {
            header: t('purchasing.col.item'),
            // track_batches is compared with 1 because it is a number, not a boolean. The bdi
            // element keeps a code's characters in order inside right-to-left text.
            cell: ({ name, sku, track_batches }) => (
              <>
                {name}
                <small>
                  <bdi>{sku}</bdi>
                  {track_batches === 1 && ` · ${t('purchasing.orders.batch_tracked')}`}
                </small>
              </>
            ),
          },
          {
            header: t('purchasing.col.ordered'),
            width: 130,
            cell: (line) => <bdi>{inUnit(line, line.quantity)}</bdi>,
          },
          {
            header: t('purchasing.col.received'),
            width: 200,
            // An order can be closed as received while goods are still missing, so the status is
            // checked as well as the amount. If dueOf gives 3, a partially received order shows a
            // badge for 3, and the same order once closed shows none. The badge for returned goods
            // doesn't depend on the status.
            cell: (line) => (
              <Row gap="xs">
                <bdi>{inUnit(line, line.received_quantity)}</bdi>
                {status !== 'received' && dueOf(line) > 0 && (
                  <Badge tone="warn">{t('purchasing.orders.due', { qty: inUnit(line, dueOf(line)) })}</Badge>
                )}
                {line.returned_quantity > 0 && (
                  <Badge>
                    {t('purchasing.orders.returned', { qty: inUnit(line, line.returned_quantity) })}
                  </Badge>
                )}
              </Row>
            ),
          },
          {
            header: t('purchasing.col.unit_cost'),
            numeric: true,
            width: 90,
            cell: (line) => <UnitCost line={line} />,
          },
          {
            header: t('purchasing.col.line_total'),
            numeric: true,
            width: 100,
            cell: (line) => money(line.line_total),
          },
        ]}
      />
    </TitledCard>
  );
}

/** What one unit was ordered at, or another `cost` of it. */
export function UnitCost({
  line,
  cost = line.unit_cost_in_unit,
}: {
  line: PurchaseOrderItem;
  cost?: number;
}) {
  // The default cost applies when none is passed; a cost of 0 is kept and shown as 0.
  const { t } = useT();
  // Without an ordered unit the cost stands alone, with no "per unit" text.
  const unit = orderedUnit(line);
  return (
    <>
      {money(cost)}
      {unit && <small>{t('purchasing.orders.per_unit', { unit })}</small>}
    </>
  );
}

/** What was typed in the ordered unit, beneath it. */
export function InStockUnits({ line, quantity }: { line: PurchaseOrderItem; quantity: number }) {
  // The quantity is printed beside stock_unit without conversion, so callers must pass it in stock
  // units. Nothing shows for a line with no ordered unit, or for zero or less.
  if (!orderedUnit(line) || quantity <= 0) return null;
  return (
    <small>
      = {number(quantity)} {line.stock_unit}
    </small>
  );
}

/**
 * The rows show the order's stored amounts, which are not summed from its lines. The custom fields
 * get updated_at as their refreshKey, so the key changes when the order's stamp does.
 */
export function OrderTotals({ order }: { order: PurchaseOrderDetail }) {
  const { t } = useT();
  return (
    <TitledCard title={t('purchasing.orders.totals')}>
      <Totals
        rows={[
          { label: t('purchasing.orders.subtotal'), amount: order.subtotal },
          { label: t('purchasing.orders.tax'), amount: order.tax_total },
          { label: t('purchasing.col.total'), amount: order.total, strong: true },
          { label: t('purchasing.orders.paid'), amount: order.paid },
        ]}
      />
      <CustomFieldsView module="purchase_orders" recordKey={order.uuid} refreshKey={order.updated_at} />
      <RecordStamp record={order} />
    </TitledCard>
  );
}

/**
 * With no returns there is no card at all, so callers needn't check. The title is passed in
 * because the order page uses this for three kinds of record. Totals are shown with the sign
 * turned: 25 appears as -25.
 */
export function OrderReturns({ title, returns }: Pick<PurchaseOrderDetail, 'returns'> & { title: string }) {
  if (returns.length === 0) return null;
  return (
    <TitledCard title={title}>
      <RecordLines items={returns}>
        {({ return_no, created_at, reason, total, uuid }) => (
          <>
            <div>
              {return_no}
              <small>
                {dateTime(created_at)} · <bdi>{reason}</bdi>
              </small>
              <CustomFieldsView module="supplier_returns" recordKey={uuid} />
            </div>
            <span className="num">{money(-total)}</span>
          </>
        )}
      </RecordLines>
    </TitledCard>
  );
}

export function OrderReceipts({ order }: { order: PurchaseOrderDetail }) {
  const { t } = useT();
  const mayReceive = useApp((app) => app.can('purchase.receive'));
  // One attempt serves the whole card, so while one receipt is being marked the buttons on the
  // others are disabled too.
  const { attempt, busy } = useAttempt();
  // The id is that of the receipt to mark, while number names the other receipt, for the question.
  // Inside this function number is that text and hides the imported formatter.
  const countOnce = (id: number, number: string) =>
    attempt(() => call('purchasing.markRepeated', { id }), {
      ask: {
        title: t('purchasing.orders.same_delivery_title'),
        message: t('purchasing.orders.same_delivery_message', { number }),
        confirmLabel: t('purchasing.orders.same_delivery_confirm'),
      },
      failed: t('purchasing.orders.status_failed'),
    });
  return (
    <TitledCard title={t('purchasing.orders.receipts')}>
      <RecordLines items={order.receipts}>
        {(receipt) => {
          // may_repeat is both condition and content: it holds the number of the receipt this one
          // may repeat, and when empty there is no button. A receipt without received_on shows its
          // created_at date instead.
          const { id, grn_number, received_on, created_at, user_name, extra_costs, uuid, may_repeat } =
            receipt;
          return (
            <div>
              {grn_number}
              <small>{t('purchasing.orders.received_on', { date: date(received_on ?? created_at) })}</small>
              <small>
                {t('purchasing.orders.entered', { when: dateTime(created_at), name: user_name ?? '—' })}
              </small>
              <InvoiceNumber {...{ order, receipt }} />
              {extra_costs > 0 && (
                <small>
                  {t('purchasing.receive.freight')}: {money(extra_costs)}
                </small>
              )}
              <CustomFieldsView module="goods_receipts" recordKey={uuid} />
              {may_repeat && mayReceive && (
                <Button size="sm" disabled={busy} onClick={() => countOnce(id, may_repeat)}>
                  {t('purchasing.orders.same_delivery', { number: may_repeat })}
                </Button>
              )}
            </div>
          );
        }}
      </RecordLines>
    </TitledCard>
  );
}
