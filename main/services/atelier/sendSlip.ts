/*
 * Sends a client the slip of an atelier order by the channel that was asked for. The signed-in
 * user, the recipient and the channel's transport are checked first, so a refusal leaves nothing
 * queued. The message and its audit entry are then written in one transaction. The body is plain
 * text made from the order as it was read at the start, and only an e-mail also carries the HTML
 * slip as an attachment.
 */
import { recipientFor } from '../../../shared/customers/contact.ts';
import { fashionStageLabel } from '../../../shared/fashion/labels.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { fmt } from '../documents/format.ts';
import { queueOrRetryMessage } from '../messages/outbox.ts';
import { getTransport } from '../messages/transportSettings.ts';
import { houseLetterhead, slipHtml } from './documents.ts';
import { getOrder } from './orders.ts';
import type { AtelierAnswers, AtelierOrderDetail } from './records.ts';
import { momentText } from './reminders/orderVars.ts';

type SlipRequest = ChannelData<'atelier.sendSlip'>;

/** A slip goes once to one recipient by one channel, unless that message failed or more was paid since. */
export function sendSlip(ctx: ServiceContext, request: SlipRequest): AtelierAnswers['atelier.sendSlip'] {
  requireUser(ctx);
  const { order_id, channel } = request;
  const detail = getOrder(ctx, order_id);
  const { order_no, paid } = detail.order;
  const recipient = clientRecipient(channel, request.recipient);
  if (!getTransport(ctx, channel)?.is_enabled) {
    throw new AppError('channel_off', msg('errors.sales.value_not_set_up_yet_switch', { channel }));
  }
  const head = houseLetterhead(ctx);
  return ctx.db.transaction(() => {
    // The dedupe key holds the order, the amount paid, the channel and the recipient in lower
    // case. Asking twice for order 7 with 5000 paid builds the same key; once 2000 more is paid
    // the key holds 7000, so the slip may go again.
    const id = queueOrRetryMessage(ctx, {
      channel,
      recipient,
      subject: head.t.t('printing.fashion.slip_subject', { order_no, house: head.house.name }),
      body: slipText(ctx, detail, head),
      attachment:
        channel === 'email'
          ? { name: `${order_no}.html`, mime: 'text/html', content: slipHtml(ctx, detail) }
          : null,
      dedupe_key: `atelier_slip:${order_id}:${paid}:${channel}:${recipient.toLowerCase()}`,
      source: 'atelier_order',
      source_id: order_id,
    });
    // A null id means that nothing was queued. That is no error: the attempt is still audited, and
    // the caller is told by `queued`.
    const queued = id !== null;
    audit(ctx, 'atelier.slip_sent', 'atelier_order', order_id, null, { channel, recipient, queued });
    return { queued, recipient };
  });
}

function clientRecipient(channel: SlipRequest['channel'], typed: string): string {
  // Only the e-mail address is trimmed here; the phone number is handed over as typed. An empty
  // result means that the text doesn't suit the channel, and the refusal is worded for that
  // channel.
  const recipient = recipientFor({ email: typed.trim(), phone: typed }, channel);
  if (recipient) return recipient;
  const refusal =
    channel === 'email'
      ? msg('errors.sales.not_email_address')
      : msg('errors.atelier.not_phone_number_message_reach');
  throw invalid(refusal, { field: 'recipient' });
}

function slipText(
  ctx: ServiceContext,
  { order, lines }: AtelierOrderDetail,
  { t: words, house, currency }: ReturnType<typeof houseLetterhead>,
): string {
  const { t } = words;
  const money = (amount: number) => fmt(amount, currency);
  // The ready time and the present stage are told only while the order is open. Optional lines
  // below come out as false or empty and are filtered away before joining.
  const isOpen = order.status === 'open';
  const readyBy = momentText(ctx, order.expected_at, 'dateTime');
  const stage = fashionStageLabel(words, { code: order.stage, label: order.stage_label });
  return [
    t('printing.fashion.slip_heading', { house: house.name, order_no: order.order_no }),
    ...lines.map((line) => `${line.quantity} x ${line.garment_type}: ${money(line.line_total)}`),
    order.surcharge > 0 && `${t('printing.fashion.surcharge')}: ${money(order.surcharge)}`,
    order.discount > 0 && `${t('printing.fashion.discount')}: -${money(order.discount)}`,
    `${t('printing.fashion.total')}: ${money(order.total)}`,
    order.status === 'cancelled' && t('printing.fashion.slip_cancelled'),
    `${t('printing.fashion.paid')}: ${money(order.paid)}`,
    `${t('printing.ticket.balance')}: ${money(order.balance_due)}`,
    isOpen && readyBy && `${t('printing.laundry.ready_by')}: ${readyBy}`,
    isOpen && t('printing.fashion.slip_now', { stage }),
  ]
    .filter(Boolean)
    .join('\n');
}
