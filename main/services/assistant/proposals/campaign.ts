/*
 * Turns a request for a marketing message into a campaign draft. `build` looks up the customer
 * group, settles channel, name and subject, and returns the payload that `crm.saveCampaign` gets
 * on approval, together with the lines and group figures for the card. The group's id goes into
 * the payload, while its counts are shown as evidence only. Once the channel has answered,
 * `result` keeps the campaign's name as the reference.
 */
import { CAMPAIGN_CHANNELS } from '../../../../shared/crm/crm.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { findGroup } from '../tools/customerGroups.ts';
import { choice, text } from '../tools/input.ts';
import { field, inputSchema, ToolRefused } from '../tools/tool.ts';
import { NOTE, proposalKind, rationaleOf } from './kind.ts';

const WAYS = { email: 'email', sms: 'text', whatsapp: 'WhatsApp' } as const;

/** Approval only puts it among the campaigns: a person still sends it from there. */
export const campaign = proposalKind('crm.saveCampaign', {
  kind: 'campaign',
  part: 'marketing',
  module: 'crm',
  permission: 'crm.campaign',
  route: '/crm?tab=campaigns',
  description:
    'Drafts a marketing message to one customer group for a person to approve. Approval saves it among the campaigns, from where a person sends it; nothing is sent before. Look at the customer groups first.',
  schema: inputSchema(
    {
      name: { ...field.text('What the campaign is called in the list.'), maxLength: 80 },
      group: field.text('The customer group, by name.'),
      channel: field.choice(CAMPAIGN_CHANNELS),
      subject: field.text('For an email.'),
      message: field.text('The message. {name} stands for the customer’s name.'),
      reason: NOTE,
    },
    'name',
    'group',
    'channel',
    'message',
    'reason',
  ),
  async build(ctx, input) {
    const group = await findGroup(ctx, input.group);
    // Falls back to email when `choice` yields nothing.
    const channel = choice(input.channel, CAMPAIGN_CHANNELS) ?? 'email';
    const body = text(input.message, 5000);
    if (!body) throw new ToolRefused('missing_input', 'Write the message.');
    const name = text(input.name, 80) || group.name;
    // A subject belongs to email alone. Without one it borrows the name, which itself falls back
    // to the group: an email to "Regulars" with neither given gets "Regulars" for both. A text
    // message gets null, and its card no subject line.
    const subject = channel === 'email' ? text(input.subject) || name : null;
    return {
      title: english('ai.draft.title.campaign', { name }),
      payload: { name, segment_id: group.id, channel, subject, body },
      lines: [`By ${WAYS[channel]} to ${group.name}`, ...(subject ? [subject] : []), body],
      rationale: rationaleOf(input),
      evidence: [
        { label: 'Customers', value: String(group.members) },
        { label: 'Agreed to marketing', value: String(group.reachable) },
      ],
    };
  },
  result: ({ name }) => name,
});
