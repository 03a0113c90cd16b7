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

/** The channels that a business can set up with an account of its own. */
export type OwnChannel = Exclude<MessageChannel, 'push'>;

/** The settings of a channel. Each channel reads only its own keys. */
export type TransportConfig = {
  host?: string;
  port?: number;
  secure?: boolean | 'true' | 'false';
  username?: string;
  from_address?: string;
  from_name?: string;
  endpoint?: string;
  sender?: string;
};

/** What the screens see of a channel: never its secret. */
export type PublicTransport = {
  channel: OwnChannel;
  is_enabled: boolean;
  config: TransportConfig;
  has_secret: boolean;
  updated_at: string | null;
};
