/*
 * Turns an outbox row into the message that a transport sends. Other channels get the row's own
 * fields and attachment. An email is also given a page: its own html with the unsubscribe marker
 * put in, or a branded page laid out from its text. The opt-out key is looked up once and decides
 * in both cases whether the marker is wanted.
 */
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { ServiceContext } from '../../context.ts';
import { platform } from '../../platform/platform.ts';
import { UNSUBSCRIBE_MARKER } from '../documents/email/page.ts';
import { renderTextEmail } from '../documents/email/renderEmail.ts';
import { documentTranslator } from '../i18n/translatorFor.ts';
import type { OutboxRow } from '../messages/records.ts';
import type { TransportMessage } from '../messages/transport.ts';
import { businessBrand } from './emails/formatting.ts';
import { optOutKey, optOutLabel, optOutReason } from './emails/optOut.ts';

/** An outbox row as its transport gets it. */
export function toTransportMessage(ctx: ServiceContext, row: OutboxRow): TransportMessage {
  const {
    id,
    channel,
    recipient,
    subject,
    body,
    html,
    attachment_name: name,
    attachment_body: content,
  } = row;
  const attachment =
    name && content ? { name, mime: row.attachment_mime || 'application/octet-stream', content } : null;
  // The email's fields are spread after html and so replace it. For another channel the spread is
  // of false, which adds nothing.
  return {
    id,
    channel,
    recipient,
    subject,
    body,
    html,
    ...(channel === 'email' && emailPage(ctx, row)),
    attachment,
  };
}

function emailPage(ctx: ServiceContext, row: OutboxRow): Partial<TransportMessage> {
  try {
    const t = documentTranslator(ctx.db);
    const key = optOutKey(ctx, row);
    return {
      html: row.html ? withUnsubscribeMarker(row.html, key) : brandedPage(ctx, t, row, key),
      unsubscribe_key: key,
      unsubscribe_label: key && optOutLabel(ctx, t, key, row.subject),
      locale: t.lang,
    };
  } catch (error) {
    platform().log.warn('An email page could not be laid out; it goes as text', error);
    // With nothing to spread, the message keeps the row's own html and text, so a failed layout
    // doesn't stop it.
    return {};
  }
}

function brandedPage(
  ctx: ServiceContext,
  t: Translator,
  { subject, body }: OutboxRow,
  key: string | null,
): string {
  const brand = businessBrand(ctx);
  const optOut = key && { reason: optOutReason(t, key, brand.name), unsubscribe: true };
  return renderTextEmail({ brand, t, subject: subject || brand.name, body, ...optOut }).html;
}

function withUnsubscribeMarker(html: string, key: string | null): string {
  if (!key || html.includes(UNSUBSCRIBE_MARKER)) return html;
  const paragraph = `<p style="text-align:center;font-size:12px">${UNSUBSCRIBE_MARKER}</p>`;
  // The first match is the closing body tag or, failing that, the end of the text, so the
  // paragraph goes in once either way.
  return html.replace(/<\/body>|$/i, (end) => paragraph + end);
}
