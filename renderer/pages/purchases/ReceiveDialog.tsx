/*
 * Turns what is typed about a delivery into one 'purchasing.receive' call. Each order line becomes
 * an Arrival, held as text in the form; ArrivalLines edits these texts, and quantityOf and
 * inStockUnits read them anew at each render. Two units run side by side: typed quantities count
 * ordered units, while dueOf and the serial count work in stock units, with unit_factor between
 * them. Saving goes through the invoice check first and askingCount second, and the call itself
 * runs inside the latter's callback. Lines whose quantity reads as zero are not sent.
 */
import { useCallback, useMemo } from 'react';
import type { PurchaseOrderDetail, PurchaseOrderItem } from '../../../main/services/purchasing/records.ts';
import { normaliseSerial } from '../../../shared/inventory/serials.ts';
import { stockQuantity, tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { useBeforeCount, useStockPlaces } from '../../features/stock/index.ts';
import {
  Badge,
  Columns,
  DateField,
  DateInput,
  FormDialog,
  Input,
  type LineColumn,
  LineItems,
  MoneyField,
  NumberInput,
  Textarea,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { dueOf, inUnit, orderedUnit } from './inUnit.ts';
import { useNewInvoice } from './newInvoice.ts';
import { useNewPrices } from './newPrices.ts';
import { InStockUnits } from './OrderCards.tsx';
import { useSeveralWarehouses } from './warehouses.ts';

/** What is typed for one line of the order. The quantity is in the unit that was ordered. */
type Arrival = {
  /**
   * The whole order line travels with the texts, so a table cell can work out what is due, the
   * unit and the tracking rules from the arrival alone.
   */
  line: PurchaseOrderItem;
  /**
   * Kept as typed, so a half-finished number is not rewritten under the cursor. quantityOf makes
   * the number.
   */
  quantity: string;
  batch_no: string;
  /**
   * An empty text stands for no date here and becomes null in the call, as with batch_no.
   */
  expiry_date: string;
  serials: string;
};

/**
 * An empty, unreadable or negative quantity counts as 0. As 0 is falsy, this function also serves
 * directly as the filter for the lines that arrived.
 */
const quantityOf = (arrival: Arrival) => Math.max(0, readNumber(arrival.quantity) ?? 0);
/**
 * Converts the typed quantity to stock units. What is still due goes along in stock units too, not
 * in the unit of the first argument.
 */
const inStockUnits = (arrival: Arrival) =>
  stockQuantity(quantityOf(arrival), arrival.line.unit_factor, dueOf(arrival.line), arrival.line);

/** A piece that was scanned twice is still one. */
const serialsIn = (text: string) => [
  ...new Set(
    text
      .split(/[\r\n,;]+/)
      .map(normaliseSerial)
      .filter(Boolean),
  ),
];

/** Books a delivery against an order. It starts with everything that is still due. */
export function ReceiveDialog({ order, onClose }: { order: PurchaseOrderDetail; onClose: () => void }) {
  // The hooks below are shared by the form's save and the fields on screen, so the table gets its
  // arrivals through form.field and not from the order.
  const { t } = useT();
  const isNewInvoice = useNewInvoice(order);
  const newPrices = useNewPrices();
  const once = useOnce();
  const { askingCount, countQuestion } = useBeforeCount();
  const severalWarehouses = useSeveralWarehouses();
  const { places, preferred } = useStockPlaces();
  // Where the order's own warehouse was switched off meanwhile, the goods go to the usual one.
  const ordered = places.find(({ id }) => id === order.warehouse_id);
  // The name stored on the order is the last resort, for when the list of places offers neither
  // the order's warehouse nor a preferred one.
  const warehouse = (ordered ?? preferred)?.name ?? order.warehouse_name;
  const customFields = useCustomFields('goods_receipts', null);
  // One count for each order line, in the order of the lines. The same list goes to the form and,
  // as booked_so_far, into the call, so both speak of the same state of the order.
  const received = order.items.map((line) => line.received_quantity);
  const form = useForm({
    draft: `delivery of order ${order.id}`,
    bookedSoFar: received,
    initial: {
      received_on: today(),
      supplier_invoice_no: '',
      extra_costs: null as TypedAmount,
      arrivals: order.items.map((line): Arrival => {
        // dueOf gives stock units, the field wants ordered ones: 24 pieces due at a unit_factor of
        // 12 start as "2". A line with nothing due starts at zero or below, which quantityOf reads
        // as 0, so it stays out of the delivery.
        const quantity = String(tidyQuantity(dueOf(line) / line.unit_factor));
        return { line, quantity, batch_no: '', expiry_date: '', serials: '' };
      }),
    },
    customFields,
    // The order of steps matters: the invoice question comes before askingCount, and a "no"
    // returns false before anything is booked. Empty texts turn into null on the way, and so do
    // extra costs of 0 or none. Without serial text the serials key is left out entirely.
    save: async ({ received_on, supplier_invoice_no, extra_costs, arrivals }) => {
      // Filtering keeps the order of the lines, on which the split of the freight below relies.
      const arrived = arrivals.filter(quantityOf);
      const confirmLabel = t('purchasing.receive.confirm', { count: arrived.length });
      if (!(await isNewInvoice(supplier_invoice_no, confirmLabel))) return false;
      // An empty date counts as today here as well, or askingCount would be told that the delivery
      // was on another day.
      const isToday = !received_on || received_on === today();
      return askingCount(
        (before_count) =>
          once('purchasing.receive', {
            purchase_order_id: order.id,
            supplier_invoice_no: supplier_invoice_no || null,
            received_on: received_on || null,
            extra_costs: Number(extra_costs) || null,
            // In the order of the lines: the last one takes what rounding leaves of the freight.
            items: arrived.map((arrival) => ({
              item_id: arrival.line.id,
              quantity: quantityOf(arrival),
              batch_no: arrival.batch_no || null,
              expiry_date: arrival.expiry_date || null,
              ...(arrival.serials && { serials: serialsIn(arrival.serials) }),
            })),
            custom_fields: customFields.payload(),
            before_count,
            booked_so_far: received,
          }),
        isToday,
      );
    },
    // The text about changed prices is built from what the call returned, not from what was typed.
    done: ({ grn_number, repriced }) => ({
      title: t('purchasing.receive.done', { grn: grn_number }),
      body: `${t('purchasing.receive.done_body')} ${newPrices(repriced)}`,
    }),
    failed: t('purchasing.receive.failed'),
    onClose,
  });

  // Uses the same test as save, so the number on the button is the number of lines sent. At 0 the
  // button is off.
  const count = form.values.arrivals.filter(quantityOf).length;
  // Adds up stock units over all lines. Tidying comes after the sum, because adding fractions such
  // as 0.1 and 0.2 leaves a stray remainder.
  const outstanding = tidyQuantity(order.items.reduce((sum, line) => sum + dueOf(line), 0));

  return (
    <FormDialog
      form={form}
      size="xl"
      title={t('purchasing.receive.title')}
      description={severalWarehouses && t('purchasing.receive.into', { warehouse })}
      saveLabel={t('purchasing.receive.confirm', { count })}
      canSave={count > 0}
      enterSaves={false}
    >
      <p className="muted">
        {t('purchasing.receive.lead', { count: outstanding, qty: number(outstanding) })}
      </p>
      <Columns least={200}>
        {/* Without a name it is only marked as required: a date that is left empty means today. */}
        <DateField
          {...form.field('received_on')}
          name={undefined}
          required
          max={today()}
          label={t('purchasing.receive.date')}
        />
        <TextField
          {...form.field('supplier_invoice_no')}
          autoFocus
          maxLength={200}
          label={t('purchasing.receive.invoice')}
        />
        <MoneyField
          {...form.field('extra_costs')}
          label={t('purchasing.receive.freight')}
          hint={t('purchasing.receive.freight_hint')}
        />
      </Columns>
      <CustomFields state={customFields} />
      <ArrivalLines {...form.field('arrivals')} />
      {countQuestion}
    </FormDialog>
  );
}

/**
 * Nothing is due any more, so the line stays in sight but its fields are disabled.
 */
const complete = ({ line }: Arrival) => dueOf(line) <= 0;

/**
 * Shows one row for each arrival and hands the edited list back through onChange. It holds no
 * state of its own.
 */
function ArrivalLines({ value, onChange }: { value: Arrival[]; onChange: (arrivals: Arrival[]) => void }) {
  const { t } = useT();
  // With the module off no serial box appears, even for goods that are marked as tracked by serial
  // number.
  const keepsSerials = useApp((app) => app.moduleOn('serials'));
  // Of the row settings only this one is read inside the columns, so the memo below lists it
  // beside t. Whatever else a cell reads must come from its arrival or be added to that list, or
  // the cell would show an old value.
  const isPharmacy = useApp((app) => app.moduleOn('pharmacy'));
  // An order may have hundreds of lines.
  const columns = useMemo(
    (): LineColumn<Arrival>[] => [
      {
        header: t('purchasing.col.item'),
        // The note about the variant only matters while something can still arrive, so it goes
        // once the line is complete.
        cell: (arrival) => (
          <>
            {arrival.line.name}
            {arrival.line.lacks_variant === 1 && !complete(arrival) && (
              <small className="muted">{t('purchasing.receive.in_no_variant')}</small>
            )}
          </>
        ),
      },
      {
        header: t('purchasing.col.outstanding'),
        cell: ({ line }) => <bdi>{inUnit(line, dueOf(line))}</bdi>,
      },
      {
        header: t('purchasing.receive.receiving'),
        width: 150,
        // The cell passes just the changed field to change. The stock quantity beneath is worked
        // out from the typed text, so it follows while typing.
        cell: (arrival, change) => {
          const { line } = arrival;
          const unit = orderedUnit(line);
          return (
            <>
              <div className="quantity-with-unit">
                <NumberInput
                  aria-label={t('purchasing.receive.receiving_name', { name: line.name })}
                  disabled={complete(arrival)}
                  value={arrival.quantity}
                  onChange={(quantity) => change({ quantity })}
                />
                {unit && <span>{unit}</span>}
              </div>
              <InStockUnits line={line} quantity={inStockUnits(arrival)} />
            </>
          );
        },
      },
      {
        header: t('purchasing.col.batch'),
        width: 160,
        // A batch number is marked as required for goods tracked by batch if the pharmacy module
        // is on or they have no expiry tracking. Goods tracked by both outside a pharmacy show
        // "optional". This is only a placeholder; the save button looks at the quantities alone.
        cell: (arrival, change) => (
          <Input
            aria-label={t('purchasing.receive.batch_of', { name: arrival.line.name })}
            placeholder={t(
              arrival.line.track_batches && (isPharmacy || !arrival.line.track_expiry)
                ? 'purchasing.receive.required'
                : 'purchasing.receive.optional',
            )}
            maxLength={80}
            disabled={complete(arrival)}
            value={arrival.batch_no}
            onChange={(event) => change({ batch_no: event.target.value })}
          />
        ),
      },
      {
        header: t('purchasing.receive.expiry'),
        width: 170,
        // Goods without expiry tracking accept a date only once a batch number is typed. The badge
        // compares dates as text, which is right only while both have the year first, then month
        // and day. A date of today is not marked as expired.
        cell: (arrival, change) => (
          <>
            <DateInput
              aria-label={t('purchasing.receive.expiry_of', { name: arrival.line.name })}
              disabled={complete(arrival) || (!arrival.line.track_expiry && !arrival.batch_no)}
              value={arrival.expiry_date}
              onChange={(expiry_date) => change({ expiry_date })}
            />
            {/* Mostly last year's number, typed in January. The till would not sell them. */}
            {arrival.expiry_date && arrival.expiry_date < today() && (
              <Badge tone="bad">{t('inventory.batches.badge.expired')}</Badge>
            )}
          </>
        ),
      },
    ],
    [t, isPharmacy],
  );
  // Gives false where no box belongs under the row. The callback keeps its identity until the
  // serials module is switched, so typing doesn't create a new one.
  const below: LineColumn<Arrival>['cell'] = useCallback(
    (arrival, change) =>
      keepsSerials &&
      arrival.line.track_serials === 1 &&
      !complete(arrival) && <SerialBox arrival={arrival} onChange={(serials) => change({ serials })} />,
    [keepsSerials],
  );
  return (
    <LineItems
      label={t('purchasing.col.items')}
      lines={value}
      onChange={onChange}
      lineKey={({ line }) => line.id}
      removable={false}
      columns={columns}
      below={below}
    />
  );
}

/** One serial number for each stock unit, whatever unit the line was ordered in. */
function SerialBox({ arrival, onChange }: { arrival: Arrival; onChange: (text: string) => void }) {
  // The box is advice: its badge warns about a wrong count but does not disable saving.
  const { t } = useT();
  // Counts with the function that also builds the list for the call, so a piece scanned twice
  // doesn't raise the figure.
  const scanned = serialsIn(arrival.serials).length;
  // Follows the quantity typed in the row. With 24 wanted, both 23 and 25 scanned give a warning,
  // since only an equal count is right.
  const wanted = inStockUnits(arrival);
  return (
    <div className="serial-box">
      <Textarea
        rows={3}
        aria-label={t('purchasing.receive.serials_for', { name: arrival.line.name })}
        placeholder={t('purchasing.receive.serials_hint')}
        value={arrival.serials}
        onChange={(event) => onChange(event.target.value)}
      />
      <Badge role="status" tone={scanned === wanted ? 'ok' : 'warn'}>
        {t('purchasing.receive.scanned', { scanned, qty: number(wanted) })}
      </Badge>
    </div>
  );
}
