/*
 * Shows the form that creates a tax rate, or edits one when `rate` is given. Making a rate the
 * default can also apply a default tax to products that have none: the offer depends on the user's
 * permission, the count of such products and the rate typed so far. Saving is therefore one call
 * or two, in a fixed order.
 */
import type { TaxRate } from '../../../../main/services/settings/records.ts';
import { refreshBootstrapSoon, useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { FormDialog, NumberField, TextField, ToggleField, useForm } from '../../../kit/index.ts';

export function TaxRateDialog({ rate, onClose }: { rate?: TaxRate; onClose: () => void }) {
  const { t } = useT();
  // Taken from the stored rate, not the form: a rate that was already the default can't be
  // switched off here, while one just marked as default still can.
  const isDefault = Boolean(rate?.is_default);
  const mayChangeProducts = useApp((app) => app.can('product.edit'));
  const isOnTop = useApp((app) => !app.settings!.tax_inclusive_pricing);
  // Without the permission the query is not enabled and the count stays 0, which also hides the
  // offer below.
  const untaxed = useQuery('products.untaxed', undefined, { enabled: mayChangeProducts }).data?.count ?? 0;
  const form = useForm({
    initial: {
      name: rate?.name ?? '',
      rate: String(rate?.rate ?? 0),
      is_default: isDefault,
      is_active: rate ? Boolean(rate.is_active) : true,
      charge_untaxed: false,
    },
    // `charge_untaxed` is split off because it is a request about products, not a property of the
    // rate.
    async save({ charge_untaxed, ...values }) {
      await call('settings.saveTaxRate', { ...values, id: rate?.id, rate: Number(values.rate) });
      // Runs after the rate is stored, since the default it applies is the one just saved; if the
      // first call throws, this one is skipped. `is_default` is checked again because hiding the
      // toggle doesn't clear its value.
      if (charge_untaxed && values.is_default) await call('products.setDefaultTax');
    },
    done: t('settings.payments.tax.saved'),
    failed: t('common.toast.could_not_save'),
    onSaved: refreshBootstrapSoon,
    onClose,
  });
  // An active default can't be made unavailable, but an inactive one can still be switched on,
  // after which the toggle locks.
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
      {form.values.is_default && Number(form.values.rate) > 0 && untaxed > 0 && (
        <ToggleField
          {...form.field('charge_untaxed')}
          label={t('settings.payments.tax.charge_untaxed')}
          hint={`${t('settings.payments.tax.charge_untaxed_hint', { count: untaxed })} ${isOnTop ? t('settings.payments.pricing.will_add') : ''}`}
        />
      )}
      <ToggleField
        {...form.field('is_active')}
        disabled={form.values.is_default && form.values.is_active}
        label={t('settings.payments.tax.available')}
      />
    </FormDialog>
  );
}
