import type { CampaignChannel, CrmActivityKind, CrmStage } from '../../../shared/crm/crm.ts';
import type { Tables } from '../../db/tables.ts';
import type { SavedCsv } from '../../platform/records.ts';

export type CrmLead = Tables['crm_leads'] & {
  stage: CrmStage;
  customer_name: string;
  customer_phone: string | null;
  customer_email: string | null;
  owner_name: string | null;
  open_followups: number;
};

export type CrmActivity = Tables['crm_activities'] & {
  kind: CrmActivityKind;
  customer_name: string;
  customer_phone: string | null;
  lead_title: string | null;
  /** Null once the lead is archived. */
  lead_id: number | null;
  user_name: string | null;
};

export type PipelineSummary = {
  stages: { stage: CrmStage; count: number; value: number }[];
  open_value: number;
  won_value: number;
  /** A percentage with one decimal; null until a lead is won or lost. */
  win_rate: number | null;
  /** Of the whole business, whoever asks. */
  overdue_followups: number;
};

/** A customer must meet every rule. A key that is absent, null, 0, false or empty sets none. */
export type SegmentRules = {
  /** `UNKNOWN_GROUP` for a group that this computer does not have. */
  customer_group_id?: number | null;
  tier?: string | null;
  min_spend?: number | null;
  bought_within_days?: number | null;
  lapsed_days?: number | null;
  birthday_month?: number | null;
  has_email?: boolean | null;
  has_phone?: boolean | null;
  lead_stage?: CrmStage | '' | null;
};

export type CrmSegment = Pick<Tables['crm_segments'], 'id' | 'uuid' | 'name'> & {
  rules: SegmentRules;
  members: number;
  /** The members who agreed to marketing, with or without an address. */
  reachable: number;
};

export type SegmentMember = Pick<
  Tables['customers'],
  'id' | 'name' | 'phone' | 'email' | 'marketing_consent'
> & {
  total_spent: number;
  last_purchase_at: string | null;
};

export type CrmCampaign = Tables['crm_campaigns'] & {
  channel: CampaignChannel;
  status: 'draft' | 'sent';
  segment_name: string | null;
  sent_by_name: string | null;
  /** Messages in this computer's outbox that have not left yet, and those that were given up. */
  waiting: number;
  failed: number;
};

export type CrmAnswers = {
  'crm.leads': CrmLead[];
  'crm.lead': CrmLead;
  'crm.saveLead': CrmLead;
  'crm.setStage': CrmLead;
  'crm.archiveLead': { ok: true };
  'crm.pipeline': PipelineSummary;
  'crm.activities': CrmActivity[];
  'crm.logActivity': CrmActivity;
  'crm.completeActivity': CrmActivity;
  'crm.setConsent': { ok: true };
  'crm.segments': CrmSegment[];
  'crm.saveSegment': CrmSegment;
  'crm.deleteSegment': { ok: true };
  'crm.previewSegment': SegmentMember[];
  'crm.exportSegment': SavedCsv;
  'crm.campaigns': CrmCampaign[];
  'crm.saveCampaign': CrmCampaign;
  'crm.sendCampaign': CrmCampaign;
  'crm.cancelCampaign': CrmCampaign;
};
