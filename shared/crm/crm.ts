/** The stages of a lead that is still open, in the order of the pipeline. */
export const CRM_OPEN_STAGES = ['new', 'contacted', 'qualified', 'proposal'] as const;

export const CRM_STAGES = [...CRM_OPEN_STAGES, 'won', 'lost'] as const;

export const CRM_ACTIVITY_KINDS = ['call', 'email', 'whatsapp', 'meeting', 'visit', 'note'] as const;

/** Where a lead came from, as the lead form offers it. */
export const CRM_SOURCES = ['walk_in', 'referral', 'website', 'social', 'phone', 'other'] as const;

export type CrmStage = (typeof CRM_STAGES)[number];
export type CrmOpenStage = (typeof CRM_OPEN_STAGES)[number];
export type CrmActivityKind = (typeof CRM_ACTIVITY_KINDS)[number];

export const CAMPAIGN_CHANNELS = ['whatsapp', 'email', 'sms'] as const;

export type CampaignChannel = (typeof CAMPAIGN_CHANNELS)[number];

/** The furthest that a segment's rule may look back: a hundred years. */
export const MAX_RULE_DAYS = 36_500;

/** Stands for a segment's customer group that this computer does not have. Saving it keeps the stored group. */
export const UNKNOWN_GROUP = -1;

export function isOpenStage(stage: CrmStage): stage is CrmOpenStage {
  return stage !== 'won' && stage !== 'lost';
}
