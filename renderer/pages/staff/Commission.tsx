/*
 * Lists people with their commission rate, sales and commission for the period, and lets the rate
 * be changed in the table. The rows start from the app's users and take their figures from the
 * report, so a person the report leaves out still gets a row and can be given a rate. Each rate
 * box keeps its own text and makes its call only when it is left with a different number.
 */
import { Users } from 'lucide-react';
import type { StaffPeriod } from '../../../main/services/staff/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { List, NumberInput, useAttempt, useDerivedState } from '../../kit/index.ts';

export function Commission(period: StaffPeriod) {
  const { t } = useT();
  const users = useApp((app) => app.users) ?? [];
  const hasBookings = useApp((app) => app.moduleOn('appointments'));
  const report = useQuery('staff.commission', period, { keepPrevious: true });
  const rows = users.map(({ id, full_name }) => {
    // While the report is loading, or has no row for this person, the rate counts as 0 and the two
    // amounts stay undefined.
    const {
      commission_rate = 0,
      base,
      commission,
    } = report.data?.find(({ user_id }) => user_id === id) ?? {};
    return { id, full_name, commission_rate, base, commission };
  });
  return (
    <>
      <p className="muted">
        {t('staff.staff.commission.intro')} {hasBookings && t('staff.staff.commission.bookings')}
      </p>
      <List
        label={t('staff.staff.tab.commission')}
        query={report}
        rows={rows}
        empty={{ icon: Users, title: t('hr.people.empty_title') }}
        columns={[
          { title: t('staff.users.col.person'), field: 'full_name' },
          { title: t('staff.staff.commission.rate'), sort: false, cell: (row) => <RateInput {...row} /> },
          { title: t('staff.staff.commission.sold'), field: 'base', as: 'money' },
          {
            title: t('staff.staff.tab.commission'),
            field: 'commission',
            as: 'money',
            strong: true,
            phone: 'end',
          },
        ]}
      />
    </>
  );
}

/** Saves when it is left. */
function RateInput({
  id,
  full_name,
  commission_rate,
}: {
  id: number;
  full_name: string;
  commission_rate: number;
}) {
  const { t } = useT();
  const { attempt } = useAttempt();
  // A rate of 0 becomes empty text, so that the placeholder shows instead.
  const stored = commission_rate ? String(commission_rate) : '';
  const [typed, setTyped] = useDerivedState(commission_rate, () => stored);

  function save() {
    // Emptied text counts as 0: clearing a rate of 5 saves 0, while leaving an empty box at 0
    // calls nothing. Text that cannot be read becomes NaN, which equals no rate and so still goes
    // to the call instead of being dropped silently.
    const rate = readNumber(typed || '0') ?? Number.NaN;
    if (rate === commission_rate) return;
    attempt(() => call('staff.setCommission', { user_id: id, rate }), {
      failed: t('staff.staff.commission.could_not_set'),
    });
  }

  return (
    <NumberInput
      className="staff-rate"
      aria-label={t('staff.staff.commission.rate_for', { name: full_name })}
      placeholder="0"
      value={typed}
      onChange={setTyped}
      onBlur={save}
      onUndo={() => setTyped(stored)}
      onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.blur()}
    />
  );
}
