import type { ShiftReport } from '../../../main/services/cash/records.ts';
import { sendWithApproval } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useAuthorization } from '../authorization/index.ts';

/**
 * Closes a shift, asking a supervisor once when the difference is above the limit. `closeShift`
 * returns false when nobody approved. Draw `approvalDialog` anywhere on the screen.
 */
export function useCloseShift() {
  const { t } = useT();
  const { authorize, dialog } = useAuthorization();

  function closeShift(count: {
    actual_cash: number;
    note: string | null;
    /** For somebody else's; without it, the person's own. */
    shift_id?: number;
    corrects_count?: boolean;
    opening_float?: number;
  }): Promise<ShiftReport | false> {
    const words = { message: t('sales.cash.close_dialog.needs_approval') };
    return sendWithApproval(authorize, words, (authorized_by) =>
      call('cash.closeShift', { ...count, authorized_by }),
    );
  }

  return { closeShift, approvalDialog: dialog };
}
