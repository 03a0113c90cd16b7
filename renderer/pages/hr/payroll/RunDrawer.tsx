/*
 * Opens one payroll run in a drawer: its status, warnings and approvals, a table of what each
 * person is paid, and the actions its status allows. The drawer loads the run and passes it down,
 * to the lines in the body and to the actions in the footer. Printing and saving payslips go
 * through one hook at the top, so the footer and the rows share it. Discarding a run closes the
 * drawer, while preparing another hands its id to the page, which shows that run instead. Amounts
 * stay plain numbers through sums and sorting, and become text only for display.
 */
import { Banknote, Download, Mail, Printer, Trash2, Users } from 'lucide-react';
import type { PayrollRun, RunDetail, RunLine } from '../../../../main/services/hr/pay/records.ts';
import {
  type HoursPaid,
  hoursPaid,
  type LineMoney,
  lateTaxesOf,
} from '../../../../shared/hr/payroll/payLine.ts';
import { ownRulesName } from '../../../../shared/hr/payroll/rules.ts';
import { grossOf, paysAnything, sumGross, sumLines } from '../../../../shared/hr/payroll/totals.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { dotted, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { ApprovalTrail } from '../../../features/approvals/index.ts';
import { PaidTwice, PeriodWarnings, payQuestion, useWagesPaid } from '../../../features/payroll/index.ts';
import {
  Actions,
  Button,
  Drawer,
  List,
  type ListColumn,
  Loaded,
  Row,
  Stack,
  singlePress,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { periodOf, RunStatusTag } from './labels.tsx';
import { usePayslips } from './usePayslips.ts';

type RunDrawerProps = { id: number; onPrepared: (id: number) => void; onClose: () => void };

export function RunDrawer({ id, onPrepared, onClose }: RunDrawerProps) {
  const { t } = useT();
  const query = useQuery('payroll.run', { id });
  const payslips = usePayslips();
  // Undefined until the query answers; the title then falls back to a general word and the footer
  // stays empty.
  const run = query.data?.run;
  // Without a user id it prints the payslips of the whole run, with one just that person's. It
  // does nothing before the run has loaded. The footer calls it through an arrow without
  // arguments, so nothing a click passes along can be taken for a user id.
  const print = (user_id?: number) =>
    run &&
    payslips.print({ run_id: id, user_id }, t('hr.payroll.payslips_title', { run: run.run_no }), run.run_no);

  return (
    <>
      <Drawer
        widthPx={1080}
        title={run ? dotted(run.run_no, money(run.total)) : t('hr.payroll.run')}
        description={run && dotted(periodOf(run), ownRulesName(run.rules_label))}
        onClose={onClose}
        footer={
          run && (
            <RunActions
              run={run}
              onPrint={() => print()}
              onSavePdf={() => payslips.savePdf({ run_id: id })}
              saving={payslips.saving}
              onDiscarded={onClose}
            />
          )
        }
      >
        <Loaded query={query}>
          {(detail) => <RunLines {...detail} onPrint={print} onPrepared={onPrepared} onWithdrawn={onClose} />}
        </Loaded>
      </Drawer>
      {payslips.dialog}
    </>
  );
}

type RunLinesProps = RunDetail & {
  onPrint: (userId: number) => void;
  onPrepared: (id: number) => void;
  onWithdrawn: () => void;
};

/**
 * Only lines that pay something become rows, but the totals and the paging test use all lines: 50
 * lines are shown without paging, 51 with it, however many of them are filtered out. The closing
 * sentence uses run.total as the cost when employer_cost is 0.
 */
function RunLines({ run, lines, onPrint, onPrepared, onWithdrawn }: RunLinesProps) {
  const { t } = useT();
  // Builds a money column from one or more parts of a line. A line with 800 in pension_employee
  // and 200 in voluntary_pension shows 1000 under pension, and the total adds the same parts over
  // all lines.
  const sumOf = (title: string, ...parts: (keyof LineMoney)[]): ListColumn<RunLine> => ({
    title,
    as: 'money',
    cell: (line) => money(sumLines([line], ...parts)),
    // Sorts by the number; sorting the formatted text would put amounts in the wrong order.
    sortValue: (line) => sumLines([line], ...parts),
    total: money(sumLines(lines, ...parts)),
  });
  // Puts the hours paid into words, or gives null when hoursPaid finds none to report, which
  // leaves them out of the line under the name.
  const hoursOf = (detail: RunLine['detail']) => {
    const paid = hoursPaid(detail);
    if (!paid) return null;
    // A null rate gives the hours alone; otherwise the rate is named with them.
    const said = ({ hours, rate }: HoursPaid) =>
      rate === null
        ? t('fashion.workers.hours_short', { hours })
        : t('hr.payroll.hours_paid', { hours, rate: money(rate) });
    const { worked, leave } = paid;
    // Paid leave is added only when it has hours, so a person without any sees just the hours
    // worked.
    return dotted(said(worked), leave.hours > 0 && `${t('printing.payslip.paid_leave')}: ${said(leave)}`);
  };
  return (
    <Stack>
      <Row>
        <RunStatusTag status={run.status} />
        <span className="muted">
          {dotted(
            run.prepared_by && t('hr.payroll.prepared_by', { name: run.prepared_by }),
            run.approved_by_name && t('hr.payroll.paid_by', { name: run.approved_by_name }),
            run.paid_from && t(run.paid_from === 'bank' ? 'hr.payroll.from_bank' : 'hr.payroll.from_cash'),
          )}
        </span>
      </Row>
      {run.status === 'draft' && (
        <PeriodWarnings from={run.period_from} to={run.period_to} draft={run} onPrepared={onPrepared} />
      )}
      <PaidTwice run={run} onWithdrawn={onWithdrawn} />
      <ApprovalTrail area="payroll_run" entityId={run.id} framed />
      <List
        label={t('hr.payroll.people')}
        rows={lines.filter(paysAnything)}
        pagedAs={lines.length > 50 ? 'payrollLines' : undefined}
        totalsLabel={t('hr.payroll.totals')}
        empty={{
          icon: Users,
          title: t('hr.payroll.nobody_to_pay'),
          message: t('hr.payroll.nobody_to_pay_message'),
        }}
        rowActions={(line) => [
          {
            label: t('hr.payroll.print_payslip'),
            ariaLabel: `${t('hr.payroll.print_payslip')}: ${line.full_name}`,
            icon: Printer,
            iconOnly: true,
            onClick: () => onPrint(line.user_id),
          },
        ]}
        columns={[
          {
            title: t('hr.field.name'),
            field: 'full_name',
            // Explains under the name what went into the pay, leaving out whatever is zero. Late
            // taxes are tested against 0 rather than for being above it, so a negative correction
            // is shown too.
            sub: ({ detail, commission, bonus, overtime, unpaid_leave }) =>
              dotted(
                hoursOf(detail),
                commission > 0 && `${t('fashion.pay_model.commission')}: ${money(commission)}`,
                bonus > 0 && `${t('fashion.workers.bonus')}: ${money(bonus)}`,
                overtime > 0 && t('hr.payroll.with_overtime', { amount: money(overtime) }),
                unpaid_leave > 0 && t('hr.payroll.unpaid_leave_taken', { amount: money(unpaid_leave) }),
                lateTaxesOf(detail) !== 0 &&
                  t('printing.payslip.late_taxes', { amount: money(lateTaxesOf(detail)) }),
              ),
          },
          {
            title: t('hr.payroll.gross'),
            as: 'money',
            // Gross has its own helpers and cannot use sumOf, which only adds up named parts of a
            // line.
            cell: (line) => money(grossOf(line)),
            sortValue: grossOf,
            total: money(sumGross(lines)),
          },
          sumOf(t('hr.payroll.tax'), 'tax'),
          // With the voluntary pension, so that each row adds up to its net pay.
          sumOf(t('hr.payroll.pension'), 'pension_employee', 'voluntary_pension'),
          sumOf(t('hr.payroll.nhf'), 'housing_fund'),
          sumOf(t('hr.payroll.other'), 'other_deductions', 'health_employee', 'advances', 'deductions'),
          { ...sumOf(t('hr.payroll.net'), 'net'), strong: true, phone: 'end' },
        ]}
      />
      <p className="muted">
        {t('hr.payroll.employer_adds', {
          pension: money(sumLines(lines, 'pension_employer')),
          cost: money(run.employer_cost || run.total),
        })}
      </p>
    </Stack>
  );
}

/**
 * The three callbacks take no arguments, because the footer acts on the run as a whole.
 */
type RunActionsProps = { run: PayrollRun; saving: boolean } & Record<
  'onPrint' | 'onSavePdf' | 'onDiscarded',
  () => void
>;

/**
 * What is offered follows the status: a draft can be discarded or paid, and a posted run can have
 * its payslips emailed. Printing and saving as PDF are offered in any status.
 */
function RunActions({ run, saving, onPrint, onSavePdf, onDiscarded }: RunActionsProps) {
  const { t } = useT();
  const { id, status } = run;
  const can = useApp((app) => app.can);
  const toast = useToast();
  // Email, discard and pay share this one attempt, so busy covers whichever of them is running.
  const { attempt, busy } = useAttempt();
  // Supplies the choice of where wages are paid from, whether paying is ready, and the call that
  // pays. The pay button stays disabled until isReady is true.
  const wages = useWagesPaid(run.total, {
    bank: t('hr.payroll.from_bank'),
    cash: t('hr.payroll.from_cash'),
  });
  const failed = t('common.state.did_not_work');
  // The draft test comes first, so no permission brings back discard or pay on a run that has left
  // that status. The workforce.manage permission stands in for either of the other two.
  const mayOnDraft = (permission: 'payroll.run' | 'payroll.approve') =>
    status === 'draft' && (can(permission) || can('workforce.manage'));

  // Has no error handling of its own: a failed call rejects, and the attempt around it reports the
  // failure.
  async function email() {
    const { queued, missing } = await call('payroll.emailSlips', { run_id: id });
    const title = t('hr.payroll.emailed', { count: queued });
    // People without an address do not stop the rest. With 12 queued and 2 missing, the message
    // counts 12 and names the 2 as a warning; with none missing it is a plain success.
    if (missing.length === 0) toast.push({ title, level: 'success' });
    else
      toast.push({
        title,
        body: t('hr.payroll.no_email_for', { names: missing.join(', ') }),
        level: 'warning',
      });
  }
  // The drawer closes only after the call succeeds; on failure it stays open with the run still in
  // view.
  const discard = () => attempt(() => call('payroll.discard', { id }).then(onDiscarded), { failed });
  // Asks before paying, with a question built from the run and the source chosen at that moment,
  // so the person confirms what will be used.
  const pay = () =>
    attempt(() => wages.pay(id), {
      ask: payQuestion(run, wages.paidFrom),
      done: t('hr.payroll.paid'),
      failed,
    });

  return (
    <>
      <Actions
        items={[
          { label: t('hr.payroll.print_payslips'), icon: Printer, onClick: onPrint },
          { label: t('hr.payroll.save_pdf'), icon: Download, loading: saving, onClick: onSavePdf },
          status === 'posted' &&
            (can('payroll.approve') || can('payroll.run')) && {
              label: t('hr.payroll.email_payslips'),
              icon: Mail,
              loading: busy,
              onClick: () => attempt(email, { failed }),
            },
        ]}
      />
      <span className="push" />
      {mayOnDraft('payroll.run') && (
        <Button type="button" icon={Trash2} disabled={busy} onClick={singlePress(discard)}>
          {t('hr.payroll.discard')}
        </Button>
      )}
      {mayOnDraft('payroll.approve') && (
        <>
          {wages.choice}
          <Button
            type="button"
            variant="primary"
            icon={Banknote}
            disabled={!wages.isReady}
            loading={busy}
            onClick={singlePress(pay)}
          >
            {t('hr.payroll.pay')}
          </Button>
        </>
      )}
    </>
  );
}
