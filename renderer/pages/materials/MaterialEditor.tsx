/*
 * Collects a new material in a dialog and saves it with one call. Number fields are held as typed
 * text and turned into numbers only on saving, together with the answers to the custom fields. The
 * chosen kind and the by-roll toggle decide which fields are shown. After a save the new id goes
 * to the caller, which can open the material.
 */
import type { MaterialKind } from '../../../shared/fashion/production.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { useIsFashionHouse, useMakingT } from '../../features/making/index.ts';
import { SupplierChoice, useSeesSuppliers } from '../../features/quickCreate/index.ts';
import { OriginField, StockPlaceField } from '../../features/stock/index.ts';
import {
  Field,
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  NumberField,
  SelectField,
  TextField,
  ToggleField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { kindOptions } from './words.ts';

/**
 * Shared by the reorder level and the opening stock, so both accept the same range.
 */
const QUANTITY = { min: 0, max: 1_000_000 };

export function MaterialEditor({ onAdded, onClose }: { onAdded: (id: number) => void; onClose: () => void }) {
  const words = useMakingT();
  const { t } = words;
  // Used as the starting value of the by-roll toggle. The person can still switch it.
  const keepsCloth = useIsFashionHouse();
  const hasSuppliers = useSeesSuppliers();
  // One state object with three uses: the form knows of it, the save reads its payload, and the
  // fields at the bottom of the dialog edit it.
  const answers = useCustomFields('products', null);
  const form = useForm({
    initial: {
      name: '',
      material_kind: 'fabric' as MaterialKind,
      colour: '',
      fabric_width: '',
      cost_price: null as TypedAmount,
      reorder_level: '',
      supplier_id: null as number | null,
      by_roll: keepsCloth,
      opening_stock: '',
      opening_warehouse_id: null as number | null,
      is_bought: null as boolean | null,
    },
    untracked: ['opening_warehouse_id', 'is_bought'],
    customFields: answers,
    // The raw values are spread first so that the converted ones below replace them; the other way
    // round, typed text would be sent. By-roll is forced to false for anything but fabric, because
    // the toggle keeps its value when the kind changes after it was set. An empty reorder level
    // becomes 0, whereas an opening stock that is empty or 0 becomes null.
    save: (values) =>
      call('materials.save', {
        ...values,
        fabric_width: readNumber(values.fabric_width),
        cost_price: minorUnits(values.cost_price),
        reorder_level: readNumber(values.reorder_level) ?? 0,
        by_roll: values.material_kind === 'fabric' && values.by_roll,
        opening_stock: readNumber(values.opening_stock) || null,
        custom_fields: answers.payload(),
      }),
    done: t('fashion.materials.added'),
    failed: t('fashion.materials.add_failed'),
    onSaved: ({ id }) => onAdded(id),
    onClose,
  });
  // Fabric alone has a width and the by-roll toggle. Opening stock, its place and its origin are
  // asked for unless the material is a fabric kept by roll, as rolls are received one at a time in
  // the material's drawer.
  const isFabric = form.values.material_kind === 'fabric';
  return (
    <FormDialog
      form={form}
      title={t('fashion.materials.new')}
      saveLabel={t('common.actions.add')}
      canSave={form.values.name.trim() !== ''}
    >
      <TextField
        {...form.field('name')}
        label={t('fashion.groups.name')}
        placeholder={t('fashion.materials.name_placeholder')}
        maxLength={120}
        required
        autoFocus
      />
      <FormGrid>
        <SelectField
          {...form.field('material_kind')}
          label={t('fashion.atelier.kind')}
          options={kindOptions(words)}
        />
        <TextField {...form.field('colour')} label={t('fashion.atelier.colour')} maxLength={60} />
        {isFabric && (
          <NumberField
            {...form.field('fabric_width')}
            label={t('fashion.materials.width')}
            min={0}
            max={500}
          />
        )}
        <MoneyField {...form.field('cost_price')} label={t('fashion.materials.cost_per')} />
        <NumberField
          {...form.field('reorder_level')}
          label={t('fashion.materials.reorder_at')}
          {...QUANTITY}
        />
        {hasSuppliers && (
          <Field name="supplier_id" label={t('fashion.materials.supplier')}>
            <SupplierChoice {...form.field('supplier_id')} none={t('fashion.atelier.none_yet')} />
          </Field>
        )}
      </FormGrid>
      {isFabric && <ToggleField {...form.field('by_roll')} label={t('fashion.materials.by_roll')} />}
      {!(isFabric && form.values.by_roll) && (
        <>
          <FormGrid>
            <NumberField
              {...form.field('opening_stock')}
              label={t('fashion.materials.in_stock_now')}
              {...QUANTITY}
            />
            <StockPlaceField {...form.field('opening_warehouse_id')} />
          </FormGrid>
          <OriginField {...form.field('is_bought')} added={form.values.opening_stock} />
        </>
      )}
      <CustomFields state={answers} />
    </FormDialog>
  );
}
