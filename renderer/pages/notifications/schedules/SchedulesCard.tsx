/*
 * Lists the report schedules in a settings card, with a button on each to send it at once and a
 * dialog to add or edit one. A single query supplies both the schedules and the reports that can
 * be scheduled; the reports give the entries their titles and the dialog its choices. Which dialog
 * is open, if any, is kept in one state value that the entries, the add button and the dialog's
 * closing all set.
 */
import { Bell, Plus, Send } from 'lucide-react';

import type { ReportSchedule } from '../../../../main/services/reports/schedules/records.ts';
import { call } from '../../../core/calls.ts';
import { dateTime } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  Button,
  EmptyState,
  Loaded,
  Row,
  StatusBadge,
  singlePress,
  TableSkeleton,
  Tag,
  useAttempt,
  useEditedRow,
} from '../../../kit/index.ts';
import { ScheduleDialog } from './ScheduleDialog.tsx';
import { describeSchedule, scheduledReportTitle } from './scheduleTexts.ts';
import './schedules.css';

export function SchedulesCard() {
  const translator = useT();
  const { t } = translator;
  const { attempt } = useAttempt();
  const overview = useQuery('notifications.schedules');
  // Holds the schedule being edited, 'new' for a blank dialog, or null for none. 'new' is turned
  // into an undefined `schedule` before it reaches the dialog.
  const [edited, setEdited] = useEditedRow<ReportSchedule, 'new'>(overview.data?.schedules);
  // Empty until the query has data. The add button stays disabled for that time, so a new schedule
  // is not begun without reports to choose from.
  const reports = overview.data?.reports ?? [];

  // Takes no notice of `is_active`: the button is there on inactive schedules as well. Success is
  // reported as queued, not as delivered.
  const sendNow = (id: number) =>
    attempt(() => call('notifications.runSchedule', { id }), {
      done: t('settings.notifications.report_queued'),
      failed: t('settings.notifications.could_not_send'),
    });

  // The name is itself the button that opens the dialog. A schedule without a `last_run_at` says
  // that it was never sent, in place of a date.
  const entry = (schedule: ReportSchedule) => (
    <li key={schedule.id}>
      <Row>
        <button
          type="button"
          className="schedule-name settings-entry-name"
          onClick={() => setEdited(schedule)}
        >
          {schedule.name}
        </button>
        <Tag>{scheduledReportTitle(translator, reports, schedule.report_key)}</Tag>
        {!schedule.is_active && <StatusBadge status="inactive" />}
        <Button
          type="button"
          size="sm"
          icon={Send}
          className="settings-entry-end"
          onClick={singlePress(() => sendNow(schedule.id))}
        >
          {t('settings.notifications.send_now')}
        </Button>
      </Row>
      <p className="settings-note">
        {describeSchedule(translator, schedule)}
        {' · '}
        {schedule.last_run_at
          ? t('settings.notifications.last_sent', { when: dateTime(schedule.last_run_at) })
          : t('settings.notifications.never_sent')}
      </p>
    </li>
  );

  return (
    <>
      <SettingsCard
        title={t('settings.notifications.schedules_title')}
        description={t('settings.notifications.schedules_description')}
        footer={
          <Button type="button" icon={Plus} disabled={!overview.data} onClick={() => setEdited('new')}>
            {t('settings.notifications.new_schedule')}
          </Button>
        }
      >
        <Loaded query={overview} waiting={<TableSkeleton rows={3} cols={3} />}>
          {({ schedules }) =>
            schedules.length > 0 ? (
              <ul className="settings-entries">{schedules.map(entry)}</ul>
            ) : (
              <EmptyState
                icon={Bell}
                title={t('settings.notifications.schedules_empty_title')}
                message={t('settings.notifications.schedules_empty_message')}
              />
            )
          }
        </Loaded>
      </SettingsCard>
      {edited && (
        <ScheduleDialog
          schedule={edited === 'new' ? undefined : edited}
          reports={reports}
          onClose={() => setEdited(null)}
        />
      )}
    </>
  );
}
