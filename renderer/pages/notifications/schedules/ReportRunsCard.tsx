/*
 * Shows up to 15 report runs as rows that open to reveal their details. The card owns the query
 * and the id of the open row, and each row only reports clicks. A row's badge sums up the run from
 * its status and delivery counts, and its body adds the figures, the checks and the errors by
 * recipient.
 */
import { ChevronDown, CircleCheck, RefreshCw } from 'lucide-react';
import { useState } from 'react';

import type { ReportRun } from '../../../../main/services/reports/schedules/records.ts';
import { date, dateTime, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { storedText } from '../../../core/refusals.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { Badge, Button, EmptyState, Icon, Loaded, TableSkeleton, Tag } from '../../../kit/index.ts';
import { CheckList } from './CheckList.tsx';

/** The latest end-of-day summaries, with their checks and what became of each message. */
export function ReportRunsCard() {
  const { t } = useT();
  const query = useQuery('notifications.reportRuns', { limit: 15 });
  // A single id means at most one row is open; null means none. Because it is an id and not a
  // position, the same run stays open when a refresh puts newer ones above it.
  const [openId, setOpenId] = useState<number | null>(null);
  return (
    <SettingsCard
      title={t('settings.notifications.runs.title')}
      description={t('settings.notifications.runs.description')}
      action={
        <Button type="button" size="sm" icon={RefreshCw} onClick={query.refresh}>
          {t('settings.notifications.runs.refresh')}
        </Button>
      }
    >
      <Loaded query={query} waiting={<TableSkeleton rows={3} cols={4} />}>
        {(runs) =>
          runs.length > 0 ? (
            <ul className="settings-entries">
              {runs.map((run) => (
                <Run
                  key={run.id}
                  run={run}
                  open={run.id === openId}
                  onToggle={() => setOpenId(run.id === openId ? null : run.id)}
                />
              ))}
            </ul>
          ) : (
            <EmptyState
              icon={CircleCheck}
              title={t('settings.notifications.runs.empty_title')}
              message={t('settings.notifications.runs.empty_message')}
            />
          )
        }
      </Loaded>
    </SettingsCard>
  );
}

/**
 * Holds no state; the card decides whether it is open. The body is rendered only while open, so
 * closed rows cost just their heading.
 */
function Run({ run, open, onToggle }: { run: ReportRun; open: boolean; onToggle: () => void }) {
  const { t } = useT();
  const { summary, checks } = run;
  // Counts warnings and errors together for the badge in the heading. The opened body lists every
  // check, so it can show more lines than this number.
  const notes = checks.filter(({ status }) => status !== 'ok').length;
  const errors = run.delivery.errors.map(({ recipient, error }) => `${recipient}: ${storedText(error)}`);
  // Used for the run's own error and passed directly to errors.map, so the text has to serve as
  // the React key. The index that map also passes is ignored.
  const problem = (text: string) => (
    <p key={text} className="settings-note" data-tone="bad">
      <bdi>{text}</bdi>
    </p>
  );
  // The figures depend on net being a number and not on its being truthy, so a day with a net of 0
  // still shows them. A missing transaction count is shown as 0.
  return (
    <li>
      <button type="button" className="run-head" aria-expanded={open} onClick={onToggle}>
        <span className="settings-entry-name">{run.name}</span>
        {summary?.date && <span className="settings-note">{date(summary.date)}</span>}
        {run.is_test && <Tag tone="info">{t('settings.notifications.runs.test')}</Tag>}
        <Outcome {...run} />
        {notes > 0 && <Badge tone="warn">{t('settings.notifications.runs.notes', { count: notes })}</Badge>}
        <span className="settings-note settings-entry-end">{dateTime(run.created_at)}</span>
        <Icon icon={ChevronDown} />
      </button>
      {open && (
        <>
          {typeof summary?.net === 'number' && (
            <p>
              {t('settings.notifications.runs.figures', {
                net: money(summary.net),
                count: summary.transactions ?? 0,
              })}
            </p>
          )}
          {run.error && problem(storedText(run.error))}
          <CheckList checks={checks} />
          {errors.map(problem)}
        </>
      )}
    </li>
  );
}

/**
 * Picks one badge per run, and the order of the tests is the rule: the run's own status comes
 * first, then failed messages, then waiting ones. The delivery counts matter only when the status
 * is none of those named here.
 */
function Outcome({ status, delivery: { sent, waiting, failed } }: ReportRun) {
  const { t } = useT();
  // Both statuses are also endings of text keys, so adding another to this condition needs a
  // matching translation.
  if (status === 'failed' || status === 'held')
    return <Badge tone="bad">{t(`settings.notifications.runs.${status}`)}</Badge>;
  if (status === 'empty') return <Badge tone="warn">{t('settings.notifications.runs.nobody')}</Badge>;
  // Failures hide everything milder: with 3 sent, 1 waiting and 1 failed, the badge says 1
  // undelivered.
  if (failed > 0)
    return <Badge tone="bad">{t('settings.notifications.runs.undelivered', { count: failed })}</Badge>;
  if (waiting > 0)
    return <Badge tone="info">{t('settings.notifications.runs.waiting', { count: waiting })}</Badge>;
  // Reached only when no message has failed or is waiting, so the number sent is the whole result.
  return <Badge tone="ok">{t('settings.notifications.runs.delivered', { count: sent })}</Badge>;
}
