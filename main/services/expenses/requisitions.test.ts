/*
 * Exercises the life of a requisition over the shop's channels: drafting, sending, deciding,
 * withdrawing and spending. Each test begins with a freshly opened shop, and the helpers wrap the
 * channel calls with defaults that a test overrides field by field. By default the owner raises
 * and the manager decides, because whoever raised a requisition may not approve it. The later
 * tests add approval workflows and a second branch to the same path.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop({ modules: ['expenses'] });
});
afterEach(() => shop.close());

type Input = Partial<ChannelInput<'requisitions.save'>>;

/**
 * Both lines come to 1000: 2 × 500, and 1000 with the missing quantity counting as one. The total
 * is therefore 2000, and the tie for the largest line goes to the first, category 2.
 */
const items = [
  { category_id: 2, quantity: 2, unit_amount: 500 },
  { category_id: 1, unit_amount: 1000 },
];

/**
 * The overrides are spread last, so a test can pass `submit: false` for a draft, or an `id` to
 * change a stored requisition instead of creating one.
 */
async function raise(fields: Input = {}, as: ShopPerson = 'owner'): Promise<number> {
  return (await shop.call('requisitions.save', { title: 'Mops', items, submit: true, ...fields }, { as })).id;
}

const decide = (id: number, approve: boolean, note?: string, as: ShopPerson = 'manager') =>
  shop.call('requisitions.decide', { id, approve, note }, { as });

/**
 * The default 1900 differs from the 2000 that was asked for, because an expense records what was
 * paid and need not match the requisition.
 */
const spend = (requisition_id: number, fields: Partial<ChannelInput<'expenses.save'>> = {}) =>
  shop.call('expenses.save', {
    requisition_id,
    category_id: 1,
    amount: 1900,
    expense_date: '2026-03-10',
    ...fields,
  });

const notified = () =>
  shop.db
    .prepare('SELECT kind FROM notifications ORDER BY id')
    .all()
    .map(({ kind }) => kind);

/**
 * Every level has the same open terms, and `distinct_approvers: false` lets one manager pass
 * several levels in a row, which the tests below rely on.
 */
function useWorkflow(...names: string[]) {
  const levels = names.map((name) => ({ name, role_codes: [], permissions: [], min_amount: 0 }));
  const requisition = { enabled: true, min_amount: 0, distinct_approvers: false, levels };
  return shop.call('settings.update', { approval_workflows: { requisition } });
}

test('a requisition is drafted, sent, approved by somebody else and spent once', async () => {
  const id = await raise({ submit: false });
  await expect(decide(id, true)).rejects.toMatchObject({
    key: 'errors.requisitions.only_submitted_requisition_decided',
  });
  // The amount and the category are derived from the lines. Without a workflow there is no
  // approval record, so `approval` is null.
  expect(await shop.call('requisitions.submit', { id })).toMatchObject({
    amount: 2000,
    category_id: 2,
    approval: null,
  });
  await expect(shop.call('requisitions.submit', { id })).rejects.toMatchObject({ code: 'validation' });
  await expect(spend(id)).rejects.toMatchObject({ params: { before_status: 'submitted' } });
  // The owner raised this one, so the owner's approval is refused although the status would allow
  // it.
  await expect(decide(id, true, undefined, 'owner')).rejects.toMatchObject({
    key: 'errors.requisitions.requisition_approved_somebody_other_than',
  });

  expect(await decide(id, true)).toMatchObject({ status: 'approved', decider_name: 'Musa Manager' });
  // The refused calls above have left no notifications: there is one for sending and one for
  // approving.
  expect(notified()).toEqual(['requisition.submitted', 'requisition.approved']);
  // An approved requisition is closed to changes; only drafts and submitted ones can still be
  // edited.
  await expect(raise({ id })).rejects.toMatchObject({
    key: 'errors.requisitions.before_status_requisition_no_longer',
  });
  expect(await shop.call('requisitions.toExpense', { id })).toMatchObject({ items });

  const { rows } = await spend(id);
  expect(await shop.call('requisitions.get', { id })).toMatchObject({
    status: 'spent',
    expense_id: rows[0]!.id,
  });
  // Spending moved the status on to `spent`, so a second expense against the same requisition
  // fails and the list still holds one.
  await expect(spend(id)).rejects.toMatchObject({ params: { before_status: 'spent' } });
  expect((await shop.call('expenses.list')).total).toBe(1);
});

// A title of spaces is trimmed to nothing, and a unit amount of 0 gives a total of 0. The last row
// multiplies 1e9 by 1e13 to 1e22, far beyond the integers a number can hold exactly.
test.each<[Input, string]>([
  [{ title: ' ' }, 'errors.requisitions.say_what_money'],
  [{ items: [] }, 'errors.requisitions.requisition_needs_least_one_thing_being'],
  [{ items: [{ category_id: 1, unit_amount: 0 }] }, 'errors.requisitions.requisition_more_than_nothing'],
  [{ items: [{ category_id: 999, unit_amount: 1 }] }, 'errors.missing.expense_category'],
  [{ items: [{ category_id: 1, quantity: 1e9, unit_amount: 1e13 }] }, 'errors.expenses.amount_too_large'],
])('%j is refused and leaves nothing behind', async (fields, key) => {
  // Comparing whole dumps shows that a refusal rolls back whatever was written before it, not just
  // the requisition's own row.
  const before = tillOf(shop).dump();
  await expect(raise(fields)).rejects.toMatchObject({ key });
  expect(tillOf(shop).dump()).toEqual(before);
});

test('only the person who raised it changes, sends or withdraws it', async () => {
  const id = await raise({ submit: false });
  const as = 'manager';
  // Changing, sending and withdrawing may each have their own message, so only the shared part of
  // the key is matched.
  const refused = { key: expect.stringContaining('only_person_who_raised') };
  await expect(raise({ id }, as)).rejects.toMatchObject(refused);
  await expect(shop.call('requisitions.submit', { id }, { as })).rejects.toMatchObject(refused);
  await expect(shop.call('requisitions.cancel', { id }, { as })).rejects.toMatchObject(refused);
});

test('turning down needs a reason, and what was withdrawn after its approval can’t be spent', async () => {
  const [first, second] = [await raise(), await raise()];
  // A note of spaces counts as no reason.
  await expect(decide(first, false, ' ')).rejects.toMatchObject({
    key: 'errors.approvals.say_why_being_turned_down',
  });
  expect(await decide(first, false, 'Too dear')).toMatchObject({
    status: 'rejected',
    decision_note: 'Too dear',
  });
  // `awaiting` counts submitted requisitions whatever the status filter says: the list shows the
  // rejected one, while the second is still waiting.
  expect(await shop.call('requisitions.list', { status: 'rejected' })).toMatchObject({
    total: 1,
    awaiting: 1,
  });

  await decide(second, true, 'Go ahead');
  // Withdrawing changes the status but keeps the note of the earlier decision.
  expect(await shop.call('requisitions.cancel', { id: second })).toMatchObject({
    status: 'cancelled',
    decision_note: 'Go ahead',
  });
  await expect(shop.call('requisitions.toExpense', { id: second })).rejects.toMatchObject({
    code: 'validation',
  });
});

test('whoever is asked about one amount does not approve the larger one that it has become', async () => {
  const id = await raise();
  const { amount } = await shop.call('requisitions.get', { id });
  // The amount goes from 2000 to 200000 while the manager still holds the old figure. The decision
  // carries the amount that was seen, and a mismatch refuses it.
  await raise({ id, items: [{ category_id: 1, unit_amount: amount * 100 }] });
  const approval = { id, approve: true, amount };
  await expect(shop.call('requisitions.decide', approval, { as: 'manager' })).rejects.toMatchObject({
    key: 'errors.approvals.changed_meanwhile',
  });
  await shop.call('requisitions.decide', { ...approval, amount: amount * 100 }, { as: 'manager' });
});

test('under a workflow, a changed requisition starts again at the first level', async () => {
  await useWorkflow('Supervisor', 'Finance');
  const id = await raise();
  // Passing the first of two levels leaves the requisition submitted; only the last level approves
  // it.
  expect(await decide(id, true)).toMatchObject({ status: 'submitted', approval: { current_level: 2 } });

  // `submit: false` does not turn a sent requisition back into a draft. The single pending row
  // shows that the request at level 2 was ended and a new one opened at level 1 with the new
  // amount.
  await raise({ id, submit: false, items: [{ category_id: 1, unit_amount: 9000 }] });
  expect(await shop.call('approvals.list', { scope: 'pending' })).toMatchObject([
    { current_level: 1, amount: 9000 },
  ]);
  await decide(id, true);
  expect(await decide(id, true)).toMatchObject({ status: 'approved', approval: { status: 'approved' } });
});

test('a workflow’s no ends the requisition, and withdrawing ends its request', async () => {
  await useWorkflow('Supervisor');
  const [turnedDown, withdrawn] = [await raise(), await raise()];
  // Withdrawing has to end the workflow request too, otherwise the list below would hold two
  // entries.
  await shop.call('requisitions.cancel', { id: withdrawn });
  const waiting = await shop.call('approvals.list', {}, { as: 'manager' });
  expect(waiting).toMatchObject([{ entity_id: turnedDown }]);
  // The decision is made on the approval, not on the requisition, and its outcome and note must
  // reach the requisition.
  await shop.call('approvals.decide', { id: waiting[0]!.id, approve: false, note: 'No' }, { as: 'manager' });
  expect(await shop.call('requisitions.get', { id: turnedDown })).toMatchObject({
    status: 'rejected',
    decision_note: 'No',
  });
});

test('what another branch asked for or caused is that branch’s expense, whoever pays it', async () => {
  await shop.call('settings.update', { modules: { multi_branch: true } });
  const branches = await shop.call('branches.save', { code: 'MALL', name: 'Mall' });
  const mall = branches.find(({ code }) => code === 'MALL')!.id;
  const id = await raise();
  // The branch is written straight to the row, so the requisition stands as one that the mall
  // raised.
  shop.db.prepare('UPDATE expense_requisitions SET branch_id = ? WHERE id = ?').run(mall, id);
  await decide(id, true);
  // The head office pays it out of its own drawer.
  await shop.call('cash.openShift', { opening_float: 5000 });
  await spend(id, { from_drawer: true });
  // 5000 in the float less the 1900 paid out leaves 3100 in the drawer that paid, although the
  // expense belongs to the mall.
  expect(await tillOf(shop).expectedCash()).toBe(3100);
  const rent = { category_id: 1, amount: 700, expense_date: '2026-03-10' };
  await shop.call('expenses.save', { ...rent, branch_id: mall });
  await shop.call('expenses.save', rent);
  const spent = () => shop.db.prepare('SELECT branch_id, amount FROM expenses').all();
  // The branch comes from the requisition in the first row, from the input in the second, and
  // falls back to the shop's own in the third.
  expect(spent()).toEqual([
    { branch_id: mall, amount: 1900 },
    { branch_id: mall, amount: 700 },
    { branch_id: shop.branchId, amount: 700 },
  ]);
  const last = tillOf(shop).value('SELECT MAX(id) FROM expenses');
  // The first save moves the expense to the mall. The second names no branch and must leave it
  // there, not put it back to the shop's own.
  for (const branch_id of [mall, undefined])
    await shop.call('expenses.save', { ...rent, id: last, branch_id });
  expect(spent().at(-1)).toEqual({ branch_id: mall, amount: 700 });
});
