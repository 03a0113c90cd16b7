export interface WebhookAnswers {
  'webhooks.list': { hooks: Webhook[]; events: readonly { code: WebhookEventCode; label: string }[] };
  /** The only time that the secret is shown. */
  'webhooks.add': { id: number; secret: string };
  'webhooks.setActive': { ok: true };
  'webhooks.remove': { ok: true };
  'webhooks.ping': { ok: true };
  'webhooks.deliveries': WebhookDelivery[];
}

export type WebhookEventCode =
  'sale.completed' | 'sale.voided' | 'sale.refunded' | 'lead.created' | 'lead.won' | 'lead.lost';

export type Webhook = {
  id: number;
  url: string;
  events: WebhookEventCode[];
  is_active: number;
  created_at: string;
  /** How many of its deliveries wait, and how many were given up. */
  queued: number;
  failed: number;
  last_sent_at: string | null;
};

export type WebhookDelivery = {
  id: number;
  event: string;
  created_at: string;
  status: 'queued' | 'sent' | 'failed' | 'cancelled';
  response_status: number | null;
  attempts: number;
  last_error: string | null;
};
