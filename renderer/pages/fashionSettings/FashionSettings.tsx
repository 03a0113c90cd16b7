/*
 * Edits the whole set of fashion settings in one form: what the business makes, order terms,
 * workshop hours and pay, production stages and collection. Stored settings are first flattened
 * into values that inputs can hold, with numbers as text and the opening hours as two separate
 * fields. On saving, the patch reverses each of those steps and also derives which modules are
 * switched on from the chosen subtypes. Whatever is reshaped on the way in must therefore be
 * shaped back on the way out.
 */
import {
  FASHION_SUBTYPES,
  type FashionSettings as Fashion,
  fashionModules,
} from '../../../shared/fashion/settings.ts';
import { normaliseStages } from '../../../shared/fashion/stages.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard, SettingsForm, useSettings, useSettingsForm } from '../../features/settings/index.ts';
import {
  FormGrid,
  MoneyField,
  minorUnits,
  NumberField,
  SelectField,
  TimeField,
  Toggle,
  ToggleField,
  type TypedAmount,
} from '../../kit/index.ts';
import { mapNumbers, NUMBERS, type NumberKey } from './numbers.ts';
import { StageEditor } from './StageEditor.tsx';

/**
 * Drives the conversion in both directions, so a number added to NUMBERS is turned into text and
 * back without further changes here. It still needs a numberField call to be visible.
 */
const ALL_NUMBERS = Object.keys(NUMBERS) as NumberKey[];
/**
 * Leaves out hourly, which is offered further down only to a business that already has it.
 */
const PAY_MODELS = ['salary', 'piece_rate', 'commission', 'mixed'] as const;

export default function FashionSettings() {
  const { t, tk } = useT();
  const { fashion, modules } = useSettings();
  // Hours is taken out because the form holds open and close as fields of their own. The remaining
  // settings go into the form whole, including ones without an input, and so are sent back
  // unchanged on saving.
  const { hours, ...rest } = fashion;
  // Order matters inside initial: the text versions of the numbers come after the spread of rest,
  // or the raw numbers would overwrite them. The stages and the storage fee replace their stored
  // values in the same way.
  const form = useSettingsForm({
    initial: {
      ...rest,
      ...mapNumbers(ALL_NUMBERS, (key) => String(fashion[key])),
      open: hours.open,
      close: hours.close,
      stages: normaliseStages(fashion.stages),
      storage_fee_per_day: fashion.storage_fee_per_day as TypedAmount,
    },
    // Here too the converted values follow the spread of values and replace the typed text. A
    // percentage typed as 30 is stored as the number 30, and a field that yields no number is
    // stored as 0. The working days have no input on this page, so they are copied from the
    // current settings; without that, the new hours object would lack them. In modules, the
    // entries derived from the subtypes override the existing ones, and the others are kept.
    patch: ({ open, close, ...values }) => ({
      fashion: {
        ...values,
        ...mapNumbers(ALL_NUMBERS, (key) => readNumber(values[key]) ?? 0),
        subtypes: [...values.subtypes],
        hours: { open, close, days: [...hours.days] },
        stages: normaliseStages(values.stages),
        storage_fee_per_day: minorUnits(values.storage_fee_per_day),
      },
      modules: { ...modules, ...fashionModules(values.subtypes) },
    }),
    done: t('settings.fashion.toast.saved'),
  });
  const { subtypes } = form.values;

  // A plain function called during rendering, not a component. Declared as a component in here it
  // would be a new type at each render, and React would remount the input and lose the focus while
  // typing.
  function numberField(key: NumberKey) {
    const { label, ...bounds } = NUMBERS[key];
    // A field must be filled in when its lowest permitted value is above 0, because an empty one
    // is saved as 0 and would fall below that bound. Where 0 is permitted, leaving the field empty
    // is a valid way to say none.
    return <NumberField {...form.field(key)} {...bounds} label={t(label)} required={bounds.min > 0} />;
  }
  // Looks at the saved setting and not at the form, so hourly stays in the list while the person
  // tries other models and can still go back to it. Once another model has been saved, hourly is
  // no longer offered.
  const payModels: readonly Fashion['pay_model'][] =
    fashion.pay_model === 'hourly' ? [...PAY_MODELS, 'hourly'] : PAY_MODELS;

  return (
    <SettingsForm form={form}>
      <SettingsCard
        title={t('settings.fashion.makes_title')}
        description={t('settings.fashion.makes_description')}
        form={form}
      >
        <FormGrid>
          {FASHION_SUBTYPES.map(({ key, label, hint }) => (
            <Toggle
              key={key}
              label={tk(`business.fashion_subtype.${key}.label`, undefined, label)}
              hint={tk(`business.fashion_subtype.${key}.hint`, undefined, hint)}
              checked={subtypes.includes(key)}
              onChange={(on) =>
                form.set({ subtypes: on ? [...subtypes, key] : subtypes.filter((it) => it !== key) })
              }
            />
          ))}
        </FormGrid>
      </SettingsCard>

      <SettingsCard title={t('settings.fashion.orders_title')} form={form}>
        <FormGrid columns={3}>
          <SelectField
            {...form.field('unit')}
            label={t('settings.fashion.measure_in')}
            options={[
              { value: 'in', label: t('settings.fashion.unit_in') },
              { value: 'cm', label: t('settings.fashion.unit_cm') },
            ]}
          />
          {numberField('deposit_percent')}
          {numberField('cancellation_keep_percent')}
          {numberField('express_surcharge_percent')}
          {numberField('rush_surcharge_percent')}
          {numberField('alteration_warranty_days')}
        </FormGrid>
        <ToggleField
          {...form.field('pickup_requires_balance')}
          label={t('settings.fashion.pickup_requires_balance')}
          hint={t('settings.fashion.pickup_requires_balance_hint')}
        />
      </SettingsCard>

      <SettingsCard title={t('settings.fashion.workshop_title')} form={form}>
        <FormGrid columns={3}>
          <TimeField {...form.field('open')} label={t('settings.fashion.opens')} required />
          <TimeField {...form.field('close')} label={t('settings.fashion.closes')} required />
          <SelectField
            {...form.field('pay_model')}
            label={t('settings.fashion.pay_model')}
            options={payModels.map((value) => ({ value, label: t(`settings.fashion.pay.${value}`) }))}
          />
          {numberField('at_risk_hours')}
          {numberField('remeasure_months')}
          {numberField('overhead_percent')}
          {numberField('target_margin_percent')}
        </FormGrid>
      </SettingsCard>

      <SettingsCard
        title={t('settings.fashion.stages_title')}
        description={t('settings.fashion.stages_description')}
        form={form}
      >
        <StageEditor stages={form.values.stages} onChange={(stages) => form.set({ stages })} />
      </SettingsCard>

      <SettingsCard title={t('settings.fashion.collection_title')} form={form}>
        <FormGrid>
          {numberField('uncollected_after_days')}
          {numberField('storage_fee_after_days')}
          <MoneyField
            {...form.field('storage_fee_per_day')}
            label={t('settings.fashion.storage_fee_per_day')}
          />
          <SelectField
            {...form.field('messaging')}
            label={t('settings.fashion.messaging')}
            options={[
              { value: 'whatsapp', label: 'WhatsApp' },
              { value: 'sms', label: 'SMS' },
              { value: 'both', label: t('settings.fashion.messaging_both') },
              { value: 'none', label: t('settings.fashion.messaging_none') },
            ]}
          />
        </FormGrid>
      </SettingsCard>
    </SettingsForm>
  );
}
