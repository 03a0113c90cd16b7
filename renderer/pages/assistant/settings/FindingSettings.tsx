/*
 * Edits how findings are made: their sensitivity, how many days a proposal lasts, and the
 * holidays. All three live in one form and are saved in a single call, after which the parent's
 * onSaved runs. The holiday list keeps just its half-typed entry to itself; adding or removing a
 * holiday changes the form, and nothing is stored until the card is saved.
 */
import { type KeyboardEvent, useState } from 'react';

import type { AiStatus } from '../../../../main/services/assistant/records.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  Button,
  Field,
  FormGrid,
  Input,
  NumberField,
  SelectField,
  singlePress,
  useForm,
} from '../../../kit/index.ts';
import './aiSettings.css';

type Holiday = AiStatus['preferences']['holidays'][number];

/**
 * Each value completes a label key, such as sensitivity_low, so the words here and in the messages
 * have to match.
 */
const SENSITIVITIES = ['low', 'normal', 'high'] as const;

export function FindingSettings({ status, onSaved }: { status: AiStatus; onSaved: () => Promise<void> }) {
  const { t } = useT();
  const { anomaly_sensitivity, proposal_expiry_days, holidays } = status.preferences;
  // The days are held as text while being typed and turned into a number on saving.
  const form = useForm({
    initial: { anomaly_sensitivity, days: String(proposal_expiry_days), holidays },
    // A number that can't be read, or a 0, is saved as 7 days: "14" gives 14, "0" gives 7. The
    // rest holds the sensitivity and the holidays, which go out as they are.
    save: ({ days, ...rest }) =>
      call('ai.saveSettings', { ...rest, proposal_expiry_days: readNumber(days) || 7 }).then(onSaved),
    done: t('ai.settings.saved'),
    failed: t('common.toast.could_not_save'),
  });
  return (
    <SettingsCard
      title={t('ai.settings.findings.title')}
      description={t('ai.settings.findings.lead')}
      form={form}
      saveLabel={t('common.actions.save')}
    >
      <FormGrid>
        <SelectField
          {...form.field('anomaly_sensitivity')}
          label={t('ai.settings.findings.sensitivity')}
          hint={t('ai.settings.findings.sensitivity_hint')}
          options={SENSITIVITIES.map((value) => ({
            value,
            label: t(`ai.settings.findings.sensitivity_${value}`),
          }))}
        />
        <NumberField
          {...form.field('days')}
          label={t('ai.settings.findings.expiry')}
          hint={t('ai.settings.findings.expiry_hint')}
          min={1}
          max={60}
          whole
        />
      </FormGrid>
      <Holidays holidays={form.values.holidays} onChange={(holidays) => form.set({ holidays })} />
    </SettingsCard>
  );
}

/**
 * Owns no list: each change hands a whole new array to onChange. Rows are keyed and removed by
 * position, so of two identical holidays just the pressed one goes.
 */
function Holidays({ holidays, onChange }: { holidays: Holiday[]; onChange: (holidays: Holiday[]) => void }) {
  const { t } = useT();
  // Text in these two inputs is not part of the form, so it is saved only once it has been added.
  const [typed, setTyped] = useState({ date: '', name: '' });
  const holiday = { date: typed.date.trim(), name: typed.name.trim() };
  // The year is optional: "2026-12-25" and "12-25" pass, "2026-1-5" does not. The trimmed values
  // are tested, and the same ones are added, so a name of spaces counts as missing.
  const complete = /^(\d{4}-)?\d\d-\d\d$/.test(holiday.date) && holiday.name !== '';

  // Doesn't check the entry itself. The button is disabled and Enter is ignored until it is
  // complete.
  function add() {
    onChange([...holidays, holiday]);
    setTyped({ date: '', name: '' });
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter') return;
    // Comes before the check, so that Enter on an incomplete entry doesn't submit a surrounding
    // form either.
    event.preventDefault();
    if (complete) add();
  }

  return (
    <Field group label={t('ai.settings.findings.holidays')} hint={t('ai.settings.findings.holidays_hint')}>
      <ul className="ai-holidays">
        {holidays.map(({ date, name }, place) => (
          <li key={place}>
            <bdi className="num">{date}</bdi>
            <span>{name}</span>
            <Button
              type="button"
              size="sm"
              variant="subtle"
              onClick={singlePress(() => onChange(holidays.toSpliced(place, 1)))}
            >
              {t('common.actions.remove')}
            </Button>
          </li>
        ))}
        <li>
          <Input
            aria-label={t('ai.settings.findings.holiday_date')}
            placeholder="2026-12-25 / 12-25"
            dir="ltr"
            value={typed.date}
            onChange={(event) => setTyped({ ...typed, date: event.target.value })}
            onKeyDown={onKeyDown}
          />
          <Input
            aria-label={t('ai.settings.findings.holiday_name')}
            placeholder={t('ai.settings.findings.holiday_name')}
            maxLength={60}
            value={typed.name}
            onChange={(event) => setTyped({ ...typed, name: event.target.value })}
            onKeyDown={onKeyDown}
          />
          <Button type="button" disabled={!complete} onClick={add}>
            {t('common.actions.add')}
          </Button>
        </li>
      </ul>
    </Field>
  );
}
