import type { TaxRate } from '../../../../main/services/settings/records.ts';
import { refreshBootstrapSoon } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { FormDialog, NumberField, TextField, ToggleField, useForm } from '../../../kit/index.ts';

export function TaxRateDialog({ rate, onClose }: { rate?: TaxRate; onClose: () => void }) {
  const { t } = useT();
  const isDefault = Boolean(rate?.is_default);
  const form = useForm({
    initial: {
      name: rate?.name ?? '',
      rate: String(rate?.rate ?? 0),
      is_default: isDefault,
      is_active: rate ? Boolean(rate.is_active) : true,
    },
    save: (values) => call('settings.saveTaxRate', { ...values, id: rate?.id, rate: Number(values.rate) }),
    done: t('settings.payments.tax.saved'),
    failed: t('common.toast.could_not_save'),
    onSaved: refreshBootstrapSoon,
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t(rate ? 'settings.payments.tax.edit' : 'settings.payments.tax.new')}
    >
      <TextField {...form.field('name')} required autoFocus label={t('settings.payments.tax.name')} />
      <NumberField {...form.field('rate')} min={0} max={100} label={t('settings.payments.tax.rate')} />
      <ToggleField
        {...form.field('is_default')}
        disabled={isDefault}
        label={t('settings.payments.tax.default')}
        hint={isDefault && t('settings.payments.tax.default_stays')}
      />
      <ToggleField
        {...form.field('is_active')}
        disabled={form.values.is_default && form.values.is_active}
        label={t('settings.payments.tax.available')}
      />
    </FormDialog>
  );
}
