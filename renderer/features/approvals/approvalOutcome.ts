/*
 * Picks one of four messages from the state the request is in after the action: turned down,
 * finished, just sent, or passed on to the next level.
 */
import type { ApprovalRequest } from '../../../main/services/approvals/records.ts';
import { currentT } from '../../core/language.ts';
import type { ToastMessage } from '../../kit/index.ts';

/** The toast after an action that may have sent a document for approval. `done` is its title when nothing waits. */
export function approvalOutcome(
  approval: ApprovalRequest | null | undefined,
  reference: string,
  done: string,
): ToastMessage {
  const { t } = currentT();
  if (approval?.status === 'rejected')
    return { title: t('staff.trail.was_turned_down', { reference }), level: 'info' };
  // No request at all ends here too, as does one that is already approved.
  if (approval?.status !== 'pending') return { title: done, level: 'success' };

  const { current_level: level, total_levels: total, levels, steps } = approval;
  // Levels count from 1, so level 2 takes its name from levels[1].
  const next = t('staff.approvals.level_at', { level, total, name: levels[level - 1]?.name ?? '' });
  const last = steps.at(-1);
  // Without any step nobody has decided yet, so the document was only just sent.
  if (!last) {
    return {
      title: t('staff.trail.sent', { reference }),
      body: t('staff.trail.it_waits_for', { next }),
      level: 'info',
    };
  }
  return {
    title: t('staff.approvals.level_approved', { level: last.level_no }),
    body: t('staff.approvals.now_waits_for', { reference, name: next }),
    level: 'success',
  };
}
