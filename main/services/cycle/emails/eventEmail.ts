/*
 * Turns business events into staff e-mails, each with a subject and a rendered page. One
 * translator serves a whole pass, and each event goes through the layout of its kind, whose
 * content is set into a common frame of brand, tone and footer. A layout that returns undefined or
 * throws costs the event only its details, because its own title and body are rendered instead.
 */
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import { renderEmail, renderTextEmail } from '../../documents/email/renderEmail.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import type { BusinessEvent, EventKind, StaffEmail } from '../records.ts';
import { businessBrand, type EmailContent, type Formatting, formatting, knownFacts } from './formatting.ts';
import { lowStockEmail } from './lowStockEmail.ts';
import { staffReason } from './optOut.ts';
import { largeDiscountEmail, refundEmail, saleCompletedEmail, saleVoidedEmail } from './saleEmails.ts';
import { drawerDifferenceEmail, shiftOpenedEmail } from './shiftEmails.ts';

type Layout = (
  ctx: ServiceContext,
  format: Formatting,
  id: number,
  title: string,
) => EmailContent | undefined;

/**
 * Keyed by `EventKind`, so a new kind doesn't compile until it has a layout here.
 */
const LAYOUTS: Record<EventKind, Layout> = {
  sale_completed: saleCompletedEmail,
  sale_voided: saleVoidedEmail,
  sale_refunded: refundEmail,
  large_discount: largeDiscountEmail,
  shift_opened: shiftOpenedEmail,
  shift_closed_difference: drawerDifferenceEmail,
  low_stock: lowStockEmail,
  sync_failed: syncFailedEmail,
};

/** The e-mails of a pass in the document language, by the dedupe key of their event. */
export function eventEmails(ctx: ServiceContext, events: BusinessEvent[]): [string, StaffEmail][] {
  const t = documentTranslator(ctx.db);
  return events.map((event) => [event.dedupe_key, eventEmail(ctx, event, t)]);
}

/** An event whose record is gone, or can't be laid out, goes as its own title and body on the branded page. */
export function eventEmail(ctx: ServiceContext, event: BusinessEvent, t: Translator): StaffEmail {
  const brand = businessBrand(ctx);
  const format = formatting(ctx, t);
  const frame = {
    brand,
    t,
    eyebrow: t.t(`notifications.event.${event.event}`),
    tone: event.level,
    reason: staffReason(t, brand.name),
    unsubscribe: true,
  };
  try {
    // Events carry their entity id as text, and the layouts look it up as a number.
    const content = LAYOUTS[event.event](ctx, format, Number(event.entity_id), event.title);
    // `content` is spread after `frame`, so a layout wins wherever both set the same field.
    if (content) return { subject: content.headline, ...renderEmail({ ...frame, ...content }) };
  } catch {
    // The news matters more than its layout.
  }
  const subject = event.title;
  // An event with an empty body repeats its title, so that the page still has text.
  return { subject, ...renderTextEmail({ ...frame, subject, body: event.body || subject }) };
}

function syncFailedEmail(
  ctx: ServiceContext,
  { t, when, num }: Formatting,
  id: number,
  title: string,
): EmailContent | undefined {
  // Without the queue entry there are no facts to show, and undefined sends `eventEmail` to the
  // plain version.
  const entry = findRow(ctx, 'sync_queue', id);
  if (!entry) return undefined;
  // An entry without a recorded error simply loses that line, since `knownFacts` drops empty
  // values.
  const facts = knownFacts(
    [t('notifications.email.sync.record'), `${entry.entity} · ${entry.operation}`],
    [t('notifications.email.sync.since'), when(entry.created_at)],
    [t('notifications.email.sync.attempts'), num(entry.attempts)],
    [t('notifications.email.sync.error'), entry.last_error],
  );
  return {
    headline: title,
    intro: [t('notifications.email.sync.intro')],
    blocks: [{ facts }],
    closing: [t('notifications.email.sync.closing')],
  };
}
