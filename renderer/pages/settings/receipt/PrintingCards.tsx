/*
 * Holds the paper and tax cards of the receipt settings, and the range check for the numbers in
 * the paper card. Both cards write straight into the form they are given; PaperCard shows or hides
 * its roll fields by the chosen paper. Number fields accept what is typed even when it is out of
 * range, and `rangeProblems` supplies the messages for them, so COUNTS serves both the fallback
 * values and the limits.
 */
import type { ReactNode } from 'react';

import type { Translator } from '../../../../shared/i18n/translator.ts';
import { isThermal } from '../../../../shared/printing/paper.ts';
import { withPaper } from '../../../../shared/printing/receiptLayoutRules.ts';
import {
  PAPER_SIZES,
  RECEIPT_SEND_CHANNELS,
  type ReceiptSettings,
  TAX_DISPLAYS,
} from '../../../../shared/settings/receipt.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  FormGrid,
  type FormState,
  NumberField,
  optionsOf,
  SelectField,
  Toggle,
  ToggleField,
} from '../../../kit/index.ts';

/**
 * Both cards share one form, so a save control placed in either acts on the settings of both.
 */
type Props = { form: FormState<ReceiptSettings> };

/** `blank` is stored for an empty field or a 0. */
const COUNTS = {
  characters_per_line: { min: 24, max: 96, blank: 48 },
  feed_lines: { min: 0, max: 10, blank: 0 },
  copies: { min: 1, max: 5, blank: 1 },
};

/** A number out of range is previewed, but not saved. */
export function rangeProblems(receipt: ReceiptSettings, t: Translator['t']) {
  // Gives the message, or false when the number is fine; both ends count as in range. With
  // `copies`, 5 passes, while 6 gives the message with 1 and 5 in it.
  const problem = (name: keyof typeof COUNTS) => {
    const { min, max } = COUNTS[name];
    return (receipt[name] < min || receipt[name] > max) && t('settings.receipt.number_range', { min, max });
  };
  // A sheet hides the roll's fields, and so has nowhere to mark them; the request refuses them in words.
  const roll = isThermal(receipt.paper_width);
  // `copies` is checked on any paper, as its field is shown for sheets as well.
  return {
    characters_per_line: roll && problem('characters_per_line'),
    feed_lines: roll && problem('feed_lines'),
    copies: problem('copies'),
  };
}

export function PaperCard({ form }: Props) {
  const { t } = useT();
  const receipt = form.values;
  const { auto_send } = receipt;
  // Undefined until the list has loaded. Receipt and A4 printers are both offered whatever the
  // paper size, and other kinds are left out.
  const printers = useQuery('settings.listPrinters', {}).data?.filter(
    ({ kind }) => kind === 'receipt' || kind === 'a4',
  );
  // Binds a numeric setting to a field. It doesn't use `form.field` because the typed text has to
  // become a number before it enters the form.
  const count = (name: keyof typeof COUNTS) => ({
    name,
    whole: true,
    value: receipt[name],
    // `||` catches both null and 0: clearing the characters field stores 48, and a 0 in `copies`
    // stores 1. Nothing is clamped here, since someone typing 42 passes through 4, which is below
    // the minimum of 24 and must be allowed to stand for a moment.
    onChange: (text: string) => form.set({ [name]: readNumber(text) || COUNTS[name].blank }),
  });

  // A new paper size goes through `withPaper`, whose whole result is set in one step, so the form
  // never holds the new size without what goes with it. `auto_send` is a nested object and is
  // replaced as a whole: the toggle copies the channel along, so switching off and on again keeps
  // it, and the channel select can write `enabled: true` because it is rendered only then.
  return (
    <SettingsCard
      title={t('settings.receipt.paper.title')}
      description={t('settings.receipt.paper.description')}
    >
      <FormGrid>
        <SelectField
          name="paper_width"
          label={t('settings.receipt.paper.size')}
          value={receipt.paper_width}
          onChange={(paper) => form.set(withPaper(receipt, paper))}
          options={PAPER_SIZES.map((value) => ({ value, label: t(`settings.receipt.paper.${value}`) }))}
        />
        <SelectField
          {...form.field('printer_profile_id')}
          label={t('settings.receipt.printer')}
          options={optionsOf(printers, t('settings.receipt.system_default'))}
        />
      </FormGrid>
      {isThermal(receipt.paper_width) && (
        <>
          <FormGrid>
            <NumberField
              {...count('characters_per_line')}
              label={t('settings.receipt.characters')}
              hint={t('settings.receipt.characters_hint')}
            />
            <NumberField
              {...count('feed_lines')}
              label={t('settings.receipt.feed_lines')}
              hint={t('settings.receipt.feed_lines_hint')}
            />
          </FormGrid>
          <ToggleField
            {...form.field('cut_after_print')}
            label={t('settings.receipt.cut')}
            hint={t('settings.receipt.cut_hint')}
          />
          <ToggleField
            {...form.field('open_drawer_after_print')}
            label={t('settings.receipt.drawer_after_print')}
          />
        </>
      )}
      <ToggleField
        {...form.field('auto_print')}
        label={t('settings.receipt.auto_print')}
        hint={t('settings.receipt.auto_print_hint')}
      />
      <Toggle
        label={t('settings.receipt.auto_send')}
        hint={t('settings.receipt.auto_send_hint')}
        checked={auto_send.enabled}
        onChange={(enabled) => form.set({ auto_send: { ...auto_send, enabled } })}
      />
      {auto_send.enabled && (
        <SelectField
          label={t('settings.receipt.auto_send_how')}
          hint={t('settings.receipt.auto_send_how_hint')}
          value={auto_send.channel}
          onChange={(channel) => form.set({ auto_send: { enabled: true, channel } })}
          options={RECEIPT_SEND_CHANNELS.map((value) => ({
            value,
            label: t(`settings.receipt.auto_send.${value}`),
          }))}
        />
      )}
      <FormGrid>
        <NumberField {...count('copies')} label={t('settings.receipt.copies')} />
      </FormGrid>
    </SettingsCard>
  );
}

/**
 * Takes the save control as a prop and shows it in its footer; PaperCard has none.
 */
export function TaxCard({ form, save }: Props & { save: ReactNode }) {
  const { t } = useT();
  return (
    <SettingsCard
      title={t('settings.receipt.tax.title')}
      description={t('settings.receipt.tax.description')}
      footer={save}
    >
      <SelectField
        {...form.field('tax_display')}
        label={t('settings.receipt.tax.lines')}
        options={TAX_DISPLAYS.map((value) => ({ value, label: t(`settings.receipt.tax.${value}`) }))}
      />
      <ToggleField
        {...form.field('print_tax_inclusive')}
        label={t('settings.receipt.tax.inclusive')}
        hint={t('settings.receipt.tax.inclusive_hint')}
      />
    </SettingsCard>
  );
}
