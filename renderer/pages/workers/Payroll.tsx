/*
 * Lists the payroll runs and works out a new one for the dates in the bar. The runs already loaded
 * decide which dates are suggested, and the button sends whatever dates are chosen by then. One
 * open id drives the drawer: it is set by opening a row, by creating a run, or by the drawer
 * itself when it hands back another run, so no more than one run is open at a time.
 */
import { Banknote } from 'lucide-react';
import { useState } from 'react';
import type { RunSummary } from '../../../main/services/hr/pay/records.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { nextPeriod } from '../../features/payroll/index.ts';
import {
  Badge,
  Button,
  filter,
  List,
  singlePress,
  useAttempt,
  useFilters,
  useSurface,
} from '../../kit/index.ts';
import { RunDrawer } from './RunDrawer.tsx';

/** The payroll runs, under the period for which the next one is worked out. */
export function Payroll() {
  const { t } = useT();
  const { isPhone } = useSurface();
  const runs = useQuery('payroll.runs');
  // These dates say what the next run covers and do not narrow the list below, which is why the
  // list receives them with active set to false. The runs are null until they have loaded, so the
  // suggestion has to cope with that as well.
  const period = useFilters(filter.period(unpaidSoFar(runs.data)), { local: true });
  const { from = '', to = '' } = period.values;
  // Null means that no drawer is open.
  const [openId, setOpenId] = useState<number | null>(null);
  const { busy, attempt } = useAttempt();
  // The drawer opens only after the call has answered with the id of the new run. If the call
  // fails, openId stays as it was and the failure message is used.
  const workOut = () =>
    attempt(async () => setOpenId((await call('payroll.create', { from, to })).run.id), {
      failed: t('fashion.workers.payroll_failed'),
    });

  // Inside its own element the list is as high as its rows, and leaves room for the panels below.
  return (
    <div>
      <List
        label={t('fashion.workers.payroll_runs')}
        query={runs}
        rows={runs.data}
        filters={{ ...period, active: false }}
        barEnd={
          <>
            {/* A phone has the dates in a sheet, and they decide who is paid for what. */}
            {isPhone && from && to && (
              <small className="muted">
                {t('fashion.workers.period', { from: date(from), to: date(to) })}
              </small>
            )}
            <Button variant="primary" icon={Banknote} loading={busy} onClick={singlePress(workOut)}>
              {t('fashion.workers.work_out_payroll')}
            </Button>
          </>
        }
        onOpen={({ id }) => setOpenId(id)}
        columns={[
          { title: t('fashion.workers.run'), field: 'run_no', as: 'code' },
          {
            title: t('fashion.workers.pay_period'),
            field: 'period_from',
            phone: 'bare',
            // Shows both ends of the period, while the column's field is its first day alone.
            cell: (run) =>
              t('fashion.workers.period', { from: date(run.period_from), to: date(run.period_to) }),
          },
          {
            title: t('fashion.workers.run_status'),
            field: 'status',
            phone: 'bare',
            // Only a posted run counts as paid; every other status gets the draft badge.
            cell: ({ status }) =>
              status === 'posted' ? (
                <Badge tone="ok">{t('fashion.dash.paid')}</Badge>
              ) : (
                <Badge tone="warn">{t('fashion.workers.draft')}</Badge>
              ),
          },
          { title: t('fashion.workers.net'), field: 'total', as: 'money', strong: true, phone: 'end' },
        ]}
        empty={{ icon: Banknote, title: t('fashion.workers.no_payroll') }}
      />
      {openId !== null && <RunDrawer id={openId} onPrepared={setOpenId} onClose={() => setOpenId(null)} />}
    </div>
  );
}

/** Up to today, while the next period lasts. */
function unpaidSoFar(runs: readonly RunSummary[] | null) {
  const { from, to } = nextPeriod(runs);
  // With a next period of 1 to 30 June, 12 June gives 1 to 12 June. On 30 June the end is already
  // today and stays, and after it the whole period is kept, as it is when the period has not
  // begun. The comparisons need dates whose order as values is their order in the calendar.
  return { from, to: from <= today() && today() < to ? today() : to };
}
