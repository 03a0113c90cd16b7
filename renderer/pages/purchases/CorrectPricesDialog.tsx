/*
 * Corrects what was charged for delivered goods, by price, by tax rate or both. What is typed is
 * kept by order line, and the corrections are worked out anew at each render from the chosen
 * delivery, to preview the total on the button. Saving sends the typed values rather than these
 * corrections. In the totals a positive sum is a credit and a negative one means that the supplier
 * gets more.
 */
import type { PurchaseOrderDetail, PurchaseOrderItem } from '../../../main/services/purchasing/records.ts';
import { roundMoney } from '../../../shared/money.ts';
import { lineCorrections, sumAmounts } from '../../../shared/purchasing/costs.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useOnce } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import {
  FormDialog,
  LineItems,
  MoneyInput,
  NumberInput,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { type ChosenDelivery, DeliveryField, onlyDelivery, receiptId } from './DeliveryField.tsx';
import { inUnit } from './inUnit.ts';
import { useNewPrices } from './newPrices.ts';
import { UnitCost } from './OrderCards.tsx';

/**
 * Of 10 received and 3 returned, 7 are kept. Lines of which nothing is kept are left out of the
 * table.
 */
const keptOf = (line: PurchaseOrderItem) => line.received_quantity - line.returned_quantity;

/** The lines of the order, each as the chosen delivery brought it, or as often as it came. */
function deliveredLines({ items, delivered }: PurchaseOrderDetail, delivery: ChosenDelivery) {
  // Fields of the delivery are spread last and replace those of the order line, while id stays
  // that of the line. A line that came in two deliveries appears twice for 'all'. An empty choice
  // matches no delivery and gives an empty list.
  return delivered
    .filter(({ goods_receipt_id }) => delivery === 'all' || delivery === goods_receipt_id)
    .flatMap(({ item_id, ...one }) =>
      items.filter(({ id }) => id === item_id).map((line) => ({ ...line, ...one })),
    );
}

/**
 * Both records are keyed by the id of the order line, so what was typed stays when another
 * delivery is chosen.
 */
type Right = { prices: Record<number, TypedAmount>; taxes: Record<number, string> };
const NOTHING_TYPED: Right = { prices: {}, taxes: {} };

/** What was typed for a line of the order. */
function rightOf({ id }: PurchaseOrderItem, { prices, taxes }: Right) {
  // A price of 0 is a number and counts as typed. Anything that is no number becomes undefined,
  // which stands for nothing typed.
  const price = prices[id];
  return {
    unit_cost: typeof price === 'number' ? price : undefined,
    tax_rate: readNumber(taxes[id] ?? '') ?? undefined,
  };
}

/** Books a supplier's credit for a wrong price, or what the invoice asks beyond the order. No goods move. */
export function CorrectPricesDialog({ order, onClose }: { order: PurchaseOrderDetail; onClose: () => void }) {
  const { t } = useT();
  const once = useOnce();
  const newPrices = useNewPrices();
  // Unrounded, in the order of the lines. It goes along with the save as the charges the dialog
  // started from.
  const charged = order.items.map((line) => line.billed_in_unit);
  const form = useForm({
    bookedSoFar: charged,
    initial: {
      delivery: onlyDelivery(order),
      reason: '',
      ...NOTHING_TYPED,
    },
    // All lines of the order are sent, also untouched ones, whose price and tax rate are then
    // undefined.
    save: ({ delivery, reason, ...right }) =>
      once('purchasing.correctPrices', {
        purchase_order_id: order.id,
        goods_receipt_id: receiptId(delivery),
        reason,
        items: order.items.map((line) => ({ item_id: line.id, ...rightOf(line, right) })),
        booked_so_far: charged,
      }),
    // The sign picks the wording, so the amount itself is shown without it.
    done: ({ return_no, total, repriced }) => ({
      title: t('purchasing.returns.done', { reference: return_no }),
      body: `${t(total < 0 ? 'purchasing.prices.done_more' : 'purchasing.returns.done_body', {
        amount: money(Math.abs(total)),
        supplier: order.supplier_name,
      })} ${newPrices(repriced)}`,
    }),
    failed: t('purchasing.prices.failed'),
    onClose,
  });
  const { delivery, prices, taxes } = form.values;
  const delivered = deliveredLines(order, delivery);
  // A price typed once is applied to each delivered row of its line: with 'all', a line that came
  // twice is corrected for both deliveries.
  const corrections = delivered.flatMap((line) => {
    const { unit_cost, tax_rate } = rightOf(line, form.values);
    return lineCorrections(line, unit_cost, tax_rate);
  });
  const { total } = sumAmounts(corrections);
  const amount = money(Math.abs(total));

  // Saving looks at the single corrections, not at their sum. One of 10 and one of -10 add up to 0
  // but can still be booked; the button then shows the general text without an amount. For 'all'
  // the table takes the order's own lines, because the delivered rows could repeat an id that
  // serves as the key.
  return (
    <FormDialog
      form={form}
      size="lg"
      title={t('purchasing.prices.title')}
      description={`${order.po_number} · ${order.supplier_name}`}
      saveLabel={
        total === 0
          ? t('purchasing.prices.open')
          : t(total < 0 ? 'purchasing.prices.confirm_more' : 'purchasing.prices.confirm_credit', { amount })
      }
      canSave={corrections.some(({ net }) => net !== 0)}
    >
      <p className="muted">{t('purchasing.prices.lead')}</p>
      <DeliveryField {...form.field('delivery')} order={order} />
      {delivery !== '' && (
        <LineItems
          label={t('purchasing.col.items')}
          lines={(delivery === 'all' ? order.items : delivered).filter((line) => keptOf(line) > 0)}
          lineKey={(line) => line.id}
          columns={[
            { header: t('purchasing.col.item'), cell: (line) => line.name },
            {
              header: t('purchasing.col.received'),
              numeric: true,
              cell: (line) => <bdi>{inUnit(line, keptOf(line))}</bdi>,
            },
            {
              header: t('purchasing.prices.charged'),
              numeric: true,
              // Rounded for display only; the save sends the exact figure.
              cell: (line) => <UnitCost line={line} cost={roundMoney(line.billed_in_unit)} />,
            },
            {
              header: t('purchasing.prices.right'),
              width: 150,
              cell: (line) => (
                <MoneyInput
                  aria-label={t('purchasing.prices.right_name', { name: line.name })}
                  value={prices[line.id] ?? null}
                  onChange={(price) => form.set({ prices: { ...prices, [line.id]: price } })}
                />
              ),
            },
            {
              header: t('purchasing.col.tax_rate'),
              width: 90,
              // A typed rate comes first, then that of the last matching delivered row, then that
              // of the order line. An emptied field is stored as an empty text, which ?? lets
              // through, so the old rate does not jump back while somebody is typing.
              cell: (line) => (
                <NumberInput
                  aria-label={t('purchasing.orders.tax_of', { name: line.name })}
                  min={0}
                  max={100}
                  value={
                    taxes[line.id] ??
                    String(delivered.findLast(({ id }) => id === line.id)?.tax_rate ?? line.tax_rate)
                  }
                  onChange={(tax) => form.set({ taxes: { ...taxes, [line.id]: tax } })}
                />
              ),
            },
          ]}
        />
      )}
      <TextField
        {...form.field('reason')}
        required
        maxLength={500}
        label={t('purchasing.prices.reason')}
        placeholder={t('purchasing.prices.reason_placeholder')}
      />
    </FormDialog>
  );
}
