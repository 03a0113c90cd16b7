/*
 * Edits one report schedule, or sets up a new one, in a form dialog. The form's values drive what
 * is shown: the chosen report decides whether the account choice or the end-of-day options appear,
 * and the frequency decides which day field does. Fields out of sight keep their values in the
 * form, so saving works out again which of them apply before it sends anything. Deleting is
 * offered for an existing schedule only, and goes through its own call after a confirmation.
 */
import { Trash2 } from 'lucide-react';

import type { SchedulableReport } from '../../../../main/services/cycle/schedules/records.ts';
import type { ReportSchedule } from '../../../../main/services/reports/schedules/records.ts';
import { END_OF_DAY, eodParams } from '../../../../shared/reports/endOfDay.ts';
import { ACCOUNT_STATEMENT } from '../../../../shared/reports/report.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import {
  Button,
  Columns,
  FormDialog,
  NumberField,
  SelectField,
  TextField,
  TimeField,
  ToggleField,
  useAttempt,
  useForm,
} from '../../../kit/index.ts';
import { RecipientList } from '../RecipientList.tsx';
import { EndOfDayOptions } from './EndOfDayOptions.tsx';
import { StatementAccount } from './StatementAccount.tsx';
import { dayName, scheduledReportTitle } from './scheduleTexts.ts';

/**
 * The parent decides between editing and creating by giving or leaving out `schedule`. Its id goes
 * along with the save, and it is also what makes the delete button appear.
 */
type ScheduleDialogProps = {
  /** None for a new one. */
  schedule?: ReportSchedule;
  /** The end-of-day summary comes first. */
  reports: readonly SchedulableReport[];
  /**
   * Handed to the form rather than called here, so a save and a delete both close the dialog by
   * way of the form.
   */
  onClose: () => void;
};

/**
 * Choosing another report sets `report_key` and empties `params` in one change, because the params
 * of one report mean nothing to the next: a customer picked for a statement must not travel on
 * with a sales report.
 */
export function ScheduleDialog({ schedule, reports, onClose }: ScheduleDialogProps) {
  const translator = useT();
  const { t } = translator;
  const { attempt, busy } = useAttempt();
  // The defaults use `??` and not `||`, so a saved Sunday (0) and a saved `is_active` of false
  // survive. A day saved as null, as on a daily schedule, starts at 1, which gives Monday or the
  // first of the month if the frequency is changed later. `day_of_month` is held as text while it
  // is edited. The fixed report key counts only when `reports` is empty.
  const form = useForm({
    initial: {
      name: schedule?.name ?? '',
      report_key: schedule?.report_key ?? reports[0]?.key ?? 'sales_daily',
      frequency: schedule?.frequency ?? 'daily',
      day_of_week: schedule?.day_of_week ?? 1,
      day_of_month: String(schedule?.day_of_month ?? 1),
      time_of_day: schedule?.time_of_day ?? '21:00',
      email_recipients: schedule?.email_recipients ?? [],
      whatsapp_numbers: schedule?.whatsapp_numbers ?? [],
      is_active: schedule?.is_active ?? true,
      params: schedule?.params ?? {},
    },
    // The spread comes first so that the keys after it win over the raw form values. A weekly
    // schedule with day 3 and a leftover '15' for the month sends `day_of_week` 3 and
    // `day_of_month` null; a monthly one sends null and the number read from '15'.
    save(values) {
      const isEndOfDay = values.report_key === END_OF_DAY;
      // The end-of-day summary is sent as daily whatever the form still holds, since its frequency
      // field is hidden. Both days then become null too, as they depend on this value and not on
      // `values.frequency`.
      const frequency = isEndOfDay ? 'daily' : values.frequency;
      return call('notifications.saveSchedule', {
        ...values,
        id: schedule?.id,
        params: isEndOfDay ? eodParams(values.params) : values.params,
        frequency,
        day_of_week: frequency === 'weekly' ? values.day_of_week : null,
        day_of_month: frequency === 'monthly' ? readNumber(values.day_of_month) : null,
      });
    },
    done: t('settings.notifications.schedule_saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  const { values } = form;
  // The same test as in `save`, made here on the values being edited, so the fields change as soon
  // as another report is picked. Keep the two in step: a field hidden here must also be settled
  // there.
  const isEndOfDay = values.report_key === END_OF_DAY;

  // Asks first, then deletes. The id is a parameter because `schedule` may be undefined in this
  // scope; the button that calls this exists only when there is one.
  async function remove(id: number) {
    const deleted = await attempt(() => call('notifications.deleteSchedule', { id }), {
      ask: {
        title: t('settings.notifications.delete_schedule_title'),
        message: t('settings.notifications.delete_schedule_message'),
        confirmLabel: t('common.actions.delete'),
      },
      failed: t('settings.notifications.could_not_delete'),
    });
    // After a refusal or a failure the dialog stays open with its edits untouched.
    if (deleted) form.close();
  }

  return (
    <FormDialog
      form={form}
      size="lg"
      title={t(schedule ? 'settings.notifications.edit_schedule' : 'settings.notifications.new_schedule')}
      description={t('settings.notifications.schedule_dialog_description')}
      saveLabel={t('settings.notifications.save_schedule')}
      actions={
        schedule && (
          <Button
            type="button"
            variant="danger"
            icon={Trash2}
            loading={busy}
            onClick={() => remove(schedule.id)}
          >
            {t('common.actions.delete')}
          </Button>
        )
      }
    >
      <Columns>
        <TextField
          {...form.field('name')}
          required
          autoFocus
          maxLength={200}
          label={t('settings.notifications.name')}
          placeholder={t('settings.notifications.name_placeholder')}
        />
        <SelectField
          {...form.field('report_key')}
          onChange={(report_key) => form.set({ report_key, params: {} })}
          label={t('settings.notifications.report')}
          options={reports.map(({ key }) => ({
            value: key,
            label: scheduledReportTitle(translator, reports, key),
          }))}
        />
      </Columns>
      {values.report_key === ACCOUNT_STATEMENT && (
        <StatementAccount value={values.params} onChange={(params) => form.set({ params })} />
      )}
      <Columns least={180}>
        {!isEndOfDay && (
          <SelectField
            {...form.field('frequency')}
            label={t('settings.notifications.how_often')}
            options={[
              { value: 'daily', label: t('settings.notifications.every_day') },
              { value: 'weekly', label: t('settings.notifications.every_week') },
              { value: 'monthly', label: t('settings.notifications.every_month') },
            ]}
          />
        )}
        <TimeField
          {...form.field('time_of_day')}
          required
          label={t('settings.notifications.at')}
          hint={t('settings.notifications.at_hint')}
        />
        {!isEndOfDay && values.frequency === 'weekly' && (
          <SelectField
            {...form.field('day_of_week')}
            label={t('settings.notifications.day_of_week')}
            options={Array.from({ length: 7 }, (_, day) => ({ value: day, label: dayName(translator, day) }))}
          />
        )}
        {!isEndOfDay && values.frequency === 'monthly' && (
          <NumberField
            {...form.field('day_of_month')}
            required
            whole
            min={1}
            max={31}
            label={t('settings.notifications.day_of_month')}
            hint={t('settings.notifications.day_of_month_hint')}
          />
        )}
      </Columns>
      <RecipientList
        {...form.field('email_recipients')}
        kind="email"
        label={t('settings.notifications.email_to')}
      />
      <RecipientList
        {...form.field('whatsapp_numbers')}
        kind="number"
        label={t('settings.notifications.whatsapp_to')}
        hint={t('settings.notifications.whatsapp_to_hint')}
      />
      {isEndOfDay && (
        <EndOfDayOptions
          value={eodParams(values.params)}
          onChange={(params) => form.set({ params })}
          recipients={{
            email_recipients: values.email_recipients,
            whatsapp_numbers: values.whatsapp_numbers,
          }}
          name={values.name}
        />
      )}
      <ToggleField
        {...form.field('is_active')}
        label={t('settings.notifications.active')}
        hint={t('settings.notifications.active_hint')}
      />
    </FormDialog>
  );
}
