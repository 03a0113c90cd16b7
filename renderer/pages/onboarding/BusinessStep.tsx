/*
 * Asks for the business's name, contact details, currency and tax settings. Every field reads its
 * value from `answers` and passes on just its own key through `change`, so the step can be left
 * and opened again without losing anything that `answers` still holds. Only the name, the currency
 * and the tax rate have a place for an error message.
 */
import { useT } from '../../core/language.ts';
import { currencyOptions } from '../../core/region.ts';
import { Combobox, Field, FormGrid, Input, NumberInput, Toggle } from '../../kit/index.ts';
import type { StepProps } from './steps.ts';

/**
 * Phone, email, address and country do not ask `problem` for anything, so a complaint about one of
 * them would not appear on this step; give the field an `error` before adding such a check. The
 * email field is of type text with an email `inputMode`: phones offer the fitting keyboard, but
 * the browser does not judge the format. The tax rate and the toggle hand over their value
 * directly, where the plain inputs hand over an event.
 */
export function BusinessStep({ answers, change, problem }: StepProps) {
  const { t } = useT();
  return (
    <>
      <Field label={t('onboarding.business.name')} error={problem('business_name')} required>
        <Input
          name="business_name"
          maxLength={200}
          autoComplete="organization"
          placeholder={t('onboarding.business.name_placeholder')}
          value={answers.business_name}
          onChange={(event) => change({ business_name: event.target.value })}
        />
      </Field>
      <FormGrid>
        <Field label={t('onboarding.business.phone')}>
          <Input
            type="tel"
            maxLength={40}
            value={answers.phone}
            onChange={(event) => change({ phone: event.target.value })}
          />
        </Field>
        <Field label={t('onboarding.business.email')}>
          <Input
            type="text"
            inputMode="email"
            maxLength={160}
            value={answers.email}
            onChange={(event) => change({ email: event.target.value })}
          />
        </Field>
        <Field label={t('onboarding.business.address')}>
          <Input
            maxLength={500}
            value={answers.address}
            onChange={(event) => change({ address: event.target.value })}
          />
        </Field>
        <Field label={t('onboarding.business.country')}>
          <Input
            maxLength={80}
            value={answers.country}
            onChange={(event) => change({ country: event.target.value })}
          />
        </Field>
        <Field label={t('onboarding.business.currency')} error={problem('currency')} required>
          <Combobox
            name="currency"
            value={answers.currency}
            onChange={(currency) => change({ currency })}
            options={currencyOptions()}
            placeholder={t('onboarding.business.search_currencies')}
            emptyText={t('onboarding.business.no_currency')}
          />
        </Field>
        <Field
          label={t('onboarding.business.tax_rate')}
          hint={t('onboarding.business.tax_rate_hint')}
          error={problem('tax_rate')}
        >
          <NumberInput
            name="tax_rate"
            value={answers.tax_rate}
            onChange={(tax_rate) => change({ tax_rate })}
          />
        </Field>
      </FormGrid>
      <Toggle
        checked={answers.tax_inclusive}
        onChange={(tax_inclusive) => change({ tax_inclusive })}
        label={t('onboarding.business.tax_inclusive')}
        hint={t('onboarding.business.tax_inclusive_hint')}
      />
    </>
  );
}
