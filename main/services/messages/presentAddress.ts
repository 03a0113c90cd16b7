/*
 * Settles the recipient when a message is about to leave, and writes a changed one back to its
 * outbox row. A message without a customer that can be found keeps the address it was queued for.
 */
import { recipientFor } from '../../../shared/customers/contact.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import type { OutboxRow } from './records.ts';

/** Where a message goes now: a customer may have another address than when it was queued. */
export function presentAddress(
  ctx: ServiceContext,
  { id, customer_id, channel, recipient }: OutboxRow,
): string {
  const customer = customer_id && findRow(ctx, 'customers', customer_id);
  if (!customer) return recipient;
  const { email, phone, whatsapp } = customer;
  // WhatsApp prefers its own number and falls back to the phone number.
  const numbers = channel === 'whatsapp' ? [whatsapp, phone] : [phone];
  const addresses = numbers.flatMap((number) => recipientFor({ email, phone: number }, channel) ?? []);
  const queuedFor = recipientFor({ email: recipient, phone: recipient }, channel);
  const [present] = addresses;
  // An address that the customer still has is kept even if it isn't the first: a WhatsApp message
  // queued for the phone number stays with it.
  if (!present || addresses.some((address) => address === queuedFor)) return recipient;
  ctx.db.prepare('UPDATE notification_outbox SET recipient = ? WHERE id = ?').run(present, id);
  return present;
}
