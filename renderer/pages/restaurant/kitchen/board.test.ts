/*
 * Checks the ticket clock on both sides of each change of tone, and the text of times below and
 * above an hour.
 */
import { expect, test } from 'vitest';
import { clockText, ticketClock } from './board.ts';

const SENT = Date.parse('2026-05-01T12:00:00Z');
const after = (seconds: number | null) =>
  seconds === null ? null : new Date(SENT + seconds * 1000).toISOString();

// Accepted at 60 and seen at 540, a ticket has used 480 of its 600 seconds. The 120 left are
// exactly a fifth and still "ok"; one second later it warns.
test.each([
  // accepted, ready and now, in seconds after sending; the target is ten minutes
  [null, null, 300, { phase: 'waiting', elapsed: 300, left: null, tone: 'quiet' }],
  [null, null, 301, { tone: 'warn' }],
  [null, null, -5, { elapsed: 0 }],
  [60, null, 540, { phase: 'making', left: 120, tone: 'ok' }],
  [60, null, 541, { tone: 'warn' }],
  [60, null, 661, { left: -1, tone: 'bad' }],
  [60, 360, 9000, { phase: 'done', elapsed: 300, left: 300, tone: 'ok' }],
])('a ticket accepted at %s and ready at %s, seen at %s', (accepted, ready, now, clock) => {
  const ticket = {
    created_at: after(0)!,
    accepted_at: after(accepted),
    ready_at: after(ready),
    target_minutes: 10,
  };
  // A partial match, so a row lists just the fields it is about.
  expect(ticketClock(ticket, SENT + now * 1000)).toMatchObject(clock);
});

test('times read as on a kitchen timer', () => {
  expect([0, 245, 3599, 3729].map(clockText)).toEqual(['0:00', '4:05', '59:59', '1:02:09']);
});
