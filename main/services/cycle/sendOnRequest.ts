/** What the Test and Retry buttons do. */

import { english } from '../../../shared/i18n/english.ts';
import { requireUser } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { queueMessage, retryFailed } from '../messages/outbox.ts';
import type { OutboxRow } from '../messages/records.ts';
import { pushFor } from '../notifications/push.ts';
import { listDevices } from '../notifications/pushDevices.ts';
import { clockStamp } from '../settings/clock.ts';
import type { CycleAnswers } from './records.ts';

const NOT_SENT = english('errors.stored.test_not_sent');

export async function sendTest(
  app: AppContext,
  { channel, recipient }: ChannelData<'notifications.sendTest'>,
): Promise<CycleAnswers['notifications.sendTest']> {
  const ctx = app.serviceContext();
  const { t } = app.documentTranslator();
  const at = new Date();
  // The time in milliseconds makes each test a new message, so that an earlier one to the same
  // recipient doesn't suppress it. The same key finds the row again below.
  const key = `test:${channel}:${recipient}:${at.toISOString()}`;
  queueMessage(ctx, {
    channel,
    recipient,
    subject: t('notifications.email.test.subject', { business: app.settings().business_name }),
    body: t('notifications.email.test.body', { time: clockStamp(ctx, at) }),
    dedupe_key: key,
    source: 'test',
  });
  const { messages, problem } = await sendNow(app, [key]);
  const test = messages[0];
  // Without a row for the key, test is undefined and the answer is simply not ok.
  const ok = test?.status === 'sent';
  audit(ctx, 'notifications.test_sent', 'notification_transport', channel, null, { recipient, ok });
  // The reason is the first that isn't empty: the connection problem of this flush, then the error
  // stored with the message, then the general text.
  return {
    ok,
    message: ok ? english('errors.stored.test_sent', { recipient }) : problem || test?.last_error || NOT_SENT,
  };
}

export async function sendTestPush(app: AppContext): Promise<CycleAnswers['push.test']> {
  const ctx = app.serviceContext();
  const { id } = requireUser(ctx);
  const devices = listDevices(ctx).filter(({ enabled }) => enabled);
  const tag = `test:${id}:${Date.now()}`;
  pushFor(ctx, {
    kind: 'push.test',
    title: english('settings.push.test_title'),
    body: english('settings.push.test_body'),
    user_ids: [id],
    exclude_actor: false,
    priority: 'high',
    dedupe: tag,
  });
  // These keys must equal those under which the pushes were queued. A device whose key matches no
  // row adds nothing to the counts below.
  const { messages: pushes } = await sendNow(
    app,
    devices.map((device) => `push:${tag}:${device.id}`),
  );
  // The counts needn't add up: with three devices, one push sent, one queued and one failed, this
  // gives 3, 1 and 1. Errors can also come from pushes that still wait, and rows without one are
  // left out.
  return {
    devices: devices.length,
    sent: pushes.filter(({ status }) => status === 'sent').length,
    waiting: pushes.filter(({ status }) => status === 'queued' || status === 'sending').length,
    errors: pushes.flatMap(({ last_error }) => last_error ?? []),
  };
}

/** Sends the messages with these dedupe keys, however long the queue is, and returns what became of them. */
async function sendNow(app: AppContext, keys: readonly string[]) {
  // The keys travel as one JSON array, so a single parameter serves however many there are. It
  // runs twice: before the flush for the ids, afterwards for the outcome.
  const read = () =>
    app.db
      .prepare<Pick<OutboxRow, 'id' | 'status' | 'last_error'>>(
        `SELECT id, status, last_error FROM notification_outbox
         WHERE dedupe_key IN (SELECT value FROM json_each(?)) ORDER BY id`,
      )
      .all(JSON.stringify(keys));
  const { problem } = await app.notificationCenter.flushMessages(read().map(({ id }) => id));
  return { messages: read(), problem };
}

export async function retryOutbox(app: AppContext): Promise<CycleAnswers['notifications.retryOutbox']> {
  const ctx = app.serviceContext();
  // The retry and its audit entry are stored together or not at all. Sending starts only after the
  // commit, since it may take long and records its outcomes in transactions of its own.
  const retried = ctx.db.transaction(() => {
    const retried = retryFailed(ctx);
    audit(ctx, 'notifications.outbox_retried', 'notification_outbox', null, null, { retried });
    return retried;
  });
  return { retried, ...(await app.notificationCenter.flush('all')) };
}
