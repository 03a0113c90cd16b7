/*
 * Offers three of the fashion percentages, on costs and on preorders, as a small settings form.
 * The same list of keys builds the initial text values and the patch, so what is shown and what is
 * saved cannot drift apart.
 */
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard, SettingsForm, useSettings, useSettingsForm } from '../../features/settings/index.ts';
import { FormGrid, NumberField } from '../../kit/index.ts';
import { mapNumbers, NUMBERS } from './numbers.ts';

const COSTS = ['overhead_percent', 'target_margin_percent'] as const;
const PREORDERS = ['cancellation_keep_percent'] as const;
/**
 * Fields can be drawn only for keys in this list, since the form holds no others. A new group of
 * fields has to be spread in here as well as rendered below.
 */
const SHOWN = [...COSTS, ...PREORDERS];

/** What production reads of the fashion settings, for a business without an atelier. */
export default function ProductionSettings() {
  const { t } = useT();
  const { fashion } = useSettings();
  const form = useSettingsForm({
    initial: mapNumbers(SHOWN, (key) => String(fashion[key])),
    // Sends just these keys, unlike the full fashion page, which sends the whole object. A field
    // that yields no number is saved as 0.
    patch: (values) => ({ fashion: mapNumbers(SHOWN, (key) => readNumber(values[key]) ?? 0) }),
  });
  // Called as a function for each card, so the inputs keep their place in React's tree between
  // renders and do not lose focus.
  const fields = (keys: readonly (typeof SHOWN)[number][]) => (
    <FormGrid>
      {keys.map((key) => {
        // The label is a translation key and goes through t, while the rest of the entry, such as
        // the lowest value, is passed to the input as it stands.
        const { label, ...bounds } = NUMBERS[key];
        return <NumberField key={key} {...form.field(key)} {...bounds} label={t(label)} />;
      })}
    </FormGrid>
  );
  return (
    <SettingsForm form={form}>
      <SettingsCard title={t('fashion.production.title')} form={form}>
        {fields(COSTS)}
      </SettingsCard>
      <SettingsCard title={t('fashion.rtw.preorders')} form={form}>
        {fields(PREORDERS)}
      </SettingsCard>
    </SettingsForm>
  );
}
