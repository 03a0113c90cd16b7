/*
 * Registers a new piece of equipment through a dialog. The form's own values, the payment part and
 * the custom fields live in three separate hooks and come together only in `save`. The name and
 * cost gate the button, and the new id goes back to the caller after a successful save.
 */
import { ASSET_TYPES, type AssetType } from '../../../shared/fashion/equipment.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { PAID_BY_BANK, useAssetPayment } from '../../features/assets/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import {
  DateField,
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

/**
 * Both the prefilled life and the replacement when none is entered.
 */
const USUAL_LIFE_MONTHS = 60;

/**
 * `onAdded` receives the id of the registered asset, so the caller can go on with it.
 */
export function AddAssetDialog({ onAdded, onClose }: { onAdded: (id: number) => void; onClose: () => void }) {
  const words = useT();
  const { t } = words;
  // Null stands for a record that does not exist yet; the answers travel with the registration
  // instead of being saved on their own.
  const answers = useCustomFields('fixed_assets', null);
  const once = useOnce();
  const form = useForm({
    // Numbers are kept as typed text and the cost as null until something is entered, so that an
    // empty field differs from 0.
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
      ...PAID_BY_BANK,
    }),
    customFields: answers,
    // Rejects a cost of exactly 0. An empty cost passes here, because `canSave` already keeps the
    // button off while it is null.
    check: ({ cost }) => ({ cost: cost === 0 && t('errors.equipment.what_did_cost') }),
    // `place` is taken out so that it is not sent along with the other values. The order of the
    // rest counts: later keys replace earlier ones, so the converted cost and life and the
    // prepared payment override the raw form values. A life that reads as 0 or as nothing is sent
    // as 60.
    save: ({ place, ...values }) =>
      once('equipment.register', {
        ...values,
        cost: minorUnits(values.cost),
        life_months: readNumber(values.life_months) || USUAL_LIFE_MONTHS,
        ...payment,
        custom_fields: answers.payload(),
      }),
    done: { title: t('fashion.equipment.added'), body: t('fashion.equipment.added_body') },
    failed: t('fashion.materials.add_failed'),
    onSaved: ({ id }) => onAdded(id),
    onClose,
  });
  // Needs the form and so must come after it, although `save` above uses `payment`. That works
  // because `save` runs only on submit, when this line has long been evaluated.
  const { paymentFields, payment } = useAssetPayment(form);
  return (
    <FormDialog
      form={form}
      title={t('fashion.equipment.add')}
      saveLabel={t('common.actions.add')}
      canSave={form.values.name.trim() !== '' && form.values.cost !== null}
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
        {paymentFields}
      </FormGrid>
      <CustomFields state={answers} />
    </FormDialog>
  );
}
