/*
 * Asks for what a new API key needs and creates it. The form keeps the limit and the lifetime as
 * typed text and turns them into numbers only while saving. What the service answers goes to the
 * caller through the form's saved callback, which is how the secret reaches the page.
 */
import type { ApiKeyList, IssuedApiKey } from '../../../main/services/apiKeys/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Field, FormDialog, FormGrid, NumberField, TextField, Toggle, useForm } from '../../kit/index.ts';

type NewKeyProps = {
  offered: ApiKeyList['scopes'];
  onSaved: (key: IssuedApiKey) => void;
  onClose: () => void;
};

/**
 * Blank text must become null, since `Number('')` is 0 and would be sent as a limit of zero. So
 * '60' gives 60, and both '' and '  ' give null.
 */
const numberOrNull = (text: string) => (text.trim() ? Number(text) : null);

export function NewKey({ offered, onSaved, onClose }: NewKeyProps) {
  const { t } = useT();
  const form = useForm({
    initial: { name: '', scopes: [] as string[], rate_limit: '', expires_in_days: '' },
    // The spread comes first so that the two converted numbers replace the texts of the same name.
    // The other way round, the raw strings would be sent.
    save: (values) =>
      call('apiKeys.create', {
        ...values,
        rate_limit: numberOrNull(values.rate_limit),
        expires_in_days: numberOrNull(values.expires_in_days),
      }),
    failed: t('common.toast.did_not_work'),
    onSaved,
    onClose,
  });
  // The name and at least one scope are required before saving. Each toggle builds a new array
  // from these scopes: switching on appends the scope, switching off filters it out.
  const { name, scopes } = form.values;
  return (
    <FormDialog
      form={form}
      title={t('trades.api_keys.new')}
      saveLabel={t('trades.api_keys.make')}
      canSave={name.trim() !== '' && scopes.length > 0}
    >
      <TextField
        {...form.field('name')}
        required
        autoFocus
        maxLength={200}
        label={t('trades.api_keys.name')}
        hint={t('trades.api_keys.name_hint')}
      />
      <Field group label={t('trades.api_keys.may_read')} hint={t('trades.api_keys.may_read_hint')}>
        {offered.map(({ scope, label }) => (
          <Toggle
            key={scope}
            label={label}
            hint={scope}
            checked={scopes.includes(scope)}
            onChange={(on) =>
              form.set({ scopes: on ? [...scopes, scope] : scopes.filter((other) => other !== scope) })
            }
          />
        ))}
      </Field>
      <FormGrid>
        <NumberField
          {...form.field('rate_limit')}
          whole
          min={1}
          label={t('trades.api_keys.rate')}
          hint={t('trades.api_keys.rate_hint')}
        />
        <NumberField
          {...form.field('expires_in_days')}
          whole
          min={1}
          label={t('trades.api_keys.expires_in')}
          hint={t('trades.api_keys.expires_in_hint')}
        />
      </FormGrid>
    </FormDialog>
  );
}
