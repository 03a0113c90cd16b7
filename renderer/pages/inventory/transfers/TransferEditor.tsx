/*
 * Puts together a stock transfer between two warehouses and saves it in one call. Lines come from
 * the linked product ids, read in an effect, or from the picker, and the form holds them together
 * with the two chosen places. In each render those places and lines decide which stock levels are
 * asked for. The levels feed the shortage check, the text under the item name and the columns that
 * show the level after the move. The same shortage check holds back saving, so a line that is
 * marked as short is also one that cannot be sent.
 */
import { useEffect, useState } from 'react';
import { goodsName, wholeStock } from '../../../../shared/catalogue/goods.ts';
import { keyOf, withPick } from '../../../../shared/catalogue/goodsLines.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { quantityOrOne } from '../../../../shared/typedNumbers.ts';
import { useApp, useSettings } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useLive } from '../../../core/queries.ts';
import { ProductPicker } from '../../../features/catalogue/index.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import {
  preferredPlace,
  Quantity,
  SerialPick,
  stockKey,
  UnitQuantity,
  useStockAt,
  useWarehouses,
} from '../../../features/stock/index.ts';
import {
  Field,
  FormDrawer,
  FormGrid,
  LineItems,
  optionsOf,
  SelectField,
  TextareaField,
  useForm,
} from '../../../kit/index.ts';

/** `quantity` is as typed, in the line's unit, one of which holds `factor` stock units. */
type Line = {
  product_id: number;
  variant_id: number | null;
  name: string;
  quantity: string;
  unit_id: number | null;
  factor: number;
  /**
   * Fixed when the line is made from the product. It has an effect only while the serials module
   * is on, see `asksSerials`.
   */
  numbered: boolean;
  /** The numbered pieces that go; null until somebody has said. */
  serials: string[] | null;
};

type Named = { id: number; name: string };
type Product = Named & { track_serials: number };

/**
 * A new line counts in stock units: with no unit and a factor of 1, a quantity of 3 means 3 pieces
 * of stock until `UnitQuantity` reports another unit. The number becomes text because the line
 * keeps what is typed.
 */
const lineOf = (product: Product, variant?: Named | null, quantity = 1): Line => ({
  product_id: product.id,
  variant_id: variant?.id ?? null,
  name: goodsName(product, variant),
  quantity: String(quantity),
  unit_id: null,
  factor: 1,
  numbered: product.track_serials === 1,
  serials: null,
});
/**
 * The saved items and the stock arithmetic both read the typed text through here, so the amount
 * that is checked is the amount that is sent.
 */
const quantityOf = (line: Line) => quantityOrOne(line.quantity);
/**
 * Stock levels are compared in stock units, so 2 of a unit that holds 12 count as 24 here. The
 * saved item keeps the 2 and names the unit instead.
 */
const inStockUnits = (line: Line) => tidyQuantity(quantityOf(line) * line.factor);

type Props = {
  /** The ids of the products to start with, joined by commas. */
  products: string;
  onClose: () => void;
};

/** Drafts a transfer, showing what it would leave at both ends. */
export function TransferEditor({ products, onClose }: Props) {
  const { t } = useT();
  const hasSerials = useApp((app) => app.moduleOn('serials'));
  const asksSerials = (line: Line) => hasSerials && line.numbered;
  // With this setting on no line counts as short, so saving is not held back by stock and no level
  // is marked bad.
  const mayOversell = useSettings().pos.allow_negative_stock;
  const warehouses = useWarehouses() ?? [];
  const branch_id = useApp((app) => app.session?.branch_id ?? null);
  const own = useCustomFields('stock_transfers', null);
  // The initial lines come from a hook called in the middle of this object, so the call has to
  // stay unconditional. It gives an empty list at first and the linked lines once they have been
  // read. `to` starts as null, which makes the user choose a destination.
  const form = useForm({
    draft: 'transfer',
    initial: {
      from: preferredPlace(warehouses, { branch_id })?.id ?? null,
      to: null as number | null,
      lines: useLinkedLines(products),
      note: '',
    },
    customFields: own,
    // The assertions on `from` and `to` rest on `canSave`, which asks for both places. The
    // quantity goes out in the typed unit along with `unit_id`; multiplying it by the factor here
    // would count the unit twice. An empty note is sent as null, and serials nobody has chosen are
    // left undefined.
    save: ({ from, to, lines, note }) =>
      call('inventory.saveTransfer', {
        from_warehouse_id: from!,
        to_warehouse_id: to!,
        note: note || null,
        items: lines.map((line) => ({
          product_id: line.product_id,
          variant_id: line.variant_id,
          quantity: quantityOf(line),
          unit_id: line.unit_id,
          serials: line.serials ?? undefined,
        })),
        custom_fields: own.payload(),
      }),
    done: {
      title: t('inventory.transfers.toast.created'),
      body: t('inventory.transfers.toast.created_body'),
    },
    failed: t('inventory.transfers.toast.create_failed'),
    onClose,
  });
  const { from, to, lines } = form.values;
  const source = warehouses.find((place) => place.id === from);
  // Choosing the source again as destination leaves this undefined. That one condition blocks
  // saving, drops the destination column and keeps the place out of the stock query.
  const destination = warehouses.find((place) => place.id === to && to !== from);

  // A line with a variant is asked for by its variant id and the others by product id, so a line
  // is never in both lists. Places not chosen yet drop out through the empty array.
  const { held, missed, refresh } = useStockAt(
    lines.filter((line) => !line.variant_id).map((line) => line.product_id),
    [source, destination].flatMap((place) => place?.id ?? []),
    lines.flatMap((line) => line.variant_id ?? []),
  );
  // Stock can move while the drawer is open, so the levels are read again every ten seconds.
  useLive(refresh, { everyMs: 10_000 });
  // Null means unknown: the levels have not arrived or the place is not chosen. Zero means the
  // levels are there and have no entry for these goods. Callers depend on the difference.
  const heldAt = (line: Line, place?: { id: number }) =>
    held && place ? (held.get(stockKey(line.product_id, place.id, line.variant_id)) ?? 0) : null;
  // What a count has missed may be what went with this transfer: whoever dispatches it is asked.
  const isShort = (line: Line) => {
    // With 5 held and 2 missed by a count, a line of 7 passes and a line of 8 is short. An unknown
    // level becomes Infinity, so nothing is called short before the stock is known.
    const gone = missed?.get(stockKey(line.product_id, source?.id ?? 0, line.variant_id)) ?? 0;
    return !mayOversell && inStockUnits(line) > (heldAt(line, source) ?? Infinity) + gone;
  };

  // The non-breaking space keeps a line of text under the name while the level is unknown, so the
  // row does not jump when it arrives. The figure shown is the held stock alone, without what a
  // count has missed.
  function availability(line: Line) {
    const available = heldAt(line, source);
    if (!source || available === null) return <small>{'\u00a0'}</small>;
    const params = { quantity: number(available, 6), place: source.name };
    if (!isShort(line)) return <small>{t('inventory.transfers.available_at', params)}</small>;
    return (
      <small role="alert">
        <span className="quantity bad">{t('inventory.transfers.only_available', params)}</span>
      </small>
    );
  }

  // `sign` is -1 at the source and 1 at the destination. With 10 held at both ends and 3 units of
  // 4 on the line, the source shows -2 and the destination 22. The bad tone is for the source,
  // since arriving goods cannot cause a shortage.
  function levelAfter(line: Line, place: { id: number }, sign: 1 | -1) {
    const now = heldAt(line, place);
    if (now === null) return '—';
    return (
      <Quantity
        value={tidyQuantity(now + sign * inStockUnits(line))}
        tone={sign < 0 && isShort(line) ? 'bad' : undefined}
      />
    );
  }

  // For a numbered line `canSave` tests for null, not for an empty list: null says that nobody has
  // answered yet, while a list counts as an answer.
  return (
    <FormDrawer
      form={form}
      size="lg"
      title={t('inventory.transfers.editor.title')}
      saveLabel={t('inventory.transfers.editor.create')}
      canSave={
        Boolean(source && destination) &&
        lines.length > 0 &&
        !lines.some(isShort) &&
        !lines.some((line) => asksSerials(line) && line.serials === null)
      }
      enterSaves={false}
    >
      <FormGrid>
        <SelectField
          {...form.field('from')}
          required
          label={t('inventory.transfers.field.from')}
          options={optionsOf(warehouses)}
        />
        <SelectField
          {...form.field('to')}
          required
          autoFocus
          label={t('inventory.transfers.field.to')}
          options={optionsOf(warehouses)}
          error={to !== null && to === from && t('inventory.transfers.field.same_destination')}
        />
      </FormGrid>
      <LineItems
        label={t('inventory.transfers.editor.title')}
        lines={lines}
        onChange={form.field('lines').onChange}
        lineKey={keyOf}
        lineName={(line) => line.name}
        columns={[
          {
            header: t('inventory.transfers.column.item'),
            cell: (line) => (
              <>
                {line.name}
                {availability(line)}
              </>
            ),
          },
          {
            header: t('inventory.transfers.column.quantity'),
            width: 200,
            // Quantity, unit and factor are changed in one step. Changed apart, a render in
            // between would multiply the new quantity by the old factor.
            cell: (line, change) => (
              <UnitQuantity
                productId={line.product_id}
                quantity={line.quantity}
                unitId={line.unit_id}
                placeholder="1"
                aria-label={t('inventory.transfers.quantity_for', { name: line.name })}
                onChange={(quantity, unit_id, factor) => change({ quantity, unit_id, factor })}
              />
            ),
          },
          source !== undefined && {
            header: t('inventory.transfers.column.left_at', { place: source.name }),
            numeric: true,
            cell: (line) => levelAfter(line, source, -1),
          },
          destination !== undefined && {
            header: t('inventory.transfers.column.after_at', { place: destination.name }),
            numeric: true,
            cell: (line) => levelAfter(line, destination, 1),
          },
        ]}
        below={(line, change) =>
          asksSerials(line) && (
            <SerialPick
              goods={line}
              warehouseId={from}
              value={line.serials}
              onChange={(serials) => change({ serials })}
            />
          )
        }
      >
        <Field label={t('inventory.transfers.field.add_items')}>
          <ProductPicker
            minChars={2}
            limit={8}
            placeholder={t('inventory.transfers.search_products')}
            detail={(product) =>
              t('inventory.transfers.on_hand', { quantity: number(wholeStock(product), 6) })
            }
            onPick={(pick) =>
              form.set({ lines: withPick(lines, lineOf(pick.product, pick.variant, pick.quantity), pick) })
            }
          />
        </Field>
      </LineItems>
      <TextareaField
        {...form.field('note')}
        data-scan-input="false"
        label={t('inventory.transfers.field.note')}
      />
      <CustomFields state={own} />
    </FormDrawer>
  );
}

/**
 * A product without variants gives one line whatever its stock. One with variants gives a line for
 * each that is active and in stock, which may be none. A failed call rejects the whole product,
 * and `useLinkedLines` then leaves it out.
 */
async function linesOf(id: number): Promise<Line[]> {
  const product = await call('products.get', { id });
  if (product.variants.length === 0) return [lineOf(product)];
  const variants = await call('products.variants', { product_id: id });
  return variants
    .filter((variant) => variant.is_active && variant.stock_on_hand > 0)
    .map((variant) => lineOf(product, variant));
}

/** A line for each of these products that can be read, and for each variant in stock of one that has variants. */
function useLinkedLines(products: string): Line[] {
  const [lines, setLines] = useState<Line[]>([]);
  // `allSettled` lets one unreadable product fail without losing the others, and it keeps the
  // order of the ids however the answers arrive.
  useEffect(() => {
    // An empty address gives `Number('')`, which is 0 and is filtered out, as is the NaN of text
    // that is no number. So "3,3,x" reads product 3 once.
    const ids = [...new Set(products.split(',').map(Number))].filter((id) => id > 0);
    void Promise.allSettled(ids.map(linesOf)).then((answers) =>
      setLines(answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []))),
    );
  }, [products]);
  return lines;
}
