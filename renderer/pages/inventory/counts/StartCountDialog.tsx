/*
 * Asks for the kind, category and warehouse of a new count and starts it. The choice belongs to
 * the caller and changes through `onChoice`, while the opening tick and the custom fields come
 * from hooks of their own; so the form starts with no values and mainly runs the saving. After a
 * successful start the caller receives the id of the new count.
 */
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import { placeName, useOpeningCount, useStockPlaces, useWarehouses } from '../../../features/stock/index.ts';
import { FormDialog, optionsOf, SelectField, useForm } from '../../../kit/index.ts';

export type CountChoice = {
  kind: 'full' | 'cycle';
  /**
   * Null until somebody picks one; the dialog then uses the preferred place.
   */
  warehouse_id: number | null;
  /** What a cycle count is limited to. */
  category_id: number | null;
};

type Props = {
  /** The page keeps it, so that the next count starts from the same choice. */
  choice: CountChoice;
  onChoice: (choice: CountChoice) => void;
  onStarted: (countId: number) => void;
  onClose: () => void;
};

export function StartCountDialog({ choice, onChoice, onStarted, onClose }: Props) {
  const { t } = useT();
  // Empty while there is no answer yet, which also hides the warehouse field, as that needs more
  // than one to choose from.
  const warehouses = useWarehouses() ?? [];
  const { preferred } = useStockPlaces();
  // The fallback is not written into `choice`, so an untouched choice keeps following the
  // preferred place.
  const warehouse_id = choice.warehouse_id ?? preferred?.id ?? null;
  const categories = useQuery('categories.list').data;
  const category_id = choice.kind === 'cycle' ? choice.category_id : null;
  const { is_opening, openingTick } = useOpeningCount({ warehouse_id, category_id });
  const own = useCustomFields('stock_counts', null);
  const form = useForm({
    initial: {},
    customFields: own,
    // `warehouse_id` must come after the spread, or the null of an untouched choice would replace
    // the fallback. Only the id of the answer is used here, so a page size of 1 is enough.
    save: () =>
      call('inventory.startCount', {
        ...choice,
        warehouse_id,
        is_opening,
        custom_fields: own.payload(),
        part: { pageSize: 1 },
      }),
    failed: t('inventory.counts.toast.start_failed'),
    onSaved: (count) => onStarted(count.id),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('inventory.counts.start_modal.title')}
      description={t('inventory.counts.start_modal.sold')}
      saveLabel={t('inventory.counts.start_modal.start')}
    >
      <SelectField
        autoFocus
        label={t('inventory.counts.field.type')}
        value={choice.kind}
        onChange={(kind) => onChoice({ ...choice, kind })}
        options={[
          { value: 'full', label: t('inventory.counts.type.full') },
          { value: 'cycle', label: t('inventory.counts.type.cycle') },
        ]}
      />
      {choice.kind === 'cycle' && (
        <SelectField
          label={t('products.form.category')}
          hint={t('inventory.counts.category_hint')}
          value={choice.category_id}
          onChange={(category_id) => onChoice({ ...choice, category_id })}
          options={optionsOf(categories, t('products.page.all_categories'))}
        />
      )}
      {warehouses.length > 1 && (
        <SelectField
          label={t('inventory.counts.field.warehouse')}
          value={warehouse_id}
          onChange={(warehouse_id) => onChoice({ ...choice, warehouse_id })}
          options={warehouses.map((place) => ({ value: place.id, label: placeName(place) }))}
        />
      )}
      {openingTick}
      <CustomFields state={own} />
    </FormDialog>
  );
}
