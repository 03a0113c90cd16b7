import type { Tables } from '../../db/tables.ts';

export type MessageChannel = 'email' | 'sms' | 'whatsapp' | 'push';
export type OutboxStatus = 'queued' | 'sending' | 'sent' | 'failed';

export type OutboxRow = Omit<Tables['notification_outbox'], 'channel' | 'status'> & {
  channel: MessageChannel;
  status: OutboxStatus;
};

/** A message as the settings list it. */
export type OutboxEntry = Omit<OutboxRow, 'html' | 'attachment_body'>;

export type OutboxCounts = { queued: number; failed: number; sent: number };
