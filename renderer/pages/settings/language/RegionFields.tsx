/*
 * Draws the inputs for currency, symbol, decimals, number and date format, and time zone on top of
 * a form state owned by the caller. Each input reads from the form's values and writes its change
 * back with set, so nothing is saved or remembered here. Choosing a currency can also fill in its
 * symbol and decimals, and the current locale and zone are tried out on the present moment to give
 * a sample.
 */
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { AppSettings } from '../../../../shared/settings/settings.ts';
import { useT } from '../../../core/language.ts';
import {
  currencyInfo,
  currencyOptions,
  localeOptions,
  symbolOptions,
  timeZoneOptions,
} from '../../../core/region.ts';
import { withCurrent } from '../../../features/settings/index.ts';
import { Combobox, Field, FormGrid, type FormState, SelectField } from '../../../kit/index.ts';

/**
 * The part of the settings that these fields edit; a larger form can be passed in as long as it
 * holds these five.
 */
export type RegionValues = Pick<
  AppSettings,
  'currency' | 'currency_symbol' | 'decimal_places' | 'locale' | 'timezone'
>;

const DECIMALS = [0, 2, 3, 4];

/**
 * Needs just values and set from the form, so saving and asking questions stay with the caller.
 */
export function RegionFields({ form }: { form: Pick<FormState<RegionValues>, 'values' | 'set'> }) {
  const translator = useT();
  const { t } = translator;
  const { values, set } = form;
  // Computed again on each render from the unsaved values, so the sample follows the choice of
  // locale and time zone.
  const sample = formatSample(values);

  // A known currency replaces symbol and decimals in the same update, including ones set by hand.
  // For an unknown one the spread adds nothing, and the previous symbol and decimals stay.
  function chooseCurrency(currency: string) {
    const known = currencyInfo(currency);
    set({ currency, ...(known && { currency_symbol: known.symbol, decimal_places: known.decimals }) });
  }

  return (
    <>
      <Field name="currency" label={t('settings.region.currency')} hint={t('settings.region.currency_hint')}>
        <Combobox
          value={values.currency}
          onChange={chooseCurrency}
          options={withCurrent(translator, currencyOptions(), values.currency)}
          placeholder={t('settings.region.search_currencies')}
          emptyText={t('settings.region.no_currency')}
        />
      </Field>
      <FormGrid>
        <Field name="currency_symbol" label={t('settings.region.symbol')}>
          <Combobox
            allowCustom
            value={values.currency_symbol}
            onChange={(currency_symbol) => set({ currency_symbol })}
            options={symbolChoices(translator, values)}
            placeholder={t('settings.region.search_symbols')}
          />
        </Field>
        <SelectField
          name="decimal_places"
          value={values.decimal_places}
          onChange={(decimal_places) => set({ decimal_places })}
          label={t('settings.region.decimals')}
          hint={t('settings.region.decimals_hint')}
          options={DECIMALS.map((value) => ({ value, label: String(value) }))}
        />
        <Field
          name="locale"
          label={t('settings.region.format')}
          hint={sample ? t('settings.region.format_sample', { sample }) : t('settings.region.format_hint')}
        >
          <Combobox
            value={values.locale}
            onChange={(locale) => set({ locale })}
            options={withCurrent(translator, localeOptions(), values.locale)}
            placeholder={t('settings.region.search_locales')}
            emptyText={t('settings.region.no_locale')}
          />
        </Field>
        <Field
          name="timezone"
          label={t('settings.region.time_zone')}
          hint={t('settings.region.time_zone_hint')}
        >
          <Combobox
            value={values.timezone}
            onChange={(timezone) => set({ timezone })}
            options={withCurrent(translator, timeZoneOptions(), values.timezone)}
            placeholder={t('settings.region.search_zones')}
            emptyText={t('settings.region.no_zone')}
          />
        </Field>
      </FormGrid>
    </>
  );
}

/** The chosen currency's own symbols come first. */
function symbolChoices(translator: Translator, { currency, currency_symbol }: RegionValues) {
  // The current symbol is passed along with the standard options, as the input also accepts custom
  // text.
  const all = withCurrent(translator, symbolOptions(), currency_symbol);
  const known = currencyInfo(currency);
  // For an unknown currency both comparisons are with undefined, so no option with a text value is
  // suggested and the list keeps its order.
  const suggested = all.filter(({ value }) => value === known?.symbol || value === known?.wideSymbol);
  // With options A, B and C, and C belonging to the currency, the result is C, A, B. The second
  // part excludes by object identity, so it must compare with the original options and not with
  // the copies that carry the new hint.
  return [
    ...suggested.map((option) => ({
      ...option,
      hint: translator.t('settings.region.suggested', { hint: option.hint ?? '' }),
    })),
    ...all.filter((option) => !suggested.includes(option)),
  ];
}

/** Null for a locale or zone that the browser does not know. */
function formatSample({ locale, timezone }: RegionValues): string | null {
  // A malformed locale tag or an unknown time zone makes toLocaleString throw a RangeError. An
  // empty locale is read as 'en', and an empty zone becomes undefined, which means the system's
  // own zone; an empty string would throw.
  try {
    return new Date().toLocaleString(locale || 'en', {
      dateStyle: 'medium',
      timeStyle: 'short',
      timeZone: timezone || undefined,
    });
  } catch {
    // The format field then shows its general hint in place of a sample, and the page keeps
    // rendering.
    return null;
  }
}
