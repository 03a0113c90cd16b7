/*
 * Turns a sale's receipt into messages for the outbox, on request or by itself after a checkout.
 * Both ways lay out the receipt once, shape it for the channel and end in `sendReceipt`, which
 * checks the recipient and the channel before it queues and audits. Somebody who asks for a
 * receipt gets the errors; after a checkout they go to the log instead. Nothing is kept in memory
 * between calls: the settings, transports and earlier messages are read from the database.
 */
import { recipientFor } from '../../../../shared/customers/contact.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import { AppError, invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { platform } from '../../../platform/platform.ts';
import { audit } from '../../audit/audit.ts';
import { renderReceiptEmail } from '../../documents/email/receipt.ts';
import { renderReceiptHtml } from '../../documents/receipt/renderReceiptHtml.ts';
import { renderReceiptText } from '../../documents/receipt/text.ts';
import { queueOrRetryMessage } from '../../messages/outbox.ts';
import { getSettings } from '../../settings/settings.ts';
import { readSale } from '../queries.ts';
import type { ReceiptContext, SalesAnswers } from '../records.ts';
import { receiptContext } from './context.ts';

/** Receipts are only queued here. The outbox sends them, so this works offline too. */

export type ReceiptTarget = { channel: 'email' | 'whatsapp'; recipient: string };

/**
 * For an e-mail, `text` and `email_html` are the two forms of the body, and `html` is a separate
 * document. For WhatsApp only `text` is filled in, with the whole receipt.
 */
export type ReceiptSendRequest = ReceiptTarget & {
  subject: string;
  text: string;
  /** The receipt document, attached to an e-mail. */
  html?: string | null;
  email_html?: string | null;
};

export function sendSaleReceipt(
  ctx: ServiceContext,
  { id, ...target }: ChannelData<'sales.sendReceipt'>,
): SalesAnswers['sales.sendReceipt'] {
  return sendReceipt(ctx, id, receiptMessage(receiptContext(ctx, id), target));
}

/** The step after a checkout. The sale stands whatever happens here, so failures are only logged. */
export function sendReceiptAutomatically(ctx: ServiceContext, saleId: number): void {
  // Runs one step and turns a thrown error into a warning and `undefined`, so that each caller
  // below can go on or stop.
  const attempt = <T>(failure: string, step: () => T): T | undefined => {
    try {
      return step();
    } catch (error) {
      platform().log.warn(`${failure} for sale ${saleId}`, error);
      return undefined;
    }
  };
  const targets = attempt('Could not work out where to send receipt', () => autoReceiptTargets(ctx, saleId));
  // Covers both a failed step and a sale with nowhere to send its receipt.
  if (!targets?.length) return;
  // The receipt is read once and shared by the targets, so two channels cannot show different
  // figures.
  const messages = attempt('Could not lay out the receipt', () => {
    const context = receiptContext(ctx, saleId);
    return targets.map((target) => receiptMessage(context, target));
  });
  // Each message has its own attempt, so a WhatsApp message that fails does not keep the e-mail
  // from being queued.
  for (const message of messages ?? []) {
    attempt(`Could not queue the ${message.channel} receipt`, () => sendReceipt(ctx, saleId, message));
  }
}

/** An e-mail carries the receipt document as an attachment; a WhatsApp message is the plain-text receipt. */
function receiptMessage(context: ReceiptContext, target: ReceiptTarget): ReceiptSendRequest {
  const { subject, text, html } = renderReceiptEmail(context);
  return target.channel === 'email'
    ? { ...target, subject, text, email_html: html, html: renderReceiptHtml(context) }
    : { ...target, subject, text: renderReceiptText(context) };
}

/** A receipt goes once to one recipient by one channel, unless that message failed. */
export function sendReceipt(
  ctx: ServiceContext,
  saleId: number,
  request: ReceiptSendRequest,
): SalesAnswers['sales.sendReceipt'] {
  requireUser(ctx);
  const { receipt_no } = readSale(ctx, saleId);
  const { channel, subject, text, html, email_html } = request;
  const recipient = request.recipient.trim();
  // Two forms are kept from here on: `address` is what the transport gets, and `recipient`, as
  // typed but trimmed, goes into the key, the audit and the answer.
  const address = addressOf({ channel, recipient });
  if (!address) {
    throw invalid(
      channel === 'email'
        ? msg('errors.sales.not_email_address')
        : msg('errors.sales.not_phone_number_whatsapp_reach'),
    );
  }
  // Checked before queueing, so that no message is left waiting for a channel that is off.
  if (!isChannelOn(ctx, channel)) {
    throw new AppError('channel_off', msg('errors.sales.value_not_set_up_yet_switch', { channel }));
  }
  // The message and its audit entry are saved together or not at all.
  return ctx.db.transaction(() => {
    const id = queueOrRetryMessage(ctx, {
      channel,
      recipient: address,
      subject,
      body: text,
      html: email_html,
      attachment:
        channel === 'email' && html ? { name: `${receipt_no}.html`, mime: 'text/html', content: html } : null,
      dedupe_key: `receipt:${saleId}:${channel}:${recipient.toLowerCase()}`,
      source: 'sale',
      source_id: saleId,
    });
    // Null means that nothing was queued. That is an answer and not an error, and it is audited as
    // well.
    const queued = id !== null;
    audit(ctx, 'sale.receipt_sent', 'sale', saleId, null, { receipt_no, channel, recipient, queued });
    return { queued, recipient };
  });
}

/** Where a sale's receipt goes by itself, WhatsApp first. */
function autoReceiptTargets(ctx: ServiceContext, saleId: number): ReceiptTarget[] {
  const { enabled, channel: wanted } = getSettings(ctx.db).receipt.auto_send;
  // The sale is read only when automatic sending is on. A sale without a customer is looked up as
  // 0, to end in the empty list below.
  const customer = enabled ? findRow(ctx, 'customers', readSale(ctx, saleId).customer_id ?? 0) : undefined;
  if (!customer || customer.is_walk_in) return [];
  // The order matters: "either" takes the first of these that can be reached. A missing phone or
  // e-mail becomes an empty recipient, for `addressOf` to turn down.
  const candidates: ReceiptTarget[] = [
    { channel: 'whatsapp', recipient: customer.phone?.trim() ?? '' },
    { channel: 'email', recipient: customer.email?.trim() ?? '' },
  ];
  const reachable = candidates.filter((target) => addressOf(target) && isChannelOn(ctx, target.channel));
  if (wanted === 'whatsapp' || wanted === 'email')
    return reachable.filter(({ channel }) => channel === wanted);
  // With both channels reachable, "both" keeps two targets and "either" only WhatsApp; with only
  // e-mail on, "either" gives e-mail.
  return wanted === 'both' ? reachable : reachable.slice(0, 1);
}

/** The recipient as the transport takes it, or null when it can't be reached. */
function addressOf({ channel, recipient }: ReceiptTarget): string | null {
  // The one string is offered as both e-mail and phone, and the channel decides which of them is
  // read.
  return recipientFor({ email: recipient, phone: recipient }, channel);
}

/**
 * A channel without a row counts as off, just like one that is switched off.
 */
function isChannelOn(ctx: ServiceContext, channel: ReceiptTarget['channel']): boolean {
  const sql = 'SELECT 1 FROM notification_transports WHERE channel = ? AND is_enabled = 1';
  return ctx.db.prepare(sql).get(channel) !== undefined;
}
