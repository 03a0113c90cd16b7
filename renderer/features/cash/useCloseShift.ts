import type { ShiftReport } from '../../../main/services/cash/records.ts';
import { sendWithApproval } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { useAuthorization } from '../authorization/index.ts';

/**
 * Closes a shift, asking a supervisor once when the difference is above the limit or something is corrected. `closeShift`
 * returns false when nobody approved. Draw `approvalDialog` anywhere on the screen.
 */
export function useCloseShift() {
  const { authorize, dialog } = useAuthorization();

  function closeShift(count: {
    actual_cash: number;
    note: string | null;
    /** For somebody else's; without it, the person's own. */
    shift_id?: number;
    corrects_count?: boolean;
    opening_float?: number;
  }): Promise<ShiftReport | false> {
    return sendWithApproval(authorize, {}, (authorized_by) =>
      call('cash.closeShift', { ...count, authorized_by }),
    );
  }

  return { closeShift, approvalDialog: dialog };
}
