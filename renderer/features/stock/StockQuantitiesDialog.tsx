/*
 * Corrects the stock of one or more products by hand: products and warehouses become cells, the
 * text typed in each cell becomes a change, and each change is booked with a call of its own. The
 * form keeps only what somebody typed; the figures already held come from the stock query and are
 * laid under it at render, so cells, texts and changes are worked out anew each time. Saving runs
 * `apply`, which books through `book` and, where some changes fail, leaves just those in the form
 * and reads the stock again.
 */
import { useState } from 'react';
import type { WarehouseRow } from '../../../main/services/inventory/records.ts';
import { changeBy } from '../../../shared/inventory/corrections.ts';
import { isUnreadNumber, readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import {
  Button,
  Field,
  FormDialog,
  NumberInput,
  Row,
  Segmented,
  Select,
  TextareaField,
  Toggle,
  useEach,
  useForm,
} from '../../kit/index.ts';
import { OffTheShelfNotices } from './OffTheShelf.tsx';
import { OriginField } from './OriginField.tsx';
import { SerialPick } from './SerialPick.tsx';
import { StockCellsTable } from './StockCellsTable.tsx';
import { type StockReason, StockReasonField } from './StockReasonField.tsx';
import { stockKey, useTypedOver } from './stockAt.ts';
import {
  changesIn,
  isAdjustable,
  type StockCell,
  type StockChange,
  type StockMode,
  type StockProduct,
  type TypedQuantities,
  takesSerials,
} from './stockCells.ts';
import { placeName, useStockToCorrect } from './stockPlaces.ts';
import { useBeforeCount } from './useBeforeCount.tsx';

type Props = {
  products: readonly StockProduct[];
  /**
   * With one entry or none, the choice of place is hidden and each product has a single cell.
   */
  warehouses: readonly WarehouseRow[];
  onClose: () => void;
};

/** Sets or changes the stock of products, in one warehouse or in all of them. */
export function StockQuantitiesDialog({ products, warehouses, onClose }: Props) {
  const { t, list } = useT();
  const { each } = useEach();
  const callOnce = useOnce();
  const { askingCount, countQuestion } = useBeforeCount();
  const hasSerials = useApp((app) => app.moduleOn('serials'));
  // Products that do not track stock, or that have variants, get no cell; they are named under the
  // table so that nobody thinks they were booked.
  const rows = products.filter(isAdjustable);
  const skipped = products.filter((product) => !isAdjustable(product));
  const oneWarehouse = warehouses.length <= 1;
  // `place` is settled by the first figures that arrive, so a later `refresh` does not move the
  // dialog to another warehouse.
  const { held, offTheShelf, neverStocked, refresh, place } = useStockToCorrect(
    rows.map((product) => product.id),
    warehouses,
  );

  const [mode, setMode] = useState<StockMode>('set');
  // Null until somebody picks a place, so that the suggested one can still come in with the stock
  // figures.
  const [chosen, setChosen] = useState<number | null>(null);
  const warehouseId = chosen ?? place;
  const [everywhere, setEverywhere] = useState(false);
  const [fill, setFill] = useState('');
  const form = useForm({
    initial: {
      typed: [] as [string, string][],
      /** The numbers that leave, by cell. */
      serials: {} as Record<string, string[]>,
      reason: 'adjustment' as StockReason,
      note: '',
      is_bought: null as boolean | null,
    },
    untracked: ['is_bought'],
    save: apply,
    onClose,
  });
  const { reason, note, serials, is_bought } = form.values;
  // The form holds pairs; they become a map here and pairs again in `setTyped`, which replaces the
  // whole list.
  const typed: TypedQuantities = new Map(form.values.typed);
  const setTyped = (next: TypedQuantities) => form.set({ typed: [...next] });

  // While no warehouse is known, nothing matches and there are no cells. Text typed for a place
  // that is no longer shown stays in the form, but it is not booked, because changes are read from
  // the cells on show.
  const shown = warehouses.filter((place) => everywhere || place.id === warehouseId);
  // Until the query answers, the total from the product row stands in. A held zero is kept, since
  // `??` passes over null and undefined only.
  const inOnlyPlace = ({ id, stock_on_hand }: StockProduct) =>
    held?.get(stockKey(id, warehouses[0]?.id ?? 0)) ?? stock_on_hand;
  // In an only place the key is the product id and `warehouseId` may be null, which means the
  // default place. Otherwise product 7 in warehouse 2 has the key 7:null:2. Typed texts and picked
  // serials are both filed under this key.
  const cells = rows.flatMap((product): StockCell[] =>
    oneWarehouse
      ? [{ key: String(product.id), product, warehouseId, held: inOnlyPlace(product) }]
      : shown.map((place) => {
          const key = stockKey(product.id, place.id);
          // Null means not known yet; once the answer is there, a place without a figure holds 0.
          const inPlace = held && (held.get(key) ?? 0);
          return { key, product, warehouseId: place.id, place: placeName(place), held: inPlace };
        }),
  );
  // A count begins with what the books say, where that is one figure.
  const begun = mode === 'set' && (oneWarehouse || cells.length === 1);
  // Typed text wins even when it is empty, so clearing a cell does not bring the old figure back.
  // An untouched cell with 3 held shows 3 when setting, and `changesIn` drops it because it equals
  // what is held.
  const texts = new Map(
    cells.map(({ key, held }) => [key, typed.get(key) ?? (begun && held !== null ? String(held) : '')]),
  );
  // Only the first cell is followed: a figure that arrives late is selected until that cell has a
  // typed entry of its own.
  const entry = useTypedOver(cells[0]?.held ?? null, !typed.has(cells[0]?.key ?? ''));
  const changes = changesIn(cells, texts, mode);
  const elsewhere = cells.flatMap(({ product, warehouseId }) => {
    const found = mode === 'set' && offTheShelf?.get(stockKey(product.id, warehouseId ?? 0));
    return found ? [{ name: product.name, ...found }] : [];
  });
  const changed = countProducts(changes);
  // Cells from which numbered pieces leave. Each of them needs its serials before the form can be
  // saved, and the list is worked out again whenever a figure, the mode or the reason changes.
  const numbered = hasSerials ? changes.filter((change) => takesSerials(change, mode, reason)) : [];
  const isAdded = ({ held, quantity }: StockChange) =>
    changeBy({ quantity, set_to: mode === 'set', reason }, held ?? 0) > 0;
  // While it is not known which products never had stock, none counts as first.
  const isFirst = ({ product }: StockChange) => neverStocked?.has(product.id) ?? false;
  const asksOrigin = changes.some(isFirst);
  // `changesIn` silently drops text that is no number. Without this check the other cells would be
  // saved and the typo would pass unnoticed.
  const unread = cells.some((cell) => isUnreadNumber(typed.get(cell.key)));

  // Books one cell. An answer of false on `is_bought` is sent only for first stock; for goods
  // stocked before it becomes null, while true is sent for both. Serials go along only if pieces
  // still leave, because picks stay in the form after a figure or reason has changed.
  const book = (change: StockChange) => {
    const { key, product, warehouseId, held, quantity } = change;
    return askingCount((before_count) =>
      callOnce('inventory.adjust', {
        product_id: product.id,
        warehouse_id: warehouseId,
        quantity,
        set_to: mode === 'set',
        reason,
        note: note.trim(),
        is_bought: isFirst(change) || is_bought ? is_bought : null,
        serials: numbered.some((change) => change.key === key) ? serials[key] : undefined,
        before_count,
        // What is sold between the count and the save must not come back into stock.
        booked_so_far: mode === 'set' ? (held ?? undefined) : undefined,
      }),
    );
  };

  // Gives true only when every change went through; after a partial failure the dialog keeps the
  // rest for another try.
  async function apply(): Promise<boolean> {
    const done = await each(changes, book, {
      name: ({ product, place }) => (place ? `${product.name} (${place})` : product.name),
      done: (done) => t('products.actions.adjusted', { count: countProducts(done) }),
      failed: (count) => t('products.actions.adjust_failed', { count }),
    });
    if (done.length === changes.length) return true;
    // What went through must not be booked again with the rest.
    const booked = new Set(done.map((change) => change.key));
    // If cells 7 and 8 were typed and only 7 was booked, 8 alone stays, with its serials. In
    // change mode a second save would otherwise add the quantity of 7 twice.
    form.set({
      typed: [...typed].filter(([key]) => !booked.has(key)),
      serials: Object.fromEntries(Object.entries(serials).filter(([key]) => !booked.has(key))),
    });
    // The next try compares with what is held and sends it as `booked_so_far`, so it needs fresh
    // figures.
    await refresh();
    return false;
  }

  const [first] = products;
  return (
    <FormDialog
      form={form}
      title={
        products.length === 1 && first
          ? t('inventory.adjust.title', { name: first.name })
          : t('products.actions.adjust_title', { count: rows.length })
      }
      size={rows.length > 1 || everywhere ? 'lg' : 'md'}
      saveLabel={t('products.actions.adjust_apply', { count: changed })}
      canSave={
        changes.length > 0 && !unread && note.trim() !== '' && numbered.every(({ key }) => serials[key])
      }
    >
      <Segmented
        aria-label={t('inventory.adjust.mode.label')}
        options={[
          { value: 'set', label: t('inventory.adjust.mode.set') },
          { value: 'change', label: t('inventory.adjust.mode.change') },
        ]}
        value={mode}
        onChange={(next) => {
          setMode(next);
          // The same text means something else in the other mode: 5 on the shelf would turn into 5
          // more.
          setTyped(new Map());
          setFill('');
        }}
      />
      {!oneWarehouse && (
        <>
          {!everywhere && (
            <Field
              label={t('inventory.adjust.field.warehouse')}
              hint={mode === 'set' && t('products.actions.set_hint')}
            >
              <Select value={warehouseId ?? ''} onChange={(event) => setChosen(Number(event.target.value))}>
                {warehouses.map((place) => (
                  <option key={place.id} value={place.id}>
                    {placeName(place)}
                  </option>
                ))}
              </Select>
            </Field>
          )}
          <Toggle
            checked={everywhere}
            onChange={setEverywhere}
            label={t('inventory.adjust.everywhere')}
            hint={t('inventory.adjust.everywhere_hint')}
          />
        </>
      )}
      {cells.length > 1 && (
        <Field label={t(mode === 'set' ? 'products.actions.set_all' : 'products.actions.change_all')}>
          <Row className="stock-fill">
            <NumberInput value={fill} onChange={setFill} />
            <Button
              type="button"
              disabled={readNumber(fill) === null}
              onClick={() => setTyped(new Map(cells.map((cell) => [cell.key, fill.trim()])))}
            >
              {t('products.actions.fill_all')}
            </Button>
          </Row>
        </Field>
      )}
      <OffTheShelfNotices goods={elsewhere} />
      <StockCellsTable
        cells={cells}
        mode={mode}
        everywhere={everywhere}
        typed={texts}
        entry={entry}
        onType={(key, text) => setTyped(new Map(typed).set(key, text))}
      />
      {numbered.map(({ key, product, place, warehouseId }) => (
        <SerialPick
          key={key}
          goods={{ product_id: product.id }}
          name={cells.length > 1 ? dotted(product.name, place) : undefined}
          warehouseId={warehouseId}
          value={serials[key] ?? null}
          onChange={(chosen) => form.set({ serials: { ...serials, [key]: chosen } })}
        />
      ))}
      {skipped.length > 0 && (
        <p className="muted">
          {t('products.actions.skipped', {
            count: skipped.length,
            names: list(skipped.map((product) => product.name)),
          })}
        </p>
      )}
      <StockReasonField {...form.field('reason')} mode={mode} isFirst={asksOrigin} />
      {changes.some(isAdded) && <OriginField {...form.field('is_bought')} isFirst={asksOrigin} />}
      <TextareaField
        {...form.field('note')}
        required
        label={t('inventory.adjust.field.note')}
        placeholder={t('inventory.adjust.note_placeholder')}
      />
      {countQuestion}
    </FormDialog>
  );
}

/**
 * Counts products, not cells: two products changed in three warehouses each are six changes, but 2
 * here.
 */
function countProducts(changes: readonly StockChange[]): number {
  return new Set(changes.map((change) => change.product.id)).size;
}
