/*
 * Drives a payroll shop through random days and keeps a second, much simpler account of each
 * person beside it, so that the two can be compared at the end. Random choices come from one
 * seeded source, and the state shared by the helpers sits in the test's closure: the computer at
 * hand, the people, the draft, and the day up to which payrolls are recorded. Each simulated day
 * adds clock-ins, then runs a few actions, then may prepare, record or withdraw a payroll. A
 * helper has to move to the right computer before it reads `shop` or `till`, since both change
 * with `goTo`. After the last day the payrolls are run to the end, and `earned` works out from the
 * days alone what payslips, open adjustments and ledger are held against.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';

import { addDays, localDate, localInstant, weekdayOf } from '../../../../shared/days.ts';
import { firstOfMonth, lastOfMonth } from '../../../../shared/hr/dates.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { randomFrom } from '../../../../shared/testing/random.ts';
import { linkCorrections } from '../../../db/migrations/0126-correctedRuns.ts';
import { insertRow } from '../../../db/rows.ts';
import { notFound } from '../../../errors.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { hire, openHrShop } from '../../../testing/hr.ts';
import { throwUnlessRefused } from '../../../testing/randomDays.ts';
import { repeatable } from '../../../testing/repeatable.ts';
import type { Shop } from '../../../testing/shop.ts';
import { openSyncedShops } from '../../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../../testing/till.ts';
import type { CheckoutResult } from '../../sales/records.ts';
import type { RunDetail } from './records.ts';

/**
 * Some months of a shop whose people come, go, fall ill, sell, sew and borrow at random, and are paid in another way from
 * one day to the next, while hours, leave and sales are corrected after they were paid. The owner records each correction
 * that the payroll page names, on any of the computers. These hear of each other now and then, and may record one payroll
 * twice, which is then withdrawn. In the end everybody must have got what a plain sum over their days says, once, and the
 * ledger must show what is still owed.
 */

const MODELS = ['salary', 'hourly', 'mixed', 'piece_rate', 'commission'] as const;
type Model = (typeof MODELS)[number];
/** `dayHours` is the length of a day of leave, where it isn't the business's. */
type Pay = { model: Model; base: number; hourly: number; commission: number; dayHours: number | null };

/** What a payroll goes by on the day it is drafted. */
type Rates = { payOn: (day: string) => Pay; workdays: number; allowance: number };
/** `since` is the day from which the new pay counts, once somebody has said it. */
type PayChange = { at: number; before: Pay; since?: string };
/** The length of a working day in minutes, and how often its overtime is paid. */
type Hours = { since: string; length: number; overtime: number };
/**
 * Holds from `since` until the next entry of the list begins. The lists of rates and of hours are
 * kept in order of `since`, and their first entry has an empty one, which sorts before any date,
 * so `findLast` finds an entry for whatever day it is asked about.
 */
type TaxRate = { since: string; rate: number };
type Period = { from: string; to: string };

/**
 * The expected side of the comparison. The fields of `Pay` hold the present terms, and earlier
 * ones are found by going back through `payChanges`, which is therefore kept in the order in which
 * the changes were made.
 */
type Person = Pay & {
  name: string;
  /** The computer on which the office looks after them. */
  home: number;
  allowanceId?: number;
  /**
   * In order of time and without overlap. `to` is the last day of work and belongs to the job, and
   * null means that the job goes on.
   */
  jobs: { from: string; to: string | null }[];
  /**
   * By day, the part of it that is leave: 1, or 0.5 for half a day. Weekends and holidays within a
   * leave are entered too, and `earned` passes over them.
   */
  unpaid: Map<string, number>;
  paidLeave: Map<string, number>;
  /** By clock-in. A night has two, of which the later one is paid with the next day. */
  stays: Map<string, { shift: string; day: string; minutes: number }>;
  /**
   * A refund or a voided sale is a further entry with a negative amount, so commission follows
   * from a plain sum.
   */
  sold: { day: string; amount: number }[];
  sewn: { uuid: string; at: number; earnings: number }[];
  /**
   * By the first day of the period. It has an entry where the person had a line in that payroll,
   * and holds the rates as they were when the draft was made. For other periods `ratesThen` has to
   * work them out.
   */
  paidAt: Map<string, Rates>;
  payChanges: PayChange[];
  /**
   * The moment at which they were put into the system, which may be before or after the day on
   * which their job starts.
   */
  entered: number;
  allowances: { since: number; value: number }[];
  /** What they got once beside their salary, and what was taken once, such as for a uniform. */
  oneOffs: Record<'13th month' | 'Uniform', number>;
  /** What they are to get beside what their days bring, and what is taken off all that, such as for damage. */
  bonuses: number;
  deductions: number;
};

/** Its days begin at 11:00 UTC, at 12:00 from April on. */
const ZONE = 'Pacific/Auckland';
const FIRST = '2026-01-01';
const PRICE = 10_000;
/**
 * Gives 0 for no rows, which the sums over days, stays and adjustments rely on.
 */
const sum = <T>(rows: readonly T[], amountOf: (row: T) => number) =>
  rows.reduce((total, row) => total + amountOf(row), 0);
const isWeekend = (day: string) => [0, 6].includes(weekdayOf(day));
/** What the income tax takes, while people pay 8 % for their pension. */
const taxRules = (rate: number) => ({
  bands: [{ up_to: null, rate }],
  pension: { employee: 0.08, employer: 0.1 },
});
/**
 * Dates are compared as strings, which works because they are written year first. Both the first
 * and the last day of a job count as employed.
 */
const employedOn = ({ jobs }: Person, day: string) =>
  jobs.some(({ from, to }) => from <= day && (!to || to >= day));
const beginning = (day: string) => localInstant(day, '00:00', ZONE);
const isSalaried = (model: Model) => model === 'salary' || model === 'mixed';

/** What somebody earned before their latest changes, as far back as those are later. */
function payBefore(
  present: Pay,
  changes: readonly PayChange[],
  isLater: (change: PayChange) => boolean,
): Pay {
  // Finds the first of the unbroken run of later changes at the end of the list, whose `before`
  // was the pay until then. Say 220,000 became 242,000 on the 10th and 264,000 on the 20th: asked
  // about the 15th, the change at index 0 isn't later, so index 1 answers with 242,000. If none is
  // later, the index lies past the end and the present pay counts.
  const earlier = changes.findLastIndex((change) => !isLater(change));
  return changes[earlier + 1]?.before ?? present;
}

/**
 * Both ends are included, so a period of one day gives one day, and one whose end lies before its
 * start gives none.
 */
function daysOf({ from, to }: Period): string[] {
  const days: string[] = [];
  for (let day = from; day <= to; day = addDays(day, 1)) days.push(day);
  return days;
}

/** What a period brings somebody by their days, hours and sales, and how much of it pensions are due on. */
function earned(
  person: Person,
  { days, months }: { days: readonly string[]; months: number },
  { holidays, hours }: { holidays: ReadonlySet<string>; hours: readonly Hours[] },
  { payOn, workdays, allowance }: Rates,
) {
  const employed = days.filter((day) => employedOn(person, day));
  // Leave, paid or not, is weighed on these days, while salary and allowance are spread over all
  // calendar days of employment.
  const toWork = employed.filter((day) => !isWeekend(day) && !holidays.has(day));
  const salaryOn = (day: string) => (isSalaried(payOn(day).model) ? payOn(day).base : 0);
  const hourlyOn = (day: string) => (payOn(day).model === 'hourly' ? payOn(day).hourly : 0);
  const commissionOn = (day: string) =>
    ['mixed', 'commission'].includes(payOn(day).model) ? payOn(day).commission : 0;
  // All stays are kept beside those of the period, because the evening part of a night may belong
  // to the period before and still counts towards the length of that shift.
  const stays = [...person.stays.values()];
  const worked = stays.filter(({ day }) => days.includes(day));
  // Overtime is what exceeds the length that was in force on the day of the shift, even where the
  // stay itself is paid with the day after. With a length of 480 minutes, an evening of 240 leaves
  // 240 for the rest of the night; if that lasts 330 minutes, 90 of them are longer, and they fall
  // on the second day.
  const overtime = worked.map(({ shift, day, minutes }) => {
    const then = hours.findLast(({ since }) => since <= shift)!;
    const before = sum(
      stays.filter((stay) => stay.shift === shift && stay.day < day),
      (stay) => stay.minutes,
    );
    return { ...then, day, longer: Math.max(0, minutes - Math.max(0, then.length - before)) };
  });

  // The allowance is due for each payroll, whatever part of a month that covers, and shrinks with
  // calendar days outside a job: 15 employed days of 30 bring half of it.
  let pensionable = (allowance * employed.length) / days.length;
  const commission = sum(
    person.sold.filter(({ day }) => days.includes(day)),
    ({ day, amount }) => (amount * commissionOn(day)) / 100,
  );
  // Nobody is asked for what came back after their last pay.
  let others = person.paidAt.has(days[0]!) ? commission : Math.max(0, commission);

  // Leave goes by the hours that hold on the last day of the period, also for days before they
  // changed. Overtime, in contrast, goes by those of its own shift.
  const usual = hours.findLast(({ since }) => since <= days.at(-1)!)!;
  // Leave and work on one day together pay no more leave than fits into the day. With 480 minutes,
  // a full day of leave and 180 worked, 300 minutes are paid as leave; with half a day of leave
  // and 300 worked, it is the smaller of 240 and 180. The rates are compared as objects: days
  // under the same pay get the same one from `payBefore`, so work after midnight at a new pay
  // doesn't reduce the leave.
  const leave = sum(toWork, (day) => {
    const { dayHours } = payOn(day);
    const length = dayHours ? dayHours * 60 : usual.length;
    const present = sum(
      worked.filter((stay) => stay.shift === day && payOn(stay.day) === payOn(day)),
      ({ minutes }) => minutes,
    );
    const paid = Math.min((person.paidLeave.get(day) ?? 0) * length, Math.max(0, length - present));
    return (paid / 60) * hourlyOn(day);
  });
  // All hours count here at the plain rate, the overtime among them. So the line after next adds
  // just the surcharge: 90 minutes at 1.5 bring another 45 minutes' pay, on which no pension is
  // due.
  pensionable += sum(worked, ({ day, minutes }) => (minutes / 60) * hourlyOn(day)) + leave;
  others += sum(overtime, (one) => (one.longer / 60) * (one.overtime - 1) * hourlyOn(one.day));

  // Every calendar day of employment brings an equal share, at the salary of that very day, so a
  // raise in the middle of a period counts from its day on. For 220,000 and half a month of 15
  // days that is 110,000 / 15 a day.
  const salary = sum(employed, (day) => (salaryOn(day) * months) / days.length);
  if (salary > 0) {
    // Unpaid leave is divided by the workdays of the period instead: of 220,000 in a month with 22
    // of them, half a day costs 5,000. As the two divisors differ, the leave of somebody employed
    // for a few days can come to more than their salary, hence the floor at zero.
    const unpaid = sum(toWork, (day) => (salaryOn(day) * months * (person.unpaid.get(day) ?? 0)) / workdays);
    pensionable += Math.max(0, salary - unpaid);
    // A day of salary is taken as a 22nd of the month here, however many workdays the period has.
    // 220,000 make 10,000 a day, so 90 minutes beyond 480 at 1.5 bring 2,812.50. The whole
    // multiplier applies, as a salary pays nothing for the extra minutes by itself.
    others += sum(overtime, (one) => ((salaryOn(one.day) / 22) * one.longer * one.overtime) / one.length);
  }
  return { total: pensionable + others, pensionable };
}

beforeEach(() => repeatable());
beforeEach(() => {
  // Just `Date` is replaced, so timers go on running while asynchronous work is awaited. The clock
  // stands still until `setSystemTime` moves it, and the start is 21:00 of the first day in
  // Auckland.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${FIRST}T08:00:00Z`) });
});
afterEach(() => {
  vi.useRealTimers();
});

/** Set SEED to try other runs. */
it.each<[string, number, { last: string; length?: number; until?: string; computers?: number }]>([
  ['months', 7, { last: '2026-04-12' }],
  ['weeks, and months from February on', 1, { last: '2026-04-12', length: 7, until: '2026-01-31' }],
  ['weeks on two computers', 3, { last: '2026-02-15', length: 7, computers: 2 }],
])('pays everybody once for all they did, by %s', async (_, seed, weeks) => {
  // A length of 0 means payrolls by the month. With a length, the weeks end at `until`, whose
  // default sorts after any date and so keeps them going to the end.
  const { last, length = 0, until = '9999', computers = 1 } = weeks;
  const business = computers > 1 ? await openSyncedShops(computers, { modules: ['hr_payroll'] }) : null;
  const shops = business?.shops ?? [openHrShop()];
  onTestFinished(() => (business ? business.close() : shops[0]!.close()));
  const { whole, pick, draw } = randomFrom(Number(process.env.SEED ?? seed));
  // Throws on an empty list instead of returning undefined. An action that finds nothing to work
  // on thus stops before it changes anything, and reaches `unlessRefused` in the same way as a
  // request that the shop turns down.
  const some = <T>(rows: readonly T[]): T => {
    if (rows.length === 0) throw notFound(msg('errors.missing.line'));
    return rows[whole(0, rows.length - 1)]!;
  };
  const tills = shops.map(tillOf);
  let computer = 0;
  let shop!: Shop;
  let till!: Till;
  // Without an argument it picks a computer at random. The three variables have to change
  // together, as ids looked up through `till` are then used in calls on `shop`.
  const goTo = (place = whole(0, computers - 1)) => {
    computer = place;
    shop = shops[place]!;
    till = tills[place]!;
  };
  goTo(0);

  const people: Person[] = [];
  const holidays = new Set<string>();
  const sales: { sold: CheckoutResult; at: number; seller: Person; day: string; left: number }[] = [];
  const leaves: { id: number; person: Person; days: string[]; off: Map<string, number> }[] = [];
  // Workdays of each recorded payroll by its first day. Its keys are also the list from which the
  // periods are rebuilt in the end.
  const workdays = new Map<string, number>();
  let day = FIRST;
  let paidUpTo = addDays(FIRST, -1);
  /** The last day of a month's first payroll, such as for whoever leaves then. */
  let cutShort = '';
  let draft: (Period & { id: number; at: number; rates: Map<Person, Rates> }) | null = null;
  let hours: Hours[] = [{ since: '', length: 8 * 60, overtime: 1.5 }];
  let taxRates: TaxRate[] = [{ since: '', rate: 0.1 }];
  let hadOtherTaxes = false;
  const taxOn = (on: string) => taxRates.findLast(({ since }) => since <= on)!.rate;
  /** The uuid of a payroll that another computer recorded too, although it was paid once. */
  let twice: string | null = null;

  // For payrolls by week with `until` at 31 January, the one that begins on the 29th would run to
  // 4 February and is cut to the 31st, and months follow. For months, a `cutShort` of 14 February
  // gives a payroll from the 1st to the 14th, and the next begins on the 15th. A cut that falls
  // outside the period has no effect.
  const periodAfter = (paid: string): Period => {
    const from = addDays(paid, 1);
    const isWeekly = length > 0 && from <= until;
    const to = isWeekly ? addDays(from, length - 1) : lastOfMonth(from);
    const end = isWeekly ? until : cutShort;
    return { from, to: end >= from && end < to ? end : to };
  };
  // At least 1, since `earned` divides by it and a short period may consist of a weekend.
  const workdaysOf = (period: Period) =>
    Math.max(1, daysOf(period).filter((on) => !isWeekend(on) && !holidays.has(on)).length);
  // Looked up by name each time, on the computer at hand. Somebody who was hired on another one
  // may not be known here yet, which ends the action like any other refusal.
  const idOf = ({ name }: Pick<Person, 'name'>) => {
    const id = till.value('SELECT id FROM users WHERE full_name = ?', name);
    if (!id) throw notFound(msg('errors.missing.person'));
    return id;
  };

  /** As this computer knows them. */
  const ratesHere = (person: Person, period: Period): Rates => {
    const { allowance, ...present } = shop.db
      .prepare<Pay & { allowance: number }>(
        `SELECT w.pay_model AS model, w.monthly_salary AS base, w.hourly_rate AS hourly, u.commission_rate AS commission, w.day_hours AS dayHours,
           (SELECT TOTAL(value) FROM employee_components a JOIN pay_components c ON c.id = a.component_id
            WHERE a.user_id = u.id AND c.regular = 1 AND a.deleted_at IS NULL) AS allowance
         FROM users u JOIN worker_profiles w ON w.user_id = u.id WHERE u.full_name = ?`,
      )
      .get(person.name)!;
    // Copied, because `sayNewPay` may later write another `since` into the same changes, while a
    // draft has to keep the pay it was made with. A change without a `since` gets an empty one,
    // which is later than no day, so the new pay then counts for the whole period.
    const changes = person.payChanges.map((change) => ({ ...change }));
    const payOn = (on: string) => payBefore(present, changes, ({ since = '' }) => since > on);
    return { payOn, workdays: workdaysOf(period), allowance };
  };
  // Goes by moments, not days, and so suits work that was finished at a known time. A change takes
  // effect at the start of the day somebody named, or else when it was entered.
  const payAt = (person: Person, moment: number): Pay =>
    payBefore(person, person.payChanges, ({ since, at }) => (since ? beginning(since) : at) >= moment);

  /** For a run that lacked them, at the pay and allowance of its last day, or of when they were entered. */
  const ratesThen = (person: Person, period: Period): Rates => {
    // A change that nobody gave a day counts here if it was entered before the period was over.
    // Allowances do likewise, but for somebody who was entered after that end, those given within
    // a day of their entry still count.
    const ends = beginning(addDays(period.to, 1));
    const then = Math.max(ends, person.entered + 24 * 3_600_000);
    return {
      payOn: (on) =>
        payBefore(person, person.payChanges, ({ since, at }) => (since ? since > on : at >= ends)),
      workdays: workdays.get(period.from)!,
      allowance: person.allowances.findLast(({ since }) => since < then)?.value ?? 0,
    };
  };

  async function join(name: string, from: string, user_id?: number): Promise<void> {
    const model = pick(MODELS);
    const dayHours = pick([null, null, 5]);
    // Salaries are multiples of 22,000 and hourly rates of 60, so a 22nd of the one and a minute
    // of the other are whole amounts and leave less to rounding.
    const pay = {
      base: whole(10, 40) * 22_000,
      hourly: whole(5, 20) * 60,
      commission: whole(1, 10),
      dayHours,
    };
    await hire(shop, {
      ...(user_id ? { user_id } : { full_name: name }),
      pay_model: model,
      monthly_salary: pay.base,
      hourly_rate: pay.hourly,
      commission_rate: pay.commission,
      day_hours: dayHours,
      start_date: from,
    });
    // Comes after `hire`, so that nobody is expected to be paid whom the shop refused to take on.
    people.push({
      name,
      home: computer,
      model,
      ...pay,
      jobs: [{ from, to: null }],
      unpaid: new Map(),
      paidLeave: new Map(),
      stays: new Map(),
      sold: [],
      sewn: [],
      paidAt: new Map(),
      payChanges: [],
      entered: Date.now(),
      allowances: [],
      oneOffs: { '13th month': 0, Uniform: 0 },
      bonuses: 0,
      deductions: 0,
    });
  }

  async function changePay(person: Person, to: Partial<Pay>) {
    const { model, base, hourly, commission, dayHours } = { ...person, ...to };
    const pay = { pay_model: model, monthly_salary: base, hourly_rate: hourly, commission_rate: commission };
    await hire(shop, { user_id: idOf(person), ...pay, day_hours: dayHours });
    // Taken before `Object.assign` overwrites the terms. A change to the same values, such as
    // picking the present model again, is left out of the list, or else a later question about new
    // pay could be answered for a change that isn't one.
    const before: Pay = {
      model: person.model,
      base: person.base,
      hourly: person.hourly,
      commission: person.commission,
      dayHours: person.dayHours,
    };
    Object.assign(person, to);
    if (Object.entries(before).some(([term, value]) => person[term as keyof Pay] !== value))
      person.payChanges.push({ at: Date.now(), before });
  }

  // The first entries of `hours` and `taxRates` describe these settings, eight hours from 09:00 to
  // 17:00 and a rate of 0.1, so they have to be altered together.
  await shop.call('hr.saveSettings', {
    country: 'CUSTOM',
    rules: taxRules(0.1),
    day_start: '09:00',
    day_end: '17:00',
  });
  await shop.call('settings.update', { timezone: ZONE });
  const uniform = { name: 'Uniform', kind: 'deduction', regular: false } as const;
  await shop.call('payroll.saveComponent', uniform);
  await till.product({ name: 'Tea', selling_price: PRICE, opening_stock: 100_000 });
  await join('Chi Cashier', '2025-03-01', till.personId('cashier'));
  for (const name of ['Anna', 'Ben', 'Cleo', 'Dara', 'Efe', 'Femi']) await join(name, '2025-06-01');
  await business?.settle();
  for (const { openShifts } of tills) await openShifts();

  /** Somebody whom the office looks after where it is now. */
  const oneOf = (isMeant: (person: Person) => unknown = () => true) => {
    const person = some(people.filter(isMeant));
    goTo(person.home);
    return person;
  };
  const isPresent = (person: Person) => employedOn(person, day);
  // People are added at the end of the list and not removed from it, so everybody keeps to days or
  // nights throughout. Of the first seven, Anna, Cleo and Efe work at night.
  const isAtNight = (person: Person) => people.indexOf(person) % 2 === 1;
  const lastJob = ({ jobs }: Person) => jobs.at(-1)!;
  const idByCode = (table: 'leave_types' | 'pay_components', code: string) =>
    till.value(`SELECT id FROM ${table} WHERE code = ?`, code);

  // Where an action changes the expected figures, it does so after the shop call they mirror. A
  // refused call throws before that and leaves both sides as they were.
  const actions: (() => unknown)[] = [
    async function sell() {
      const seller = some(people);
      const left = whole(1, 9);
      const tea = { id: till.value(`SELECT id FROM products WHERE name = 'Tea'`), name: 'Tea' };
      const line = till.line({ ...tea, selling_price: PRICE }, left, { staff_user_id: idOf(seller) });
      const sold = await till.sell([line], [till.pay('cash', left * PRICE)]);
      seller.sold.push({ day, amount: left * PRICE });
      sales.push({ sold, at: computer, seller, day, left });
    },
    async function takeBack() {
      const sale = some(sales.filter(({ left }) => left > 0));
      goTo(sale.at);
      await till.refund(sale.sold, [1]);
      sale.left--;
      // Goods that come back count against commission on the day of the return. A voided sale is
      // taken off the day on which it was sold instead, even if that day has been paid.
      sale.seller.sold.push({ day, amount: -PRICE });
    },
    async function voidSale() {
      const whole = sales.filter(({ left, sold }) => left === sold.items[0]!.quantity);
      const sale = some(whole.filter((one) => one.day > addDays(day, -20)));
      goTo(sale.at);
      await till.voidSale(sale.sold.sale.id);
      sale.seller.sold.push({ day: sale.day, amount: -sale.left * PRICE });
      sale.left = 0;
    },
    () => people.length < 14 && join(`New ${people.length}`, addDays(day, whole(-15, 15))),
    function raise() {
      const person = oneOf();
      return changePay(
        person,
        pick<Partial<Pay>>([
          { base: person.base + 22_000 },
          { commission: whole(1, 10) },
          { dayHours: pick([null, 4]) },
        ]),
      );
    },
    () => changePay(oneOf(), { model: pick(MODELS) }),
    async function giveAllowance() {
      const person = oneOf();
      const value = whole(1, 9) * 1000;
      const given = { user_id: idOf(person), component_id: idByCode('pay_components', 'housing'), value };
      const { allowanceId: id } = person;
      if (id) await shop.call('payroll.setEmployeeComponent', { ...given, id, remove: true });
      person.allowanceId = (await shop.call('payroll.setEmployeeComponent', given)).id;
      person.allowances.push({ since: Date.now(), value });
    },
    async function giveOneOff() {
      const person = oneOf();
      // What is left of a deduction stays twice where two computers took a part of it.
      const isTaken = computers === 1 && draw() < 0.5;
      const [code, name] = isTaken
        ? (['uniform', 'Uniform'] as const)
        : (['thirteenth', '13th month'] as const);
      const value = whole(1, 90) * 1000;
      const given = { user_id: idOf(person), component_id: idByCode('pay_components', code), value };
      await shop.call('payroll.setEmployeeComponent', given);
      person.oneOffs[name] += value;
    },
    async function correctStart() {
      const person = oneOf((one) => lastJob(one).from > addDays(day, -40));
      const job = lastJob(person);
      const from = addDays(job.from, whole(-8, 8));
      // The corrected start may neither reach into the job before nor pass the end of this one, as
      // `employedOn` relies on jobs that don't overlap.
      if (from <= (person.jobs.at(-2)?.to ?? '') || from > (job.to ?? '9999')) return;
      await hire(shop, { user_id: idOf(person), start_date: from });
      job.from = from;
    },
    async function bookLeave() {
      const person = oneOf(isPresent);
      const start_date = addDays(day, whole(-12, 20));
      const half_day = draw() < 0.2;
      const end_date = half_day ? start_date : addDays(start_date, whole(0, pick([12, 12, 90])));
      const code = pick(['unpaid', 'unpaid', 'annual', 'sick'] as const);
      const leave = { leave_type_id: idByCode('leave_types', code), start_date, end_date, half_day };
      const { id } = await shop.call('leave.request', { user_id: idOf(person), ...leave });
      const days = daysOf({ from: start_date, to: end_date });
      const off = code === 'unpaid' ? person.unpaid : person.paidLeave;
      for (const on of days) off.set(on, half_day ? 0.5 : 1);
      leaves.push({ id, person, days, off });
    },
    async function cancelLeave() {
      const leave = some(leaves.filter(({ days }) => days[0]! > addDays(day, -30)));
      goTo(leave.person.home);
      await shop.call('leave.cancel', { id: leave.id });
      leaves.splice(leaves.indexOf(leave), 1);
      for (const on of leave.days) leave.off.delete(on);
    },
    async function leave() {
      const soon = addDays(day, -20);
      const person = oneOf((one) => (lastJob(one).to ?? '9999') > soon && lastJob(one).from <= day);
      const end_date = addDays(day, whole(-10, 15));
      if (end_date < lastJob(person).from) return;
      await shop.call('hr.offboard', { user_id: idOf(person), end_date, reason: 'resigned' });
      lastJob(person).to = end_date;
    },
    async function comeBack() {
      const person = oneOf((one) => (lastJob(one).to ?? day) < day);
      const from = addDays(day, whole(0, 10));
      await shop.call('hr.rehire', { user_id: idOf(person), start_date: from });
      person.jobs.push({ from, to: null });
    },
    async function sew() {
      const person = some(people);
      const task = { stage: 'sewing', rate: whole(1, 9) * 100, pieces: 2, assigned_at: new Date() };
      const id = insertRow(shop.ctx(), 'worker_tasks', { user_id: idOf(person), ...task });
      // The uuid is kept, not the id, because the task is looked up at the end on a computer that
      // may be another one than this.
      const { uuid, earnings } = await shop.call('workforce.finish', { id });
      person.sewn.push({ uuid: uuid!, at: Date.now(), earnings });
    },
    async function adjust() {
      const person = some(people);
      const kind = pick(['bonus', 'deduction'] as const);
      const amount = whole(1, 20) * 100;
      const { id } = await shop.call('workforce.addAdjustment', { user_id: idOf(person), kind, amount });
      if (draw() < 0.2) await shop.call('workforce.removeAdjustment', { id });
      else person[kind === 'bonus' ? 'bonuses' : 'deductions'] += amount;
    },
    async function correctBonus() {
      const paid = (await shop.call('workforce.adjustments')).filter(
        ({ kind, payroll_run_id, corrects_uuid }) => kind === 'bonus' && payroll_run_id && !corrects_uuid,
      );
      const { user_id, full_name, payroll_run_id: corrects_run_id, ...bonus } = some(paid);
      const kind = pick(['bonus', 'deduction'] as const);
      const amount = whole(1, bonus.amount);
      const wrong = { user_id, kind, amount, corrects_run_id, is_extra: true };
      await shop.call('workforce.addAdjustment', wrong);
      // Both kinds end up in `bonuses`, with their sign. A correction changes what somebody earned
      // and thereby the tax they owe, while `deductions` are taken off after the tax has been
      // worked out.
      people.find(({ name }) => name === full_name)!.bonuses += kind === 'bonus' ? amount : -amount;
    },
    async function lend() {
      // Nothing is added to the person's figures: a loan or an advance isn't pay. It shows up in
      // the comparison of the ledger with what is still outstanding.
      const amount = whole(1, 20) * 1000;
      const terms = pick([{ kind: 'loan', installment: amount / 4 }, { kind: 'advance' }] as const);
      const paid_from = pick(['cash', 'bank'] as const);
      const user_id = idOf(some(people.filter(isPresent)));
      await shop.call('workforce.addAdjustment', { user_id, amount, paid_from, ...terms });
    },
    async function payBack() {
      const owing = (await shop.call('workforce.adjustments')).filter(({ outstanding }) => outstanding > 0);
      const { id, outstanding } = some(owing);
      const amount = whole(1, outstanding);
      if (draw() < 0.5) return shop.call('workforce.setInstallment', { id, installment: amount });
      const paid_into = pick(['bank', 'cash'] as const);
      return shop.call('workforce.recordRepayment', { id, amount, paid_into });
    },
    async function correctHours() {
      const person = oneOf();
      const entries = shop.db.prepare<{ id: number; clock_in: string }>(
        'SELECT id, clock_in FROM time_clock WHERE user_id = ? AND clock_in > ?',
      );
      const entry = some(entries.all(idOf(person), addDays(day, -25)));
      const stay = person.stays.get(entry.clock_in)!;
      const isEvening = isAtNight(person) && stay.day === stay.shift;
      // An evening begins at 20:00, so 240 minutes end it at midnight at the latest, before the
      // second part of the night starts at 00:30.
      const minutes = isEvening ? whole(170, 240) : whole(4, isAtNight(person) ? 7 : 11) * 60;
      const clock_out = new Date(Date.parse(entry.clock_in) + minutes * 60_000).toISOString();
      await shop.call('staff.correct', { ...entry, clock_out, note: 'Forgot' });
      stay.minutes = minutes;
    },
    async function addHours() {
      const on = addDays(day, whole(-25, 0));
      const person = oneOf((one) => !isAtNight(one) && employedOn(one, on));
      const from = localInstant(on, '09:00', ZONE);
      const clock_in = new Date(from).toISOString();
      // `stays` goes by clock-in, so a second entry at 09:00 of the same day would overwrite the
      // first one there.
      if (on < FIRST || person.stays.has(clock_in)) return;
      const minutes = whole(2, 10) * 60;
      const clock_out = new Date(from + minutes * 60_000).toISOString();
      await shop.call('staff.correct', { user_id: idOf(person), clock_in, clock_out, note: '' });
      person.stays.set(clock_in, { shift: on, day: on, minutes });
    },
    async function removeHours() {
      const person = oneOf((one) => !isAtNight(one));
      const entries = await shop.call('staff.entries', {
        from: addDays(day, -25),
        to: day,
        user_id: idOf(person),
      });
      const { id, clock_in } = some(entries);
      await shop.call('staff.removeHours', { id });
      person.stays.delete(clock_in);
    },
    async function changeCalendar() {
      if (draw() < 0.8) return;
      // All computers have to know the same state before and after a change of settings, as there
      // is one list of hours for the whole business.
      await business?.settle();
      // A new rule begins today, a correction counts for days that aren't paid yet.
      const unpaid = addDays(paidUpTo, 1);
      const wanted = pick([day, addDays(day, -3), unpaid]);
      const isPaid = wanted < unpaid;
      const hours_from = isPaid ? unpaid : wanted;
      const [length, overtime_multiplier] = [whole(7, 9), pick([1.5, 2])];
      await shop.call('hr.saveSettings', { day_end: `${9 + length}:00`, overtime_multiplier, hours_from });
      const last = hours.at(-1)!;
      // Then only the first day of the present hours is corrected, as far as it isn't paid.
      if (last.since && last.length === length * 60 && last.overtime === overtime_multiplier) {
        // Say 8 hours held at first and 9 from 10 January, everything is paid up to the 31st, and
        // 9 hours are now said to begin on 5 February. The rule of 10 January stays for the days
        // already paid, 8 hours return from 1 February, and 9 follow from the 5th. The arguments
        // of `push` are evaluated first, so `at(-1)` still means the rule before `last`.
        hours.pop();
        if (last.since < unpaid) hours.push(last, { ...hours.at(-1)!, since: unpaid });
      }
      hours = hours.filter(({ since }) => since < hours_from);
      hours.push({ since: hours_from, length: length * 60, overtime: overtime_multiplier });
      // Hours that go on as they were began when those before them did.
      hours = hours.filter((now, index) => {
        const before = hours[index - 1];
        return now.length !== before?.length || now.overtime !== before.overtime;
      });
      const holiday_date = addDays(day, whole(-10, 30));
      await shop.call('leave.saveHoliday', { holiday_date, name: 'Day off' });
      holidays.add(holiday_date);
      await business?.settle();
    },
    async function changeTaxes() {
      if (draw() < 0.8) return;
      await business?.settle();
      const unpaid = addDays(paidUpTo, 1);
      const rate = pick([0.1, 0.15, 0.2]);
      // New tables are often late, and count for days that are paid.
      const rules_from = pick([
        FIRST,
        addDays(day, -20),
        unpaid,
        addDays(day, 10),
        addDays(lastOfMonth(day), 1),
      ]);
      await shop.call('hr.saveSettings', { rules: taxRules(rate), rules_from });
      await business?.settle();
      // Remembered for good, since tax that was withheld at another rate can't be worked out at
      // the end from one rate alone.
      hadOtherTaxes ||= rate !== 0.1;
      // Then only their first day is corrected.
      const last = taxRates.at(-1)!;
      if (last.since && last.rate === rate) taxRates.pop();
      taxRates = [...taxRates.filter(({ since }) => since < rules_from), { since: rules_from, rate }];
      taxRates = taxRates.filter((now, index) => now.rate !== taxRates[index - 1]?.rate);
    },
    async function payTaxes() {
      const due = (await shop.call('payroll.remittancesDue')).filter(({ outstanding }) => outstanding > 0);
      const { run_id, kind, outstanding } = some(due);
      await shop.call('payroll.remit', { run_id, kind, amount: whole(1, outstanding), paid_on: day });
      const { id } = some(await shop.call('payroll.remittances'));
      if (draw() < 0.3) await shop.call('payroll.removeRemittance', { id });
    },
  ];

  const changedSincePaid = async () =>
    (await shop.call('payroll.warnings', periodAfter(paidUpTo))).changed_since_paid;

  /** With one press, or some of it by hand. The program may have been updated meanwhile. */
  async function recordCorrections() {
    // A part of one difference, with its sign turned into a kind, is entered by hand first. The
    // call below then has to record just the remainder, or the person would get that part twice.
    const [changed] = await changedSincePaid();
    if (changed && draw() < 0.5) {
      const { full_name: name, amount } = some(changed.people);
      await shop.call('workforce.addAdjustment', {
        user_id: idOf({ name }),
        kind: amount > 0 ? 'bonus' : 'deduction',
        amount: whole(1, Math.abs(amount)),
        corrects_run_id: till.value<number>('SELECT id FROM payroll_runs WHERE run_no = ?', changed.run_no),
      });
    }
    await shop.call('workforce.recordDifferences', periodAfter(paidUpTo));
    if (draw() < 0.3) {
      // Removes the links between corrections and what they correct, and has the migration find
      // them again. The payrolls that follow must come out the same with links restored in this
      // way.
      shop.db.exec('UPDATE payroll_adjustments SET corrects_uuid = NULL WHERE reason IS NOT NULL');
      linkCorrections(shop.db);
    }
  }

  /** From which day each new pay counts that a draft asks about, or shows. */
  async function sayNewPay({ from, to }: Period, run_id: number) {
    // The answer is applied to the model as well as sent to the shop. If the latest change has a
    // day already, all changes with that day move along; if not, those without a day that were
    // entered after the first day of the period get it. The day may lie past the period: 35 days
    // from 1 February is 8 March, and all of February is then paid as before.
    const { new_pay, new_pay_from } = await shop.call('payroll.warnings', { from, to, run_id });
    const named = draw() < 0.8 ? new_pay : new_pay_from;
    const said = named.map(({ user_id, full_name }) => {
      const person = people.find(({ name }) => name === full_name)!;
      const latest = person.payChanges.at(-1)!.since;
      const since = addDays(from, whole(0, length ? 10 : 40));
      for (const change of person.payChanges)
        if (change.since === latest && (latest || change.at >= beginning(addDays(from, 1))))
          change.since = since;
      return { user_id, day: since };
    });
    await shop.call('payroll.setNewPayStart', { from, people: said });
  }

  async function prepare(period: Period) {
    // Differences in periods already paid are recorded before the draft is made, so that it can
    // take them in.
    await recordCorrections();
    let { run } = await shop.call('payroll.create', period);
    if (computers === 1 && draw() < 0.7) {
      await sayNewPay(period, run.id);
      // The draft is made again after the answer, since the rates noted below have to be those
      // that it was made with.
      await shop.call('payroll.discard', { id: run.id });
      ({ run } = await shop.call('payroll.create', period));
    }
    const { changed } = await shop.call('payroll.warnings', { ...period, run_id: run.id });
    expect(changed, 'changed since it was prepared a moment ago').toEqual([]);
    const known = people.filter(({ name }) => till.value('SELECT id FROM users WHERE full_name = ?', name));
    // Noted now and not when the payroll is recorded, because days may pass in between and pay may
    // change. Somebody this computer hasn't heard of gets no rates.
    const rates = new Map(known.map((person) => [person, ratesHere(person, period)]));
    return { id: run.id, at: computer, ...period, rates };
  }

  /** Pay that comes back has the tax of the payslip that paid it. */
  function expectTaxes(lines: RunDetail['lines'], rate: number) {
    const wrong = lines.filter(({ gross, deductions, detail, ...line }) => {
      const late = (key: 'tax' | 'pension_employee') => sum(detail.counted?.taxes ?? [], (one) => one[key]);
      // Tax is due on gross less the person's own pension. The tax and pension that were counted
      // for earlier payslips are taken out first, as they follow the rate of their time. For a
      // gross of 100,000, a pension of 8,000 and a rate of 0.1, that is 9,200, and 9,198 to 9,202
      // pass. Lines with deductions are left out.
      const due = Math.max(0, (gross - line.pension_employee + late('pension_employee')) * rate);
      return deductions === 0 && Math.abs(line.tax - late('tax') - due) > 2;
    });
    expect(
      wrong.map(({ full_name, gross, pension_employee, tax }) => ({
        full_name,
        gross,
        pension_employee,
        tax,
        rate,
      })),
    ).toEqual([]);
  }

  async function post({ id, at, from, to, rates }: NonNullable<typeof draft>) {
    // The draft's id belongs to the computer that made it. The call comes before any change to the
    // shared state, so `paidUpTo` stays where it was if the payroll is refused.
    goTo(at);
    const { lines } = await shop.call('payroll.post', { id });
    expectTaxes(lines, taxOn(to));
    paidUpTo = to;
    cutShort = draw() < 0.4 ? addDays(to, whole(5, 25)) : '';
    // Everybody's rates were made for the same period, so the workdays of the first will do. They
    // are kept as of the draft: a holiday entered later changes which days `earned` looks at, but
    // not what it divides by.
    workdays.set(from, [...rates.values()][0]!.workdays);
    for (const person of people) {
      if (lines.some(({ full_name }) => full_name === person.name))
        person.paidAt.set(from, rates.get(person)!);
    }
  }

  async function recordTwice({ from, to }: Period) {
    // The other of two computers, which the first recording hasn't reached, as nothing was settled
    // in between. Its run has a uuid of its own, by which it is later found on either of them.
    goTo(1 - computer);
    const { run } = await shop.call('payroll.create', { from, to });
    await shop.call('payroll.post', { id: run.id, paid_from: pick(['bank', 'cash'] as const) });
    twice = run.uuid;
  }

  async function withdraw(uuid: string) {
    // Settled first, because the run may be discarded on any computer and has to be known there.
    await business!.settle();
    goTo();
    await shop.call('payroll.discard', {
      id: till.value<number>('SELECT id FROM payroll_runs WHERE uuid = ?', uuid),
    });
    twice = null;
  }

  /** Some requests are refused, such as leave that overlaps, and change nothing. */
  async function unlessRefused(action: () => unknown): Promise<boolean> {
    try {
      await action();
      return true;
    } catch (error) {
      // Has to throw for anything that isn't a refusal, or a real failure would pass for an action
      // that did nothing.
      throwUnlessRefused(error, day);
      return false;
    }
  }

  for (; day <= last; day = addDays(day, 1)) {
    for (const person of isWeekend(day) ? [] : people.filter(isPresent)) {
      // People on paid leave may still clock in here, which is what puts the limit on paid leave
      // in `earned` to use.
      if (person.unpaid.has(day) || draw() < 0.4) continue;
      goTo(person.home);
      const shifts = isAtNight(person)
        ? ([
            [day, '20:00', whole(200, 240)],
            [addDays(day, 1), '00:30', whole(180, 330)],
          ] as const)
        : ([[day, '09:00', whole(6, 10) * 60]] as const);
      for (const [on, time, minutes] of shifts) {
        const from = localInstant(on, time, ZONE);
        const clock_in = new Date(from).toISOString();
        const clock_out = new Date(from + minutes * 60_000);
        insertRow(shop.ctx(), 'time_clock', { user_id: idOf(person), clock_in, clock_out });
        // Both parts of a night carry the day on which it began as `shift`, and their own date as
        // `day`. The first decides about overtime, the second about the payroll that pays them.
        person.stays.set(clock_in, { shift: day, day: on, minutes });
      }
    }
    // Five actions in the last hour of the day, a minute apart, so that changes made on one day
    // have different times and a known order.
    for (let minute = 10; minute < 15; minute++) {
      vi.setSystemTime(localInstant(day, `23:${minute}`, ZONE));
      goTo();
      await unlessRefused(some(actions));
    }
    if (draw() < 0.4) await business?.settle();
    const next = periodAfter(paidUpTo);
    // A second recording must be gone before the next payroll is prepared. If that one ends on 31
    // January, it is withdrawn on the 27th at the latest, while a draft can be made from the 28th
    // on.
    if (twice && (draw() < 0.3 || day > addDays(next.to, -5))) await withdraw(twice);
    goTo();
    if (draft && draw() < 0.6) {
      // Taken out of the draft beforehand, so that a refused payroll can be discarded on the
      // computer that holds it. A new draft is then made on a later day.
      const { id, at } = draft;
      // Something may have changed since it was prepared.
      if (!(await unlessRefused(() => post(draft!)))) {
        goTo(at);
        await shop.call('payroll.discard', { id });
      } else if (computers > 1) await unlessRefused(() => recordTwice(draft!));
      draft = null;
    } else if (!draft && draw() < 0.4 && day > addDays(next.to, -4)) {
      draft = await prepare(next);
      if (draw() < 0.2) {
        await shop.call('payroll.discard', { id: draft.id });
        draft = null;
      }
    }
  }

  if (twice) await withdraw(twice);
  // The first tax rate turns out to have been right for all of it.
  await shop.call('hr.saveSettings', { rules: taxRules(0.1), rules_from: FIRST });
  taxRates = taxRates.slice(0, 1);
  // One more payroll takes what is left, and another the pieces of whoever gets nothing from that.
  await business?.settle();
  goTo(0);
  for (let more = 0; more < 5; more++) {
    // Moves on until at least one day is unpaid, so the period isn't empty. The first of these
    // payrolls takes everything since the last one, and those after it have a single day each.
    while (day <= paidUpTo) day = addDays(day, 1);
    vi.setSystemTime(localInstant(addDays(day, 1), '10:00', ZONE));
    await post(await prepare({ from: addDays(paidUpTo, 1), to: day }));
  }
  await recordCorrections();
  expect(await changedSincePaid()).toEqual([]);
  await business?.settle();

  const partOfMonth = ({ from, to }: Period) => {
    // From the 1st to the 15th, or from the 16th to the end, is half a month whatever its length.
    // Other periods count 30ths, so ten days are a third, and 28 days or more are a whole month.
    const days = daysOf({ from, to }).length;
    const isHalf = from.endsWith('-01')
      ? to.endsWith('-15')
      : from.endsWith('-16') && to === lastOfMonth(from);
    return isHalf ? 0.5 : days < 28 ? days / 30 : 1;
  };
  /** Weeks are worth the same each, and the last days of a month that was cut into parts what they have left of it. */
  const monthsOf = (period: Period) => {
    // January paid from the 1st to the 10th and from the 11th to the 31st counts 10/30 for the
    // first part and the remaining 2/3 for the second, not 21/30. So parts that cover a month add
    // up to one salary. Parts of equal length keep their own share.
    const before = periods.filter(({ from }) => from >= firstOfMonth(period.from) && from < period.from);
    const isWhole =
      period.to === lastOfMonth(period.from) && (before[0] ?? period).from === firstOfMonth(period.from);
    const lengths = new Set([...before, period].map((part) => daysOf(part).length));
    return isWhole && lengths.size > 1 ? 1 - sum(before, partOfMonth) : partOfMonth(period);
  };
  // Each payroll begins on the day after the one before, so its end follows from the start of the
  // next, and that of the last one from `paidUpTo`.
  const periods = [...workdays.keys()]
    .sort()
    .map((from, index, all) => ({ from, to: all[index + 1] ? addDays(all[index + 1]!, -1) : paidUpTo }));
  const paid = shop.db
    .prepare<
      Record<'gross' | 'deductions' | 'pension' | 'tax' | 'net' | 'uniforms', number> & { full_name: string }
    >(
      `SELECT u.full_name, SUM(gross) AS gross, SUM(deductions) AS deductions, SUM(pension_employee) AS pension, SUM(net) AS net,
         SUM(tax) AS tax, SUM(other_deductions) AS uniforms
       FROM payroll_lines l JOIN payroll_runs r ON r.id = l.run_id JOIN users u ON u.id = l.user_id
       WHERE r.status = 'posted' GROUP BY u.id`,
    )
    .all();
  const adjustments = await shop.call('workforce.adjustments');
  // Whoever owes wages may pay them back in money. Such an entry refers to a deduction as its
  // loan, which tells it from the repayment of a real loan.
  const deducted = new Set<string | null>(
    adjustments.flatMap(({ kind, uuid }) => (kind === 'deduction' ? [uuid] : [])),
  );
  const isPaidBackWages = ({ loan_uuid }: { loan_uuid: string | null }) => deducted.has(loan_uuid);
  const results = people.map((person) => {
    const got = paid.find(({ full_name }) => full_name === person.name) ?? {
      gross: 0,
      deductions: 0,
      pension: 0,
      tax: 0,
      uniforms: 0,
    };
    const openOneOffs = (name: string) =>
      till.value<number>(
        `SELECT TOTAL(value) FROM employee_components a JOIN pay_components c ON c.id = a.component_id
         WHERE a.user_id = ? AND c.name = ? AND a.payroll_run_id IS NULL AND a.deleted_at IS NULL`,
        idOf(person),
        name,
      );
    const own = adjustments.filter(({ full_name }) => full_name === person.name);
    // What payslips have yet to settle: bonuses that no payroll has paid, less deductions still
    // outstanding. Wages paid back in money are subtracted as well, because no payslip shows them.
    const open =
      sum(own, ({ kind, amount, payroll_run_id }) => (kind === 'bonus' && !payroll_run_id ? amount : 0)) -
      sum(own, ({ kind, outstanding }) => (kind === 'deduction' ? outstanding : 0)) -
      sum(own.filter(isPaidBackWages), ({ amount }) => amount);
    const byDays = periods.map((period) =>
      earned(
        person,
        { days: daysOf(period), months: monthsOf(period) },
        { holidays, hours },
        person.paidAt.get(period.from) ?? ratesThen(person, period),
      ),
    );
    const bySewing = sum(person.sewn, ({ uuid, at, earnings }) => {
      const from = till.value<string | undefined>(
        'SELECT period_from FROM payroll_runs r JOIN worker_tasks t ON t.payroll_run_id = r.id WHERE t.uuid = ?',
        uuid,
      );
      // Work that came after its payroll is paid as it was paid then.
      const isLate = !from || at < beginning(from);
      // In a recorded payroll the pay of the local day on which the piece was finished counts, by
      // the rates of that draft. Without such rates the present pay is taken.
      const { model } = isLate
        ? payAt(person, at)
        : (person.paidAt.get(from)?.payOn(localDate(new Date(at).toISOString(), ZONE)) ?? person);
      return model === 'mixed' || model === 'piece_rate' ? earnings : 0;
    });
    const due = sum(byDays, ({ total }) => total) + bySewing + person.oneOffs['13th month'] + person.bonuses;
    const actual = got.gross - got.deductions + open + openOneOffs('13th month');
    // Each line and each correction is rounded by itself.
    const rounded = (one: number, meant: number) => (Math.abs(one - meant) < 40 ? meant : one);
    // Pensionable pay in entries that no payslip has covered in full. A bonus counts whole until
    // it is paid, a deduction in proportion to what is left: with 6,000 pensionable of 10,000 and
    // 5,000 outstanding, it counts as -3,000.
    const waiting = sum(own, ({ kind, amount, outstanding, payroll_run_id, pensionable_pay }) =>
      kind === 'bonus' ? (payroll_run_id ? 0 : pensionable_pay) : (-pensionable_pay * outstanding) / amount,
    );
    const pension = got.pension - sum(own, ({ pension_employee }) => pension_employee) + 0.08 * waiting;
    const pensionDue = 0.08 * sum(byDays, ({ pensionable }) => pensionable);
    // Bonuses that wait for a payroll will still be taxed, and pay to be taken back will lower the
    // tax. Plain deductions are left out, as they don't touch taxable pay.
    const untaxed = sum(own, ({ kind, amount, outstanding, payroll_run_id, corrects_uuid }) => {
      if (kind === 'bonus') return payroll_run_id ? 0 : amount;
      return kind === 'deduction' && corrects_uuid ? -outstanding : 0;
    });
    const taxWaiting = 0.1 * (untaxed + openOneOffs('13th month') - 0.08 * waiting);
    const tax = got.tax - sum(own, (entry) => entry.tax) + taxWaiting;
    // One rate for the whole time will do, because the rules were set back to 0.1 from the first
    // day on before the last payrolls.
    const taxDue = 0.1 * (due - pensionDue);
    // What was taken back of somebody's pay had the tax of then.
    const isTaxKnown =
      !hadOtherTaxes || !own.some(({ uuid, corrects_uuid }) => corrects_uuid && deducted.has(uuid));
    // Tax is left out for whoever fails that test, by a zero on both sides. Their pay, pension and
    // uniforms are compared all the same.
    return {
      name: person.name,
      due: [due - person.deductions, pensionDue, isTaxKnown ? taxDue : 0, person.oneOffs.Uniform],
      actual: [
        rounded(actual, due - person.deductions),
        rounded(pension, pensionDue),
        isTaxKnown ? rounded(tax, taxDue) : 0,
        got.uniforms + openOneOffs('Uniform'),
      ],
    };
  });
  // Compares all people at once, so a failure shows everybody whose figures are off, and by name.
  expect(results).toEqual(results.map(({ name, due }) => ({ name, due, actual: due })));

  const ledger = till.ledger();
  const taxes = await shop.call('payroll.remittancesDue');
  const owed = (kind: string) =>
    sum(
      taxes.filter((one) => one.kind === kind),
      ({ outstanding }) => outstanding,
    );
  const loans = sum(adjustments, ({ kind, outstanding }) => (kind === 'deduction' ? 0 : outstanding));
  const paidBack = sum(adjustments.filter(isPaidBackWages), ({ amount }) => amount);
  const employersPaidBack = sum(adjustments, ({ pension_employer }) => pension_employer);
  // Debts of the business stand in the ledger with a negative sign and are turned round here. An
  // account without entries is missing and counts as 0.
  expect([ledger[1300] ?? 0, -(ledger[2410] ?? 0), -(ledger[2420] ?? 0)]).toEqual([
    loans,
    owed('paye'),
    owed('pension'),
  ]);
  // Compared to the unit, unlike the figures by person: both sides come from the same recorded
  // payslips, so there is no rounding to allow for.
  expect(ledger[5300]).toBe(sum(paid, ({ gross, deductions }) => gross - deductions) - paidBack);

  const report = async (key: string, column: string) => {
    const { rows } = await shop.call('reports.run', { key, params: { from: FIRST, to: paidUpTo } });
    return sum(rows, (row) => Number(row[column]));
  };
  // The reports show cost as the payrolls recorded it, so what was paid back in money, which
  // lowered the ledger, is added again.
  const wages = (ledger[5300] ?? 0) + (ledger[5310] ?? 0) + paidBack + employersPaidBack;
  expect(await report('payroll_summary', 'employer_cost')).toBe(wages);
  expect(await report('payroll_by_department', 'cost')).toBe(wages);
  const { payslips } = await shop.call('hr.me', undefined, { as: 'cashier' });
  expect(sum(payslips, ({ net }) => net)).toBe(paid.find((got) => got.full_name === 'Chi Cashier')?.net);
  // Everything was settled before and nothing has been changed since, so all computers must hold
  // the same ledger.
  for (const { db } of shops) assertConsistent(db);
  for (const other of tills) expect(other.ledger()).toEqual(ledger);
});
