import { Check } from 'lucide-react';
import type { CrmActivity } from '../../../main/services/crm/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dateTime, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { Button, RecordLines, Tag, useAttempt, useMinuteClock } from '../../kit/index.ts';

export function ActivityList({ items }: { items: readonly CrmActivity[] }) {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('crm.manage'));
  const { attempt } = useAttempt();
  // Draws the list again every minute, as follow-ups become overdue.
  useMinuteClock();
  const now = new Date().toISOString();
  const complete = (id: number) =>
    attempt(() => call('crm.completeActivity', { id }), { failed: t('common.state.did_not_work') });

  return (
    <RecordLines items={items} empty={t('trades.crm.no_activity')}>
      {({ id, kind, summary, due_at, done_at, ...about }) => (
        <>
          <div className="crm-activity">
            <p className="crm-text">
              <Tag>{t(`trades.crm.kind_${kind}`)}</Tag> <bdi>{storedText(summary)}</bdi>
            </p>
            <small>
              {dotted(about.customer_name, about.lead_title, about.user_name, dateTime(about.created_at))}
            </small>
            {due_at && (
              <small data-overdue={!done_at && due_at <= now ? '' : undefined}>
                {done_at
                  ? t('trades.crm.followed_up', { at: dateTime(done_at) })
                  : t('trades.crm.follow_up_due', { at: dateTime(due_at) })}
              </small>
            )}
          </div>
          {mayManage && due_at && !done_at && (
            <Button size="sm" icon={Check} onClick={() => complete(id)}>
              {t('trades.crm.done')}
            </Button>
          )}
        </>
      )}
    </RecordLines>
  );
}
