/*
 * Drives the outbox against a shop that is opened anew for each test, with no transport involved.
 * The tests queue messages, claim them and then report an outcome through `markSent`, `markFailed`
 * or `deferOffline`, as a sender would. A claim changes the row, so the order of calls within a
 * test is part of what it checks. Where a wait matters, the time is passed in, so no test has to
 * sleep. The last test uses the same database to play two computers that compete for the automatic
 * messages.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import type { ServiceContext } from '../../context.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import {
  backoffMs,
  claimDue,
  claimDueOrOffline,
  claimMessage,
  deferOffline,
  markFailed,
  markSent,
  recoverInterrupted,
} from './attempts.ts';
import { claimAutomaticChannels } from './automaticSender.ts';
import {
  listOutbox,
  type OutgoingMessage,
  outboxCounts,
  queueMessage,
  queueOrRetryMessage,
  retryFailed,
} from './outbox.ts';

let shop: Shop;
let ctx: ServiceContext;
beforeEach(() => {
  shop = openShop();
  ctx = shop.ctx();
});
afterEach(() => shop.close());

const NOON = new Date('2026-03-02T12:00:00Z');
const after = (minutes: number) => new Date(NOON.getTime() + minutes * 60_000);
const mail = (key: string, rest: Partial<OutgoingMessage> = {}): OutgoingMessage => ({
  channel: 'email',
  recipient: 'ada@example.com',
  body: 'Hello',
  dedupe_key: key,
  ...rest,
});
/**
 * The `!` only quiets the type: for a key that is already taken this still gives null, which one
 * test relies on.
 */
const queue = (key: string) => queueMessage(ctx, mail(key))!;
const ids = (rows: { id: number }[]) => rows.map((row) => row.id);
/**
 * With `maxAttempts: 1` the first failure is final, so the message is failed at once instead of
 * waiting for another try.
 */
const giveUp = (id: number) => markFailed(ctx, id, 'Refused', { retryMinutes: 5, maxAttempts: 1 });

it('keeps HTML for e-mail only, and lists neither it nor the attachment', () => {
  const attachment = { name: 'a.csv', mime: 'text/csv', content: 'secret' };
  queueMessage(ctx, mail('a', { html: '<p>secret</p>', attachment, source_id: 12 }));
  queueMessage(ctx, mail('b', { channel: 'sms', html: '<p>' }));
  // Both the HTML and the attachment contain this word, so one search covers both.
  expect(JSON.stringify(listOutbox(ctx))).not.toContain('secret');
  // The source id went in as the number 12 and comes back as text, because the insert turns it
  // into a string.
  expect(claimDue(ctx)).toMatchObject([
    { status: 'queued', html: '<p>secret</p>', attachment_body: 'secret', source_id: '12' },
    { html: null, attachment_name: null },
  ]);
});

it('never queues a key twice, but sends what failed or has changed again when a person asks', () => {
  const id = queue('receipt');
  expect(queueOrRetryMessage(ctx, mail('receipt'))).toBeNull();
  const again = () => queueOrRetryMessage(ctx, mail('receipt', { body: 'Corrected' }));
  giveUp(id);
  expect(queue('receipt')).toBeNull();
  expect(again()).toBe(id);
  expect(claimDue(ctx)).toMatchObject([{ id, body: 'Corrected', attempts: 0 }]);
  // The row is being sent with this same text, so nothing changes. The same call after `markSent`
  // gives null too, but another text reopens the row under its old id.
  expect(again()).toBeNull();
  markSent(ctx, id);
  expect(again()).toBeNull();
  expect(outboxCounts(ctx)).toEqual({ queued: 0, failed: 0, sent: 1 });
  expect(queueOrRetryMessage(ctx, mail('receipt', { body: 'Paid in full' }))).toBe(id);
});

it('sends what went to a wrong address, or still tries it, to the corrected one', () => {
  const id = queue('payslip');
  const sendTo = (recipient: string) => queueOrRetryMessage(ctx, mail('payslip', { recipient }));
  markFailed(ctx, id, 'No such user', { retryMinutes: 5 });
  // Addresses are compared without regard to case, so the first is no change. The second reopens
  // the row and clears its five-minute wait, which is why the next claim gets it at once.
  expect([sendTo('ADA@example.com'), sendTo('ada@example.org')]).toEqual([null, id]);
  expect(claimDue(ctx)).toMatchObject([{ id, recipient: 'ada@example.org', attempts: 0 }]);
  // A claimed message can't be redirected, even to another address, as it may be leaving at this
  // moment.
  expect(sendTo('ada@example.net')).toBeNull();
  markSent(ctx, id);
  expect([sendTo('ada@example.org'), sendTo('ada@example.net')]).toEqual([null, id]);
  expect(outboxCounts(ctx)).toEqual({ queued: 1, failed: 0, sent: 0 });
});

it('hands each message to one claim, oldest first', () => {
  const queued = Array.from({ length: 30 }, (_, i) => queue(`m${i}`));
  // A claim takes 25 at most by default, so 30 messages come as 25, 5 and none.
  expect([claimDue(ctx), claimDue(ctx), claimDue(ctx)].map(ids)).toEqual([
    queued.slice(0, 25),
    queued.slice(25),
    [],
  ]);
  // Claimed messages that have no outcome yet are counted as queued.
  expect(outboxCounts(ctx).queued).toBe(30);
});

it('sends a receipt before the offers that were queued earlier', () => {
  // `afterOthers` gives an offer the present time as its next attempt, while a receipt has none
  // and so comes first. The 31 messages are claimed as 25 and then 6.
  for (let i = 0; i < 30; i++) queueMessage(ctx, mail(`offer ${i}`, { afterOthers: true }));
  const receipt = queue('receipt');
  expect(ids(claimDue(ctx))[0]).toBe(receipt);
  expect(claimDue(ctx)).toHaveLength(6);
});

it('doubles the wait after each failure and gives up at the sixth', () => {
  const id = queue('a');
  const fail = () => markFailed(ctx, id, 'x'.repeat(600), { retryMinutes: 5, at: NOON });
  // Every failure is dated noon, so each wait counts from there. A claim one minute early finds
  // nothing, and the claim on time takes the message, ready for the next failure.
  for (const minutes of [5, 10, 20, 40, 80]) {
    fail();
    expect([claimDue(ctx, 25, after(minutes - 1)), claimDue(ctx, 25, after(minutes))].map(ids)).toEqual([
      [],
      [id],
    ]);
  }
  expect(fail()).toEqual({ attempts: 6, status: 'failed', next_attempt_at: null });
  expect(listOutbox(ctx, { status: 'failed' }).rows[0]?.last_error).toHaveLength(500);
  // Even zeros give a wait of one minute, and the second result is six hours.
  expect([backoffMs(0, 0), backoffMs(2, 240)]).toEqual([60_000, 21_600_000]);
});

it('a returning connection releases offline messages without using up refused ones', () => {
  const [refused, offline, fresh] = [queue('refused'), queue('offline'), queue('fresh')];
  for (const id of [refused, offline]) markFailed(ctx, id, 'Refused', { retryMinutes: 5, at: NOON });
  deferOffline(ctx, offline, 5, NOON);
  // Both messages are due at 12:05, yet at noon only the deferred one is released. Its attempt
  // count stays at 1.
  expect(claimDueOrOffline(ctx, 25, NOON)).toMatchObject([
    { id: offline, attempts: 1, next_attempt_at: after(5).toISOString() },
    { id: fresh },
  ]);
  // A claim by id doesn't wait for the due time, but it too hands the message out only once.
  expect([claimMessage(ctx, refused)?.id, claimMessage(ctx, refused)]).toEqual([refused, undefined]);
});

it('does not repeat an interrupted message until somebody retries it', () => {
  const id = queue('a');
  claimDue(ctx);
  queue('b');
  // The claimed message has no recorded outcome, so it may or may not have left. It becomes failed
  // rather than queued, to avoid a second copy.
  expect(recoverInterrupted(ctx)).toBe(1);
  expect(ids(claimDue(ctx))).not.toContain(id);
  expect(retryFailed(ctx)).toBe(1);
  // A retry keeps the last error, so the reason for the interruption can still be read.
  expect(claimDue(ctx)).toMatchObject([{ id, last_error: expect.stringContaining('Interrupted') }]);
});

it('lets one computer send each channel’s automatic messages until it falls silent', () => {
  // Only the device id differs between the two computers. Months count from zero, so 2 is March.
  const claim = (deviceId: string, day: number, ...channels: ('email' | 'sms')[]) =>
    claimAutomaticChannels({ ...ctx, deviceId }, channels, new Date(2026, 2, day, 12));
  expect(claim('till', 1, 'email')).toEqual(['email']);
  expect(claim('office', 1, 'email', 'sms')).toEqual(['sms']);
  expect(claim('till', 2, 'email', 'sms')).toEqual(['email']);
  // The till last claimed e-mail on day 2. On day 5 that is three days ago, which is not yet too
  // long; on day 6 it is four, and the office takes over.
  expect(claim('office', 5, 'email', 'sms')).toEqual(['sms']);
  expect(claim('office', 6, 'email')).toEqual(['email']);
  expect(claim('till', 6, 'email')).toEqual([]);
  // The other computers learn who the sender is through sync, so the claim must be in its queue.
  expect(
    shop.db.prepare(`SELECT 1 FROM sync_queue WHERE payload_json LIKE '%automatic_senders%'`).get(),
  ).toBeDefined();
});
