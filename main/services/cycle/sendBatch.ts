/*
 * Works through claimed outbox rows in order, one send at a time, and stores what became of each
 * before the next begins. A shared set of untried rows steers the loop: whatever leaves it,
 * because it was started, deferred or released, isn't visited again. Offline errors put rows back
 * for later, other errors count as refusals, and closing the program gives the remaining claims
 * back. The counts and the last connection problem go to the caller.
 */
import type { ServiceContext } from '../../context.ts';
import { errorText } from '../../errors.ts';
import { platform } from '../../platform/platform.ts';
import { documentTranslator } from '../i18n/translatorFor.ts';
import {
  deferOffline,
  MAX_TEMPORARY_REFUSALS,
  markFailed,
  markSent,
  releaseClaim,
} from '../messages/attempts.ts';
import { presentAddress } from '../messages/presentAddress.ts';
import type { MessageChannel, OutboxRow } from '../messages/records.ts';
import type { TransportResolver } from '../messages/resolver.ts';
import {
  TransportBusyError,
  TransportNotConfiguredError,
  TransportOfflineError,
  TransportTemporaryError,
} from '../messages/transport.ts';
import { notify } from '../notifications/notifications.ts';
import { correctedReminder } from '../receivables/reminders.ts';
import { getSettings } from '../settings/settings.ts';
import { dropOutdated } from './outdated.ts';
import type { FlushResult } from './records.ts';
import { toTransportMessage } from './transportMessage.ts';

export type Sender = {
  transport: TransportResolver;
  clock(): Date;
  /** Hears whether each send reached its server. */
  onConnection(online: boolean): void;
  /** The program is closing. */
  stopping: AbortSignal;
};

/** Sends claimed messages one after another and records each outcome. No transaction is open while one is on its way. */
export async function sendBatch(
  ctx: ServiceContext,
  claimed: readonly OutboxRow[],
  sender: Sender,
): Promise<FlushResult> {
  const result: FlushResult = { sent: 0, deferred: 0, failed: 0 };
  const { retry_minutes: retryMinutes } = getSettings(ctx.db).notifications;
  const untried = new Set(claimed);

  // With three e-mails and one WhatsApp message claimed, an offline error on the first e-mail
  // defers all three here, so deferred becomes 3 and the loop goes straight on to the WhatsApp
  // message.
  const defer = (rows: readonly OutboxRow[]) =>
    ctx.db.transaction(() => {
      for (const row of rows) {
        deferOffline(ctx, row.id, retryMinutes, sender.clock());
        untried.delete(row);
        result.deferred += 1;
      }
    });
  const untriedOn = (channel: MessageChannel) => [...untried].filter((row) => row.channel === channel);

  async function send(row: OutboxRow): Promise<void> {
    // A dropped message appears in none of the three counts.
    if (dropOutdated(ctx, row, sender.clock())) return;
    try {
      const addressed = { ...row, recipient: presentAddress(ctx, row) };
      // The order matters: the correction is worked out from the presented address, and its fields
      // win over those of the row.
      const current = { ...addressed, ...correctedReminder(ctx, addressed) };
      await sender.transport(row.channel).send(toTransportMessage(ctx, current));
    } catch (error) {
      if (error instanceof TransportOfflineError) {
        result.problem = error.message;
        // Trying the rest would cost a whole time-out each.
        defer(error instanceof TransportBusyError ? [row] : [row, ...untriedOn(row.channel)]);
        sender.onConnection(false);
      } else if (recordRefusal(ctx, row, error, retryMinutes, sender.clock()) === 'failed') {
        result.failed += 1;
      }
      return;
    }
    // This stands outside the try, so a failure to store the success is logged by the loop and not
    // recorded as a refusal of a delivered message.
    markSent(ctx, row.id);
    result.sent += 1;
    sender.onConnection(true);
  }

  // Only the message that is on its way may end up as "interrupted".
  const releaseUntried = () => {
    const rows = [...untried];
    // Emptying the set also ends the loop after the current send, even if the transaction below
    // fails.
    untried.clear();
    try {
      ctx.db.transaction(() => {
        for (const { id } of rows) releaseClaim(ctx, id);
      });
    } catch (error) {
      platform().log.warn('Unsent messages could not be put back in the queue', error);
    }
  };
  sender.stopping.addEventListener('abort', releaseUntried);
  for (const row of untried) {
    // It must leave the set before the send starts, or closing the program would release a message
    // already on its way.
    untried.delete(row);
    await send(row).catch((error) =>
      platform().log.error(`The outcome of message ${row.id} could not be stored`, error),
    );
  }
  sender.stopping.removeEventListener('abort', releaseUntried);
  return result;
}

function recordRefusal(ctx: ServiceContext, row: OutboxRow, error: unknown, retryMinutes: number, at: Date) {
  const words = errorText(error);
  if (!(error instanceof TransportNotConfiguredError)) {
    platform().log.warn(`Could not deliver a ${row.channel} message`, words);
  }
  // Undefined leaves the limit to markFailed.
  const maxAttempts = error instanceof TransportTemporaryError ? MAX_TEMPORARY_REFUSALS : undefined;
  const { status } = markFailed(ctx, row.id, words, { retryMinutes, at, maxAttempts });
  // A status other than failed means no alert yet.
  if (status === 'failed' && row.source === 'report_run') {
    notify(ctx, {
      kind: 'report.delivery_failed',
      title: documentTranslator(ctx.db).t('reports.eod.alert.delivery_title', { recipient: row.recipient }),
      body: words,
      level: 'error',
      route: '/settings/notifications',
      dedupe_key: `report:delivery:${row.id}`,
    });
  }
  return status;
}
