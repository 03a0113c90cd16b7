/*
 * Shows the time logged on a project with its totals, and takes new entries. Everything is counted
 * in whole project logs held in the props; hours and minutes are put together into plain minutes
 * before they are checked or sent. A new entry reaches the drawer through show and a deletion
 * through act, and the totals are then added up again from the answered project.
 */
import { Clock, Trash2 } from 'lucide-react';
import { MAX_LOG_MINUTES } from '../../../shared/projects/projects.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { date, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import {
  Card,
  Checkbox,
  DateField,
  Form,
  IconButton,
  NumberField,
  RecordLines,
  Row,
  SaveButton,
  SelectField,
  useForm,
} from '../../kit/index.ts';
import { hours, type ProjectTabProps } from './projectTab.ts';

/**
 * The billable part is named only where it differs from the total. Logs of 90 billable and 30
 * other minutes give 120 in total and 90 billable; if all 120 were billable, the second text would
 * be left out.
 */
export function Time(props: ProjectTabProps) {
  const { project, act } = props;
  const { t } = useT();
  const mayLog = useApp((app) => app.can('project.log_time'));
  const mayDelete = useApp((app) => app.can('project.manage'));
  const total = minutesIn(project.time_logs);
  const billable = minutesIn(project.time_logs.filter((log) => log.billable));
  return (
    <>
      {mayLog && <LogTime {...props} />}
      <strong>
        {dotted(
          t('trades.projects.time_total', { time: hours(total) }),
          billable < total && `${t('trades.projects.billable')}: ${hours(billable)}`,
        )}
      </strong>
      <RecordLines items={project.time_logs}>
        {(log) => (
          <>
            <div>
              {dotted(log.user_name, log.task_title, !log.billable && t('trades.projects.not_billable'))}
              <small>{date(log.logged_on)}</small>
            </div>
            <bdi className="num">{hours(log.minutes)}</bdi>
            {mayDelete && (
              <IconButton
                icon={Trash2}
                variant="subtle"
                label={t('trades.projects.delete_time')}
                onClick={() => act(() => call('projects.deleteTime', { id: log.id }))}
              />
            )}
          </>
        )}
      </RecordLines>
    </>
  );
}

/**
 * Starts from 0, so a project without logs has a total of 0 minutes.
 */
const minutesIn = (logs: ProjectTabProps['project']['time_logs']) =>
  logs.reduce((sum, { minutes }) => sum + minutes, 0);

/**
 * 1 hour and 30 minutes give 90. A part without a readable number counts as 0, so 2 hours alone
 * give 120.
 */
const minutesOf = (typed: { hours: string; minutes: string }) =>
  (readNumber(typed.hours) ?? 0) * 60 + (readNumber(typed.minutes) ?? 0);

/** The time is the signed-in person's, at the project's rate. */
function LogTime({ project, show }: ProjectTabProps) {
  const { t } = useT();
  const form = useForm({
    // A function, so that today is worked out when the form asks for its first values.
    initial: () => ({
      hours: '',
      minutes: '',
      day: today(),
      task: '',
      billable: true,
    }),
    untracked: ['hours', 'minutes', 'day', 'task', 'billable'],
    // What is left in typed after the named fields are taken out is hours and minutes, just what
    // minutesOf needs.
    save: ({ day, task, billable, ...typed }) =>
      call('projects.logTime', {
        project_id: project.id,
        minutes: minutesOf(typed),
        logged_on: day,
        task_title: task,
        billable,
      }).then(show),
    failed: t('common.state.did_not_work'),
    // Only the time is emptied. Day, task and the billable mark stay for the next entry. The
    // return type is written out because form is used in its own initializer.
    onSaved: (): void => form.set({ hours: '', minutes: '' }),
  });
  const minutes = minutesOf(form.values);
  // The sum is checked, since each field can be within its own limit while both together are not:
  // 24 hours and 30 minutes make 1470 minutes. Empty fields give 0 and cannot be saved.
  const canSave = minutes >= 1 && minutes <= MAX_LOG_MINUTES;
  // A log names its task by title, not by id, so two tasks with the same title become one choice.
  const titles = new Set(project.tasks.map(({ title }) => title));

  return (
    <Card>
      <Form form={form} canSave={canSave}>
        <div className="field-bar">
          <NumberField {...form.field('hours')} label={t('trades.projects.hours')} min={0} max={24} />
          <NumberField
            {...form.field('minutes')}
            label={t('trades.projects.minutes')}
            min={0}
            max={MAX_LOG_MINUTES}
          />
          <DateField {...form.field('day')} happened label={t('trades.projects.day')} />
          <SelectField
            {...form.field('task')}
            className="wide"
            label={t('trades.projects.on_task')}
            options={[
              { value: '', label: t('trades.projects.general_work') },
              ...[...titles].map((title) => ({ value: title, label: title })),
            ]}
          />
        </div>
        <Row className="time-actions">
          <Checkbox
            label={t('trades.projects.billable')}
            checked={form.values.billable}
            onChange={(billable) => form.set({ billable })}
          />
          <SaveButton form={form} icon={Clock} disabled={!canSave}>
            {t('trades.projects.log_time')}
          </SaveButton>
        </Row>
      </Form>
    </Card>
  );
}
