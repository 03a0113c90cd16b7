/*
 * Shows one gym customer in a drawer: standing and contact texts, three figures, the membership
 * history and recent check-ins. One query by customer id feeds everything except the visits, which
 * Visits fetches for itself once the member has loaded. The right to manage memberships is read
 * once here; it decides on the sell or renew block and is passed down to the history entries for
 * their own actions. A sale ends by navigating to the till with the id of the membership just
 * created.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { MemberDetail } from '../../../main/services/gym/records.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';
import { dateTime, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Columns, Drawer, Loaded, Row, Section, Stack, Stat } from '../../kit/index.ts';
import { Dotted, StandingTag } from './labels.tsx';
import { Membership } from './Membership.tsx';
import { SellMembership } from './SellMembership.tsx';
import { VisitOutcome } from './VisitOutcome.tsx';
import { WaitingForPayment } from './WaitingForPayment.tsx';

export function MemberDrawer({
  customerId,
  name,
  onClose,
}: {
  customerId: number;
  /**
   * Passed in beside the id so that the title can be shown before the query has answered.
   */
  name: string;
  onClose: () => void;
}) {
  const { t } = useT();
  const query = useQuery('gym.member', { customer_id: customerId });
  const mayManage = useApp((app) => app.can('gym.manage_memberships'));
  return (
    <Drawer width="min(640px, 100vw)" title={name} onClose={onClose}>
      <Loaded query={query}>
        {(member) => (
          <Stack>
            <Row>
              <StandingTag standing={member.standing} />
              <Dotted texts={[member.code, member.phone, member.email]} />
            </Row>
            <Columns least={150} gap="s">
              <Stat label={t('trades.gym.plan')} value={member.current?.plan_name ?? '—'} />
              <Stat label={t('trades.gym.days_left')} value={number(daysLeft(member))} />
              <Stat label={t('trades.gym.visits_30d')} value={number(member.visits_30d)} />
            </Columns>
            {mayManage && <MainAction member={member} />}
            <Section title={t('trades.gym.memberships')}>
              {member.history.length === 0 && <p className="gym-note">{t('trades.gym.no_membership')}</p>}
              {member.history.map((membership) => (
                <Membership
                  key={membership.id}
                  membership={membership}
                  current={member.current}
                  mayManage={mayManage}
                />
              ))}
            </Section>
            <Visits customerId={customerId} />
          </Stack>
        )}
      </Loaded>
    </Drawer>
  );
}

/** A cancelled membership lets nobody in, whenever it would have ended. */
function daysLeft({ current, standing }: MemberDetail): number {
  // With days_left at 12 this gives 12, but 0 once the standing is cancelled. Without a current
  // membership it is 0 as well.
  return current && standing !== 'cancelled' ? current.days_left : 0;
}

/**
 * A pending membership takes the place of the sell button, so no second sale is started from here
 * while one waits for payment. The dialog stands outside that choice: if the member reloads with
 * the new pending membership, the dialog stays mounted until it closes itself.
 */
function MainAction({ member }: { member: MemberDetail }) {
  const { t } = useT();
  const navigate = useNavigate();
  const [selling, setSelling] = useState(false);
  const { pending, standing } = member;
  const charge = (id: number) => navigate(chargeAtTillPath('gym_membership', id, 'full'));
  // Decides on the button's wording alone; the same dialog opens either way. A used_up or frozen
  // member reads "renew", an expired one "sell".
  const renews = standing !== 'none' && standing !== 'expired' && standing !== 'cancelled';
  return (
    <>
      {pending ? (
        <WaitingForPayment membership={pending} />
      ) : (
        <Row>
          <Button variant="primary" onClick={() => setSelling(true)}>
            {t(renews ? 'trades.gym.renew' : 'trades.gym.sell')}
          </Button>
        </Row>
      )}
      {selling && (
        <SellMembership member={member} onSold={({ id }) => charge(id)} onClose={() => setSelling(false)} />
      )}
    </>
  );
}

function Visits({ customerId }: { customerId: number }) {
  const { t } = useT();
  // The limit is a number of check-ins, not of days, so this list need not match the visits_30d
  // figure above.
  const visits = useQuery('gym.checkins', { customer_id: customerId, limit: 30 }).data ?? [];
  return (
    <Section title={t('trades.gym.visits')}>
      {visits.length === 0 ? (
        <p className="gym-note">{t('trades.gym.no_visits')}</p>
      ) : (
        <ul className="gym-lines">
          {visits.map((visit) => (
            <li key={visit.id}>
              <span>{dateTime(visit.checked_in_at)}</span>
              <span className="gym-main gym-note">{visit.reason}</span>
              <VisitOutcome visit={visit} />
            </li>
          ))}
        </ul>
      )}
    </Section>
  );
}
