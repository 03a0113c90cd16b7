/** Requests for help from the business's own staff to whoever looks after its settings. */

import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { paginate } from '../../db/paginate.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform } from '../../platform/platform.ts';
import { audit } from '../audit/audit.ts';
import { queueMessage } from '../messages/outbox.ts';
import { notify } from '../notifications/notifications.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSettings } from '../settings/settings.ts';
import type { SupportRequest } from './records.ts';
import { staffRecipients } from './staffMessages.ts';
import { leaveToOthers, onlyOthersSend } from './staffSender.ts';

/**
 * Trims and checks the input first, then does the rest in one transaction, so that the number, the
 * row, the notice and the audit entry stand or fall together. The notice and the audit entry need
 * the id that insertRow returns, so the insert comes before them.
 */
export function submitRequest(
  ctx: ServiceContext,
  input: ChannelData<'support.submit'>,
): { id: number; reference: string } {
  const user = requireUser(ctx);
  const subject = input.subject.trim();
  const body = input.body.trim();
  // An empty contact, or one of spaces alone, becomes null, and queueEmail then leaves out its
  // reply line.
  const contact = input.contact?.trim() || null;
  if (!subject) throw invalid(msg('errors.support.say_few_words_what_problem'), { field: 'subject' });
  if (!body) throw invalid(msg('errors.support.describe_what_happened_so_somebody_act'), { field: 'body' });

  return ctx.db.transaction(() => {
    const reference = nextDocumentNumber(ctx, 'support');
    // The limits of 200 and 4000 characters apply to the stored row. The notice and the email take
    // the trimmed text at its full length.
    const id = insertRow(ctx, 'support_requests', {
      reference,
      area: input.area?.trim() || 'general',
      subject: subject.slice(0, 200),
      body: body.slice(0, 4000),
      contact,
      status: 'open',
      context_json: input.context ? JSON.stringify(input.context) : null,
      user_id: user.id,
    });
    notify(ctx, {
      kind: 'support',
      title: english('notifications.notice.support_request', { number: reference }),
      body: `${user.full_name}: ${subject}`,
      level: 'warning',
      entity: 'support_request',
      entity_id: id,
    });
    queueEmail(ctx, { reference, subject, body, contact, from: user.full_name });
    audit(ctx, 'support.requested', 'support_request', id, null, { reference, subject });
    return { id, reference };
  });
}

type RequestEmail = Record<'reference' | 'subject' | 'body' | 'from', string> & { contact: string | null };

function queueEmail(ctx: ServiceContext, { reference, subject, body, contact, from }: RequestEmail): void {
  // Without a contact its entry is null, and the filter drops it, so that no blank line stands
  // between the name and the reference.
  const facts = [`Raised by: ${from}`, contact && `Reply to: ${contact}`, `Reference: ${reference}`].filter(
    Boolean,
  );
  const email = {
    subject: `[${getSettings(ctx.db).business_name}] Support request ${reference}: ${subject}`,
    body: [body, '', ...facts].join('\n'),
  };
  // When this holds, the email is handed over as one entry without a recipient, and the return
  // keeps the loop below from queuing it here as well.
  if (onlyOthersSend(ctx, 'email')) {
    leaveToOthers(ctx, [
      {
        event: 'support_request',
        title: email.subject,
        body: email.body,
        level: 'warning',
        entity: 'support_request',
        entity_id: '',
        dedupe_key: `support:${reference}`,
        record: false,
        left_on: ['email'],
      },
    ]);
    return;
  }
  for (const { recipient } of staffRecipients(ctx, ['email'])) {
    // The try stands inside the loop, so one recipient that fails doesn't keep the others from
    // being queued. An error let through would also undo the request itself, since submitRequest
    // calls this within its transaction.
    try {
      queueMessage(ctx, {
        channel: 'email',
        recipient,
        ...email,
        dedupe_key: `support:${reference}:${recipient}`,
        source: 'support_request',
      });
    } catch (error) {
      platform().log.warn(`An email about support request ${reference} could not be queued`, error);
    }
  }
}

export function listRequests(
  ctx: ServiceContext,
  { status, ...page }: ChannelData<'support.list'> = {},
): PageResult<SupportRequest> {
  // The condition and its parameter depend on the same test of status, so placeholders and values
  // match in number. The left join keeps a request whose user isn't found, with a null user_name.
  return paginate(
    ctx.db,
    `SELECT r.*, u.full_name AS user_name FROM support_requests r LEFT JOIN users u ON u.id = r.user_id
     WHERE r.deleted_at IS NULL ${status ? 'AND r.status = ?' : ''}`,
    status ? [status] : [],
    { ...page, orderBy: 'r.id DESC' },
  );
}

export function resolveRequest(
  ctx: ServiceContext,
  { id, resolution }: ChannelData<'support.resolve'>,
): void {
  const user = requireUser(ctx);
  ctx.db.transaction(() => {
    const { status } = requireRow(ctx, 'support_requests', id, msg('errors.missing.support_request'));
    // Read in the same transaction as the update. A second try is refused, so that the first
    // resolution and its time aren't overwritten.
    if (status === 'resolved') throw invalid(msg('errors.support.request_already_closed'));
    // A missing or blank resolution is stored as null.
    updateRow(ctx, 'support_requests', id, {
      status: 'resolved',
      resolution: resolution?.trim().slice(0, 2000) || null,
      resolved_at: now(),
    });
    audit(ctx, 'support.resolved', 'support_request', id, null, { by: user.full_name });
  });
}
