/*
 * Shows one stock issue in a drawer and carries it through approval, hand-over, receipt and
 * return. Without a step the footer offers what the issue's status and the person's permissions
 * allow. Starting a step fills it from the issue and swaps the footer for "back" and a send
 * button, while the lines and extra fields edit that step. Each answer from the server replaces
 * the query's data, from which the status, the buttons and the facts are drawn again. Turning down
 * and cancelling go through a dialog that asks for a reason.
 */
import { Printer } from 'lucide-react';
import { useState } from 'react';
import type { StockIssue } from '../../../../main/services/inventory/issues/records.ts';
import { ISSUE_PERMISSIONS } from '../../../../shared/inventory/stockIssues.ts';
import { useApp } from '../../../core/app.ts';
import { call, useOnce } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { RecordStamp } from '../../../core/people.tsx';
import { useQuery } from '../../../core/queries.ts';
import { ApprovalSteps, approvalOutcome } from '../../../features/approvals/index.ts';
import { CustomFieldsPanel } from '../../../features/customFields/index.ts';
import { PrintPreview, usePrintPreview } from '../../../features/printPreview/index.ts';
import { useBeforeCount } from '../../../features/stock/index.ts';
import {
  Button,
  type ButtonProps,
  Drawer,
  Loaded,
  Notice,
  ReasonDialog,
  Stack,
  singlePress,
  TableSkeleton,
  TextField,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { CollectorField, collectorInput } from './choices.tsx';
import { IssueFacts, IssueReturns, NotSoldNotice } from './IssueFacts.tsx';
import { IssueLines } from './IssueLines.tsx';
import { asksSerials, begin, canSend, followed, isShort, type Step, typedQuantity } from './steps.ts';
import './issues.css';

/**
 * Words the button that completes a step. The button that starts it uses the mode's own name, so
 * "receive" is completed by "confirm_received".
 */
const SEND_LABEL = { issue: 'hand_over', receive: 'confirm_received', return: 'return' } as const;

/** One stock issue, and the steps that the signed-in person can take on it. */
export function IssueDetail({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  const { push } = useToast();
  const can = useApp((app) => app.can);
  const userId = useApp((app) => app.session?.id);
  const hasSerials = useApp((app) => app.moduleOn('serials'));
  const sendOnce = useOnce();
  const { busy, attempt } = useAttempt();
  // Printing has an attempt of its own, so that loading a voucher doesn't disable the step
  // buttons, which follow "busy".
  const printing = useAttempt();
  const { askingCount, countQuestion } = useBeforeCount();
  const preview = usePrintPreview();
  const query = useQuery('stockIssues.get', { id });
  // Null while the issue is only being read. Otherwise it holds the mode with what has been typed
  // so far, and nothing of it reaches the server before send().
  const [step, setStep] = useState<Step | null>(null);
  // The value is also the last part of the call's name, "stockIssues.reject" or
  // "stockIssues.cancel", so it can't be renamed freely.
  const [asking, setAsking] = useState<'reject' | 'cancel' | null>(null);
  const issue = query.data;
  const failed = t('inventory.issues.toast.failed');

  async function approve() {
    const answer = await sendOnce('stockIssues.approve', { id });
    query.setData(answer);
    const done = t('inventory.issues.done.approved', { voucher: answer.issue_no });
    // One approval need not be the last. If the answer still needs approval, its request goes
    // along to word the outcome, and otherwise null does.
    push(approvalOutcome(answer.needs_approval ? answer.approval : null, answer.issue_no, done));
  }

  async function send(issue: StockIssue, { mode, lines: typed, note, collector }: Step) {
    // The issue may have changed since the step began, so the typed lines are compared with those
    // of a fresh step. Getting the same array back means that nothing moved. A different one goes
    // into the form with a warning and nothing is sent, so the person can look again before
    // pressing once more.
    const current = followed(typed, begin(issue, mode).lines);
    if (current !== typed) {
      // The step may have been closed in the meantime, and then it stays closed.
      setStep((now) => now && { ...now, lines: current });
      push({ title: t('common.form.overtaken'), level: 'warning' });
      return;
    }
    const lines = typed.map((line) => ({ item_id: line.id, quantity: typedQuantity(line) }));
    // Serials go along only with a line that has a quantity, so those picked before the quantity
    // was set to 0 are left out. The two lists are matched by place, so no line may be dropped
    // before this.
    const withSerials = lines.map((line, place) => ({
      ...line,
      serials: typedQuantity(typed[place]!) > 0 ? (typed[place]!.serials ?? undefined) : undefined,
    }));
    // The request is a function because askingCount supplies before_count. The question that
    // belongs to it is rendered as countQuestion at the end of the component. Handing over and
    // receiving send every line, those of 0 too, while a return sends only the lines with a
    // quantity. Only a hand-over names batches, and only a receipt goes without serials.
    const answer = await askingCount((before_count) =>
      mode === 'issue'
        ? sendOnce('stockIssues.issue', {
            id,
            lines: withSerials.map((line, place) => ({ ...line, batch_id: typed[place]!.chosenBatch })),
            collector: collectorInput(collector),
            before_count,
          })
        : mode === 'receive'
          ? sendOnce('stockIssues.receive', { id, lines, note, before_count })
          : sendOnce('stockIssues.returnToStore', {
              id,
              lines: withSerials.filter((line) => line.quantity > 0),
              note,
              before_count,
            }),
    );
    // Reached only when the call succeeds. A failure leaves the step open with all that was typed.
    query.setData(answer);
    setStep(null);
    // An issue with a receiving warehouse is worded as handed over, and one without as issued for
    // use at its destination. For a receipt, a shortfall of 2 gives "received_short" and 0 gives
    // "received".
    const done = {
      issue: answer.to_warehouse_id
        ? t('inventory.issues.done.handed_over')
        : t('inventory.issues.done.issued_for_use', { destination: answer.destination }),
      receive: t(`inventory.issues.done.${answer.shortfall > 0 ? 'received_short' : 'received'}`),
      return: t('inventory.issues.done.returned', { store: answer.from_warehouse_name }),
    };
    push({ title: done[mode], level: 'success' });
  }

  function print({ issue_no }: StockIssue) {
    const title = t('inventory.issues.print.title', { voucher: issue_no });
    const voucher = {
      jobType: 'report',
      title,
      reference: issue_no,
      source: 'stock_issue',
      sourceId: id,
    } as const;
    // Passed on as a function, so the preview decides when the voucher is fetched.
    const load = async () => (await call('stockIssues.voucher', { id })).html;
    return printing.attempt(() => preview.showAsync(voucher, load), {
      failed: t('inventory.issues.toast.print_failed'),
    });
  }

  // The next step's button takes the place of this one before the second half of a double click.
  const button = (label: string, act: () => unknown, props: ButtonProps = {}) => (
    <Button disabled={busy && !props.loading} {...props} onClick={singlePress(act)}>
      {label}
    </Button>
  );

  function stepButtons(issue: StockIssue, step: Step) {
    // Null means that the serials of a line are still to be settled, and it holds back the send
    // button. This counts only with the serials module on, and only for lines that asksSerials
    // picks out for this mode.
    const serialsMissing =
      hasSerials && step.lines.some((line) => asksSerials(step.mode, line, issue) && line.serials === null);
    return (
      <>
        {button(t('common.actions.back'), () => setStep(null))}
        {button(
          t(`inventory.issues.action.${SEND_LABEL[step.mode]}`),
          () => attempt(() => send(issue, step), { failed }),
          {
            variant: 'primary',
            loading: busy,
            disabled: !canSend(step) || serialsMissing,
          },
        )}
      </>
    );
  }

  // The status leads from one button to the next. A requested or approved issue can be handed over
  // once no approval is pending, an issued one can be received, and a received or consumed one can
  // be returned from. The hand-over and the return belong to the same permission, the receipt to
  // another.
  function offeredButtons(issue: StockIssue) {
    const { status, needs_approval } = issue;
    const beforeHandOver = status === 'requested' || status === 'approved';
    const approver = can('inventory.issue.approve');
    const keeper = can('inventory.issue.issue');
    // The request permission alone covers a person's own issues. User 7 can cancel an issue
    // requested by 7 but not one by 8, unless 7 may also approve.
    const mayCancel = can('inventory.issue.request') && (approver || issue.requested_by === userId);
    // Only opens the step on the screen. The issue changes when the step is sent.
    const start = (mode: Step['mode'], variant?: 'primary') =>
      button(t(`inventory.issues.action.${mode}`), () => setStep(begin(issue, mode)), { variant });
    return (
      <>
        {button(t('inventory.issues.action.print'), () => print(issue), { icon: Printer })}
        <span className="push" />
        {beforeHandOver &&
          mayCancel &&
          button(t('inventory.issues.action.cancel'), () => setAsking('cancel'), { variant: 'subtle' })}
        {needs_approval &&
          approver &&
          button(t('inventory.issues.action.turn_down'), () => setAsking('reject'), { variant: 'danger' })}
        {needs_approval &&
          approver &&
          button(t('inventory.issues.action.approve'), () => attempt(approve, { failed }), {
            variant: 'primary',
            loading: busy,
          })}
        {beforeHandOver && !needs_approval && keeper && start('issue', 'primary')}
        {status === 'issued' && can('inventory.issue.receive') && start('receive', 'primary')}
        {(status === 'received' || status === 'consumed') && keeper && start('return')}
      </>
    );
  }

  return (
    <>
      <Drawer
        size="lg"
        title={issue?.issue_no ?? t('inventory.issues.detail.title')}
        description={
          issue &&
          t('inventory.issues.detail.route', { from: issue.from_warehouse_name, to: issue.destination })
        }
        onClose={onClose}
        footer={issue && (step ? stepButtons(issue, step) : offeredButtons(issue))}
      >
        <Loaded query={query} waiting={<TableSkeleton rows={4} cols={3} />}>
          {(issue) => (
            <Stack>
              <IssueFacts issue={issue} />
              {issue.approval && <ApprovalSteps request={issue.approval} />}
              {issue.note && <p className="issue-note">{issue.note}</p>}
              {!step && <NotSoldNotice issue={issue} />}
              <CustomFieldsPanel
                module="stock_issues"
                recordKey={issue.uuid}
                refreshKey={issue.updated_at}
                editable={ISSUE_PERMISSIONS.some((permission) => can(permission))}
                save={(custom_fields) => call('stockIssues.saveCustomFields', { id, custom_fields })}
              />
              {issue.discrepancy_note && (
                <Notice tone="warn">
                  {t('inventory.issues.detail.short_note', { note: issue.discrepancy_note })}
                </Notice>
              )}
              <IssueLines
                issue={issue}
                step={step}
                onChange={(lines) => setStep((now) => now && { ...now, lines })}
              />
              {step && <StepFields step={step} onChange={setStep} />}
              <IssueReturns issue={issue} />
              <RecordStamp record={issue} />
            </Stack>
          )}
        </Loaded>
      </Drawer>
      {asking && (
        <ReasonDialog
          title={t(`inventory.issues.modal.${asking}_title`)}
          label={t('inventory.issues.field.why')}
          confirmLabel={t(`inventory.issues.action.${asking === 'reject' ? 'turn_down' : 'cancel'}`)}
          cancelLabel={t('common.actions.back')}
          done={t(`inventory.issues.done.${asking === 'reject' ? 'turned_down' : 'cancelled'}`)}
          failed={failed}
          onConfirm={async (reason) => query.setData(await sendOnce(`stockIssues.${asking}`, { id, reason }))}
          onClose={() => setAsking(null)}
        />
      )}
      {countQuestion}
      {preview.request && <PrintPreview {...preview.request} open onClose={preview.hide} />}
    </>
  );
}

/**
 * A hand-over asks who collects the goods, a return asks why, and a receipt asks what happened
 * only when it is short.
 */
function StepFields({ step, onChange }: { step: Step; onChange: (step: Step) => void }) {
  const { t } = useT();
  if (step.mode === 'issue') {
    return (
      <CollectorField
        label={t('inventory.issues.field.collected_by')}
        choose={t('inventory.issues.collector.choose')}
        value={step.collector}
        onChange={(collector) => onChange({ ...step, collector })}
      />
    );
  }
  const returning = step.mode === 'return';
  // Only a receipt can end here, since the hand-over has returned above. Its field comes and goes
  // as the typed quantities change, while the note stays in the step.
  if (!returning && !isShort(step)) return null;
  return (
    <TextField
      label={t(`inventory.issues.field.${returning ? 'why_return' : 'what_happened'}`)}
      hint={!returning && t('inventory.issues.field.shortfall_hint')}
      maxLength={2000}
      value={step.note}
      onChange={(note) => onChange({ ...step, note })}
    />
  );
}
