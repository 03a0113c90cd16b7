/*
 * Gives the model the groups that a campaign can go to, and turns a group's name from the model
 * back into its record. Both read crm.segments afresh, so a name taken from the list fails in
 * findGroup if the group was renamed in between.
 */
import { text } from './input.ts';
import { type AiTool, inputSchema, needs, partIsOn, type ToolContext, ToolRefused } from './tool.ts';

export const customerGroups: AiTool = {
  name: 'customer_groups',
  description:
    'The customer groups that a message can go to, with how many customers each has and how many of them agreed to marketing. Use before drafting a campaign, and for "who should I write to".',
  schema: inputSchema(),
  // Needs the assistant's marketing part as well as the campaign right and the CRM module.
  available: (ctx) => partIsOn(ctx, 'marketing') && needs('crm.campaign', 'crm')(ctx),
  async run(ctx) {
    const groups = await ctx.call('crm.segments');
    return {
      label: 'Looked at the customer groups',
      data: {
        groups: groups.map(({ name, members, reachable }) => ({
          group: name,
          customers: members,
          agreed_to_marketing: reachable,
        })),
        note: groups.length > 0 ? undefined : 'There are none yet. They are made under CRM › Segments.',
      },
    };
  },
};

export async function findGroup(ctx: ToolContext, given: unknown) {
  const words = text(given);
  const groups = await ctx.call('crm.segments');
  // Matches the whole name whatever its case: "vip" finds "VIP" but not "VIP customers". If two
  // names differ only in case, the first one listed wins.
  const group = groups.find(({ name }) => name.toLowerCase() === words.toLowerCase());
  // Refuses instead of choosing a near match, so a message is not drafted for the wrong customers.
  if (!group) throw new ToolRefused('not_found', `No customer group is called "${words}".`);
  return group;
}
