/*
 * Declares the shapes in which the assistant's data leaves the main process, with no code that
 * runs. AssistantAnswers ties each ai.* channel to what it answers, and the other types are mostly
 * the parts of those answers. A conversation holds messages, and a message holds the steps taken,
 * the charts drawn and the cards of proposed changes. Change a field here and both the code that
 * fills it and the code that reads it must follow.
 */
import type { AiPreferences, BriefChannel } from '../../../shared/insights/preferences.ts';
import type { ReportValue } from '../../../shared/reports/report.ts';
import type { AiAllowance } from '../cloud/records.ts';

export type ChartSeries = {
  name: string;
  /** One for each label; null is a gap. */
  values: (number | null)[];
  /**
   * Tells a measured series from a projected one; low and high are the two edges of the likely
   * range around a projection.
   */
  role: 'actual' | 'projection' | 'low' | 'high';
};

export type ChartColumn = {
  /**
   * Names the field to read from each entry of the chart's rows.
   */
  key: string;
  label: string;
  type: 'money' | 'number' | 'percent' | 'date' | 'text';
};

/** Drawn under an answer and stored with it. It never goes to the relay. Money is in minor units. */
export type AnswerChart = {
  kind: 'line' | 'bar' | 'table';
  title: string;
  unit: 'money' | 'number' | 'percent';
  labels: string[];
  series: ChartSeries[];
  /**
   * Columns and rows belong together: a column's key picks the value out of a row, and its type
   * says how to write it.
   */
  columns?: ChartColumn[];
  rows?: Record<string, ReportValue>[];
  note?: string;
};

export type AnswerStep = { tool: string; label: string; status: 'running' | 'done' | 'refused' | 'error' };

export type DraftStatus = 'draft' | 'approved' | 'discarded' | 'expired' | 'failed';
export type Evidence = { label: string; value: string };

/** A proposed change as people see it. Its payload stays in the main process. */
export type DraftCard = {
  id: number;
  kind: string;
  title: string;
  lines: string[];
  rationale: string;
  evidence: Evidence[];
  status: DraftStatus;
  /**
   * Null fields on a card mean that the thing has not happened or does not apply, so a reader must
   * handle null for each of them.
   */
  result_ref: string | null;
  error: string | null;
  decided_at: string | null;
  expires_at: string;
  created_at: string;
  created_by_name: string | null;
  decided_by_name: string | null;
  route: string;
  can_approve: boolean;
};

export type AiMessage = {
  id: number;
  role: 'user' | 'assistant';
  content: string;
  steps: AnswerStep[];
  charts: AnswerChart[];
  /**
   * While this is streaming, the content can still grow between two polls.
   */
  status: 'streaming' | 'done' | 'stopped' | 'error';
  error_code: string | null;
  /** Only while the main process still holds the answer. */
  error_message?: string | null;
  created_at: string;
  proposals?: DraftCard[];
};

export type ConversationRow = { id: number; title: string; created_at: string; updated_at: string };
export type AiConversation = ConversationRow & { messages: AiMessage[] };

/**
 * The yes or no of consent is left out because saving preferences must not be a way to give or
 * withdraw it.
 */
export type SavedPreferences = Omit<AiPreferences, 'consented'>;

export type RelayStatus = {
  /**
   * When this is false, code says why; message may still be null, as it is when there is no relay
   * to ask.
   */
  available: boolean;
  code: string | null;
  message: string | null;
  allowance: AiAllowance | null;
};

export type AiStatus = {
  consented: boolean;
  consent: { at: string | null; by_name: string | null };
  can_manage: boolean;
  relay: RelayStatus;
  modules: { intelligence: boolean; marketing: boolean };
  preferences: SavedPreferences;
  can_manage_brief: boolean;
  /**
   * Tells whether this computer, another one or none is set to send the brief.
   */
  brief_sender: 'none' | 'this_device' | 'other_device';
};

export type DailyBrief = {
  date: string;
  title: string;
  body: string;
  summary: string | null;
  sent_channels: BriefChannel[];
};

export type SentBrief = { status: 'sent'; date: string; queued: number; brief: DailyBrief };

/**
 * Keyed by channel name. Renaming or deleting a conversation answers with the list of
 * conversations, so the caller need not ask for it again.
 */
export interface AssistantAnswers {
  'ai.status': AiStatus;
  'ai.conversations': ConversationRow[];
  'ai.conversation': AiConversation;
  'ai.send': { conversation_id: number; question: AiMessage; answer: AiMessage };
  'ai.poll': { conversation_id: number; message: AiMessage; done: boolean };
  'ai.stop': { ok: true };
  'ai.rename': ConversationRow[];
  'ai.delete': ConversationRow[];
  'ai.consent': AiStatus;
  'ai.saveSettings': SavedPreferences;
  'ai.proposals.list': DraftCard[];
  'ai.proposals.open': { route: string; card: DraftCard };
  'ai.proposals.approve': DraftCard;
  'ai.proposals.discard': DraftCard;
  'ai.brief.preview': DailyBrief;
  'ai.brief.sendNow': SentBrief;
}
