/*
 * Lets a person set the business's languages and region in one shared form shown as two cards,
 * plus their own language, which is saved separately. Changing the currency or the number of
 * decimals leads to a question first, with a sample amount written the old and the new way. The
 * personal language skips the form: it is sent at once, after which the bootstrap is reloaded so
 * that the app picks it up.
 */
import { Link } from 'react-router';

import { usableLocale } from '../../../../shared/i18n/usableLocale.ts';
import { formatMoney } from '../../../../shared/money.ts';
import { reloadBootstrap, useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { currentT, useT } from '../../../core/language.ts';
import { Trans } from '../../../core/Trans.tsx';
import {
  SettingsCard,
  SettingsForm,
  useSettings,
  useSettingsForm,
} from '../../../features/settings/index.ts';
import { FormGrid, SelectField, useAttempt, useToast } from '../../../kit/index.ts';
import { languageOptions, withChosen } from './languageOptions.ts';
import { RegionFields, type RegionValues } from './RegionFields.tsx';

/** The languages of the screens and documents, and how amounts and dates are written. */
export default function LanguageSettings() {
  const translator = useT();
  const { t } = translator;
  const settings = useSettings();
  const { language, document_language, currency, currency_symbol, decimal_places, locale, timezone } =
    settings;
  // Both cards below receive this same form, so language and region edits are held and saved
  // together.
  const form = useSettingsForm({
    initial: {
      language: language || 'en',
      document_language,
      currency,
      currency_symbol,
      decimal_places,
      locale,
      timezone,
    },
    // Each form value is itself a setting, so nothing has to be picked out.
    patch: (values) => values,
    // Amounts are stored in minor units, so other decimals change what every one of them means.
    ask(values) {
      // One thousand in minor units under the saved decimals. With 2 decimals that is 100000,
      // written as 1000.00; the same 100000 read with 0 decimals becomes one hundred thousand, and
      // this difference is what the question shows.
      const amount = 1000 * 10 ** decimal_places;
      const change = { before: writeAmount(amount, settings), after: writeAmount(amount, values) };
      // Either the warning text or false, so it can serve both as a condition and as an optional
      // part of the message.
      const decimals =
        values.decimal_places !== decimal_places && t('settings.region.decimals_confirm', change);
      // With the currency unchanged, only other decimals call for a question; a new symbol,
      // locale, time zone or language passes without one.
      if (values.currency === currency) {
        if (!decimals) return false;
        return {
          title: t('settings.region.decimals_confirm_title'),
          message: decimals,
          confirmLabel: t('settings.region.decimals_confirm_action'),
        };
      }
      // A new currency asks in any case. If the decimals change too, their warning is added to the
      // same message, and the filter drops it when it is false.
      return {
        title: t('settings.region.currency_confirm_title', { currency: values.currency }),
        message: [t('settings.region.currency_confirm', change), decimals].filter(Boolean).join(' '),
        confirmLabel: t('settings.region.currency_confirm_action'),
      };
    },
  });
  const languages = languageOptions(translator, settings.custom_languages);

  return (
    <SettingsForm form={form}>
      <SettingsCard
        title={t('settings.language.title')}
        description={t('settings.language.description')}
        form={form}
      >
        <FormGrid>
          <SelectField
            {...form.field('language')}
            label={t('settings.language.business')}
            hint={t('settings.language.business_hint')}
            options={withChosen(languages, language)}
          />
          <SelectField
            {...form.field('document_language')}
            label={t('settings.language.documents')}
            hint={t('settings.language.documents_hint')}
            options={[
              { value: '', label: t('settings.language.follow_business') },
              ...withChosen(languages, document_language),
            ]}
          />
          <OwnLanguage languages={languages} businessLanguage={language || 'en'} />
        </FormGrid>
        <p className="settings-note">
          <Trans
            k="settings.language.machine_note"
            components={{ link: <Link to="/settings/translations" /> }}
          />
        </p>
      </SettingsCard>
      <SettingsCard
        title={t('settings.region.title')}
        description={t('settings.region.description')}
        form={form}
      >
        <RegionFields form={form} />
      </SettingsCard>
    </SettingsForm>
  );
}

/**
 * Accepts the saved settings as well as the form's values, since it needs just the region fields;
 * that lets the same amount be written both ways.
 */
function writeAmount(minor: number, { decimal_places, currency_symbol, locale }: RegionValues): string {
  return formatMoney(minor, {
    decimals: decimal_places,
    symbol: currency_symbol,
    locale: usableLocale(locale),
  });
}

/**
 * The business language given here is the saved one, so the label for following the business does
 * not change with an unsaved choice in the form.
 */
type OwnLanguageProps = { languages: ReturnType<typeof languageOptions>; businessLanguage: string };

/** Belongs to the person, not to the settings, and is saved as soon as it is chosen. */
function OwnLanguage({ languages, businessLanguage }: OwnLanguageProps) {
  const { t, languageName } = useT();
  const { push } = useToast();
  // A missing or empty language becomes null, the value of the option that follows the business.
  const own = useApp((app) => app.session?.language) || null;
  const { busy, attempt } = useAttempt();

  // The order matters: the language is stored, then the bootstrap is reloaded, then the message is
  // shown. It uses currentT() because the t of this render was obtained before the reload. If
  // either await rejects, the success message is skipped and the attempt reports the failure.
  async function save(language: string | null) {
    await call('auth.setLanguage', { language });
    await reloadBootstrap();
    push({ title: currentT().t('settings.language.saved_yours'), level: 'success' });
  }

  return (
    <SelectField
      value={own}
      onChange={(language) => attempt(() => save(language), { failed: t('common.toast.could_not_save') })}
      disabled={busy}
      label={t('settings.language.yours')}
      hint={t('settings.language.yours_hint')}
      options={[
        {
          value: null,
          label: t('common.language.same_as_business', { language: languageName(businessLanguage) }),
        },
        ...withChosen(languages, own),
      ]}
    />
  );
}
