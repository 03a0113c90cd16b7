/*
 * Books a return to the supplier and shows beforehand what it would credit. The typed values live
 * in the parent as ReturnEntries, and every edit sends up a changed copy; all else is worked out
 * from them at each render. Quantities are typed in ordered units, turned into stock units by
 * inStock for comparing with what is left, and divided back for the credit and the call. The
 * answer on written-off goods decides whether warehouse, batch and serial fields appear. Saving
 * empties the entries.
 */
import type { PurchaseOrderDetail, PurchaseOrderItem } from '../../../main/services/purchasing/records.ts';
import { roundMoney } from '../../../shared/money.ts';
import { lineAmounts, sumAmounts, takeBack, taxOfReturned } from '../../../shared/purchasing/costs.ts';
import { stockQuantity, tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { money, moneyInput, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import {
  BatchChoice,
  SerialPick,
  StockPlaceField,
  useBeforeCount,
  useStockPlaces,
} from '../../features/stock/index.ts';
import {
  EitherField,
  FormDialog,
  LineItems,
  MoneyInput,
  Notice,
  NumberInput,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { inUnit, orderedUnit } from './inUnit.ts';
import { useNewPrices } from './newPrices.ts';
import { InStockUnits, UnitCost } from './OrderCards.tsx';

/** Held by the order's page, so that closing the dialog loses nothing. All but the reason is by line id. */
type ReturnEntries = {
  /**
   * Texts as typed, in the ordered unit. A line without an entry counts as 0.
   */
  quantities: Record<number, string>;
  /** What the supplier credits for an ordered unit, where that isn't what it was billed at. */
  prices: Record<number, TypedAmount>;
  /**
   * Batches and serials belong to one warehouse, so choosing another place empties both.
   */
  batches: Record<number, number | null>;
  /**
   * A line that needs serial numbers blocks saving as long as it has no entry here.
   */
  serials: Record<number, string[]>;
  /** The warehouse that they leave, where somebody has chosen one. */
  place?: number;
  /** Undefined until somebody says. */
  writtenOff?: boolean;
  /**
   * Kept with its spaces, so that typing between words works. Checks and the call use a trimmed
   * copy.
   */
  reason: string;
};

/**
 * Both the starting point and the state after saving. Edits here copy the entries and don't write
 * into them, so this one object can be shared. The missing place and writtenOff mean that the
 * defaults apply.
 */
export const NOTHING_ENTERED: ReturnEntries = {
  quantities: {},
  prices: {},
  batches: {},
  serials: {},
  reason: '',
};

/**
 * Counted after trimming, so two letters between spaces are still too short.
 */
const SHORTEST_REASON = 3;

type Props = {
  /**
   * Read anew at each render: when the order changes, what is left and whether a line exceeds it
   * follow, while the entries stay.
   */
  order: PurchaseOrderDetail;
  entries: ReturnEntries;
  onEntries: (entries: ReturnEntries) => void;
  onClose: () => void;
};

/** What can still go back, in stock units. */
function leftOf(line: PurchaseOrderItem): number {
  // With 24 received and 6 returned, 18 are left. Tidying removes the remainder that subtracting
  // fractions can leave.
  return tidyQuantity(line.received_quantity - line.returned_quantity);
}

/**
 * The same amount in the ordered unit, for the message about too large a quantity: 18 at a
 * unit_factor of 12 reads as 1.5. Without a unit name only the number is shown, with no space
 * after it.
 */
function leftText(line: PurchaseOrderItem): string {
  return [number(tidyQuantity(leftOf(line) / line.unit_factor)), orderedUnit(line)].filter(Boolean).join(' ');
}

/** Sends goods that arrived on an order back to its supplier. */
export function SupplierReturnDialog({ order, entries, onEntries, onClose }: Props) {
  const { t } = useT();
  const once = useOnce();
  const { askingCount, countQuestion } = useBeforeCount();
  const newPrices = useNewPrices();
  const { places, preferred } = useStockPlaces();
  const customFields = useCustomFields('supplier_returns', null);
  const { quantities, prices, batches, serials } = entries;
  const keepsSerials = useApp((app) => app.moduleOn('serials'));
  // Without this permission the batch choice is hidden and, with nothing chosen, the batch_id in
  // the call is undefined.
  const seesBatches = useApp((app) => app.can('inventory.view'));
  const reason = entries.reason.trim();
  // Those of a warehouse that was switched off since are elsewhere by now.
  const delivered = places.find(({ id }) => id === order.warehouse_id) ?? preferred;
  // A choice made by hand comes first. The order's own warehouse id at the end serves only the
  // fields on screen: where delivered is missing, save sends no warehouse at all.
  const place = entries.place ?? delivered?.id ?? order.warehouse_id;
  // What has gone back since it was typed stays in sight. Without it, the rest would go back a second time.
  const returnable = order.items.filter((line) => leftOf(line) > 0 || quantities[line.id]);
  // The typed quantity in stock units, with 0 for an empty or unreadable text. It is not capped
  // here; a quantity above what is left is caught by over.
  const inStock = (line: PurchaseOrderItem) =>
    stockQuantity(readNumber(quantities[line.id]) ?? 0, line.unit_factor, leftOf(line), line);
  // Carries the converted quantity along, so the checks, the credit and the call all use the same
  // figure.
  const chosen = returnable
    .map((line) => ({ line, quantity: inStock(line) }))
    .filter(({ quantity }) => quantity > 0);
  // No figure tells whether these are the pieces that were written off, or others.
  const writtenOff = entries.writtenOff ?? (chosen.some(({ line }) => line.written_off) ? null : false);
  // The lines that need serial numbers picked. While the question is open, or the pieces are
  // written off, there are none.
  const numbered = chosen.filter(
    ({ line }) => keepsSerials && writtenOff === false && line.track_serials === 1,
  );
  // Each call gives fresh copies, so a calculation that counts down on them can't alter the order
  // or disturb the next one.
  const deliveriesOf = (line: PurchaseOrderItem) =>
    order.delivered.filter(({ item_id }) => item_id === line.id).map((one) => ({ ...one }));
  // The billed cost of one ordered unit, for the quantity being returned. With nothing typed it
  // asks for one whole unit, 12 pieces at a unit_factor of 12, so the field has a price to show
  // from the start. If the deliveries give none, the line's own billed cost is used.
  const billedOf = (line: PurchaseOrderItem) =>
    takeBack(deliveriesOf(line), inStock(line) || line.unit_factor) ?? line.billed_in_unit;
  // The first line with too much is enough: it blocks saving and is named in the message. A line
  // that went back completely in the meantime is caught too, as nothing is left of it.
  const over = chosen.find(({ line, quantity }) => quantity > leftOf(line))?.line;
  // Anything but a number means that no other price was agreed. A typed 0 is a number and stays,
  // so goods can go back without credit.
  const typedPrice = ({ id }: PurchaseOrderItem) => {
    const price = prices[id];
    return typeof price === 'number' ? price : undefined;
  };
  // Works in ordered units: 18 pieces at a unit_factor of 12 go in as 1.5, at the typed price or
  // else the billed one. The tax comes from the deliveries, and from the line where they give
  // none.
  const credit = sumAmounts(
    chosen.map(({ line, quantity }) =>
      lineAmounts(
        quantity / line.unit_factor,
        typedPrice(line) ?? billedOf(line),
        taxOfReturned(deliveriesOf(line)) ?? line.tax_rate,
      ),
    ),
  ).total;

  // One count for each order line, in the order of the lines. The form and the call get the same
  // list.
  const returned = order.items.map((line) => line.returned_quantity);
  // The form has no values of its own to start from, because the entries are held outside it.
  const form = useForm({
    initial: {},
    bookedSoFar: returned,
    customFields,
    // Nothing is sent until askingCount runs the callback with its answer. An undefined unit_cost
    // tells the call that no other price was typed, and written_off is made a plain true or false.
    save: () =>
      askingCount((before_count) =>
        once('purchasing.returnToSupplier', {
          supplier_id: order.supplier_id,
          purchase_order_id: order.id,
          warehouse_id: delivered && place,
          reason,
          items: chosen.map(({ line, quantity }) => ({
            product_id: line.product_id,
            variant_id: line.variant_id,
            purchase_order_item_id: line.id,
            batch_id: batches[line.id],
            quantity: quantity / line.unit_factor,
            unit_cost: typedPrice(line),
            serials: serials[line.id],
          })),
          custom_fields: customFields.payload(),
          written_off: writtenOff === true,
          before_count,
          booked_so_far: returned,
        }),
      ),
    // The amount in the message is the one that the call returned, which replaces the credit
    // estimated on the button.
    done: ({ return_no, total, repriced }) => ({
      title: t('purchasing.returns.done', { reference: return_no }),
      body: `${t('purchasing.returns.done_body', { amount: money(total), supplier: order.supplier_name })} ${newPrices(repriced)}`,
    }),
    failed: t('purchasing.returns.failed'),
    // The entries outlive the dialog, so they must be emptied here. Otherwise the next return
    // would open with the quantities just booked.
    onSaved: () => onEntries(NOTHING_ENTERED),
    onClose,
  });

  return (
    <FormDialog
      form={form}
      size="lg"
      title={t('purchasing.returns.title')}
      description={`${order.po_number} · ${order.supplier_name}`}
      saveLabel={
        chosen.length > 0
          ? t('purchasing.returns.confirm_credit', { amount: money(credit) })
          : t('purchasing.returns.confirm')
      }
      canSave={
        chosen.length > 0 &&
        writtenOff !== null &&
        !over &&
        numbered.every(({ line }) => serials[line.id]) &&
        reason.length >= SHORTEST_REASON
      }
    >
      {returnable.length === 0 ? (
        <p className="muted">{t('purchasing.returns.nothing_left')}</p>
      ) : (
        <>
          <LineItems
            label={t('purchasing.col.items')}
            lines={returnable}
            lineKey={(line) => line.id}
            columns={[
              { header: t('purchasing.col.item'), cell: (line) => line.name },
              {
                header: t('purchasing.returns.left'),
                numeric: true,
                // The amount left is passed in stock units, as inUnit gets it elsewhere too.
                cell: (line) => <bdi>{inUnit(line, leftOf(line))}</bdi>,
              },
              {
                header: t('purchasing.col.unit_cost'),
                numeric: true,
                // Rounded for display only. The credit is worked out from the unrounded cost.
                cell: (line) => <UnitCost line={line} cost={roundMoney(billedOf(line))} />,
              },
              {
                header: t('purchasing.returns.credited'),
                width: 130,
                // The billed cost is just a placeholder: an empty field stays null in the entries,
                // and the price then follows the deliveries when the quantity changes.
                cell: (line) => (
                  <MoneyInput
                    aria-label={t('purchasing.returns.credited_name', { name: line.name })}
                    placeholder={moneyInput(roundMoney(billedOf(line)))}
                    value={prices[line.id] ?? null}
                    onChange={(price) => onEntries({ ...entries, prices: { ...prices, [line.id]: price } })}
                  />
                ),
              },
              {
                header: t('purchasing.returns.returning'),
                width: 130,
                // Only the first line takes the focus. The batch choice under a row waits until
                // the quantity typed here is above 0.
                cell: (line) => (
                  <>
                    <div className="quantity-with-unit">
                      <NumberInput
                        aria-label={t('purchasing.returns.return_name', { name: line.name })}
                        autoFocus={line === returnable[0]}
                        value={quantities[line.id] ?? ''}
                        onChange={(text) =>
                          onEntries({ ...entries, quantities: { ...quantities, [line.id]: text } })
                        }
                      />
                      {orderedUnit(line) && <span>{orderedUnit(line)}</span>}
                    </div>
                    <InStockUnits line={line} quantity={inStock(line)} />
                  </>
                ),
              },
            ]}
            below={(line) =>
              seesBatches &&
              writtenOff === false &&
              line.track_batches === 1 &&
              inStock(line) > 0 && (
                <BatchChoice
                  goods={line}
                  warehouseId={place}
                  label={t('purchasing.receive.batch_of', { name: line.name })}
                  value={batches[line.id] ?? null}
                  onChange={(batch) => onEntries({ ...entries, batches: { ...batches, [line.id]: batch } })}
                />
              )
            }
          />
          <EitherField
            label={t('purchasing.returns.in_stock')}
            hint={writtenOff && t('purchasing.returns.written_off_hint')}
            options={[
              [false, t('common.yes')],
              [true, t('purchasing.returns.written_off')],
            ]}
            value={writtenOff}
            onChange={(writtenOff) => onEntries({ ...entries, writtenOff })}
          />
          {writtenOff === false && (
            <StockPlaceField
              value={place}
              hint=""
              onChange={(place) => onEntries({ ...entries, place, batches: {}, serials: {} })}
            />
          )}
          {numbered.map(({ line }) => (
            <SerialPick
              key={line.id}
              goods={line}
              name={line.name}
              warehouseId={place}
              value={serials[line.id] ?? null}
              onChange={(chosen) => onEntries({ ...entries, serials: { ...serials, [line.id]: chosen } })}
            />
          ))}
          {over && (
            <Notice tone="bad">
              {t('purchasing.returns.over', { qty: leftText(over), name: over.name })}
            </Notice>
          )}
          <TextField
            required
            maxLength={500}
            label={t('purchasing.returns.reason')}
            placeholder={t('purchasing.returns.reason_placeholder')}
            value={entries.reason}
            onChange={(text) => onEntries({ ...entries, reason: text })}
          />
          <CustomFields state={customFields} />
        </>
      )}
      {countQuestion}
    </FormDialog>
  );
}
