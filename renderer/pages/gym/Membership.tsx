/*
 * Draws one membership as a card: plan, number, period, price, visits used and the sale it came
 * from. Below that come the actions still open to it, shown to those who may manage memberships
 * and not for a cancelled one. Which actions appear depends on the stored status, the standing,
 * the gym_pro module and how the membership relates to the member's current one. Each action sends
 * a call with the membership's id, except charging, which navigates to the till.
 */
import { Receipt, Snowflake } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { GymMembership } from '../../../main/services/gym/records.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { SaleLink } from '../../features/tradeWork/index.ts';
import { Actions, Card, ReasonDialog, Row, Stack, singlePress, Toggle, useAttempt } from '../../kit/index.ts';
import { Dotted, StandingTag } from './labels.tsx';

type Props = {
  /**
   * The entry this card is about; it may be the current one itself, an older one or a renewal that
   * has yet to start.
   */
  membership: GymMembership;
  /** The one that decides whether the member is let in. */
  current: GymMembership | null;
};

/** One membership in a member's history, with what can still be done to it. */
export function Membership({ membership, current, mayManage }: Props & { mayManage: boolean }) {
  const { t } = useT();
  // A null limit means visits are not counted against a maximum, so the "used" text is dropped.
  // The test is against null and not for truth, so a limit of 0 would still be shown.
  const { starts_on, ends_on, visit_limit: limit, visits_used: used, cancelled_reason } = membership;
  return (
    <Card>
      <Stack gap="s">
        <Row>
          <strong className="gym-main">
            <Dotted texts={[membership.plan_name, membership.membership_no]} />
          </strong>
          <StandingTag standing={membership.standing} />
        </Row>
        <Row className="gym-note">
          <Dotted
            texts={[
              `${date(starts_on)} – ${date(ends_on)}`,
              money(membership.price_paid),
              limit !== null && t('trades.gym.visits_used', { used, limit }),
            ]}
          />
          <SaleLink saleId={membership.sale_id} />
        </Row>
        {cancelled_reason && <p className="gym-note">{storedText(cancelled_reason)}</p>}
        {mayManage && membership.status !== 'cancelled' && (
          <MembershipActions membership={membership} current={current} />
        )}
      </Stack>
    </Card>
  );
}

/**
 * Rendered for a membership that is not cancelled, which is why the cancel item below carries no
 * condition. Freezing needs the module, an active status, a standing other than expired and no
 * renewal: a membership that starts the day after the current one ends gets no freeze item, while
 * the current one, starting before its own end, does.
 */
function MembershipActions({ membership, current }: Props) {
  const { t } = useT();
  const navigate = useNavigate();
  const pro = useApp((app) => app.moduleOn('gym_pro'));
  const { attempt } = useAttempt();
  const [cancelling, setCancelling] = useState(false);
  // Both are needed: a membership can have the status active while its standing is already
  // expired, and then it must not be frozen.
  const { id, status, standing } = membership;
  const failed = t('trades.update_failed');
  // To pause a renewal stops nothing: the member would lose days of the one that runs.
  const isRenewal = current !== null && membership.starts_on > current.ends_on;
  // Returns a click handler and does not send at once, so it can be called while rendering.
  // singlePress wraps the attempt to keep a double click from sending the change twice.
  const send = (channel: 'gym.freeze' | 'gym.unfreeze') =>
    singlePress(() => attempt(() => call(channel, { id }), { failed }));
  return (
    <Row className="gym-membership-actions">
      <Toggle
        label={t('trades.gym.auto_renew')}
        checked={membership.auto_renew === 1}
        onChange={(on) => attempt(() => call('gym.setAutoRenew', { id, on }), { failed })}
      />
      <span className="push" />
      <Actions
        size="sm"
        menu={false}
        items={[
          status === 'pending' && {
            label: t('common.charge_at_till'),
            icon: Receipt,
            primary: true,
            // Paying happens at the till; nothing is changed on the membership here.
            onClick: () => navigate(chargeAtTillPath('gym_membership', id, 'full')),
          },
          pro &&
            status === 'active' &&
            standing !== 'expired' &&
            !isRenewal && {
              label: t('trades.gym.freeze'),
              icon: Snowflake,
              onClick: send('gym.freeze'),
            },
          pro && status === 'frozen' && { label: t('trades.gym.unfreeze'), onClick: send('gym.unfreeze') },
          { label: t('trades.gym.cancel'), onClick: () => setCancelling(true) },
        ]}
      />
      {cancelling && (
        <ReasonDialog
          title={t('trades.gym.cancel_title', { plan: membership.plan_name })}
          label={t('trades.gym.cancel_reason')}
          confirmLabel={t('trades.gym.cancel')}
          failed={failed}
          onConfirm={(reason) => call('gym.cancel', { id, reason })}
          onClose={() => setCancelling(false)}
        >
          {t(status === 'pending' ? 'trades.gym.cancel_pending_message' : 'trades.gym.cancel_message')}{' '}
          <SaleLink saleId={membership.sale_id} />
        </ReasonDialog>
      )}
    </Row>
  );
}
