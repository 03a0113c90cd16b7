/*
 * Runs a January payroll for twelve randomly drawn people, each with one mistake in their pay,
 * corrects the mistakes after payday and compares what they keep with what the right pay would
 * have left. Everything goes through one shop, so the order matters: the right pay is previewed
 * while the mistake is absent, the run is posted while it is present, and only then is it
 * corrected. A second check compares paying the excess back with letting the February pay take it.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { randomFrom } from '../../../../shared/testing/random.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { hire, openHrShop } from '../../../testing/hr.ts';
import { repeatable } from '../../../testing/repeatable.ts';
import { tillOf } from '../../../testing/till.ts';

const JANUARY = { from: '2026-01-01', to: '2026-01-31' };
const FEBRUARY = { from: '2026-02-01', to: '2026-02-28' };
const PEOPLE = 12;

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());
afterEach(() => {
  vi.useRealTimers();
});

test('whoever pays back what a payroll paid too much keeps what the right pay would have left them', async () => {
  // Only Date is faked, so timers still run. On this day January isn't over, but the last hours
  // recorded below, on the 27th, are already past.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-28T18:00:00Z') });
  const shop = openHrShop();
  onTestFinished(() => shop.close());
  // The random figures below are drawn from this one seed, so a draw that is added or moved
  // changes those that follow it.
  const { whole, pick, draw } = randomFrom(seed);
  const till = tillOf(shop);
  await shop.call('hr.saveSettings', { country: 'NG' });
  await till.openShifts(['owner']);
  const { id: product_id, name } = await till.product({ opening_stock: 1000 });
  const component = (code: string) => till.value('SELECT id FROM pay_components WHERE code = ?', code);
  const unpaid = till.value(`SELECT id FROM leave_types WHERE code = 'unpaid'`);

  const sell = async (staff_user_id: number, price: number) => {
    const line = till.line({ id: product_id, name, selling_price: price }, 1, { staff_user_id });
    return (await till.sell([line], [till.pay('cash', price)])).sale.id;
  };
  const work = async (user_id: number, day: number, hours: number) => {
    const at = (hour: number) =>
      `2026-01-${String(day).padStart(2, '0')}T${String(hour).padStart(2, '0')}:00:00Z`;
    await shop.call('staff.correct', { user_id, clock_in: at(8), clock_out: at(8 + hours), note: '' });
    // The `hours` mistake later removes the entry with this id, so the first one listed has to be
    // the one just added.
    const [entry] = await shop.call('staff.entries', { ...JANUARY, user_id });
    return entry!.id;
  };

  /** Each records what is too much, and answers how it turns out to be wrong after payday. */
  const mistakes = {
    sale: async (user_id: number) => {
      const id = await sell(user_id, whole(1, 400) * 1_000_000);
      return () => till.voidSale(id);
    },
    hours: async (user_id: number) => {
      // The ordinary working days end on the 26th, so this entry has the 27th to itself.
      const id = await work(user_id, 27, whole(2, 12));
      return () => shop.call('staff.removeHours', { id });
    },
    bonus: async (user_id: number) => {
      const amount = whole(1, 300) * 100_000;
      await shop.call('workforce.addAdjustment', { user_id, kind: 'bonus', amount });
      // The bonus stays in place. A deduction of the same amount, tied to the paid run, cancels it
      // out.
      return (corrects_run_id: number) =>
        shop.call('workforce.addAdjustment', {
          user_id,
          kind: 'deduction',
          amount,
          corrects_run_id,
          is_extra: true,
        });
    },
    // The other way round from the rest: nothing is recorded yet, and the answer books the leave.
    // The pay is wrong as long as the leave is missing.
    leave: async (user_id: number) => {
      const leave = {
        user_id,
        leave_type_id: unpaid,
        start_date: `2026-01-${whole(12, 28)}`,
        end_date: '2026-01-30',
      };
      return () => shop.call('leave.request', leave);
    },
  };

  // `right` is the January net without the mistake. Of the corrections, only that of a bonus uses
  // the run id.
  const people: { user_id: number; right: number; correct: (run_id: number) => Promise<unknown> }[] = [];
  for (let n = 0; n < PEOPLE; n++) {
    const model = pick(['hourly', 'salary', 'mixed', 'commission'] as const);
    const user_id = await hire(shop, {
      full_name: `Person ${n}`,
      pay_model: model,
      monthly_salary: whole(5, 200) * 500_000,
      hourly_rate: whole(5, 50) * 10_000,
      commission_rate: 10,
      start_date: '2025-01-01',
      annual_rent: pick([0, 100_000_000]),
    });
    // Covers the 5th to the 26th, 22 days with a 70% chance of work on each, from 8:00 until 18:00
    // at the latest.
    for (let day = 5; day < 27; day++) if (draw() < 0.7) await work(user_id, day, whole(6, 10));
    if (draw() < 0.7) await sell(user_id, whole(1, 400) * 1_000_000);
    for (const code of ['housing', 'thirteenth'])
      if (draw() < 0.4) {
        const value = whole(1, 50) * 100_000;
        await shop.call('payroll.setEmployeeComponent', { user_id, component_id: component(code), value });
      }
    const kind = pick(
      {
        hourly: ['hours', 'bonus'] as const,
        salary: ['leave', 'bonus'] as const,
        mixed: ['sale', 'leave', 'bonus'] as const,
        commission: ['sale', 'bonus'] as const,
      }[model],
    );
    const rightPay = async () =>
      (await shop.call('payroll.preview', JANUARY)).find((line) => line.user_id === user_id)!.net;
    // The leave is booked to read the right pay, then cancelled so that the run pays too much.
    // Booking it again after payday is the correction.
    if (kind === 'leave') {
      const book = await mistakes.leave(user_id);
      const { id } = await book();
      people.push({ user_id, right: await rightPay(), correct: book });
      await shop.call('leave.cancel', { id });
    } else {
      // Has to be read before the next line records the mistake, or the wrong pay would count as
      // right.
      const right = await rightPay();
      people.push({ user_id, right, correct: await mistakes[kind](user_id) });
    }
  }

  const { run } = await shop.call('payroll.create', JANUARY);
  const { lines } = await shop.call('payroll.post', { id: run.id });
  // Waits until the run is posted, so that its lines keep the wrong pay.
  for (const { correct } of people) await correct(run.id);
  await shop.call('workforce.recordDifferences', FEBRUARY);
  const owing = await shop.call('workforce.adjustments');
  // Previewed while the debts are still open, to be compared with the same preview after they are
  // repaid.
  const taking = await shop.call('payroll.preview', FEBRUARY);
  for (const { user_id, right } of people) {
    const paid = lines.find((line) => line.user_id === user_id)!;
    const back = owing.find((one) => one.user_id === user_id && one.kind === 'deduction');
    // Somebody paid 500,000 who should have had 440,000 passes with a repayable of 60,005: that
    // leaves 439,995, which is 5 off. Without a deduction, the pay itself has to be right.
    const left = paid.net - (back?.repayable ?? 0);
    // Each share is rounded by itself.
    expect(Math.abs(left - right), JSON.stringify({ paid, right, back })).toBeLessThan(10);
    // Less regular pay can lower the tax on a commission by more than itself.
    if (back && back.repayable > 0)
      await shop.call('workforce.recordRepayment', {
        id: back.id,
        amount: back.repayable,
        paid_into: 'bank',
      });
  }
  // The next pay takes as much as somebody would pay back.
  for (const { user_id, net } of await shop.call('payroll.preview', FEBRUARY)) {
    // Compared only where the February pay took the whole debt, since a pay too small for it takes
    // less. If the net is 300,000 after repayment and was 250,000 before, the repayable amount
    // must be within 10 of 50,000.
    const back = owing.find((one) => one.user_id === user_id && one.kind === 'deduction');
    const less = taking.find((line) => line.user_id === user_id)!;
    if (back && back.repayable > 0 && less.deductions === back.outstanding)
      expect(Math.abs(net - less.net - back.repayable), JSON.stringify({ less, back })).toBeLessThan(10);
  }
  // Comes last so that it covers the corrections and repayments too.
  assertConsistent(shop.db);
});
