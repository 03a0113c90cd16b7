import type { LeaveBalance } from '../../../../main/services/hr/leave/records.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Stat } from '../../../kit/index.ts';
import './leave.css';

/** A tile for each kind of leave that the person has or has taken. */
export function LeaveBalances({ balances }: { balances: readonly LeaveBalance[] }) {
  const { t } = useT();
  return (
    <div className="leave-balances">
      {balances
        .filter(({ entitled, adjusted, taken }) => entitled || adjusted || taken)
        .map(({ leave_type_id, name, entitled, adjusted, taken, pending, remaining }) => (
          <Stat
            key={leave_type_id}
            label={name}
            value={number(remaining)}
            foot={t('hr.leave.balance_line', { entitled: entitled + adjusted, taken, pending })}
          />
        ))}
    </div>
  );
}
