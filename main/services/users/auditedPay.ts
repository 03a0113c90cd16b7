import { SEES_PAY } from '../../../shared/permissions/seesPay.ts';
import type { ServiceContext } from '../../context.ts';
import { maySee } from '../../may.ts';

/** Everybody may know their own pay. */
export function seesPayOf(ctx: ServiceContext, userId: number): boolean {
  return ctx.user?.id === userId || maySee(ctx, ...SEES_PAY);
}

const ABOUT_PAY =
  /^(payroll\.|workforce\.(profile_saved|task_done|task_corrected|piece_rate_saved|advance|loan|bonus|deduction|repayment|installment_set|adjustment_removed)$|staff\.commission_set$)/;

/** Whether an entry of the audit log tells what somebody is paid, to a reader who can't see pay anywhere else. */
export function hidesPay(ctx: ServiceContext, action: string): boolean {
  return ABOUT_PAY.test(action) && !maySee(ctx, ...SEES_PAY);
}
