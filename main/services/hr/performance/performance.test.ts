/*
 * Runs reviews, goals and feedback through the channels of a test shop, with a cashier and the
 * supervisor over them as the main actors. Each test gets a shop of its own from `beforeEach`, so
 * ids, notices and lists start afresh, and `afterEach` closes it. Calls pass the acting user last.
 * Those that leave it out run as the shop's default user, who is allowed here to manage people
 * without supervising them. Within a test the order of calls matters, since each step moves the
 * stored status on.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { clerkWith, hire, openHrShop, supervisedCashier } from '../../../testing/hr.ts';
import type { Shop } from '../../../testing/shop.ts';

const CASHIER = { as: 'cashier' } as const;
const FORBIDDEN = { code: 'forbidden' };
const PERIOD = { period_from: '2025-01-01', period_to: '2025-12-31' };

let shop: Shop;
let cashier: number;
let supervisor: Awaited<ReturnType<typeof clerkWith>>;
beforeEach(async () => {
  shop = openHrShop();
  ({ cashier, supervisor } = await supervisedCashier(shop));
});
afterEach(() => shop.close());

// The person may write progress but not the status, which takes somebody who manages them.
// Progress of 150 against a target of 100 is accepted as it is, not cut down to the target.
it('lets a person report progress on their goal, and their supervisor say how it ended', async () => {
  const { id } = await shop.call(
    'performance.saveGoal',
    { user_id: cashier, title: 'Sell', target: 100 },
    CASHIER,
  );
  await shop.call('performance.updateGoal', { id, progress: 150 }, CASHIER);
  await expect(
    shop.call('performance.updateGoal', { id, status: 'achieved' }, CASHIER),
  ).rejects.toMatchObject(FORBIDDEN);
  await shop.call('performance.updateGoal', { id, status: 'achieved' }, supervisor);
  await shop.call('performance.saveGoal', { user_id: cashier, title: 'Undated' }, supervisor);
  await shop.call(
    'performance.saveGoal',
    { user_id: cashier, title: 'Dated', due_date: '2030-01-01' },
    supervisor,
  );
  // The open goal with a due date comes first, then the open one without, and the achieved goal
  // last, although it was created before both.
  expect((await shop.call('hr.me', {}, CASHIER)).goals).toMatchObject([
    { title: 'Dated' },
    { title: 'Undated' },
    { title: 'Sell', progress: 150, status: 'achieved' },
  ]);
});

it('keeps goals from colleagues, who can neither read, change, take nor give them', async () => {
  const { id } = await shop.call('performance.saveGoal', { user_id: supervisor.id, title: 'Open a branch' });
  // Reading a colleague's goals gives an empty list rather than a refusal, unlike the writes
  // below.
  expect(await shop.call('performance.goals', { user_id: supervisor.id }, CASHIER)).toEqual([]);
  for (const attempt of [
    () => shop.call('performance.updateGoal', { id, progress: 1 }, CASHIER),
    () => shop.call('performance.saveGoal', { id, user_id: cashier, title: 'Mine now' }, CASHIER),
    () => shop.call('performance.saveGoal', { user_id: supervisor.id, title: 'Work harder' }, CASHIER),
    () => shop.call('performance.startReview', { user_id: supervisor.id, ...PERIOD }, CASHIER),
  ]) {
    // The attempts are functions, so each call starts only when its turn comes and its rejection
    // is caught at once.
    await expect(attempt()).rejects.toMatchObject(FORBIDDEN);
  }
});

it('takes a review through both halves, each written once by the right person', async () => {
  const { id, reviewer_id } = await shop.call('performance.startReview', { user_id: cashier, ...PERIOD });
  // No reviewer was named, so `startReview` took the cashier's supervisor.
  expect(reviewer_id).toBe(supervisor.id);
  const own = { id, self_rating: 5 };
  const theirs = { id, manager_rating: 4, strengths: 'Calm' };
  // Compares the message key, because several refusals in this flow come from the same `invalid`
  // helper and are told apart by their key.
  const refuses = (attempt: Promise<unknown>, key: string) => expect(attempt).rejects.toMatchObject({ key });

  await refuses(shop.call('performance.selfReview', own, supervisor), 'errors.forbidden');
  await shop.call('performance.selfReview', own, CASHIER);
  await refuses(shop.call('performance.selfReview', own, CASHIER), 'errors.performance.review_moved_on');
  await refuses(
    shop.call('performance.acknowledge', { id }, CASHIER),
    'errors.performance.review_not_complete',
  );
  await refuses(
    shop.call('performance.completeReview', theirs, CASHIER),
    'errors.performance.not_own_reviewer',
  );
  await shop.call('performance.completeReview', theirs, supervisor);
  // The default user isn't the reviewer but gets past the permission check, so the refusal comes
  // from the status.
  await refuses(shop.call('performance.completeReview', theirs), 'errors.performance.review_moved_on');
  await refuses(shop.call('performance.acknowledge', { id }, supervisor), 'errors.forbidden');
  // The reviewer's half, hidden from the cashier until completion, is now part of their answer.
  expect(await shop.call('performance.acknowledge', { id }, CASHIER)).toMatchObject({
    ...own,
    ...theirs,
    status: 'acknowledged',
  });
  // One notice each for the start, the self-review and the completion. The refused calls and the
  // acknowledgement add none.
  expect(
    shop.db.prepare(`SELECT 1 FROM notifications WHERE entity = 'performance_review'`).all(),
  ).toHaveLength(3);
});

// The starter holds the permission to manage but is neither the person nor the reviewer, so
// visibility stops them before the permission counts.
it('answers a starter with the review that they will not see again', async () => {
  const starter = await clerkWith(shop, 'performance.manage');
  const { id } = await shop.call('performance.startReview', { user_id: cashier, ...PERIOD }, starter);
  expect(await shop.call('performance.reviews', {}, starter)).toEqual([]);
  await expect(
    shop.call('performance.completeReview', { id, manager_rating: 1 }, starter),
  ).rejects.toMatchObject({
    key: 'errors.visibility.not_yours',
  });
  // With no supervisor to fall back on, the starter would become their own reviewer.
  await expect(
    shop.call('performance.startReview', { user_id: starter.id, ...PERIOD }, starter),
  ).rejects.toMatchObject({
    key: 'errors.performance.not_own_reviewer',
  });
});

it('shows private feedback to those who manage the person, and not to the person', async () => {
  await shop.call('performance.addFeedback', { user_id: cashier, kind: 'praise', body: 'Quick' }, supervisor);
  await shop.call('performance.addFeedback', {
    user_id: cashier,
    kind: 'concern',
    body: 'Late',
    shared: false,
  });
  // The supervisor's note left `shared` out and still reaches the cashier, so sharing is the
  // default.
  expect((await shop.call('hr.me', {}, CASHIER)).feedback).toMatchObject([{ body: 'Quick' }]);
  expect(await shop.call('performance.feedback', { user_id: cashier }, supervisor)).toHaveLength(2);
  const other = { user_id: await hire(shop) };
  await expect(shop.call('performance.feedback', other, supervisor)).rejects.toMatchObject(FORBIDDEN);
  await expect(
    shop.call('performance.addFeedback', { ...other, kind: 'note', body: 'x' }, supervisor),
  ).rejects.toMatchObject(FORBIDDEN);
});
