import { call } from '../../core/calls.ts';
import { currentT } from '../../core/language.ts';
import { type InboxRow, levelOf } from './inboxRows.ts';

/** Approves a row, and answers the toast that tells what happens next. */
export async function approve({
  id,
  reference,
  request,
}: InboxRow): Promise<{ title: string; body?: string }> {
  const { t } = currentT();
  const title = t('staff.approvals.approved', { reference });
  if (!request) {
    await call('purchasing.setStatus', { id, status: 'approved' });
    return { title };
  }
  const decided = (await call('approvals.decide', { id: request.id, approve: true })).request;
  if (decided.status === 'approved') return { title, body: t('staff.approvals.final_level_done') };
  const { name } = levelOf(decided);
  return {
    title: t('staff.approvals.level_approved', { level: decided.current_level - 1 }),
    body: name
      ? t('staff.approvals.now_waits_for', { reference, name })
      : t('staff.approvals.now_waits_next', { reference }),
  };
}

/** A purchase order without a workflow is turned down by cancelling it. */
export function turnDown({ id, request }: InboxRow, note: string): Promise<unknown> {
  if (request) return call('approvals.decide', { id: request.id, approve: false, note });
  return call('purchasing.setStatus', { id, status: 'cancelled' });
}
