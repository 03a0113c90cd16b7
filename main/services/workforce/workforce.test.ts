/*
 * Drives the workforce channels, and the production, payroll and settings ones they meet, against
 * a fresh shop for each test. The setup plans a batch of 4 Agbadas and uses the cashier as the
 * tailor. `assign` and `saveRate` fill in sewing on that batch, so a test names just what differs.
 * Results are read back through the channels or straight from the database, and a few tests write
 * to it directly to move a time or switch somebody off.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import { DEFAULT_FASHION_STAGES } from '../../../shared/fashion/stages.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { momentOf, today } from '../../testing/today.ts';
import { workshopOf } from '../../testing/workshop.ts';

let shop: Shop;
let till: Till;
let tailor: number;
let batch_id: number;

const asTailor = { as: 'cashier' } as const;
/**
 * A task without `pieces` gets what is left of the batch at that stage: once 1 of the 4 is given,
 * the next takes 3.
 */
const assign = (fields: Partial<ChannelInput<'workforce.assign'>> = {}, as?: 'cashier') =>
  shop.call('workforce.assign', { user_id: tailor, stage: 'sewing', batch_id, ...fields }, { as });
/**
 * Without a garment type this sets the house-wide rate for sewing. Passing an `id` changes that
 * rate instead of adding one.
 */
const saveRate = (fields: Partial<ChannelInput<'workforce.savePieceRate'>>) =>
  shop.call('workforce.savePieceRate', { stage: 'sewing', rate: 1500, ...fields });

/**
 * Permissions hang on roles, so this widens the tailor's role and with it anybody else who has
 * that role.
 */
function grantTailor(permission: string): void {
  shop.db
    .prepare('INSERT INTO role_permissions SELECT role_id, ? FROM user_roles WHERE user_id = ?')
    .run(permission, tailor);
}

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  tailor = till.personId('cashier');
  grantTailor('workforce.view');
  const workshop = workshopOf(shop);
  // The amounts and piece counts in most tests below rest on these 4 pieces.
  batch_id = (await workshop.plan(await workshop.style('Agbada'), { M: 4 })).batch.id;
});
afterEach(() => shop.close());

test('the tasks of somebody who left stay in the workload until a colleague takes them over', async () => {
  const { id: instead_of } = await assign();
  // Switched off, the tailor is no longer among the listed workers, but the open task remains, so
  // the workload puts them first.
  shop.db.prepare('UPDATE users SET is_active = 0 WHERE id = ?').run(tailor);
  const [first] = await shop.call('workforce.workload');
  expect(first).toMatchObject({ user_id: tailor, full_name: 'Chi Cashier', open: 1, has_left: true });

  const user_id = till.personId('manager');
  await assign({ user_id, instead_of });
  expect(await shop.call('workforce.tasks', { open: true })).toMatchObject([{ user_id }]);
  // The first takeover closed the old task, so it cannot be taken over a second time.
  await expect(assign({ user_id, instead_of })).rejects.toMatchObject({
    key: 'errors.workforce.task_closed',
  });
});

test('a task says when its work was cancelled, and can be called off without pay', async () => {
  const { id } = await assign();
  await shop.call('production.cancel', { id: batch_id, reason: 'No cloth' });
  // Cancelling the batch only flags the task. It stays in the open list until it is called off
  // itself.
  expect(await shop.call('workforce.tasks', { open: true })).toMatchObject([{ id, work_cancelled: 1 }]);
  await shop.call('workforce.cancelTask', { id });
  expect(await shop.call('workforce.tasks', { open: true })).toEqual([]);
});

test('a stage has one rate for each garment, and a task keeps the rate that it was given at', async () => {
  expect((await assign()).rate).toBe(0);
  const house = await saveRate({ rate: 900 });
  // The first task already holds all 4 pieces, so another one needs the override.
  expect((await assign({ override: true })).rate).toBe(900);
  // Spelt in lower case on purpose: the batch's style is `Agbada`, and the rate must still be
  // found before the house-wide 900.
  const own = await saveRate({ garment_type: 'agbada' });
  // A blank garment type is trimmed to none, which clashes with the house-wide rate.
  await expect(saveRate({ garment_type: ' ' })).rejects.toThrow('already has a rate');
  const task = await assign({ override: true });
  expect(task).toMatchObject({ rate: 1500, pieces: 4, reference: 'PB-00001', garment: 'Agbada' });

  // `own` and `house` carry the id of their rate, so these calls change and remove existing rows.
  await saveRate({ ...own, garment_type: 'agbada', rate: 2000 });
  await saveRate({ ...house, remove: true });
  // This is possible only because the old house-wide rate was removed just before; otherwise it
  // would count as taken.
  await saveRate({ rate: 0 });
  expect((await shop.call('workforce.pieceRates')).map(({ rate }) => rate)).toEqual([0, 2000]);
  // The task keeps the 1500 it was given at, so 4 pieces earn 6000 although the rate is 2000 by
  // now.
  expect((await shop.call('workforce.finish', { id: task.id })).earnings).toBe(6000);
});

test('work that was given before its stage had a rate earns the first one, unless a payroll has counted it', async () => {
  await shop.call('workforce.saveProfile', { user_id: tailor, pay_model: 'piece_rate' });
  const finish = ({ id }: { id: number }) => shop.call('workforce.finish', { id });
  const run = () => shop.call('payroll.create', { from: today(), to: today() });
  await finish(await assign({ pieces: 1 }));
  const paid = (await run()).run;
  // Posting the run settles the first task while it still has a rate of 0, which shuts it out from
  // the rate that comes later.
  await shop.call('payroll.post', { id: paid.id });
  // One more task is finished before there is a rate and one is left open, so both ways of
  // catching up are covered.
  const [, open] = [await finish(await assign({ pieces: 2 })), await assign({ pieces: 1 })];

  // The finished 2 pieces earn 3000 at once. The open task gets its rate now and its 1500 when it
  // is finished.
  await saveRate({ rate: 1500 });
  await finish(open);
  // A later rate must change nothing: the two unpaid tasks already have one, and the third is
  // settled.
  await saveRate({ garment_type: 'Agbada', rate: 9000 });
  const earned = (await shop.call('workforce.tasks')).map(({ pieces, earnings }) => [pieces, earnings]);
  expect(earned).toEqual([
    [1, 1500],
    [2, 3000],
    [1, 0],
  ]);
  // 3000 and 1500 reach the batch; the settled task adds nothing.
  expect(till.value('SELECT labour_cost FROM production_batches')).toBe(4500);
});

test('work that was given before its bill paid for the stage earns what the bill says by now', async () => {
  const workshop = workshopOf(shop);
  const [kaftan, linen] = [await workshop.style('Kaftan'), await workshop.material('Linen', 1000)];
  // The bill starts without labour, so the tasks given next have a rate of 0.
  const id = await workshop.bill(kaftan, [[linen, 1]]);
  const kaftans = (await workshop.plan(kaftan, { M: 4 })).batch.id;
  const done = await assign({ batch_id: kaftans, pieces: 3 });
  await shop.call('workforce.finish', { id: done.id });
  await assign({ batch_id: kaftans });
  // A task on the Agbada batch, which this bill does not cover, shows that only the bill's own
  // batches are touched.
  await assign();

  // Saving under the same `id` changes the existing bill, which is when the waiting tasks get
  // their rate.
  await workshop.bill(kaftan, [[linen, 1]], { id, labour: [{ stage: 'sewing', rate: 500 }] });
  const tasks = await shop.call('workforce.tasks');
  // Open tasks come first, the newest on top: the Agbada one stays at 0, the open Kaftan one has a
  // rate but no earnings, and the finished 3 pieces earn 1500.
  expect(tasks.map(({ pieces, rate, earnings }) => [pieces, rate, earnings])).toEqual([
    [4, 0, 0],
    [1, 500, 0],
    [3, 500, 1500],
  ]);
});

test('a run that pays somebody nothing leaves their piece work to the one after they are paid by it', async () => {
  const tomorrow = addDays(today(), 1);
  // A profile without a pay model falls back to a salary, here of 0, so the run has a line for the
  // tailor that pays nothing.
  await shop.call('workforce.saveProfile', { user_id: tailor, job_role: 'Tailor' });
  await saveRate({ rate: 1500 });
  await shop.call('workforce.finish', { id: (await assign({ pieces: 2 })).id });
  const { run, lines } = await shop.call('payroll.create', { from: today(), to: today() });
  expect(lines).toMatchObject([{ user_id: tailor, net: 0 }]);
  await shop.call('payroll.post', { id: run.id });

  await shop.call('workforce.saveProfile', { user_id: tailor, pay_model: 'piece_rate' });
  // The period is tomorrow alone, yet the 2 pieces finished today are paid at 1500 each, because
  // the first run did not claim them.
  const next = await shop.call('payroll.create', { from: tomorrow, to: tomorrow });
  expect(next.lines).toMatchObject([{ user_id: tailor, piece_earnings: 3000 }]);
});

test('payday names whoever has not finished the task of work that is ready', async () => {
  await shop.call('workforce.saveProfile', { user_id: tailor, pay_model: 'piece_rate' });
  const { id } = await assign();
  const named = async () => (await shop.call('payroll.warnings', { from: today(), to: today() })).open_tasks;
  expect(await named()).toEqual([]);
  const { advance, complete } = workshopOf(shop);
  // An open task is no cause for a warning while its batch is still in work; the warning starts
  // once the batch is complete.
  await complete(await advance(await shop.call('production.batch', { id: batch_id }), 'qc'));
  expect(await named()).toEqual(['Chi Cashier']);
  await shop.call('workforce.finish', { id });
  expect(await named()).toEqual([]);
});

test('people share out the pieces of a batch, and a manager is asked before any is paid for twice', async () => {
  const manager = till.personId('manager');
  await expect(assign({ pieces: 40 })).rejects.toThrow('Pieces planned: 4.');
  await assign({ pieces: 1 });
  const rest = await assign({ user_id: manager });
  expect(rest.pieces).toBe(3);
  // With 1 and 3 pieces given, nothing is left of the 4, and the message names who has them.
  await expect(assign({ pieces: 1 })).rejects.toMatchObject({
    code: 'over_assigned',
    message: expect.stringContaining('4 of 4 pieces have been given already: Chi Cashier, Musa Manager.'),
  });
  // Taking 2 of the manager's 3 pieces leaves the manager with 1, so the total stays at 4.
  await assign({ pieces: 2, instead_of: rest.id });
  const tasks = await shop.call('workforce.tasks');
  expect(tasks.map(({ user_id, pieces }) => [user_id, pieces])).toEqual([
    [tailor, 2],
    [manager, 1],
    [tailor, 1],
  ]);
  // Pieces are counted for each stage, so cutting still has all 4 to give.
  expect((await assign({ stage: 'cutting' })).pieces).toBe(4);
});

test('work at a stage that the house named itself earns what the bill says, by code or by the word typed', async () => {
  const beading = { code: 'stage_28743', label: 'Beading' };
  await shop.call('settings.update', { fashion: { stages: [...DEFAULT_FASHION_STAGES, beading] } });
  // The house-wide rate of 1 is there to lose: the bill's 2000 for the same stage must win.
  await saveRate({ stage: beading.code, rate: 1 });
  const workshop = workshopOf(shop);
  const [kaftan, linen] = [await workshop.style('Kaftan'), await workshop.material('Linen', 1000)];
  // The first two lines name their stage by its label, one in other letter case and with a
  // trailing space. The third uses the code.
  await workshop.bill(kaftan, [[linen, 1]], {
    labour: [
      { stage: 'beading ', rate: 2000 },
      { stage: 'Finishing & pressing', rate: 300 },
      { stage: 'sewing', rate: 500 },
    ],
  });
  const kaftans = (await workshop.plan(kaftan, { M: 4 })).batch.id;
  // Each call asks for a different stage, so all 4 pieces are free each time and no override is
  // needed.
  const rateAt = async (stage: string) => (await assign({ batch_id: kaftans, stage })).rate;
  expect([await rateAt(beading.code), await rateAt('finishing'), await rateAt('sewing')]).toEqual([
    2000, 300, 500,
  ]);
  // Neither the bill nor the house has a rate for cutting.
  expect(await rateAt('cutting')).toBe(0);
});

test('a finished task earns once, counts its minutes and adds to the batch’s labour', async () => {
  await saveRate({ rate: 1 });
  const { id } = await assign({ pieces: 2.5 });
  // The assignment is moved back 90 minutes. As the task is never started, its minutes count from
  // there.
  const assigned = new Date(Date.now() - 90 * 60_000).toISOString();
  shop.db.prepare('UPDATE worker_tasks SET assigned_at = ?').run(assigned);
  expect(await shop.call('workforce.finish', { id })).toMatchObject({
    started_at: assigned,
    minutes: 90,
    earnings: 3,
  });
  for (const channel of ['workforce.finish', 'workforce.start', 'workforce.cancelTask'] as const) {
    await expect(shop.call(channel, { id })).rejects.toThrow('task is closed');
  }
  // 2.5 pieces at 1 round to 3, and the refused second finish has not made it 6.
  expect(till.value('SELECT labour_cost FROM production_batches')).toBe(3);
});

test('pieces that a finished task had too many are paid to nobody, until a payroll has paid them', async () => {
  await shop.call('workforce.saveProfile', { user_id: tailor, pay_model: 'piece_rate' });
  await saveRate({ rate: 1500 });
  const finish = async (pieces: number) =>
    (await shop.call('workforce.finish', { id: (await assign({ pieces })).id })).id;
  // All 4 pieces are finished in two tasks, which puts 6000 on the batch before the corrections.
  const [id, mistaken] = [await finish(3), await finish(1)];
  const correct = (id: number, pieces: number) => shop.call('workforce.correctTask', { id, pieces });
  // A correction can only lower the count that the task had.
  await expect(correct(id, 4)).rejects.toThrow('Pieces planned: 3.');
  expect(await correct(id, 2)).toMatchObject({ pieces: 2, earnings: 3000 });
  expect((await correct(mistaken, 0)).status).toBe('cancelled');
  // Correcting 3 pieces to 2 takes off 1500, and calling off the single piece another 1500.
  expect(till.value('SELECT labour_cost FROM production_batches')).toBe(3000);

  const { run, lines } = await shop.call('payroll.create', { from: today(), to: today() });
  expect(lines).toMatchObject([{ user_id: tailor, piece_earnings: 3000 }]);
  await shop.call('payroll.post', { id: run.id });
  await expect(correct(id, 1)).rejects.toThrow('A payroll has settled it already');
  // Only 2 of the 4 pieces still count as made, so the other 2 can be given again.
  expect((await assign()).pieces).toBe(2);
});

test('a worker starts and finishes only their own tasks', async () => {
  // The tailor already has all 4 pieces, hence the override for the manager's task.
  const [own, other] = [await assign(), await assign({ user_id: till.personId('manager'), override: true })];
  await expect(shop.call('workforce.finish', { id: other.id }, asTailor)).rejects.toMatchObject({
    code: 'forbidden',
  });
  await shop.call('workforce.start', { id: own.id }, asTailor);
  await expect(shop.call('workforce.start', { id: own.id }, asTailor)).rejects.toThrow(
    'already been started',
  );
  expect((await shop.call('workforce.finish', { id: own.id }, asTailor)).status).toBe('done');
});

test('a full worker gets another task only by a manager’s override', async () => {
  await shop.call('workforce.saveProfile', { user_id: tailor, max_open_tasks: 1 });
  // A task that was called off does not count towards the limit of 1, so the next one is accepted.
  await shop.call('workforce.cancelTask', { id: (await assign()).id });
  await assign();
  const full = { code: 'over_assigned', details: { open: 1, limit: 1 } };
  await expect(assign()).rejects.toMatchObject(full);
  grantTailor('workforce.*');
  // The whole `workforce.*` group does not make a manager, so the tailor's override has no effect.
  await expect(assign({ override: true }, 'cashier')).rejects.toMatchObject(full);
  await assign({ override: true });
  // Just the override that went through is logged, not the refused attempts.
  expect(till.value(`SELECT COUNT(*) FROM audit_logs WHERE action = 'workforce.over_assigned'`)).toBe(1);
  const workload = await shop.call('workforce.workload');
  expect(workload.find(({ user_id }) => user_id === tailor)).toMatchObject({ open: 2, limit: 1, full: true });
});

// The default `batch_id` stays in unless it is set to null, so the first case names both a garment
// and a batch and the second neither.
test.each([
  [{ line_id: 1 }, 'one garment or one batch'],
  [{ batch_id: null }, 'one garment or one batch'],
  [{ batch_id: null, line_id: 99 }, 'garment was not found'],
  [{ batch_id: 99 }, 'batch was not found'],
  [{ user_id: 99 }, 'worker was not found'],
  [{ due_at: 'next Friday' }, 'due_at'],
])('a task with %o is refused', async (fields, message) => {
  await expect(assign(fields)).rejects.toThrow(message);
  // A refusal leaves no task behind.
  expect(await shop.call('workforce.tasks')).toEqual([]);
});

test('tasks are listed unfinished first, by due time, then newest first', async () => {
  const ids: number[] = [];
  for (const due_at of [
    '2031-01-01T08:00:00Z',
    null,
    '2031-03-01T08:00:00Z',
    '2031-02-01T09:00:00+01:00',
    null,
  ]) {
    ids.push((await assign({ due_at, override: true })).id);
  }
  await shop.call('workforce.finish', { id: ids[0]! });
  // Moves the assignments to the last second of a day, to test that `to` includes that whole day.
  // The finish of the first task stays today.
  shop.db.prepare('UPDATE worker_tasks SET assigned_at = ?').run(momentOf('2020-05-05T23:59:59'));
  // Turns ids into their place in the list above, so the expected orders can be read against it.
  const listed = async (filter: ChannelInput<'workforce.tasks'>) =>
    (await shop.call('workforce.tasks', filter)).map(({ id }) => ids.indexOf(id));
  // Due in February, then March, then the two without a due time with the newer first, and last
  // the finished one, although it was due earliest.
  expect(await listed({})).toEqual([3, 2, 4, 1, 0]);
  // The finished task is missing because it goes by its finish today and not by its assignment.
  expect(await listed({ from: '2020-05-05', to: '2020-05-05' })).toEqual([3, 2, 4, 1]);
  expect(await listed({ from: today() })).toEqual([0]);
  expect(await listed({ user_id: till.personId('owner') })).toEqual([]);
});

test('a tailor sees their own pay and nobody else’s', async () => {
  const pay = { monthly_salary: 90_000, stipend: 5000, commission_rate: 2.5 };
  for (const user_id of [tailor, till.personId('manager')])
    await shop.call('workforce.saveProfile', { user_id, ...pay });
  const hidden = { monthly_salary: 0, stipend: 0, commission_rate: 0, pay_hidden: true };
  // The list goes by name, which puts the tailor in the middle, between two people whose pay is
  // hidden.
  expect(await shop.call('workforce.workers', {}, asTailor)).toMatchObject([hidden, pay, hidden]);
  grantTailor('hr.sensitive');
  // The first person had no pay saved above, so only the flag is checked for them.
  expect(await shop.call('workforce.workers', {}, asTailor)).toMatchObject([{ pay_hidden: false }, pay, pay]);
});

test('a profile is saved whole, apart from the commission', async () => {
  const save = (fields = {}) => shop.call('workforce.saveProfile', { user_id: tailor, ...fields });
  const entry = async () => (await shop.call('workforce.workers')).find(({ user_id }) => user_id === tailor);
  const first = await save({
    pay_model: 'mixed',
    supervisor_id: till.personId('manager'),
    commission_rate: 3,
  });
  await expect(save({ supervisor_id: tailor })).rejects.toThrow('cannot supervise themselves');
  await expect(save({ supervisor_id: 99 })).rejects.toThrow('person was not found');
  // Both refused saves have left the stored profile as it was.
  expect(await entry()).toMatchObject({ pay_model: 'mixed', supervisor_name: 'Musa Manager' });
  // The same id comes back, so the second save has updated the row and not added one.
  expect(await save()).toEqual(first);
  // Saved without fields, the pay model returns to its default and the supervisor is cleared,
  // while the commission of 3 stays.
  expect(await entry()).toMatchObject({ pay_model: 'salary', supervisor_id: null, commission_rate: 3 });
});
