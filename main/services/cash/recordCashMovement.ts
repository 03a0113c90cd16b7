import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { drawerOfCash } from './enteredCash.ts';

/**
 * Cash that somebody pays into a drawer or takes out of it by hand, or had moved before a drawer was counted without it. In the
 * ledger it stays the business's cash, also on its way to the safe or the bank, unless it is the owner's. Returns the shift.
 */
export function recordCashMovement(ctx: ServiceContext, input: ChannelData<'cash.movement'>): number {
  requireUser(ctx);
  const { kind, amount, is_owners } = input;
  const reason = input.reason.trim();
  if (amount <= 0) throw invalid(msg('errors.cash.amount_must_greater_than_zero'));
  if (reason === '') throw invalid(msg('errors.cash.reason_required'));
  const paidIn = kind === 'cash_in' ? amount : -amount;
  return ctx.db.transaction(() => {
    const noShift = msg('errors.cash.open_shift_before_recording_cash');
    const { shift_id, entry_date, move } = drawerOfCash(ctx, -paidIn, input, noShift);
    move({ reason });
    if (is_owners) {
      // Of the drawer: the journal alone couldn't take it back, since the drawer would still be expected to hold it.
      const reference = { reference_type: 'cash_shift', reference_id: shift_id } as const;
      const lines = [signedLine('1000', paidIn), signedLine('3000', -paidIn)];
      postJournal(ctx, { entry_date, memo: reason, ...reference, lines });
    }
    audit(ctx, `cash.${kind}`, 'cash_shift', shift_id, null, input);
    return shift_id;
  });
}
