import type { PayFacts, PayPart, PayRates } from '../../../../shared/hr/payroll/payLine.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { endOf } from '../../settings/clock.ts';
import { setPayStart } from '../../staff/payChanges.ts';
import type { Period } from './records.ts';

type Done = Omit<PayPart, keyof (Period & PayRates)> & Pick<PayFacts, 'late_days'>;
/** Answers what somebody did on some days. Paid leave is less when they worked on it, by the length of their day. */
export type DoneOn = (userId: number, day_hours: number | null) => Done;

/**
 * Divides what people did in a period by the pay of each day, where a new one began within it: every day is worth what the
 * person earned then, also when its hours, sales or leave are corrected after it was paid.
 */
export function partsByPay(doneIn: (days: Period) => DoneOn) {
  const done = new Map<string, DoneOn>();
  return (userId: number, parts: readonly (Period & PayRates)[] = []): PayPart[] | undefined =>
    parts.length < 2
      ? undefined
      : parts.map((part) => {
          const { from, to, day_hours } = part;
          const { late_days, ...facts } = kept(done, from + to, () => doneIn({ from, to }))(
            userId,
            day_hours,
          );
          return { ...part, ...facts };
        });
}

/** Says from which day the new pay counts that people were given after the first day of a period. */
export function setNewPayStart(
  ctx: ServiceContext,
  { from, people }: ChannelData<'payroll.setNewPayStart'>,
): void {
  const { id: by } = requireUser(ctx);
  const moment = endOf(ctx, from);
  ctx.db.transaction(() => {
    for (const { user_id, day } of people) {
      setPayStart(ctx, { user_id, day, moment });
      audit(ctx, 'hr.employee_saved', 'user', user_id, null, { changed: ['pay_start'], by });
    }
  });
}
