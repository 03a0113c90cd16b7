/*
 * Shows one repair job in a drawer and offers what can be done with it: print, edit, move to
 * another stage, cancel, or charge at the till. The drawer loads the job by id and passes the
 * result both to the view in its body and to the actions in its footer. The footer keeps a single
 * `dialog` state, so at most one of the edit, stage and cancel dialogs is open. Stage changes and
 * cancellations both go through `repair.setStatus`, while charging leaves the page for the till's
 * address.
 */
import { Pencil, Printer, X } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { JobDetail } from '../../../main/services/repair/records.ts';
import { depositStillAsked, isOpenJob, REPAIR_FLOW, type RepairStatus } from '../../../shared/repair/jobs.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useApproval } from '../../features/authorization/index.ts';
import { useRecordTitle } from '../../features/page/index.ts';
import { CancelWorkDialog, useWorkPrint } from '../../features/tradeWork/index.ts';
import {
  Actions,
  Drawer,
  FormDialog,
  Loaded,
  Notice,
  SelectField,
  TextField,
  useForm,
} from '../../kit/index.ts';
import { JobEditor } from './JobEditor.tsx';
import { JobView } from './JobView.tsx';
import { useStageName } from './labels.tsx';

type DialogProps = { job: JobDetail; onClose: () => void };

export function JobDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  const query = useQuery('repair.get', { id });
  // A failed query counts as no job, whatever data it may still hold, so the footer with its
  // actions disappears and the title falls back to the general word.
  const job = query.error ? null : query.data;
  useRecordTitle(id, job?.job_no);
  const mayWork = useApp((app) => app.can('repair.technician'));
  // Takes both the technician's right and a job that is still open. The view and the footer
  // receive the same value, so parts, custom fields and actions are locked together.
  const editable = mayWork && job !== null && isOpenJob(job);
  return (
    <Drawer
      width="min(760px, 100vw)"
      title={job?.job_no ?? t('trades.repair.col.job')}
      onClose={onClose}
      footer={job && <JobActions job={job} editable={editable} />}
    >
      <Loaded query={query}>{(loaded) => <JobView job={loaded} editable={editable} />}</Loaded>
    </Drawer>
  );
}

/**
 * Rendered only once a job is loaded, so everything here can rely on a full record.
 */
function JobActions({ job, editable }: { job: JobDetail; editable: boolean }) {
  const { t } = useT();
  const navigate = useNavigate();
  // Separate from `editable` on purpose of rights: someone who may sell but not repair can still
  // take the money, and a technician without `sale.create` sees no till buttons.
  const mayCharge = useApp((app) => app.can('sale.create')) && isOpenJob(job);
  const { print, preview } = useWorkPrint();
  const [dialog, setDialog] = useState<'edit' | 'stage' | 'cancel' | null>(null);
  const onClose = () => setDialog(null);
  const { id, job_no } = job;
  // At this stage the balance button appears and becomes the primary one; the deposit button, if
  // still shown, gives up that role, so the two never compete.
  const ready = job.status === 'ready';
  const deposit = depositStillAsked(job);

  // `print` gets the description of the print job and a function that fetches the card's HTML, so
  // the page is requested from within the printing and not when the footer renders.
  const printCard = () =>
    print(
      {
        jobType: 'job_card',
        title: t('trades.repair.print_title', { job_no }),
        reference: job_no,
        source: 'repair_job',
        sourceId: id,
      },
      () => call('repair.jobCardHtml', { id }),
    );

  // With a balance of -500 the button reads zero and is disabled, as there is nothing to charge; a
  // balance of exactly 0 leaves it enabled. `preview` has to stay in the tree for the print
  // preview to show.
  return (
    <>
      <Actions
        items={[
          { label: t('trades.repair.print'), icon: Printer, onClick: printCard },
          editable && { label: t('common.actions.edit'), icon: Pencil, onClick: () => setDialog('edit') },
          editable && { label: t('trades.repair.cancel_job'), icon: X, onClick: () => setDialog('cancel') },
        ]}
      />
      <span className="push" />
      <Actions
        menu={false}
        items={[
          editable && { label: t('trades.repair.change_stage'), onClick: () => setDialog('stage') },
          mayCharge &&
            deposit > 0 && {
              label: t('trades.charge_deposit_at_till', { amount: money(deposit) }),
              primary: !ready,
              // The deposit still asked goes along in the address; the balance below is sent
              // without an amount.
              onClick: () => navigate(chargeAtTillPath('repair_job', id, 'deposit', deposit)),
            },
          mayCharge &&
            ready && {
              label: `${t('common.charge_at_till')} · ${money(Math.max(0, job.balance_due))}`,
              primary: true,
              disabled: job.balance_due < 0,
              onClick: () => navigate(chargeAtTillPath('repair_job', id, 'balance')),
            },
        ]}
      />
      {preview}
      {dialog === 'edit' && <JobEditor job={job} onClose={onClose} />}
      {dialog === 'stage' && <StageDialog job={job} onClose={onClose} />}
      {dialog === 'cancel' && <CancelJobDialog job={job} onClose={onClose} />}
    </>
  );
}

/** Proposes the next stage, so that Enter moves the job on. */
function StageDialog({ job: { id, job_no, status }, onClose }: DialogProps) {
  const { t } = useT();
  const stageName = useStageName();
  // The wider type lets `indexOf` be asked about any repair status, including one the flow doesn't
  // contain.
  const stages: readonly RepairStatus[] = REPAIR_FLOW;
  const form = useForm({
    // From index 2 the dialog proposes index 3. Past the last stage the lookup is undefined and
    // the current status stays selected; a status outside the flow gives -1 + 1 = 0, so the first
    // stage is proposed.
    initial: () => ({ status: stages[stages.indexOf(status) + 1] ?? status, note: '' }),
    save: (values) =>
      call('repair.setStatus', { id, status: values.status, note: values.note.trim() || null }),
    failed: t('trades.repair.update_failed'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('trades.repair.change_stage_title', { job_no })}
      saveLabel={t('trades.move_to', { stage: stageName(form.values.status) })}
    >
      <SelectField
        {...form.field('status')}
        label={t('trades.col.stage')}
        options={stages.map((value) => ({ value, label: stageName(value) }))}
      />
      <TextField {...form.field('note')} label={t('trades.repair.stage_note')} maxLength={500} autoFocus />
    </FormDialog>
  );
}

/**
 * Cancelling is a status change with extra fields: the reason is sent as the note, and whatever
 * else the dialog returns is passed on as the refund. The call is built inside `withApproval`
 * because `authorized_by` is known only there, and that hook's `dialog` must be rendered too. One
 * part with a stock movement is enough to show the notice about returned parts.
 */
function CancelJobDialog({ job, onClose }: DialogProps) {
  const { t } = useT();
  const { withApproval, dialog } = useApproval();
  const { id, job_no, parts } = job;
  return (
    <>
      <CancelWorkDialog
        work={job}
        texts={{
          title: t('trades.repair.cancel_title', { job_no }),
          action: t('trades.repair.cancel_job'),
          confirm: t('trades.repair.cancel_confirm'),
          done: t('trades.repair.cancelled', { job_no }),
          failed: t('trades.repair.update_failed'),
        }}
        cancel={({ reason, ...refund }) =>
          withApproval((authorized_by) =>
            call('repair.setStatus', { id, status: 'cancelled', note: reason, ...refund, authorized_by }),
          )
        }
        onClose={onClose}
      >
        {parts.some((part) => part.stock_movement_id) && (
          <Notice>{t('trades.repair.cancel_parts_back')}</Notice>
        )}
      </CancelWorkDialog>
      {dialog}
    </>
  );
}
