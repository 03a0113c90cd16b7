/*
 * Works out a stock correction for one product from what is typed, and sends it as a single
 * inventory.adjust call. The typed text, the chosen warehouse and the stock held there are read
 * again on every render and give the signed change, which then decides whether saving is possible
 * and whether serial numbers or an origin are asked for. Saving passes through askingCount, which
 * supplies before_count, and then callOnce. The form keeps null for whatever nobody has touched,
 * so that defaults can follow the stock as it becomes known.
 */
import { useState } from 'react';
import type { LevelRow, WarehouseRow } from '../../../main/services/inventory/records.ts';
import { changeBy, isCounted } from '../../../shared/inventory/corrections.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Trans } from '../../core/Trans.tsx';
import {
  OffTheShelfNotices,
  OriginField,
  placeName,
  SerialPick,
  type StockReason,
  StockReasonField,
  stockKey,
  useBeforeCount,
  useStockToCorrect,
  useTypedOver,
} from '../../features/stock/index.ts';
import { Chips, FormDialog, NumberField, SelectField, TextareaField, useForm } from '../../kit/index.ts';

type Props = {
  row: LevelRow;
  /**
   * With more than one entry the dialog shows the warehouse field and the total over all places.
   */
  warehouses: readonly WarehouseRow[];
  /** The warehouse whose stock the list shows. */
  startIn?: number | null;
  onClose: () => void;
};

/** Corrects the stock of one product: to a counted quantity, or by a change. */
export function AdjustDialog({ row, warehouses, startIn, onClose }: Props) {
  const { t } = useT();
  const callOnce = useOnce();
  const { askingCount, countQuestion } = useBeforeCount();
  const hasSerials = useApp((app) => app.moduleOn('serials'));
  const several = warehouses.length > 1;
  // The stock details can still be undefined, hence the optional chaining on them below. The place
  // returned here is the fallback for a warehouse that nobody has chosen.
  const { held, offTheShelf, neverStocked, refresh, place } = useStockToCorrect([row.product_id], warehouses);
  // Decides how the same typed number is read: as the quantity found on the shelf, or as an amount
  // to add or take away.
  const [mode, setMode] = useState<'set' | 'change'>('set');
  const form = useForm({
    initial: {
      /** Null until something is typed. */
      quantity: null as string | null,
      reason: 'adjustment' as StockReason,
      /** Null until somebody chooses one. */
      warehouse_id: startIn ?? null,
      note: '',
      serials: null as string[] | null,
      is_bought: null as boolean | null,
    },
    // Nothing is worth keeping until there is a note.
    untracked: ['quantity', 'warehouse_id', 'reason', 'is_bought'],
    // Reads typed, current and warehouseId, which are declared further down. That works because it
    // runs on saving, after the render has set them. The explicit warehouse_id must stay below the
    // spread of rest, which carries the raw form value and may be null. An is_bought of false is
    // sent only for a product that was never stocked; otherwise it goes out as null.
    save: ({ quantity, note, serials, is_bought, ...rest }): Promise<unknown> =>
      askingCount((before_count) =>
        callOnce('inventory.adjust', {
          ...rest,
          serials: serials ?? undefined,
          product_id: row.product_id,
          warehouse_id: warehouseId,
          quantity: typed ?? 0,
          set_to: mode === 'set',
          note: note.trim(),
          is_bought: isFirst || is_bought ? is_bought : null,
          before_count,
          // What is sold between the count and the save must not come back into stock.
          booked_so_far: mode === 'set' ? (current ?? undefined) : undefined,
        }),
      ).catch(async (refusal) => {
        // A refusal can mean that the stock differs from what the dialog shows, so it is loaded
        // again before the error goes on. Without the rethrow the form would take the refused save
        // for a success.
        await refresh();
        throw refusal;
      }),
    refusals: { insufficient_stock: 'quantity', 'errors.inventory.write_off_adds_stock': 'reason' },
    done: { title: t('inventory.adjust.toast.done'), body: t('inventory.adjust.toast.done_body') },
    failed: t('inventory.adjust.toast.failed'),
    onClose,
  });
  const { quantity, reason, note, serials } = form.values;
  // A choice in the form wins, and startIn is only its initial value. The result can still be null
  // when there is no fallback place either.
  const warehouseId = form.values.warehouse_id ?? place;
  // The quantity in the chosen warehouse. Until it is known, a single warehouse can use the
  // quantity of the row, but with several the row does not tell what this one holds, so the value
  // stays null and the title area shows an ellipsis.
  const current = held?.get(stockKey(row.product_id, warehouseId ?? 0)) ?? (several ? null : row.quantity);
  // An untouched count starts from the known stock: with 12 held the field shows 12, and follows
  // if that becomes 11. An emptied field is an empty string, not null, so it stays empty. In
  // change mode an untouched field is blank.
  const text = quantity ?? (mode === 'set' && current !== null ? String(current) : '');
  const entry = useTypedOver(current, quantity === null);

  // An empty or unreadable count must not set the stock to 0.
  const typed = readNumber(text);
  const isSet = mode === 'set';
  // Stays 0 while the number is unreadable or a count has no known stock to be compared with. As 0
  // without confirms keeps saving disabled, the fallback quantity of 0 in the save is not reached
  // from such a state.
  const change =
    typed === null || (isSet && current === null)
      ? 0
      : changeBy({ quantity: typed, set_to: isSet, reason }, current ?? 0);

  // Whoever finds as many as there should be may say so: an older count that is applied later then changes nothing.
  const confirms = change === 0 && typed !== null && current !== null && isCounted({ set_to: isSet, reason });

  // False in change mode, as the notice about goods off the shelf matters only to somebody who is
  // counting.
  const elsewhere = isSet && offTheShelf?.get(stockKey(row.product_id, warehouseId ?? 0));

  // Counts as stocked before until the answer is there.
  const isFirst = neverStocked?.has(row.product_id) ?? false;

  // Only stock that goes down needs its serial numbers named. Saving then waits until the pick is
  // no longer null.
  const asksSerials = hasSerials && row.track_serials === 1 && change < 0;

  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('inventory.adjust.title', { name: row.name })}
      description={
        <>
          <Trans
            k="inventory.adjust.current"
            params={{ quantity: current === null ? '…' : number(current) }}
            components={{ b: <strong /> }}
          />
          {several && ` · ${t('inventory.adjust.all_places', { quantity: number(row.stock_on_hand) })}`}
        </>
      }
      saveLabel={t('common.actions.apply')}
      canSave={(change !== 0 || confirms) && note.trim() !== '' && !(asksSerials && serials === null)}
    >
      <Chips
        aria-label={t('inventory.adjust.mode.label')}
        options={[
          { value: 'set', label: t('inventory.adjust.mode.set') },
          { value: 'change', label: t('inventory.adjust.mode.change') },
        ]}
        value={mode}
        onChange={(next) => {
          // The typed number is dropped along with the mode, because a count of 12 left in the
          // field would turn into a change by 12.
          setMode(next);
          form.set({ quantity: null });
        }}
      />
      {elsewhere && <OffTheShelfNotices goods={[{ name: row.name, ...elsewhere }]} />}
      <NumberField
        {...form.field('quantity')}
        value={text}
        ref={entry}
        autoFocus
        label={t(mode === 'set' ? 'inventory.adjust.field.counted' : 'inventory.adjust.field.change')}
        hint={confirms ? t('errors.inventory.no_change_quantity') : <Delta change={change} />}
      />
      {asksSerials && (
        <SerialPick
          goods={row}
          warehouseId={warehouseId}
          value={serials}
          onChange={form.field('serials').onChange}
        />
      )}
      <StockReasonField {...form.field('reason')} mode={mode} isFirst={isFirst} />
      {change > 0 && <OriginField {...form.field('is_bought')} isFirst={isFirst} />}
      {several && (
        <SelectField
          {...form.field('warehouse_id')}
          value={warehouseId}
          label={t('inventory.adjust.field.warehouse')}
          options={warehouses.map((place) => ({ value: place.id, label: placeName(place) }))}
        />
      )}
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

/** Keeps its line while there is no change, so that nothing moves during typing. */
function Delta({ change }: { change: number }) {
  const { t } = useT();
  // A non-breaking space has the height of a line, while an empty string would let the hint
  // collapse.
  if (change === 0) return '\u00a0';
  // The isolate characters keep the sign in front of the digits when the sentence around them runs
  // from right to left. Only a plus is added by hand, so 3 becomes +3.
  const quantity = `\u2066${change > 0 ? '+' : ''}${number(change, 6)}\u2069`;
  return (
    <strong className={change > 0 ? 'quantity ok' : 'quantity bad'}>
      {t('inventory.adjust.delta', { count: Math.abs(change), quantity })}
    </strong>
  );
}
