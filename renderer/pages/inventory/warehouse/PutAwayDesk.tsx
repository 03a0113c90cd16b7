/*
 * Shows what a warehouse holds in bins and moves goods between its receiving area and its bins, or
 * from one bin to another. The desk pages through the stock and keeps track of the row being
 * moved; the dialog takes its bins and waiting quantity from that row. Two different values stand
 * for "no bin" in the dialog, null and `NO_BIN`, and they become the same null when the move is
 * sent.
 */
import { ArrowDownToLine, Package } from 'lucide-react';
import type { BinHolding, BinStockRow } from '../../../../main/services/inventory/bins/records.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  FormDialog,
  filter,
  List,
  NumberField,
  SelectField,
  useEditedRow,
  useFilters,
  useForm,
  usePages,
} from '../../../kit/index.ts';
import { useBinOptions } from './useBinOptions.ts';

const nameOf = ({ name, variant_name }: BinStockRow) => (variant_name ? `${name} · ${variant_name}` : name);
/**
 * Goods without a variant get a key such as "7:null", which differs from "7:3" of a variant of the
 * same product. The list and the edited row use the same key and have to go on doing so to mean
 * the same row.
 */
const keyOf = ({ product_id, variant_id }: BinStockRow) => `${product_id}:${variant_id}`;
const holding = ({ code, quantity }: BinHolding) => `${code} (${number(quantity)})`;

/** What the warehouse holds in bins, and what still waits for one. */
export function PutAwayDesk({ warehouseId }: { warehouseId: number }) {
  const { t } = useT();
  // Starts with the goods that still wait for a bin; turning the toggle off brings in the rest.
  // The text of the empty list depends on it too.
  const filters = useFilters({
    search: filter.search({ placeholder: t('inventory.putaway.search') }),
    unassignedOnly: filter.toggle({ label: t('inventory.putaway.waiting_filter'), initial: true }),
  });
  const stock = usePages('putaway', 'warehouse.binStock', { ...filters.values, warehouse_id: warehouseId });
  const [moving, setMoving] = useEditedRow(stock.rows, keyOf);
  return (
    <>
      <List
        {...stock}
        label={t('inventory.warehouse.tab.putaway')}
        filters={filters}
        rowKey={keyOf}
        rowName={nameOf}
        columns={[
          { title: t('inventory.putaway.column.item'), field: 'name', cell: nameOf, sub: (row) => row.sku },
          {
            title: t('inventory.putaway.column.in_bins'),
            sort: false,
            // Joining no bins gives an empty string, which falls through to the text for goods
            // without a bin.
            cell: (row) => row.bins.map(holding).join(', ') || t('inventory.putaway.not_binned'),
            tone: (row) => row.bins.length === 0 && 'muted',
          },
          { title: t('inventory.putaway.column.on_hand'), field: 'warehouse_quantity', as: 'number' },
          {
            title: t('inventory.putaway.column.waiting'),
            field: 'unassigned_quantity',
            as: 'number',
            strong: true,
            phone: 'end',
          },
        ]}
        rowActions={(row) => [
          { label: t('inventory.putaway.action'), icon: ArrowDownToLine, onClick: () => setMoving(row) },
        ]}
        empty={{
          icon: Package,
          title: t(`inventory.putaway.empty.${filters.values.unassignedOnly ? 'all_done' : 'none'}`),
          message: t('inventory.putaway.empty.message'),
        }}
      />
      {moving && <PutAwayDialog row={moving} warehouseId={warehouseId} onClose={() => setMoving(null)} />}
    </>
  );
}

/** A destination: what was sold off the shelf is no longer in its bin. */
const NO_BIN = 0;

type DialogProps = { row: BinStockRow; warehouseId: number; onClose: () => void };

function PutAwayDialog({ row, warehouseId, onClose }: DialogProps) {
  const { t } = useT();
  const bins = useBinOptions(warehouseId);
  // May be negative, when more has been sold than was waiting outside the bins. The initial
  // quantity therefore takes the absolute value.
  const { product_id, variant_id, unassigned_quantity: waiting } = row;
  // Suggests the amount that would settle the row: 5 waiting gives 5, and -3 gives 3, to be taken
  // out of a bin. With nothing waiting it suggests all that the warehouse holds.
  const form = useForm({
    initial: {
      from: null as number | null,
      to: null as number | null,
      quantity: String(Math.abs(waiting) || row.warehouse_quantity),
    },
    // `to || null` turns `NO_BIN`, which is 0, into null; `??` would send the 0 as a bin id. A
    // destination not yet chosen is null as well, but `canSave` stops it before it gets here. The
    // same check makes sure that the quantity can be read.
    save: ({ from, to, quantity }) =>
      call('warehouse.putaway', {
        warehouse_id: warehouseId,
        product_id,
        variant_id,
        from_bin_id: from,
        to_bin_id: to || null,
        quantity: readNumber(quantity)!,
      }),
    done: t('inventory.putaway.toast.done'),
    failed: t('inventory.putaway.toast.failed'),
    onClose,
  });
  const { from, to } = form.values;
  // Text that is no number counts as 0, which `canSave` refuses.
  const quantity = readNumber(form.values.quantity) ?? 0;
  // With no source bin chosen the limit is the waiting quantity. If that is -3 no amount passes,
  // and the user has to choose a bin to take from.
  const available = row.bins.find((bin) => bin.bin_id === from)?.quantity ?? waiting;
  // Changing the source clears a destination that would now be the same place. Going from bin 4
  // back to receiving also clears `NO_BIN`, since both mean outside the bins. For the same reason
  // that option is offered only while a source bin is chosen, and the source bin is missing from
  // the destinations.
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('inventory.putaway.dialog.title', { name: nameOf(row) })}
      saveLabel={t('inventory.putaway.dialog.move')}
      canSave={to !== null && quantity > 0 && quantity <= available}
    >
      <SelectField
        {...form.field('from')}
        onChange={(from) => form.set({ from, to: to === (from ?? NO_BIN) ? null : to })}
        label={t('inventory.putaway.field.from')}
        hint={t('inventory.putaway.field.from_hint')}
        options={[
          { value: null, label: t('inventory.putaway.receiving_option', { quantity: number(waiting) }) },
          ...row.bins.map((bin) => ({ value: bin.bin_id, label: holding(bin) })),
        ]}
      />
      <SelectField
        {...form.field('to')}
        required
        autoFocus
        label={t('inventory.putaway.field.into')}
        options={[
          { value: null, label: t('inventory.putaway.choose_bin') },
          ...(from ? [{ value: NO_BIN, label: t('inventory.putaway.not_binned') }] : []),
          ...bins.filter((bin) => bin.value !== from),
        ]}
      />
      <NumberField
        {...form.field('quantity')}
        required
        min={0}
        label={t('inventory.putaway.field.quantity')}
        hint={t('inventory.putaway.available', { quantity: number(available) })}
      />
    </FormDialog>
  );
}
