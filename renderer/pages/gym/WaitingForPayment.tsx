/*
 * Tells which plan is waiting and for what amount, and leads to the till to charge it in full. It
 * changes nothing itself: the membership's id is carried in the path it navigates to.
 */
import { Receipt } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { GymMembership } from '../../../main/services/gym/records.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Notice } from '../../kit/index.ts';

/** A membership that was sold and lets nobody in before it is paid. */
export function WaitingForPayment({
  membership: { id, plan_name, price_paid },
}: {
  membership: GymMembership;
}) {
  const { t } = useT();
  const navigate = useNavigate();
  return (
    <Notice
      action={
        <Button
          variant="primary"
          icon={Receipt}
          onClick={() => navigate(chargeAtTillPath('gym_membership', id, 'full'))}
        >
          {t('common.charge_at_till')}
        </Button>
      }
    >
      {t('trades.gym.pending_waiting', { plan: plan_name, amount: money(price_paid) })}
    </Notice>
  );
}
