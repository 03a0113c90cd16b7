/*
 * Displays goals in a table where progress, and for other people's goals also status, can be
 * changed in place. Both kinds of edit go through one update function that reports a failed save
 * with a toast. The caller supplies the rows and, if it has one, the query behind them. The `mine`
 * flag switches the table between a person's own view and the one that covers several people.
 */
import { Target } from 'lucide-react';
import type { Goal } from '../../../../main/services/hr/performance/records.ts';
import { isOneOf } from '../../../../shared/hr/people.ts';
import { GOAL_STATUSES, type GoalStatus } from '../../../../shared/hr/performance.ts';
import { LARGEST_AMOUNT } from '../../../../shared/money.ts';
import { call } from '../../../core/calls.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Badge, List, type ListProps, ProgressBar, Select, useAttempt } from '../../../kit/index.ts';
import { FigureInput } from '../FigureInput.tsx';

/**
 * Badge colours for the read-only status. Missed and dropped goals share the neutral tone, and
 * each goal status needs an entry because statusCell looks it up directly.
 */
const GOAL_TONE = { open: 'info', achieved: 'ok', missed: 'neutral', dropped: 'neutral' } as const;

type GoalTableProps = Pick<ListProps<Goal>, 'rows' | 'query'> & {
  /** The signed-in person's own goals: without names, and with a status that they cannot change. */
  mine?: boolean;
};

export function GoalTable({ mine, ...list }: GoalTableProps) {
  const { t } = useT();
  const { attempt } = useAttempt();
  // Sends the id with only the field that changed: setting progress to 40 on goal 7 sends { id: 7,
  // progress: 40 } and leaves status out of the call.
  const update = (id: number, change: { progress?: number; status?: GoalStatus }) =>
    attempt(() => call('performance.updateGoal', { id, ...change }), {
      failed: t('common.toast.could_not_save'),
    });

  // Progress can be edited only while the goal is open, in both views. A null target shows just
  // the unit. A target of 0 still prints as "/ 0" but gets no bar, since a bar needs a maximum
  // above zero; the ternary also keeps React from printing that 0 a second time.
  function progressCell({ id, title, progress, target, unit, status }: Goal) {
    const label = `${t('hr.performance.progress')}: ${title}`;
    return (
      <div className="hr-progress">
        <FigureInput
          aria-label={label}
          stored={progress}
          max={LARGEST_AMOUNT}
          disabled={status !== 'open'}
          save={(figure) => update(id, { progress: figure })}
        />
        <span className="muted">
          {target !== null && `/ ${number(target)} `}
          {unit}
        </span>
        {target ? <ProgressBar label={label} value={progress} max={target} /> : null}
      </div>
    );
  }

  // A person sees the status of their own goals as a badge; in the other view it is a select that
  // saves as soon as it changes. The value of a DOM select is a plain string, so isOneOf checks it
  // against the known statuses and narrows its type before the update.
  function statusCell({ id, title, status }: Goal) {
    if (mine) return <Badge tone={GOAL_TONE[status]}>{t(`hr.goal_status.${status}`)}</Badge>;
    return (
      <Select
        className="hr-cell-select"
        aria-label={`${t('hr.field.status')}: ${title}`}
        value={status}
        onChange={({ target }) =>
          isOneOf(GOAL_STATUSES, target.value) && update(id, { status: target.value })
        }
      >
        {GOAL_STATUSES.map((value) => (
          <option key={value} value={value}>
            {t(`hr.goal_status.${value}`)}
          </option>
        ))}
      </Select>
    );
  }

  // In the `mine` view the name column becomes false in the columns list, paging is not named, and
  // the empty message is a hint to the person.
  return (
    <List
      {...list}
      label={t('hr.performance.goals')}
      pagedAs={mine ? undefined : 'goals'}
      empty={{
        icon: Target,
        title: t('hr.performance.no_goals'),
        message: t(mine ? 'hr.me.goals_hint' : 'hr.performance.no_goals_message'),
      }}
      columns={[
        !mine && { title: t('hr.field.name'), field: 'full_name' },
        { title: t('hr.performance.goal'), field: 'title', sub: ({ description }) => description },
        { title: t('hr.performance.progress'), field: 'progress', phone: 'bare', cell: progressCell },
        { title: t('hr.performance.due'), field: 'due_date', as: 'date' },
        { title: t('hr.field.status'), field: 'status', phone: 'bare', cell: statusCell },
      ]}
    />
  );
}
