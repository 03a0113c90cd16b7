import { ASSET_TYPES, type AssetType } from '../../../shared/fashion/equipment.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { SupplierChoice, useSeesSuppliers } from '../../features/quickCreate/index.ts';
import {
  DateField,
  Field,
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  NumberField,
  SelectField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { HolderField } from './HolderField.tsx';
import { typeWord } from './words.ts';

const USUAL_LIFE_MONTHS = 60;

export function AddAssetDialog({ onAdded, onClose }: { onAdded: (id: number) => void; onClose: () => void }) {
  const words = useT();
  const { t } = words;
  const maySeeSuppliers = useSeesSuppliers();
  const answers = useCustomFields('fixed_assets', null);
  const once = useOnce();
  const form = useForm({
    initial: () => ({
      name: '',
      asset_type: 'industrial_machine' as AssetType,
      serial_no: '',
      cost: null as TypedAmount,
      purchase_date: today(),
      life_months: String(USUAL_LIFE_MONTHS),
      warranty_until: '',
      location: '',
      assigned_user_id: null as number | null,
      paid_from: '1010' as '1000' | '1010' | '2000',
      supplier_id: null as number | null,
      place: null as string | null,
    }),
    customFields: answers,
    check: ({ cost }) => ({ cost: cost === 0 && t('errors.equipment.what_did_cost') }),
    save: ({ place, ...values }) =>
      once('equipment.register', {
        ...values,
        supplier_id: values.paid_from === '2000' ? values.supplier_id : null,
        cost: minorUnits(values.cost),
        life_months: readNumber(values.life_months) || USUAL_LIFE_MONTHS,
        ...said,
        custom_fields: answers.payload(),
      }),
    done: { title: t('fashion.equipment.added'), body: t('fashion.equipment.added_body') },
    failed: t('fashion.materials.add_failed'),
    onSaved: ({ id }) => onAdded(id),
    onClose,
  });
  const { placeField, said } = useCashPlace({
    ...form.field('place'),
    enabled: form.values.paid_from === '1000',
    amount: minorUnits(form.values.cost),
    day: form.values.purchase_date,
  });
  const isOwed = form.values.paid_from === '2000';
  return (
    <FormDialog
      form={form}
      title={t('fashion.equipment.add')}
      saveLabel={t('common.actions.add')}
      canSave={
        form.values.name.trim() !== '' &&
        form.values.cost !== null &&
        (!isOwed || form.values.supplier_id !== null)
      }
    >
      <TextField
        {...form.field('name')}
        label={t('fashion.groups.name')}
        placeholder="Juki DDL-8700"
        maxLength={120}
        required
        autoFocus
      />
      <FormGrid>
        <SelectField
          {...form.field('asset_type')}
          label={t('fashion.atelier.kind')}
          options={ASSET_TYPES.map(({ key, label }) => ({ value: key, label: typeWord(words, label) }))}
        />
        <TextField
          {...form.field('serial_no')}
          data-holds-code
          label={t('fashion.equipment.serial')}
          maxLength={80}
        />
        <MoneyField {...form.field('cost')} label={t('fashion.materials.cost')} required />
        <DateField
          {...form.field('purchase_date')}
          happened
          max={today()}
          label={t('fashion.equipment.bought_on')}
          required
        />
        <NumberField
          {...form.field('life_months')}
          label={t('fashion.equipment.lasts')}
          whole
          min={0}
          max={600}
        />
        <DateField {...form.field('warranty_until')} label={t('fashion.equipment.warranty_until')} />
        <TextField {...form.field('location')} label={t('fashion.equipment.where')} maxLength={80} />
        <HolderField {...form.field('assigned_user_id')} />
        <SelectField
          {...form.field('paid_from')}
          label={t('fashion.workers.paid_from')}
          options={[
            { value: '1010', label: t('fashion.equipment.the_bank') },
            { value: '1000', label: t('finance.expenses.cash') },
            ...(maySeeSuppliers
              ? [{ value: '2000', label: t('fashion.equipment.owed_supplier') } as const]
              : []),
          ]}
        />
        {placeField}
        {isOwed && (
          <Field label={t('purchasing.col.supplier')} name="supplier_id" required>
            <SupplierChoice {...form.field('supplier_id')} />
          </Field>
        )}
      </FormGrid>
      <CustomFields state={answers} />
    </FormDialog>
  );
}
