/*
 * Starts a cycle count of the given products in one warehouse and hands the new count's id to the
 * parent. useStockToCorrect proposes the warehouse, the person may pick another, and
 * useOpeningCount supplies both the tick shown in the dialog and the is_opening value that is
 * sent.
 */
import { useState } from 'react';
import type { WarehouseRow } from '../../../main/services/inventory/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { placeName, useOpeningCount, useStockToCorrect } from '../../features/stock/index.ts';
import { FormDialog, SelectField, useForm } from '../../kit/index.ts';

type Props = {
  products: readonly { id: number }[];
  warehouses: readonly WarehouseRow[];
  onStarted: (countId: number) => void;
  onClose: () => void;
};

/** Starts a cycle count of the chosen products. */
export function CountDialog({ products, warehouses, onStarted, onClose }: Props) {
  const { t } = useT();
  const count = products.length;
  const product_ids = products.map(({ id }) => id);
  const { place } = useStockToCorrect(product_ids, warehouses);
  const [chosen, setChosen] = useState<number | null>(null);
  // Null in chosen means that the person has not picked yet, so the proposed place applies and is
  // followed if it changes. Once picked, the choice stays, whatever is proposed.
  const warehouse_id = chosen ?? place;
  // Depends on the warehouse as well as the products, so it has to come after the line that
  // settles the warehouse.
  const { is_opening, openingTick } = useOpeningCount({ warehouse_id, product_ids });
  // The form has no values of its own: the warehouse and the tick are held outside it, and save
  // reads them from the current render.
  const form = useForm({
    initial: {},
    // Asks for a page of one row, since only the id of the started count is used afterwards.
    save: () =>
      call('inventory.startCount', {
        warehouse_id,
        is_opening,
        kind: 'cycle',
        product_ids,
        part: { pageSize: 1 },
      }),
    failed: t('inventory.counts.toast.start_failed'),
    onSaved: (started) => onStarted(started.id),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('products.actions.count_title', { count })}
      saveLabel={t('inventory.counts.start_modal.start')}
    >
      <p>{t('products.actions.count_message', { count })}</p>
      {warehouses.length > 1 && (
        <SelectField
          label={t('inventory.counts.field.warehouse')}
          value={warehouse_id}
          onChange={setChosen}
          options={warehouses.map((place) => ({ value: place.id, label: placeName(place) }))}
        />
      )}
      {openingTick}
    </FormDialog>
  );
}
