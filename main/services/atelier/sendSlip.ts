import { recipientFor } from '../../../shared/customers/contact.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { type DocumentCurrency, fmt } from '../documents/format.ts';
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
  const { house, currency } = houseLetterhead(ctx);
  return ctx.db.transaction(() => {
    const id = queueOrRetryMessage(ctx, {
      channel,
      recipient,
      subject: `Your order ${order_no} from ${house.name}`,
      body: slipText(ctx, detail, currency, house.name),
      attachment:
        channel === 'email'
          ? { name: `${order_no}.html`, mime: 'text/html', content: slipHtml(ctx, detail) }
          : null,
      dedupe_key: `atelier_slip:${order_id}:${paid}:${channel}:${recipient.toLowerCase()}`,
      source: 'atelier_order',
      source_id: order_id,
    });
    const queued = id !== null;
    audit(ctx, 'atelier.slip_sent', 'atelier_order', order_id, null, { channel, recipient, queued });
    return { queued, recipient };
  });
}

function clientRecipient(channel: SlipRequest['channel'], typed: string): string {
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
  currency: DocumentCurrency,
  business: string,
): string {
  const money = (amount: number) => fmt(amount, currency);
  const isOpen = order.status === 'open';
  const readyBy = momentText(ctx, order.expected_at, 'dateTime');
  return [
    `${business}: order ${order.order_no}`,
    ...lines.map((line) => `${line.quantity} x ${line.garment_type}: ${money(line.line_total)}`),
    order.surcharge > 0 && `Priority surcharge: ${money(order.surcharge)}`,
    order.discount > 0 && `Discount: -${money(order.discount)}`,
    `Total: ${money(order.total)}`,
    order.status === 'cancelled' && 'This order was cancelled.',
    `Paid: ${money(order.paid)}`,
    `Balance: ${money(order.balance_due)}`,
    isOpen && readyBy && `Ready by: ${readyBy}`,
    isOpen && `Now: ${order.stage_label}`,
  ]
    .filter(Boolean)
    .join('\n');
}
