/*
 * Form for the HR settings: working days and hours, the start of the leave year, the employee
 * number prefix, warning days and the task lists. Numbers and lists are edited as text and
 * converted back when saved. Changed hours also need a first day from which they count, so each
 * render compares the typed hours with the stored ones and derives that day. The same derived day
 * is used for the date field, the check and the save, which keeps the three in agreement.
 */
import type { HrSettingsWithRules } from '../../../../main/services/hr/records.ts';
import { sameHours, type WorkingHours } from '../../../../shared/hr/workingHours.ts';
import { dateTimeFormat } from '../../../../shared/i18n/localeFormats.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { date, dateLocale } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { useStartingLists } from '../../../features/settings/index.ts';
import {
  DateField,
  Field,
  Form,
  FormError,
  FormGrid,
  Loaded,
  MultiChips,
  NumberField,
  SaveButton,
  SelectField,
  TextareaField,
  TextField,
  TimeField,
  TitledCard,
  useForm,
} from '../../../kit/index.ts';
import { firstDay, replacedFrom } from '../firstDay.ts';

/**
 * The position in this list is the stored day number, from 0 for Sunday to 6 for Saturday, so the
 * order must not change.
 */
const DAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;

export function WorkingWeek() {
  const { t } = useT();
  const query = useQuery('hr.settings');
  return (
    <TitledCard title={t('hr.setup.working_week')}>
      <Loaded query={query}>{(stored) => <WorkingWeekForm {...stored} />}</Loaded>
    </TitledCard>
  );
}

/**
 * The hours as the form holds them: grace and overtime are still text, the rest already has its
 * stored type.
 */
type TypedHours = Pick<WorkingHours, 'workdays' | 'day_start' | 'day_end'> &
  Record<'grace_minutes' | 'overtime_multiplier', string>;

/**
 * Turns typed hours into the numeric shape used for both comparing and saving. Text that
 * readNumber gives no number for becomes 0. The working days are copied, so the result does not
 * share an array with the form.
 */
function hoursOf({ workdays, day_start, day_end, grace_minutes, overtime_multiplier }: TypedHours) {
  return {
    workdays: [...workdays],
    day_start,
    day_end,
    grace_minutes: readNumber(grace_minutes) ?? 0,
    overtime_multiplier: readNumber(overtime_multiplier) ?? 0,
  };
}

function WorkingWeekForm({ settings, new_hours: newHours }: HrSettingsWithRules) {
  const { t } = useT();
  const { typed, stored } = useStartingLists();
  // Splits the chosen first day from the hours and gathers what firstDay and replacedFrom need.
  // The comparison runs on converted values, so a typed "15" equals a stored 15 and does not count
  // as new hours. Inside this function, typed means the remaining form values and hides the list
  // helper of the same name.
  const typedOf = ({ hours_from: chosen, ...typed }: TypedHours & { hours_from: string | null }) => ({
    chosen,
    isNew: !sameHours(hoursOf(typed), settings),
    earlier: settings.earlier_hours,
  });
  // Three kinds of answer matter to the callers: null hides the date field, an empty string is
  // reported as a missing date, and other text is the day to use.
  const startOf = (values: Parameters<typeof typedOf>[0]) => firstDay(newHours, typedOf(values));
  const form = useForm({
    initial: {
      workdays: [...settings.workdays],
      day_start: settings.day_start,
      day_end: settings.day_end,
      grace_minutes: String(settings.grace_minutes),
      overtime_multiplier: String(settings.overtime_multiplier),
      leave_year_start_month: settings.leave_year_start_month,
      employee_no_prefix: settings.employee_no_prefix,
      warn_days: String(settings.warn_days),
      onboarding_tasks: typed(settings.onboarding_tasks),
      offboarding_tasks: typed(settings.offboarding_tasks),
      /** Null until somebody chooses a day. */
      hours_from: null as string | null,
    },
    // An entry of false means the field has no error; a text is the message to show.
    check: (values) => ({
      workdays: values.workdays.length === 0 && t('errors.hr.choose_a_working_day'),
      hours_from: startOf(values) === '' && t('common.form.required'),
    }),
    // Order matters: hoursOf must follow the spread so its numbers replace the typed text, and the
    // keys after it replace the remaining raw values. A null first day is sent as undefined.
    save: (values) =>
      call('hr.saveSettings', {
        ...values,
        ...hoursOf(values),
        hours_from: startOf(values) ?? undefined,
        warn_days: readNumber(values.warn_days) ?? 0,
        onboarding_tasks: stored(values.onboarding_tasks),
        offboarding_tasks: stored(values.offboarding_tasks),
      }),
    done: t('hr.setup.saved'),
  });
  // The date field shows this derived day instead of the form's own value, which is null until
  // somebody chooses one.
  const hoursFrom = startOf(form.values);
  const replaced = replacedFrom(hoursFrom, typedOf(form.values));
  const monthName = dateTimeFormat(dateLocale(), { month: 'long', timeZone: 'UTC' });
  // Both the date and the formatter use UTC, so the computer's time zone cannot shift the month.
  // Index 0 gives 15 January 2000 and the value 1, index 11 gives December and 12.
  const months = Array.from({ length: 12 }, (_, index) => ({
    value: index + 1,
    label: monthName.format(Date.UTC(2000, index, 15)),
  }));

  // Working days are put in ascending order on each change, so the order of clicking leaves no
  // trace: adding 3 to 1 and 5 gives 1, 3, 5. The comparison function makes the sort numeric.
  return (
    <Form form={form}>
      <Field name="workdays" label={t('hr.setup.workdays')}>
        <MultiChips
          options={DAYS.map((day, value) => ({ value, label: t(`hr.day.${day}`) }))}
          value={form.values.workdays}
          onChange={(days) => form.set({ workdays: days.toSorted((a, b) => a - b) })}
        />
      </Field>
      <FormGrid columns={4}>
        <TimeField {...form.field('day_start')} label={t('hr.setup.day_start')} required />
        <TimeField {...form.field('day_end')} label={t('hr.setup.day_end')} required />
        <NumberField
          {...form.field('grace_minutes')}
          label={t('hr.setup.grace_minutes')}
          hint={t('hr.setup.grace_hint')}
          min={0}
          max={240}
          whole
        />
        <NumberField
          {...form.field('overtime_multiplier')}
          label={t('hr.setup.overtime_multiplier')}
          hint={t('hr.setup.overtime_hint')}
          min={0}
          max={5}
          required
        />
      </FormGrid>
      {hoursFrom !== null && (
        <DateField
          {...form.field('hours_from')}
          value={hoursFrom}
          label={t('hr.setup.hours_from')}
          hint={
            replaced ? t('hr.setup.replaces_later', { date: date(replaced) }) : t('hr.setup.hours_from_hint')
          }
          min={newHours?.earliest}
        />
      )}
      <FormGrid columns={3}>
        <SelectField
          {...form.field('leave_year_start_month')}
          label={t('hr.setup.leave_year_start')}
          options={months}
        />
        <TextField
          {...form.field('employee_no_prefix')}
          label={t('hr.setup.employee_no_prefix')}
          maxLength={10}
        />
        <NumberField
          {...form.field('warn_days')}
          label={t('hr.setup.warn_days')}
          hint={t('hr.setup.warn_hint')}
          min={0}
          max={365}
          whole
        />
      </FormGrid>
      <FormGrid>
        {(['onboarding_tasks', 'offboarding_tasks'] as const).map((name) => (
          <TextareaField
            key={name}
            {...form.field(name)}
            label={t(`hr.setup.${name}`)}
            hint={t('hr.setup.one_per_line')}
            rows={6}
          />
        ))}
      </FormGrid>
      <FormError form={form} />
      <div>
        <SaveButton form={form} />
      </div>
    </Form>
  );
}
