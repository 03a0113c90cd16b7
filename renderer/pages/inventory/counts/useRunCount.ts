/*
 * Sends the request to apply a count and tells the user by toast how it was received. The question
 * before the count wraps the approval step, which wraps the call itself, and all of it runs inside
 * one `attempt` that supplies the failure message.
 */
import { sendWithApproval } from '../../../core/approval.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { approvalOutcome } from '../../../features/approvals/index.ts';
import { useAuthorization } from '../../../features/authorization/index.ts';
import { useBeforeCount } from '../../../features/stock/index.ts';
import { useAttempt, useToast } from '../../../kit/index.ts';

/** `runCount` applies a count, asking a supervisor where needed. It answers whether it was started or sent for approval. */
export function useRunCount() {
  const { t } = useT();
  const { push } = useToast();
  const { authorize, dialog } = useAuthorization();
  const { askingCount, countQuestion } = useBeforeCount();
  const { busy, attempt } = useAttempt();

  // `before_count` comes from the outer step and `authorized_by` from the inner one, so both reach
  // the same call.
  const request = (id: number) =>
    askingCount((before_count) =>
      sendWithApproval(authorize, { message: t('inventory.counts.authorize_message') }, (authorized_by) =>
        call('inventory.runCount', { id, authorized_by, before_count }),
      ),
    );

  async function runCount(id: number): Promise<boolean> {
    // Set inside the callback once an answer is there; an empty answer leaves it false and shows
    // no toast.
    let accepted = false;
    await attempt(
      async () => {
        const answer = await request(id);
        if (!answer) return;
        accepted = true;
        // Returns early, as `count_no` and `remaining` are read only for a count that was started.
        if (answer.status === 'awaiting_approval') {
          const reference = answer.approval.reference || t('inventory.counts.approval_reference');
          return push(approvalOutcome(answer.approval, reference, t('inventory.counts.toast.approved')));
        }
        push({
          title: t('inventory.counts.toast.applying', { count_no: answer.count_no }),
          body: t('inventory.counts.toast.applying_body', { count: answer.remaining }),
          level: 'info',
        });
      },
      { failed: t('inventory.counts.toast.run_failed') },
    );
    return accepted;
  }

  // This hook renders nothing itself, so `dialog` and `countQuestion` are handed to the caller.
  return { runCount, busy, dialog, countQuestion };
}
