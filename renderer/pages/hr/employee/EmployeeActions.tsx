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
  const [dialog, setDialog] = useState<'offboard' | 'lastDay' | 'rehire' | 'forget' | null>(null);
  const close = () => setDialog(null);
  const { user_id } = employee;
  const hasLeft = employee.status === 'left';
  const failed = t('common.state.did_not_work');
  const leaving = useLeavingHint(user_id, dialog === 'forget');

  const exportData = async () =>
    reportSaved(await call('hr.exportData', { user_id }), { title: t('hr.employee.exported') });

  return (
    <>
      <Actions
        items={[
          !hasLeft && { label: t('hr.employee.offboard'), onClick: () => setDialog('offboard') },
          hasLeft && { label: t('hr.employee.rehire'), onClick: () => setDialog('rehire') },
          hasLeft && { label: t('hr.employee.change_last_day'), onClick: () => setDialog('lastDay') },
          sensitive && {
            label: t('hr.employee.export_data'),
            disabled: busy,
            onClick: () => attempt(exportData, { failed }),
          },
          hasLeft &&
            sensitive && { label: t('hr.employee.forget'), danger: true, onClick: () => setDialog('forget') },
        ]}
      />
      {dialog === 'offboard' && <OffboardDialog userId={user_id} onClose={close} />}
      {dialog === 'lastDay' && <LastDayDialog employee={employee} onClose={close} />}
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

function OffboardDialog({ userId, onClose }: { userId: number; onClose: () => void }) {
  const { t } = useT();
  const form = useForm({
    initial: () => ({ end_date: today(), reason: 'resigned' as ExitReason, notes: '', disable_access: true }),
    save: (values) => call('hr.offboard', { ...values, user_id: userId }),
    done: t('hr.offboard.done'),
    onClose,
  });
  const leaving = useLeavingHint(userId, form.values.disable_access);
  return (
    <FormDialog form={form} title={t('hr.offboard.title')} saveLabel={t('hr.offboard.confirm')}>
      <p className="muted">{t('hr.offboard.explained')}</p>
      <FormGrid>
        <DateField {...form.field('end_date')} label={t('hr.field.end_date')} required />
        <SelectField
          {...form.field('reason')}
          label={t('hr.offboard.reason')}
          options={EXIT_REASONS.map((value) => ({ value, label: t(`hr.exit.${value}`) }))}
        />
      </FormGrid>
      <TextareaField {...form.field('notes')} label={t('hr.offboard.notes')} rows={3} maxLength={2000} />
      <ToggleField {...form.field('disable_access')} label={t('hr.offboard.disable_access')} hint={leaving} />
    </FormDialog>
  );
}

/** Of somebody who has left: pay and leave count up to it. Whoever stays on after all is rehired. */
function LastDayDialog({ employee, onClose }: { employee: Employee; onClose: () => void }) {
  const { t } = useT();
  const { user_id, end_date, exit_reason } = employee;
  const form = useForm({
    initial: { end_date: end_date ?? today() },
    save: (values) =>
      call('hr.offboard', {
        ...values,
        user_id,
        reason: exit_reason ?? 'other',
        disable_access: false,
      }),
    done: t('hr.employee.saved'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('hr.employee.change_last_day')}
      description={employee.full_name}
    >
      <DateField
        {...form.field('end_date')}
        max={today()}
        label={t('hr.field.end_date')}
        required
        autoFocus
      />
    </FormDialog>
  );
}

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
