/*
 * Shows one payroll run with a line for each person it pays, prints payslips, and pays or discards
 * a draft. The run is loaded by its id, and paying puts the answer in its place, so the title, the
 * lines and the footer follow the new state without another load. Where the money comes from is
 * chosen in the footer, and that choice feeds both the payment and the question asked before it.
 */
import { Printer, Trash2, Users } from 'lucide-react';
import { paysAnything } from '../../../shared/hr/payroll/totals.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { usePrintDocument } from '../../features/atelier/index.ts';
import { PaidTwice, PeriodWarnings, payQuestion, useWagesPaid } from '../../features/payroll/index.ts';
import { Button, Drawer, List, Stack, singlePress, useAttempt } from '../../kit/index.ts';

/** One payroll run with everybody's pay. A draft is paid or discarded here. */
type RunDrawerProps = { id: number; onPrepared: (id: number) => void; onClose: () => void };

/**
 * The parent keeps track of which run is open. Through onPrepared the period warnings can hand it
 * the id of another run, and onClose also follows a discard or a withdrawal.
 */
export function RunDrawer({ id, onPrepared, onClose }: RunDrawerProps) {
  const { t } = useT();
  const { data, setData } = useQuery('payroll.run', { id });
  // React needs the same hooks on every render, so this one has to run before the early return
  // below. While the run is still loading, it works with a total of 0.
  const wages = useWagesPaid(data?.run.total ?? 0, {
    bank: t('fashion.workers.paid_from_bank'),
    cash: t('hr.payroll.from_cash'),
  });
  const { busy, attempt } = useAttempt();
  const { print, dialog } = usePrintDocument();
  // Hooks must stay above this line, or their number would change once the data arrives.
  if (!data) return null;
  const { run, lines } = data;
  const title = t('fashion.workers.payslips_title', { run: run.run_no });

  // A null user_id asks for the payslips of the whole run, and an id for that person's alone. The
  // document is requested inside the callback that print receives, not before print is called.
  const printPayslips = (user_id: number | null) =>
    print(
      { jobType: 'report', title, reference: run.run_no, source: 'payroll_run', sourceId: id },
      async () => (await call('payroll.payslip', { run_id: id, user_id })).html,
    );
  // The drawer closes only when the call succeeds. After a failure it stays open with the draft
  // still in it.
  const discard = () =>
    attempt(() => call('payroll.discard', { id }).then(onClose), { failed: t('common.state.did_not_work') });
  // The question names the run and the chosen source before anything is paid. What wages.pay
  // returns replaces the loaded data, so it must have the same shape, with the run and its lines.
  const post = () =>
    attempt(async () => setData(await wages.pay(id)), {
      ask: payQuestion(run, wages.paidFrom),
      done: t('fashion.workers.payroll_posted'),
      failed: t('fashion.workers.post_failed'),
    });

  // Printing is offered for any run, the rest only for a draft. Discarding and paying share one
  // busy state, so the discard button is disabled while a payment is under way. Paying also waits
  // until the choice of source is ready.
  const footer = (
    <>
      <Button icon={Printer} onClick={singlePress(() => printPayslips(null))}>
        {t('fashion.workers.print_payslips')}
      </Button>
      <span className="push" />
      {run.status === 'draft' && (
        <>
          <Button variant="quiet" icon={Trash2} disabled={busy} onClick={singlePress(discard)}>
            {t('fashion.workers.discard_draft')}
          </Button>
          {wages.choice}
          <Button variant="primary" disabled={!wages.isReady} loading={busy} onClick={singlePress(post)}>
            {t('fashion.workers.pay_and_post')}
          </Button>
        </>
      )}
    </>
  );

  // The total in the title is the run's own figure, not a sum over the table, which leaves out the
  // lines that paysAnything turns down.
  return (
    <Drawer
      size="xl"
      widthPx={1100}
      title={`${run.run_no} · ${money(run.total)}`}
      footer={footer}
      onClose={onClose}
    >
      <Stack>
        {run.status === 'draft' && (
          <PeriodWarnings from={run.period_from} to={run.period_to} draft={run} onPrepared={onPrepared} />
        )}
        <PaidTwice run={run} onWithdrawn={onClose} />
        <List
          label={title}
          rows={lines.filter(paysAnything)}
          columns={[
            {
              title: t('fashion.groups.name'),
              field: 'full_name',
              // A count of 0 adds no note under the name.
              sub: ({ detail }) =>
                detail.late_days ? t('fashion.workers.late_n_days', { count: detail.late_days }) : null,
            },
            { title: t('fashion.pay_model.salary'), field: 'salary', as: 'money' },
            { title: t('fashion.atelier.pieces'), field: 'piece_earnings', as: 'money' },
            { title: t('fashion.pay_model.commission'), field: 'commission', as: 'money' },
            { title: t('fashion.workers.overtime'), field: 'overtime', as: 'money' },
            { title: t('fashion.workers.bonus'), field: 'bonus', as: 'money' },
            {
              title: t('fashion.workers.advances'),
              field: 'advances',
              as: 'money',
              // Shown with its sign turned because it comes off the pay: an advance of 200 reads
              // as minus 200. Only the display changes, and the field keeps its value.
              cell: ({ advances }) => money(-advances),
            },
            {
              title: t('fashion.workers.deductions'),
              field: 'deductions',
              as: 'money',
              // Turned in the same way as the advances, so that both columns read as amounts taken
              // off on the way to net.
              cell: ({ deductions }) => money(-deductions),
            },
            { title: t('fashion.workers.net'), field: 'net', as: 'money', strong: true, phone: 'end' },
          ]}
          rowActions={({ user_id, full_name }) => [
            {
              label: t('fashion.workers.payslip_for', { name: full_name }),
              icon: Printer,
              iconOnly: true,
              // Prints this person's payslip alone, while the footer button passes null for
              // everybody.
              onClick: () => printPayslips(user_id),
            },
          ]}
          empty={{ icon: Users, title: t('fashion.workers.nobody_to_pay') }}
        />
      </Stack>
      {dialog}
    </Drawer>
  );
}
