import type { LeaveBalance } from '../../../../main/services/hr/leave/records.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Stat } from '../../../kit/index.ts';
import './leave.css';

/** Unpaid leave, for one, has no number of days from which anything could be left. */
export function hasAllowance({ entitled, adjusted }: LeaveBalance): boolean {
  return entitled + adjusted !== 0;
}

/** A tile for each kind of leave that the person has or has taken. */
export function LeaveBalances({ balances }: { balances: readonly LeaveBalance[] }) {
  const { t } = useT();
  return (
    <div className="leave-balances">
      {balances
        .filter(({ entitled, adjusted, taken }) => entitled || adjusted || taken)
        .map((balance) => {
          const { leave_type_id, name, entitled, adjusted, taken, pending, remaining } = balance;
          const limited = hasAllowance(balance);
          return (
            <Stat
              key={leave_type_id}
              label={name}
              value={number(limited ? remaining : taken)}
              foot={
                limited
                  ? t('hr.leave.balance_line', { entitled: entitled + adjusted, taken, pending })
                  : t('hr.leave.taken_line', { pending })
              }
            />
          );
        })}
    </div>
  );
}
