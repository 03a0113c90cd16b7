import { call } from '../../core/calls.ts';
import { currentT } from '../../core/language.ts';
import { approvalOutcome } from '../../features/approvals/index.ts';
import type { ToastMessage } from '../../kit/index.ts';
import { type InboxRow, levelOf } from './inboxRows.ts';

/** Approves a row, and answers the toast that tells what happens next. */
export async function approve({ id, kind, reference, amount, request }: InboxRow): Promise<ToastMessage> {
  const { t } = currentT();
  const title = t('staff.approvals.approved', { reference });
  if (!request) {
    // Where a workflow applies, this may only send the document on its way.
    const { status, approval } = await (kind === 'requisition'
      ? call('requisitions.decide', { id, approve: true, amount })
      : call('purchasing.setStatus', { id, status: 'approved', amount }));
    return approvalOutcome(status === 'approved' ? null : approval, reference, title);
  }
  const decided = (await call('approvals.decide', { id: request.id, approve: true })).request;
  if (decided.status === 'approved')
    return { title, body: t('staff.approvals.final_level_done'), level: 'success' };
  const { name } = levelOf(decided);
  return {
    level: 'success',
    title: t('staff.approvals.level_approved', { level: decided.current_level - 1 }),
    body: name
      ? t('staff.approvals.now_waits_for', { reference, name })
      : t('staff.approvals.now_waits_next', { reference }),
  };
}

/** A purchase order without a workflow is turned down by cancelling it. */
export function turnDown({ id, kind, request }: InboxRow, note: string): Promise<unknown> {
  if (request) return call('approvals.decide', { id: request.id, approve: false, note });
  if (kind === 'requisition') return call('requisitions.decide', { id, approve: false, note });
  return call('purchasing.setStatus', { id, status: 'cancelled' });
}
