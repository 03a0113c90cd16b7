/*
 * Shows the gym's figures: counts at the top, a chart of visits by hour, and the members listed as
 * drifting. A single query feeds all of it, and `Loaded` hands the data to the function inside it.
 * Users who may manage memberships also get a button that queues payment reminders, which works
 * apart from that query.
 */
import { Bell } from 'lucide-react';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dateTime, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  ColumnChart,
  Columns,
  Loaded,
  Row,
  Stat,
  TitledCard,
  useAttempt,
  useToast,
} from '../../kit/index.ts';

export function Insights() {
  const { t } = useT();
  const query = useQuery('gym.insights');
  // Decides whether the reminder button is drawn; the figures themselves don't depend on it.
  const mayRemind = useApp((app) => app.can('gym.manage_memberships'));
  // The position in `by_hour` is the hour, so its first entry is midnight. Each column has its own
  // text, but only every third hour gets a label on the axis: 0, 3, 6 and so on, while 7 has none.
  // A member without a last visit reads as never having come.
  return (
    <Loaded query={query}>
      {({ active_members, renewals_due, expired_last_30d, visits_today, visits_30d, by_hour, drifting }) => (
        <>
          <Columns least={160}>
            <Stat label={t('trades.gym.stat.active')} value={number(active_members)} />
            <Stat
              label={t('trades.gym.stat.renewals_due')}
              value={number(renewals_due)}
              tone={renewals_due > 0 ? 'warn' : undefined}
            />
            <Stat label={t('trades.gym.stat.expired_30d')} value={number(expired_last_30d)} />
            <Stat
              label={t('trades.gym.stat.visits_today')}
              value={number(visits_today)}
              foot={t('trades.gym.stat.visits_30d', { count: visits_30d })}
            />
          </Columns>
          {mayRemind && <RemindNow />}
          <Columns least={380} className="gym-top">
            <TitledCard title={t('trades.gym.busy_hours')}>
              <ColumnChart
                label={t('trades.gym.busy_hours')}
                height={160}
                least={0}
                dir="ltr"
                columns={by_hour.map((value, hour) => ({
                  value,
                  text: `${hour}:00 · ${number(value)}`,
                  label: hour % 3 === 0 ? String(hour) : undefined,
                }))}
              />
            </TitledCard>
            <TitledCard title={t('trades.gym.drifting')} sub={t('trades.gym.drifting_hint')}>
              {drifting.length === 0 ? (
                <p className="gym-note">{t('trades.gym.nobody_drifting')}</p>
              ) : (
                <ul className="gym-lines">
                  {drifting.map(({ customer_id, name, last_visit_at }) => (
                    <li key={customer_id}>
                      <span className="gym-main">{name}</span>
                      <span className="gym-note">
                        {last_visit_at ? dateTime(last_visit_at) : t('trades.gym.never')}
                      </span>
                    </li>
                  ))}
                </ul>
              )}
            </TitledCard>
          </Columns>
        </>
      )}
    </Loaded>
  );
}

/**
 * Holds its own toast and attempt hooks, so that they are set up only for users who are shown the
 * button.
 */
function RemindNow() {
  const { t } = useT();
  const { push } = useToast();
  const { attempt } = useAttempt();
  // The toast waits for the answer, because its count is the number of reminders that were queued.
  // If the call fails, the function stops before the toast and `attempt` shows the failure message
  // instead. A count of 0 is still reported as a success.
  async function remind() {
    const { queued } = await call('gym.remindDues');
    push({ title: t('trades.gym.reminders_queued', { count: queued }), level: 'success' });
  }
  return (
    <Row>
      <Button icon={Bell} onClick={() => attempt(remind, { failed: t('trades.gym.remind_failed') })}>
        {t('trades.gym.remind_now')}
      </Button>
      <span className="gym-note">{t('trades.gym.remind_hint')}</span>
    </Row>
  );
}
