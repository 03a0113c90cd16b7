/*
 * Drafts a reminder to one customer who owes money and looks at the debt again on approval.
 * `build` refuses when nothing is owed and notes the id of the latest reminder on the chosen
 * channel. `stale` reads balance and id afresh and turns the draft down if the debt is settled or
 * a newer reminder exists. `result` then judges the counts that `receivables.send` answered.
 */
import { english } from '../../../../shared/i18n/english.ts';
import type { CallChannel } from '../callChannel.ts';
import { findCustomer } from '../tools/lookups.ts';
import { field, inputSchema, ToolRefused } from '../tools/tool.ts';
import { cardMoney, NOTE, proposalKind, rationaleOf } from './kind.ts';

/** `last_reminder` is the latest on the same channel when the draft was made. Drafts of older versions noted none. */
type ReminderCheck = { customer_id: number; last_reminder?: number };

/**
 * Takes the first match as the latest, so it relies on the history coming newest first. Statements
 * are passed over. None found gives 0, so a first reminder with id 7 later compares as newer.
 */
async function lastReminder(call: CallChannel, id: number, channel: string | undefined): Promise<number> {
  const history = await call('receivables.reminders', { id });
  return history.find((one) => one.channel === channel && one.kind !== 'statement')?.id ?? 0;
}

export const paymentReminder = proposalKind<'receivables.send', ReminderCheck>('receivables.send', {
  kind: 'payment_reminder',
  module: 'customers',
  permission: 'customer.credit',
  route: '/customers',
  description:
    'Drafts a payment reminder to a customer who owes money, by email or text, for a person to approve. It is queued only after approval; nothing is sent before.',
  schema: inputSchema(
    {
      customer: field.text('The customer’s name, stand-in or number.'),
      channel: field.choice(['email', 'sms']),
      reason: NOTE,
    },
    'customer',
    'channel',
    'reason',
  ),
  async build(ctx, input) {
    const { id, name } = await findCustomer(ctx, input.customer);
    const { balance } = await ctx.call('receivables.customer', { id });
    if (balance <= 0) throw new ToolRefused('nothing_owed', 'This customer owes nothing.');
    const channel = input.channel === 'sms' ? 'sms' : 'email';
    const owed = cardMoney(ctx)(balance);
    return {
      title: english('ai.draft.title.payment_reminder', { name }),
      payload: { ids: [id], what: 'reminder', channel },
      lines: [`A reminder by ${channel === 'sms' ? 'text' : 'email'} for ${owed} owed`],
      rationale: rationaleOf(input),
      evidence: [{ label: 'Owed', value: owed }],
      check: { customer_id: id, last_reminder: await lastReminder(ctx.call, id, channel) },
      people: [{ name, kind: 'customer' }],
    };
  },
  async stale(call, { customer_id, last_reminder }, { channel }) {
    const { balance } = await call('receivables.customer', { id: customer_id });
    if (balance <= 0) return english('errors.stored.draft_settled');
    // Compared with undefined because 0 is a real value here: it says that there was no reminder
    // yet.
    if (last_reminder !== undefined && (await lastReminder(call, customer_id, channel)) > last_reminder) {
      const { name } = await call('customers.get', { id: customer_id });
      return english('errors.stored.draft_reminded', { name });
    }
  },
  result({ queued, skipped }) {
    // `apply` catches this throw and records the draft as failed, although the channel itself
    // answered.
    if (queued === 0) throw new Error(skipped[0]?.message ?? 'The reminder could not be queued.');
    return `${queued} queued`;
  },
});
