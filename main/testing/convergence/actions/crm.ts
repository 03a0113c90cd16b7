/*
 * Opens and moves leads, completes follow-ups and sends campaigns. Each record hangs on the one
 * before it: a follow-up carries the id of its lead, a campaign that of its segment, and a segment
 * that of a customer group, so the calls are awaited in turn.
 */
import { CRM_STAGES } from '../../../../shared/crm/crm.ts';
import { addRow } from '../../addRow.ts';
import type { DomainActions } from '../computer.ts';
import { NAMED_CUSTOMERS } from './customers.ts';

export const crmActions: DomainActions = {
  modules: ['crm'],
  // The campaign below goes out by sms, so a transport for that channel is switched on beforehand.
  prepare: async ({ shop }) => addRow(shop.db, 'notification_transports', { channel: 'sms', is_enabled: 1 }),
  actions: {
    'open a lead and plan a follow-up': async ({ shop, any, unique }) => {
      const customer_id = any('customers', NAMED_CUSTOMERS).id;
      const lead = await shop.call('crm.saveLead', {
        customer_id,
        title: unique('Lead'),
        owner_id: any('users').id,
      });
      const followUp = { kind: 'call', summary: 'Ask again', due_at: '2031-01-01T09:00:00Z' };
      await shop.call('crm.logActivity', { customer_id, lead_id: lead.id, ...followUp });
    },
    'move a lead': ({ shop, any, int }) =>
      shop.call('crm.setStage', {
        id: any('crm_leads').id,
        stage: CRM_STAGES[int(0, CRM_STAGES.length - 1)]!,
        lost_reason: 'Too dear',
      }),
    'make a follow-up': ({ shop, any }) =>
      shop.call('crm.completeActivity', { id: any('crm_activities').id }),
    'send a campaign to a group': async ({ shop, any, unique }) => {
      // Guarantees that there is a group to draw, though the draw may still return an older one.
      await shop.call('customerGroups.save', { name: unique('Group') });
      const rules = { customer_group_id: any('customer_groups').id };
      const segment = await shop.call('crm.saveSegment', { name: unique('Segment'), rules });
      const draft = { name: unique('Offer'), segment_id: segment.id, channel: 'sms', body: 'Hello' } as const;
      // The inner call saves the draft first, because sending needs its id.
      await shop.call('crm.sendCampaign', { id: (await shop.call('crm.saveCampaign', draft)).id });
    },
  },
};
