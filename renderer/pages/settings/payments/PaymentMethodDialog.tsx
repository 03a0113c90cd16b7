/*
 * Shows the form that creates a payment method, or edits one when `method` is given. The form
 * holds the position as text and the two flags as booleans, whatever shape the record has them in;
 * `save` turns the position back into a number and sends everything, custom fields included, in
 * one call. Whether a method exists also decides what is sent and which fields are locked.
 */
import type { PaymentMethod } from '../../../../main/services/settings/records.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import {
  isPaidEarlier,
  PAYMENT_KINDS,
  paymentMethodCode,
} from '../../../../shared/settings/paymentMethods.ts';
import { refreshBootstrapSoon } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { titleCase } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import {
  FormDialog,
  FormGrid,
  NumberField,
  SelectField,
  TextField,
  ToggleField,
  useForm,
} from '../../../kit/index.ts';

/**
 * Takes any string, because a stored kind need not be one of PAYMENT_KINDS. The title-cased kind
 * goes along as the wording for a key without a translation.
 */
export const kindLabel = ({ tk }: Translator, kind: string) =>
  tk(`settings.payments.kind.${kind}`, undefined, titleCase(kind));

export function PaymentMethodDialog({ method, onClose }: { method?: PaymentMethod; onClose: () => void }) {
  const translator = useT();
  const { t } = translator;
  const customFields = useCustomFields('payment_methods', method?.code ?? null);
  // Undefined for a new method and for a kind that PAYMENT_KINDS doesn't list. The form then
  // starts at 'custom', and that is what a save sends unless another kind is picked.
  const storedKind = PAYMENT_KINDS.find((kind) => kind === method?.kind);
  const form = useForm({
    initial: {
      name: method?.name ?? '',
      kind: storedKind ?? 'custom',
      code: method?.code ?? '',
      position: String(method?.sort_order ?? ''),
      opens_drawer: Boolean(method?.opens_drawer),
      is_active: method ? Boolean(method.is_active) : true,
    },
    customFields,
    // An existing method is sent with its id and without its code, which is fixed once made. A new
    // one leaves out an empty code, and an empty position too: '' becomes 0, and 0 becomes
    // undefined. When editing, the position is sent as the number it reads as, so '7' goes out as
    // 7 and '0' as 0.
    save: ({ code, position, ...values }) =>
      call('settings.savePaymentMethod', {
        ...values,
        ...(method
          ? { id: method.id, sort_order: Number(position) }
          : { code: code || undefined, sort_order: Number(position) || undefined }),
        custom_fields: customFields.payload(),
      }),
    refusals: { duplicate: 'code' },
    done: t('settings.payments.method.saved'),
    failed: t('common.toast.could_not_save'),
    onSaved: refreshBootstrapSoon,
    onClose,
  });

  // Locks both the kind and the availability below. The list of kinds keeps 'online' for a method
  // that has it already, as the select would otherwise have no option for its own value.
  const automatic = method !== undefined && isPaidEarlier(method);
  // Only the online store makes methods of its kind.
  const kinds = PAYMENT_KINDS.filter((kind) => kind !== 'online' || kind === storedKind);
  return (
    <FormDialog
      form={form}
      title={t(method ? 'settings.payments.method.edit' : 'settings.payments.method.new')}
    >
      <FormGrid>
        <TextField {...form.field('name')} required autoFocus label={t('settings.payments.method.name')} />
        <SelectField
          {...form.field('kind')}
          disabled={automatic}
          label={t('settings.payments.method.kind')}
          options={kinds.map((value) => ({ value, label: kindLabel(translator, value) }))}
        />
        <TextField
          {...form.field('code')}
          onChange={(typed) => form.set({ code: paymentMethodCode(typed) })}
          dir="ltr"
          maxLength={40}
          disabled={method !== undefined}
          label={t('settings.payments.method.code')}
          hint={t(method ? 'settings.payments.method.code_fixed' : 'settings.payments.method.code_auto')}
        />
        <NumberField
          {...form.field('position')}
          whole
          min={0}
          max={99}
          label={t('settings.payments.method.position')}
          hint={t('settings.payments.method.position_hint')}
        />
      </FormGrid>
      <ToggleField {...form.field('opens_drawer')} label={t('settings.payments.method.opens_drawer')} />
      <ToggleField
        {...form.field('is_active')}
        disabled={automatic}
        hint={automatic && t('errors.layby.method_is_automatic')}
        label={t('settings.payments.method.available')}
      />
      <CustomFields state={customFields} />
    </FormDialog>
  );
}
