/*
 * Ties each CRM channel to the function that answers it and to the permission it needs. Plain
 * requests go straight to the service function, while segment reads are passed to `longRead`. The
 * rules at the end limit the channels that reach a single lead or activity by id to the people it
 * belongs to.
 */
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { assertCanLeave } from '../messages/reminderChannels.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { completeActivity, listActivities, logActivity } from './activities.ts';
import { cancelCampaign, listCampaigns, requireDraft, saveCampaign, sendCampaign } from './campaigns.ts';
import { setConsent } from './consent.ts';
import { archiveLead, getLead, listLeads, saveLead, setStage } from './leads.ts';
import { pipeline } from './pipeline.ts';
import { exportSegment } from './segmentExport.ts';
import { deleteSegment, saveSegment } from './segments.ts';

export function registerCrmHandlers(): void {
  const view = { module: 'crm', permission: 'crm.view' } as const;
  const manage = { module: 'crm', permission: 'crm.manage' } as const;
  const campaign = { module: 'crm', permission: 'crm.campaign' } as const;

  serve('crm.leads', view, listLeads);
  serve('crm.lead', view, (ctx, { id }) => getLead(ctx, id));
  serve('crm.saveLead', manage, saveLead);
  serve('crm.setStage', manage, setStage);
  serve(
    'crm.archiveLead',
    manage,
    after((ctx, { id }) => archiveLead(ctx, id), done),
  );
  serve('crm.pipeline', view, pipeline);

  serve('crm.activities', view, listActivities);
  serve('crm.logActivity', manage, logActivity);
  serve('crm.completeActivity', manage, (ctx, { id }) => completeActivity(ctx, id));
  // A shop without the CRM records the answer too: its other promotions respect it.
  serve('crm.setConsent', { permission: ['crm.manage', 'customer.manage'] }, after(setConsent, done));

  // A rule on spending adds up every customer's sales, so members are counted and listed in a worker thread.
  serve('crm.segments', campaign, (ctx) => longRead(ctx, 'crm.segments'));
  // The argument is evaluated first, so the segment is written before its members are counted.
  serve('crm.saveSegment', campaign, (ctx, input) => longRead(ctx, 'crm.segment', saveSegment(ctx, input)));
  serve(
    'crm.deleteSegment',
    campaign,
    after((ctx, { id }) => deleteSegment(ctx, id), done),
  );
  serve('crm.previewSegment', campaign, (ctx, { id }) => longRead(ctx, 'crm.segmentMembers', id));
  serve('crm.exportSegment', { module: 'crm', permission: 'crm.export' }, (ctx, { id }) =>
    exportSegment(ctx, id),
  );

  serve('crm.campaigns', campaign, listCampaigns);
  serve('crm.saveCampaign', campaign, saveCampaign);
  // Uses `handle` because the check on the channel needs the app itself. A missing or sent
  // campaign is reported before that check, and `sendCampaign` tests the draft again within its
  // own transaction.
  handle('crm.sendCampaign', campaign, (app, { id }) => {
    const ctx = app.serviceContext();
    assertCanLeave(app, requireDraft(ctx, id).channel);
    return sendCampaign(ctx, id);
  });
  serve('crm.cancelCampaign', campaign, (ctx, { id }) => cancelCampaign(ctx, id));

  // Lists are not named here: `listLeads` and `pipeline` narrow their own queries with
  // `ownerClause`.
  const lead = { entity: 'crm', owners: 'SELECT owner_id AS o FROM crm_leads WHERE id = ?' } as const;
  for (const verb of ['lead', 'saveLead', 'setStage', 'archiveLead'] as const)
    ownRecordsOnly(`crm.${verb}`, lead);
  // In this input the lead's id is in `lead_id`, so the same owner query is used with another key.
  ownRecordsOnly('crm.logActivity', { ...lead, key: 'lead_id' });
  // An activity belongs both to the person who logged it and to the owner of its lead. Without a
  // lead the join finds nothing and only the first remains.
  ownRecordsOnly('crm.completeActivity', {
    entity: 'crm',
    owners: `WITH a AS (SELECT user_id, lead_uuid FROM crm_activities WHERE id = ?)
      SELECT user_id AS o FROM a UNION SELECT owner_id FROM crm_leads JOIN a ON uuid = a.lead_uuid`,
  });
}
