/*
 * Offers the steps that end, resume or erase a person's employment record, depending on whether
 * they have left and what the user may do. One state value names the open dialog, so two can't be
 * open together. Each dialog is mounted when opened and therefore starts from the employee's
 * current values. The export needs no dialog and runs straight from the menu. Offboarding and
 * correcting a last day share one dialog, which tells the two apart by the status.
 */
import { useState } from 'react';
import type { Employee } from '../../../../main/services/hr/records.ts';
import { EXIT_REASONS, type ExitReason } from '../../../../shared/hr/people.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { useT } from '../../../core/language.ts';
import { useLeavingHint } from '../../../features/staff/index.ts';
import {
  Actions,
  DateField,
  FormDialog,
  FormGrid,
  ReasonDialog,
  SelectField,
  TextareaField,
  ToggleField,
  useAttempt,
  useForm,
  useSavedFile,
} from '../../../kit/index.ts';

/** Offboarding, rehiring, and the export and erasure of a person's data. */
export function EmployeeActions({ employee, onForgotten }: { employee: Employee; onForgotten: () => void }) {
  const { t } = useT();
  const sensitive = useApp((app) => app.can('hr.sensitive'));
  const reportSaved = useSavedFile();
  const { attempt, busy } = useAttempt();
  const [dialog, setDialog] = useState<'offboard' | 'rehire' | 'forget' | null>(null);
  const close = () => setDialog(null);
  const { user_id } = employee;
  // Rehiring needs a person who has left. Erasing needs that and the permission for sensitive
  // data, while the export needs the permission alone.
  const hasLeft = employee.status === 'left';
  const failed = t('common.state.did_not_work');
  // The second argument follows the dialog, so the hint is asked for only while the erasure is
  // being confirmed. OffboardDialog asks for its own.
  const leaving = useLeavingHint(user_id, dialog === 'forget');

  // The call is awaited before anything is reported, so a failed export throws into attempt, which
  // shows the failure text instead.
  const exportData = async () =>
    reportSaved(await call('hr.exportData', { user_id }), { title: t('hr.employee.exported') });

  return (
    <>
      <Actions
        items={[
          hasLeft && { label: t('hr.employee.rehire'), onClick: () => setDialog('rehire') },
          {
            label: hasLeft ? t('hr.employee.change_last_day') : t('hr.employee.offboard'),
            // The same dialog opens under both labels. It reads the status again to choose its
            // title, limits and fields.
            onClick: () => setDialog('offboard'),
          },
          sensitive && {
            label: t('hr.employee.export_data'),
            disabled: busy,
            onClick: () => attempt(exportData, { failed }),
          },
          hasLeft &&
            sensitive && { label: t('hr.employee.forget'), danger: true, onClick: () => setDialog('forget') },
        ]}
      />
      {dialog === 'offboard' && <OffboardDialog employee={employee} onClose={close} />}
      {dialog === 'rehire' && <RehireDialog employee={employee} onClose={close} />}
      {dialog === 'forget' && (
        <ReasonDialog
          title={t('hr.forget.title')}
          label={t('hr.forget.reason')}
          confirmLabel={t('hr.forget.confirm')}
          done={t('hr.forget.done')}
          onConfirm={(reason) => call('hr.forget', { user_id, reason }).then(onForgotten)}
          onClose={close}
        >
          {t('hr.forget.explained')} {leaving}
        </ReasonDialog>
      )}
    </>
  );
}

/** Whoever gave notice has a last day already, and is offboarded again once it has come. Later, it can be corrected. */
function OffboardDialog({ employee, onClose }: { employee: Employee; onClose: () => void }) {
  const { t } = useT();
  const { user_id, status, end_date, exit_reason, exit_notes, sensitive_hidden } = employee;
  const hasLeft = status === 'left';
  const form = useForm({
    // Values from an earlier notice are kept, and a person without one starts with today and a
    // resignation. Notes are filled in only together with an exit reason. Access is set to be
    // disabled for somebody who is leaving, but not when the last day is merely corrected, where
    // the toggle isn't drawn and false is sent.
    initial: () => ({
      end_date: end_date ?? today(),
      reason: exit_reason ?? ('resigned' as ExitReason),
      notes: (exit_reason && exit_notes) || '',
      disable_access: !hasLeft,
    }),
    // Empty notes are sent as null when the user could see the sensitive details, since the box
    // then really was empty or was emptied. When they were hidden, undefined is sent, because an
    // empty box says nothing about notes the user was never shown.
    save: ({ notes, ...values }) =>
      call('hr.offboard', { ...values, user_id, notes: notes || (sensitive_hidden ? undefined : null) }),
    done: hasLeft ? t('hr.employee.saved') : t('hr.offboard.done'),
    onClose,
  });
  // The hint follows the toggle: it is asked for while access is to be disabled, and not once the
  // user switches that off.
  const leaving = useLeavingHint(user_id, form.values.disable_access);
  return (
    <FormDialog
      form={form}
      title={hasLeft ? t('hr.employee.change_last_day') : t('hr.offboard.title')}
      saveLabel={hasLeft ? undefined : t('hr.offboard.confirm')}
    >
      {!hasLeft && <p className="muted">{t('hr.offboard.explained')}</p>}
      <FormGrid>
        <DateField
          {...form.field('end_date')}
          max={hasLeft ? today() : undefined}
          label={t('hr.field.end_date')}
          required
        />
        <SelectField
          {...form.field('reason')}
          label={t('hr.offboard.reason')}
          options={EXIT_REASONS.map((value) => ({ value, label: t(`hr.exit.${value}`) }))}
        />
      </FormGrid>
      <TextareaField {...form.field('notes')} label={t('hr.offboard.notes')} rows={3} maxLength={2000} />
      {!hasLeft && (
        <ToggleField
          {...form.field('disable_access')}
          label={t('hr.offboard.disable_access')}
          hint={leaving}
        />
      )}
    </FormDialog>
  );
}

/**
 * Asks for the first day back. Somebody who started three years ago and was offboarded today is
 * offered the old start date, whereas with a last day of yesterday or earlier the field shows
 * today. Today is also used when no start date is on record.
 */
function RehireDialog({ employee, onClose }: { employee: Employee; onClose: () => void }) {
  const { t } = useT();
  const { user_id, end_date, start_date } = employee;
  const form = useForm({
    // Whoever was offboarded only today has been here all along.
    initial: () => ({ start_date: (end_date === today() && start_date) || today() }),
    untracked: ['start_date'],
    save: (values) => call('hr.rehire', { ...values, user_id }),
    done: t('hr.employee.saved'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('hr.employee.rehire')}
      description={employee.full_name}
      saveLabel={t('hr.employee.rehire')}
    >
      <DateField
        {...form.field('start_date')}
        label={t('hr.field.start_date')}
        hint={t('hr.employee.rehire_hint')}
        required
        autoFocus
      />
    </FormDialog>
  );
}
