import { english } from '../../../../shared/i18n/english.ts';
import { findCustomer } from '../tools/lookups.ts';
import { moneyOf } from '../tools/shaping.ts';
import { field, inputSchema, ToolRefused } from '../tools/tool.ts';
import { NOTE, proposalKind, rationaleOf } from './kind.ts';

export const paymentReminder = proposalKind<'receivables.send', { customer_id: number }>('receivables.send', {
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
    const owed = moneyOf(ctx)(balance);
    return {
      title: english('ai.draft.title.payment_reminder', { name }),
      payload: { ids: [id], what: 'reminder', channel },
      lines: [`A reminder by ${channel === 'sms' ? 'text' : 'email'} for ${owed} owed`],
      rationale: rationaleOf(input),
      evidence: [{ label: 'Owed', value: owed }],
      check: { customer_id: id },
      people: [{ name, kind: 'customer' }],
    };
  },
  async stale(call, { customer_id }) {
    const { balance } = await call('receivables.customer', { id: customer_id });
    if (balance <= 0) return english('errors.stored.draft_settled');
  },
  result({ queued, skipped }) {
    if (queued === 0) throw new Error(skipped[0]?.message ?? 'The reminder could not be queued.');
    return `${queued} queued`;
  },
});
