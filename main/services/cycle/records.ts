import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';
import type { OutboxCounts, OutboxEntry, PublicTransport } from '../messages/records.ts';
import type { ScheduleAnswers } from './schedules/records.ts';

export interface CycleAnswers extends ScheduleAnswers {
  'notifications.config': NotificationConfig;
  'notifications.saveTransport': { ok: true };
  /** A test that the transport refused is an answer, with the reason as its message. */
  'notifications.sendTest': { ok: boolean; message: string };
  'notifications.outbox': PageResult<OutboxEntry> & { counts: OutboxCounts };
  'notifications.retryOutbox': FlushResult & { retried: number };
  'push.test': { devices: number; sent: number; waiting: number; errors: string[] };
  'support.submit': { id: number; reference: string };
  'support.list': PageResult<SupportRequest>;
  'support.resolve': { ok: true };
}

export type NotificationConfig = {
  events: EventKindInfo[];
  transports: PublicTransport[];
  /** Whether this device can seal a password. */
  secure_storage: boolean;
  outbox: OutboxCounts;
};

/** `failed` counts only the messages that this flush gave up. */
/** `problem` is why the last deferred message could not leave. */
export type FlushResult = { sent: number; deferred: number; failed: number; problem?: string };

export type StaffChannel = 'email' | 'whatsapp';

export type EventKind =
  | 'sale_completed'
  | 'sale_voided'
  | 'sale_refunded'
  | 'large_discount'
  | 'shift_opened'
  | 'shift_closed_difference'
  | 'low_stock'
  | 'sync_failed';

export type EventKindInfo = { key: EventKind; label: string; description: string; default_enabled: boolean };

export type BusinessEvent = {
  event: EventKind;
  title: string;
  body: string;
  level: 'info' | 'success' | 'warning' | 'error';
  entity: string;
  entity_id: string;
  dedupe_key: string;
  /** False when the in-app notification exists already. */
  record: boolean;
  moment: string;
  /** The computer on which it happened, unless that is this one. */
  made_on: string | null;
  /** No other computer finds it by itself. */
  stays_here?: boolean;
};

/** What another computer writes to staff in place of this one, which can't send on these channels. */
export type LeftNews = Omit<BusinessEvent, 'event'> & {
  event: EventKind | 'support_request';
  left_on?: readonly StaffChannel[];
};

export type StaffEmail = { subject: string; html: string; text: string };

export type SupportRequest = Tables['support_requests'] & { user_name: string | null };
