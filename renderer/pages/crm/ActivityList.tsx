/*
 * Shows CRM activities as lines, with who and when, the state of any follow-up and the buttons
 * that fit. The presence of onOpenLead switches between two uses: with it, lines also carry the
 * phone number and a way to the lead or customer; without it, just the activity itself. Follow-ups
 * are marked overdue against the clock at each drawing.
 */
import { Check } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { CrmActivity } from '../../../main/services/crm/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dateTime, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { storedText } from '../../core/refusals.ts';
import { Button, RecordLines, Tag, useAttempt, useMinuteClock } from '../../kit/index.ts';

type Props = {
  items: readonly CrmActivity[];
  /** For a list of several customers, which then says how to reach them. */
  onOpenLead?: (id: number) => void;
};

export function ActivityList({ items, onOpenLead }: Props) {
  const { t } = useT();
  // Controls just the button that completes a follow-up; the lines are shown either way.
  const mayManage = useApp((app) => app.can('crm.manage'));
  const { attempt } = useAttempt();
  const navigate = useNavigate();
  // Draws the list again every minute, as follow-ups become overdue.
  useMinuteClock();
  // Taken anew at each drawing, so the minute clock's redraws move it on. It is compared with
  // due_at as text, which follows time order just while both are ISO strings in UTC of the same
  // form. A follow-up due at this very moment counts as overdue, and a completed one doesn't,
  // however late it was done.
  const now = new Date().toISOString();
  // Takes the id alone and changes nothing locally, so a line still reads as due until the list
  // passes in an item with done_at set.
  const complete = (id: number) =>
    attempt(() => call('crm.completeActivity', { id }), { failed: t('common.state.did_not_work') });

  // A line has at most one button that leads elsewhere: the lead if there is one, otherwise the
  // customer, provided that the user may open that page. The completing button needs a due time
  // and no done time, so a plain logged contact has none. lead_id is tested again inside the click
  // handler because the type isn't narrowed there.
  return (
    <RecordLines items={items} empty={t('trades.crm.no_activity')}>
      {({ id, kind, summary, due_at, done_at, ...about }) => (
        <>
          <div className="crm-activity">
            <p className="crm-text">
              <Tag>{t(`trades.crm.kind_${kind}`)}</Tag> <bdi>{storedText(summary)}</bdi>
            </p>
            <small>
              {dotted(
                about.customer_name,
                onOpenLead && about.customer_phone,
                about.lead_title,
                about.user_name,
                dateTime(about.created_at),
              )}
            </small>
            {due_at && (
              <small data-overdue={!done_at && due_at <= now ? '' : undefined}>
                {done_at
                  ? t('trades.crm.followed_up', { at: dateTime(done_at) })
                  : t('trades.crm.follow_up_due', { at: dateTime(due_at) })}
              </small>
            )}
          </div>
          {onOpenLead && about.lead_id && (
            <Button size="sm" onClick={() => about.lead_id && onOpenLead(about.lead_id)}>
              {t('trades.crm.open_lead')}
            </Button>
          )}
          {onOpenLead && !about.lead_id && mayOpen(`/customers/${about.customer_id}`) && (
            <Button size="sm" onClick={() => navigate(`/customers/${about.customer_id}`)}>
              {t('trades.crm.open_customer')}
            </Button>
          )}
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
