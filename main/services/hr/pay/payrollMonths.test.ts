import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { addDays, addMonths, localDate, localInstant, weekdayOf } from '../../../../shared/days.ts';
import { randomFrom } from '../../../../shared/testing/random.ts';
import { insertRow } from '../../../db/rows.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { hire, openHrShop } from '../../../testing/hr.ts';
import type { Shop } from '../../../testing/shop.ts';
import { tillOf } from '../../../testing/till.ts';
import type { CheckoutResult } from '../../sales/records.ts';

/**
 * Some months of a shop whose people come, go, fall ill, sell, sew and borrow at random, while hours, leave and sales are
 * corrected after they were paid. The owner records each correction that the payroll page names. In the end everybody
 * must have got what a plain sum over their days says, once, and the ledger must show what is still owed.
 */

type Pay = {
  model: 'salary' | 'hourly' | 'mixed' | 'piece_rate';
  base: number;
  hourly: number;
  commission: number;
};

/** What a payroll goes by on the day it is drafted. */
type Rates = Pay & { allowance: number; dayMinutes: number; workdays: number };

type Person = Pay & {
  id: number;
  name: string;
  allowance: number;
  allowanceId?: number;
  jobs: { from: string; to: string | null }[];
  unpaid: Map<string, number>;
  minutes: Map<string, number>;
  sold: { day: string; amount: number }[];
  paidAt: Map<string, Rates>;
  payChanges: { day: string; before: Pay }[];
  entered: number;
  allowances: { since: number; value: number }[];
  /** What they are to get, or below 0 to pay back, beside what their days bring. */
  pieceWork: number;
  corrections: number;
  bonuses: number;
  deductions: number;
  debt: number;
};

/** Its days begin at 11:00 UTC, at 12:00 from April on. */
const ZONE = 'Pacific/Auckland';
const FIRST = '2026-01-01';
const LAST = '2026-05-12';
const PRICE = 10_000;
const sum = <T>(rows: readonly T[], amountOf: (row: T) => number) =>
  rows.reduce((total, row) => total + amountOf(row), 0);
const isWeekend = (day: string) => [0, 6].includes(weekdayOf(day));
const employedOn = ({ jobs }: Person, day: string) =>
  jobs.some(({ from, to }) => from <= day && (!to || to >= day));

function daysOf(from: string, to: string): string[] {
  const days: string[] = [];
  for (let day = from; day <= to; day = addDays(day, 1)) days.push(day);
  return days;
}

/** What a period brings somebody by their days, hours and sales. */
function earned(person: Person, days: readonly string[], holidays: ReadonlySet<string>, rates: Rates) {
  const { model, hourly, commission } = rates;
  const month = rates.base * (days.length < 28 ? days.length / 30 : 1);
  const employed = days.filter((day) => employedOn(person, day));
  const share = employed.length / days.length;
  const unpaid = sum(
    employed.filter((day) => !isWeekend(day) && !holidays.has(day)),
    (day) => person.unpaid.get(day) ?? 0,
  );
  const minutesOf = (day: string) => person.minutes.get(day) ?? 0;
  const overtime = sum(days, (day) => Math.max(0, minutesOf(day) - rates.dayMinutes)) / 60;
  const sold = sum(
    person.sold.filter(({ day }) => days.includes(day)),
    ({ amount }) => amount,
  );

  let total = rates.allowance * share + (Math.max(0, sold) * commission) / 100;
  if (model === 'hourly') total += (sum(days, minutesOf) / 60 + overtime / 2) * hourly;
  if ((model === 'salary' || model === 'mixed') && share > 0) {
    total += Math.max(0, month * share - (month * unpaid) / rates.workdays);
    total += ((overtime * rates.base) / (22 * (rates.dayMinutes / 60))) * 1.5;
  }
  return total;
}

let shop: Shop;
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${FIRST}T08:00:00Z`) });
  shop = openHrShop();
});
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

it.each([
  ['months', 7, 0],
  ['fortnights', 9, 14],
])('pays everybody once for all they did, by %s', { timeout: 60_000 }, async (_, seed, length) => {
  const { whole, pick, draw } = randomFrom(seed);
  const some = <T>(rows: readonly T[]): T => {
    if (rows.length === 0) throw new Error('Nothing to choose from');
    return rows[whole(0, rows.length - 1)]!;
  };
  const till = tillOf(shop);
  const people: Person[] = [];
  const holidays = new Set<string>();
  const sales: { sold: CheckoutResult; seller: Person; day: string; left: number }[] = [];
  const leaves: { id: number; person: Person; unpaid: string[] }[] = [];
  let day = FIRST;
  let paidUpTo = addDays(FIRST, -1);
  let draft: { id: number; from: string; to: string; rates: Map<Person, Rates> } | null = null;
  let dayMinutes = 8 * 60;

  const periodFrom = (from: string) => ({
    from,
    to: addDays(length ? addDays(from, length) : addMonths(from, 1), -1),
  });
  const payOf = ({ model, base, hourly, commission }: Person): Pay => ({ model, base, hourly, commission });
  const ratesNow = (person: Person, { from, to }: { from: string; to: string }): Rates => ({
    ...payOf(person),
    allowance: person.allowance,
    dayMinutes,
    workdays: daysOf(from, to).filter((on) => !isWeekend(on) && !holidays.has(on)).length,
  });

  /** For a run that lacked them, at the pay and allowance of its last day, or of when they were entered. */
  const ratesThen = (person: Person, period: { from: string; to: string }): Rates => {
    const then = Math.max(
      localInstant(addDays(period.to, 1), '00:00', ZONE),
      person.entered + 24 * 3_600_000,
    );
    return {
      ...ratesNow(person, period),
      ...person.payChanges.find((change) => change.day > period.to)?.before,
      allowance: person.allowances.findLast(({ since }) => since < then)?.value ?? 0,
    };
  };

  async function join(name: string, from: string, user_id?: number): Promise<Person> {
    const model = user_id ? 'mixed' : pick(['salary', 'hourly', 'mixed', 'piece_rate'] as const);
    const pay = { base: whole(10, 40) * 22_000, hourly: whole(5, 20) * 60, commission: user_id ? 10 : 0 };
    const id = await hire(shop, {
      ...(user_id ? { user_id } : { full_name: name }),
      pay_model: model,
      monthly_salary: pay.base,
      hourly_rate: pay.hourly,
      commission_rate: pay.commission,
      start_date: from,
    });
    const nothing = { allowance: 0, pieceWork: 0, corrections: 0, bonuses: 0, deductions: 0, debt: 0 };
    const [unpaid, minutes, paidAt] = [new Map(), new Map(), new Map()];
    const jobs = [{ from, to: null }];
    const payChanges: Person['payChanges'] = [];
    people.push({
      id,
      name,
      model,
      ...pay,
      ...nothing,
      jobs,
      unpaid,
      minutes,
      sold: [],
      paidAt,
      payChanges,
      entered: Date.now(),
      allowances: [],
    });
    return people.at(-1)!;
  }

  await shop.call('hr.saveSettings', {
    country: 'CUSTOM',
    rules: { bands: [{ up_to: null, rate: 0.1 }], pension: { employee: 0.08, employer: 0.1 } },
    day_start: '09:00',
    day_end: '17:00',
  });
  await shop.call('settings.update', { timezone: ZONE });
  await till.openShifts();
  const goods = await till.product({ selling_price: PRICE, opening_stock: 100_000 });
  const sellers = {
    cashier: await join('Chi Cashier', '2025-03-01', till.personId('cashier')),
    manager: await join('Musa Manager', '2025-03-01', till.personId('manager')),
  };
  for (const name of ['Anna', 'Ben', 'Cleo', 'Dara', 'Efe']) await join(name, '2025-06-01');
  const typeId = (code: string) => till.value('SELECT id FROM leave_types WHERE code = ?', code);
  const housing = till.value(`SELECT id FROM pay_components WHERE code = 'housing'`);

  const present = () => people.filter((person) => employedOn(person, day));
  const inWorkshop = () => people.filter(({ commission }) => commission === 0);
  const unpaidPieces = ({ id }: Person) =>
    till.value('SELECT TOTAL(earnings) FROM worker_tasks WHERE user_id = ? AND payroll_run_id IS NULL', id);
  const lastJob = ({ jobs }: Person) => jobs.at(-1)!;

  const actions: (() => unknown)[] = [
    async function sell() {
      const as = pick(['cashier', 'manager'] as const);
      const left = whole(1, 9);
      const sold = await till.sell([till.line(goods, left)], [till.pay('cash', left * PRICE)], { as });
      sellers[as].sold.push({ day, amount: left * PRICE });
      sales.push({ sold, seller: sellers[as], day, left });
    },
    async function takeBack() {
      const sale = some(sales.filter(({ left }) => left > 0));
      await till.refund(sale.sold, [1]);
      sale.left--;
      sale.seller.sold.push({ day, amount: -PRICE });
    },
    async function voidSale() {
      const whole = sales.filter(({ left, sold }) => left === sold.items[0]!.quantity);
      const sale = some(whole.filter((one) => one.day > addDays(day, -20)));
      await till.voidSale(sale.sold.sale.id);
      sale.seller.sold.push({ day: sale.day, amount: -sale.left * PRICE });
      sale.left = 0;
    },
    () => people.length < 14 && join(`New ${people.length}`, addDays(day, whole(-15, 15))),
    async function raise() {
      const person = some(people);
      person.payChanges.push({ day, before: payOf(person) });
      person.base += 22_000;
      await hire(shop, { user_id: person.id, monthly_salary: person.base });
    },
    async function payInAnotherWay() {
      const person = some(inWorkshop());
      // What they have sewn is paid by the way of pay that its payroll finds.
      if (unpaidPieces(person)) return;
      person.payChanges.push({ day, before: payOf(person) });
      person.model = pick(['salary', 'hourly', 'mixed', 'piece_rate']);
      await hire(shop, { user_id: person.id, pay_model: person.model });
    },
    async function giveAllowance() {
      const person = some(people);
      const value = whole(1, 9) * 1000;
      const given = { user_id: person.id, component_id: housing, value };
      const { allowanceId: id } = person;
      if (id) await shop.call('payroll.setEmployeeComponent', { ...given, id, remove: true });
      person.allowanceId = (await shop.call('payroll.setEmployeeComponent', given)).id;
      person.allowance = value;
      person.allowances.push({ since: Date.now(), value });
    },
    async function bookLeave() {
      const person = some(present());
      const start_date = addDays(day, whole(-12, 20));
      const half_day = draw() < 0.2;
      const end_date = half_day ? start_date : addDays(start_date, whole(0, 12));
      const code = pick(['unpaid', 'unpaid', 'annual'] as const);
      const leave = { user_id: person.id, leave_type_id: typeId(code), start_date, end_date, half_day };
      const { id } = await shop.call('leave.request', leave);
      const unpaid = code === 'unpaid' ? daysOf(start_date, end_date) : [];
      for (const on of unpaid) person.unpaid.set(on, half_day ? 0.5 : 1);
      leaves.push({ id, person, unpaid });
    },
    async function cancelLeave() {
      const leave = some(leaves.filter(({ unpaid }) => !unpaid[0] || unpaid[0] > addDays(day, -30)));
      await shop.call('leave.cancel', { id: leave.id });
      leaves.splice(leaves.indexOf(leave), 1);
      for (const on of leave.unpaid) leave.person.unpaid.delete(on);
    },
    async function leave() {
      const person = some(inWorkshop().filter((one) => employedOn(one, day) && !lastJob(one).to));
      const end_date = addDays(day, whole(-10, 15));
      if (end_date < lastJob(person).from) return;
      await shop.call('hr.offboard', { user_id: person.id, end_date, reason: 'resigned' });
      lastJob(person).to = end_date;
    },
    async function comeBack() {
      const person = some(inWorkshop().filter((one) => (lastJob(one).to ?? day) < day));
      const from = addDays(day, whole(0, 10));
      await shop.call('hr.rehire', { user_id: person.id, start_date: from });
      person.jobs.push({ from, to: null });
    },
    async function sew() {
      const person = some(inWorkshop().filter((one) => employedOn(one, day)));
      const rate = whole(1, 9) * 100;
      const task = { user_id: person.id, stage: 'sewing', rate, pieces: 2, assigned_at: new Date() };
      await shop.call('workforce.finish', { id: insertRow(shop.ctx(), 'worker_tasks', task) });
      if (person.model === 'mixed' || person.model === 'piece_rate') person.pieceWork += 2 * rate;
    },
    async function adjust() {
      const person = some(present());
      const kind = pick(['bonus', 'deduction'] as const);
      const amount = whole(1, 20) * 100;
      const { id } = await shop.call('workforce.addAdjustment', { user_id: person.id, kind, amount });
      if (draw() < 0.2) await shop.call('workforce.removeAdjustment', { id });
      else person[kind === 'bonus' ? 'bonuses' : 'deductions'] += amount;
    },
    async function lend() {
      const person = some(present());
      const amount = whole(1, 20) * 1000;
      const terms = pick([{ kind: 'loan', installment: amount / 4 }, { kind: 'advance' }] as const);
      const paid_from = pick(['cash', 'bank'] as const);
      await shop.call('workforce.addAdjustment', { user_id: person.id, amount, paid_from, ...terms });
      person.debt += amount;
    },
    async function payBack() {
      const owing = (await shop.call('workforce.adjustments')).filter(({ outstanding }) => outstanding > 0);
      const { id, user_id, outstanding } = some(owing);
      const amount = whole(1, outstanding);
      if (draw() < 0.5) return shop.call('workforce.setInstallment', { id, installment: amount });
      await shop.call('workforce.recordRepayment', { id, amount, paid_into: 'bank' });
      people.find((person) => person.id === user_id)!.debt -= amount;
    },
    async function correctHours() {
      const entries = shop.db.prepare<{ id: number; user_id: number; clock_in: string }>(
        'SELECT id, user_id, clock_in FROM time_clock WHERE clock_in > ?',
      );
      const { user_id, ...entry } = some(entries.all(addDays(day, -25)));
      const minutes = whole(4, 11) * 60;
      const clock_out = new Date(Date.parse(entry.clock_in) + minutes * 60_000).toISOString();
      await shop.call('staff.correct', { ...entry, clock_out, note: 'Forgot' });
      people.find(({ id }) => id === user_id)!.minutes.set(localDate(entry.clock_in, ZONE), minutes);
    },
    async function changeCalendar() {
      if (draw() < 0.8) return;
      const hours = whole(7, 9);
      await shop.call('hr.saveSettings', { day_end: `${9 + hours}:00` });
      dayMinutes = hours * 60;
      const holiday_date = addDays(day, whole(-10, 30));
      await shop.call('leave.saveHoliday', { holiday_date, name: 'Day off' });
      holidays.add(holiday_date);
    },
    async function payTaxes() {
      const due = (await shop.call('payroll.remittancesDue')).filter(({ outstanding }) => outstanding > 0);
      const { run_id, kind, outstanding } = some(due);
      await shop.call('payroll.remit', { run_id, kind, amount: whole(1, outstanding), paid_on: day });
      const { id } = some(await shop.call('payroll.remittances'));
      if (draw() < 0.3) await shop.call('payroll.removeRemittance', { id });
    },
  ];

  async function recordCorrections() {
    const { changed_since_paid } = await shop.call('payroll.warnings', periodFrom(addDays(paidUpTo, 1)));
    for (const { run_no, people: owed } of changed_since_paid) {
      for (const { full_name, amount } of owed) {
        const person = people.find(({ name }) => name === full_name)!;
        const kind = amount > 0 ? 'bonus' : 'deduction';
        const correction = { user_id: person.id, kind, amount: Math.abs(amount), reason: run_no } as const;
        await shop.call('workforce.addAdjustment', correction);
        person.corrections += amount;
        person[kind === 'bonus' ? 'bonuses' : 'deductions'] += Math.abs(amount);
      }
    }
  }

  async function prepare() {
    await recordCorrections();
    const period = periodFrom(addDays(paidUpTo, 1));
    const { run } = await shop.call('payroll.create', period);
    if (draw() < 0.2) await shop.call('payroll.discard', { id: run.id });
    else
      draft = {
        id: run.id,
        ...period,
        rates: new Map(people.map((person) => [person, ratesNow(person, period)])),
      };
  }

  async function post({ id, from, to, rates }: NonNullable<typeof draft>) {
    draft = null;
    const { not_covered } = await shop.call('payroll.warnings', { from, to, run_id: id });
    try {
      const { lines } = await shop.call('payroll.post', { id });
      paidUpTo = to;
      for (const person of people) {
        const isPaid = lines.some(({ user_id }) => user_id === person.id);
        if (isPaid) person.paidAt.set(from, rates.get(person) ?? ratesNow(person, { from, to }));
        // No later run takes what the pay didn't cover.
        person.deductions -= not_covered.find(({ full_name }) => full_name === person.name)?.amount ?? 0;
      }
    } catch {
      // Something has changed since it was prepared.
      await shop.call('payroll.discard', { id });
    }
  }

  for (; day <= LAST; day = addDays(day, 1)) {
    for (const person of isWeekend(day) ? [] : present()) {
      if (person.unpaid.has(day) || draw() < 0.4) continue;
      const minutes = whole(6, 10) * 60;
      // A night shift belongs to the day, and to the payroll, in which it began.
      const clock_in = localInstant(day, pick(['09:00', '20:00']), ZONE);
      const shift = { clock_in: new Date(clock_in), clock_out: new Date(clock_in + minutes * 60_000) };
      insertRow(shop.ctx(), 'time_clock', { user_id: person.id, ...shift });
      person.minutes.set(day, minutes);
    }
    for (let minute = 10; minute < 15; minute++) {
      vi.setSystemTime(localInstant(day, `23:${minute}`, ZONE));
      try {
        await some(actions)();
      } catch (error) {
        // Some are refused, such as leave that overlaps, and change nothing.
        if (error instanceof TypeError) throw error;
      }
    }
    if (draft && draw() < 0.6) await post(draft);
    else if (!draft && draw() < 0.4 && day > addDays(periodFrom(addDays(paidUpTo, 1)).to, -4))
      await prepare();
  }
  await recordCorrections();

  const paid = shop.db
    .prepare<Record<'user_id' | 'earned' | 'piece' | 'bonus' | 'deductions' | 'advances' | 'net', number>>(
      `SELECT l.user_id, SUM(salary + overtime + commission + allowances) AS earned, SUM(piece_earnings) AS piece,
         SUM(bonus) AS bonus, SUM(deductions) AS deductions, SUM(advances) AS advances, SUM(net) AS net
       FROM payroll_lines l JOIN payroll_runs r ON r.id = l.run_id WHERE r.status = 'posted' GROUP BY l.user_id`,
    )
    .all();
  const open = (user: number, kind: string) =>
    till.value(
      `SELECT TOTAL(amount - recovered) FROM payroll_adjustments
       WHERE user_id = ? AND kind = ? AND deleted_at IS NULL AND (payroll_run_id IS NULL OR kind IN ('loan', 'advance'))`,
      user,
      kind,
    );
  const nothing = { earned: 0, piece: 0, bonus: 0, deductions: 0, advances: 0 };
  const results = people.map((person) => {
    const { id, name, model } = person;
    const got = paid.find(({ user_id }) => user_id === id) ?? nothing;
    let due = 0;
    for (let period = periodFrom(FIRST); period.to <= paidUpTo; period = periodFrom(addDays(period.to, 1))) {
      const rates = person.paidAt.get(period.from) ?? ratesThen(person, period);
      due += earned(person, daysOf(period.from, period.to), holidays, rates);
    }
    const isPaidByPiece = model === 'mixed' || model === 'piece_rate';
    const actual = {
      // Each line and each correction is rounded by itself.
      earned: Math.abs(got.earned + person.corrections - due) < 30 ? due : got.earned + person.corrections,
      pieceWork: got.piece + (isPaidByPiece ? unpaidPieces(person) : 0),
      bonuses: got.bonus + open(id, 'bonus'),
      deductions: got.deductions + open(id, 'deduction'),
      debt: open(id, 'loan') + open(id, 'advance') + got.advances,
    };
    const { pieceWork, bonuses, deductions, debt } = person;
    return {
      actual: { name, ...actual },
      expected: { name, earned: due, pieceWork, bonuses, deductions, debt },
    };
  });
  expect(results.map(({ actual }) => actual)).toEqual(results.map(({ expected }) => expected));

  const ledger = till.ledger();
  const due = await shop.call('payroll.remittancesDue');
  const owed = (kind: string) =>
    sum(
      due.filter((one) => one.kind === kind),
      ({ outstanding }) => outstanding,
    );
  expect({ staff: ledger[1300] ?? 0, tax: -(ledger[2410] ?? 0), pension: -(ledger[2420] ?? 0) }).toEqual({
    staff: sum(people, ({ debt }) => debt) - sum(paid, ({ advances }) => advances),
    tax: owed('paye'),
    pension: owed('pension'),
  });
  expect(ledger[5300]).toBe(sum(paid, (got) => got.earned + got.piece + got.bonus - got.deductions));

  const report = async (key: string, column: string) => {
    const { rows } = await shop.call('reports.run', { key, params: { from: FIRST, to: LAST } });
    return sum(rows, (row) => Number(row[column]));
  };
  const wages = (ledger[5300] ?? 0) + (ledger[5310] ?? 0);
  expect(await report('payroll_summary', 'employer_cost')).toBe(wages);
  expect(await report('payroll_by_department', 'cost')).toBe(wages);
  const { payslips } = await shop.call('hr.me', undefined, { as: 'cashier' });
  expect(sum(payslips, ({ net }) => net)).toBe(paid.find((got) => got.user_id === sellers.cashier.id)?.net);
  assertConsistent(shop.db);
});
