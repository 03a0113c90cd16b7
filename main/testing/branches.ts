/*
 * Gives tests a business of three branches and checks that the branches add up to the whole.
 * `openBranches` sets them up and hires their people; after some days of trade, `checkSums` takes
 * the reports that can be narrowed and the closing of each day, once for the business and once per
 * branch, and says where the sums differ. The small look-ups turn uuids, codes and names into the
 * ids of one computer, as ids may differ between computers. Subclasses bring the shops and tills.
 */
import { addDays } from '../../shared/days.ts';
import { REPORT_DEFINITIONS } from '../../shared/reports/catalogue/index.ts';
import { eodConfig } from '../../shared/reports/endOfDay.ts';
import { buildEndOfDay } from '../services/endOfDay/summary.ts';
import { runReport } from '../services/reports/runReport.ts';
import { type Plan, RandomDays } from './randomDays.ts';
import type { Shop } from './shop.ts';
import type { SyncedShops } from './syncedShops.ts';
import type { Goods, Till } from './till.ts';

export const CODES = ['MAIN', 'MALL', 'PORT'] as const;
export type Code = (typeof CODES)[number];

/** The computer hasn't heard of it yet, or another one keeps it. */
export class NotHere extends Error {}

/** The same product lies in several warehouses, and people who gave a discount in one branch have sold in others too. */
const COUNTED_AGAIN: ReadonlySet<string> = new Set(['stock_valuation products', 'discounts_given subtotal']);

/** One business of three branches on one or more computers, which `At` names. Records are known by their uuids. */
export abstract class Branches<At extends string | number, Days extends Plan> extends RandomDays<Days> {
  abstract readonly shops: Record<At, Shop>;
  abstract readonly tills: Record<At, Till>;
  /** Null on a single computer. */
  readonly synced: SyncedShops | null;

  constructor(seed: number, synced: SyncedShops | null) {
    super(seed);
    this.synced = synced;
  }

  /**
   * Throws `NotHere` rather than giving back undefined, so that a caller can tell a record that
   * has not arrived yet from another failure.
   */
  id(on: At, table: string, uuid: string): number {
    const id = this.tills[on].value<number | undefined>(`SELECT id FROM ${table} WHERE uuid = ?`, uuid);
    if (!id) throw new NotHere(`${table} ${uuid} is not known on ${on}`);
    return id;
  }
  uuid = (on: At, table: string, id: number) =>
    this.tills[on].value<string>(`SELECT uuid FROM ${table} WHERE id = ?`, id);
  branchId = (on: At, of: Code) => this.tills[on].value('SELECT id FROM branches WHERE code = ?', of);
  userId = (on: At, name: string) => this.tills[on].value('SELECT id FROM users WHERE username = ?', name);
  /**
   * Where a branch has several warehouses, the one with the lowest id comes first.
   */
  place = (on: At, of: Code) =>
    this.tills[on].value(
      'SELECT w.id FROM warehouses w JOIN branches b ON b.id = w.branch_id WHERE b.code = ? ORDER BY w.id',
      of,
    );
  goods = (on: At, name: string) =>
    this.shops[on].db
      .prepare<Goods>('SELECT id, name, selling_price FROM products WHERE name = ?')
      .get(name)!;

  /** Opens the branches on a computer, with a manager and a cashier each: `managerMALL` and so on. */
  async openBranches(on: At) {
    const shop = this.shops[on];
    // The first branch goes by another code after set-up.
    const [first] = await shop.call('branches.list');
    await shop.call('branches.save', { id: first!.id, code: 'MAIN', name: 'Main' });
    await shop.call('branches.save', { code: 'MALL', name: 'Mall' });
    await shop.call('branches.save', { code: 'PORT', name: 'Airport' });
    // The branches have to be saved by now, as `hire` looks up their ids by code.
    for (const code of CODES)
      for (const role of ['manager', 'cashier']) await this.hire(on, `${role}${code}`, role, [code]);
  }

  async hire(on: At, username: string, role: string, branches: readonly Code[]) {
    await this.shops[on].call('users.save', {
      username,
      full_name: username,
      password: 'a long password',
      role_codes: [role],
      branch_ids: branches.map((code) => this.branchId(on, code)),
    });
  }

  /**
   * Without branch ids it is the closing of the whole business.
   */
  endOfDay(on: At, day: string, branch_ids: number[] = []) {
    const ctx = this.shops[on].ctx();
    return buildEndOfDay(ctx, eodConfig({ branch_ids }), day, { at: new Date(), syncs: false });
  }

  /** The figures of the branches add up to those of the business, on each day and in every report. */
  checkSums(on: At) {
    const { from } = this;
    const ids = CODES.map((code) => this.branchId(on, code));
    const places = CODES.map((code) => this.place(on, code));
    for (const { key, filters } of REPORT_DEFINITIONS) {
      for (const [filter, param, values] of [
        ['branch', 'branchId', ids],
        ['warehouse', 'warehouseId', places],
      ] as const) {
        // A report that cannot be narrowed this way has no parts to add up.
        if (!filters.includes(filter)) continue;
        const run = (params = {}) =>
          runReport(this.shops[on].ctx(), key, { from, to: this.day, limit: 10_000, ...params });
        const whole = run();
        const parts = values.map((id) => run({ [param]: id }));
        for (const [column, total] of Object.entries(whole.totals ?? {})) {
          // A column that a branch does not report counts as 0 there.
          const each = parts.map((part) => part.totals?.[column] ?? 0);
          if (COUNTED_AGAIN.has(`${key} ${column}`)) continue;
          // Sums of fractions may be off by a hair, as 0.1 + 0.2 is not exactly 0.3.
          if (Math.abs(each.reduce((a, b) => a + b, 0) - total) > 1e-6)
            this.say(`${on}: Report ${key} by ${filter}: ${column} ${total} ≠ ${each.join(' + ')}`);
        }
      }
    }
    for (let day = from; day <= this.day; day = addDays(day, 1)) {
      const whole = this.endOfDay(on, day);
      const parts = ids.map((id) => figuresOf(this.endOfDay(on, day, [id])));
      for (const [index, [name, total]] of figuresOf(whole).entries()) {
        // These do not add up: averages of 10 and 20 do not make one of 30, and the same customer
        // may buy in two branches.
        if (/average|customers/.test(name)) continue;
        // Figures are matched by position, which relies on the closing having the same fields in
        // the same order with and without a branch.
        const each = parts.map((part) => part[index]![1]);
        if (each.reduce((a, b) => a + b, 0) !== total)
          this.say(`${on}: End of ${day}: ${name} ${total} ≠ ${each.join(' + ')}`);
      }
      for (const check of whole.checks)
        if (check.status === 'error') this.say(`${on}: End of ${day}: ${JSON.stringify(check)}`);
    }
  }
}

type Figures = Pick<
  ReturnType<typeof buildEndOfDay>,
  'summary' | 'expenses' | 'returns' | 'profit' | 'deposits'
>;

const figuresOf = ({ summary, expenses, returns, profit, deposits }: Figures): [string, number][] =>
  numbersIn({ summary, expenses, returns, profit, deposits });

/**
 * Flattens nested figures into pairs of path and number, in the order of the fields: `{ profit: {
 * net: 5, note: 'x' } }` gives `profit.net` with 5. Texts, nulls and lists are left out, so what
 * stands in lists is not compared.
 */
function numbersIn(value: object, path = ''): [string, number][] {
  return Object.entries(value).flatMap(([name, one]): [string, number][] => {
    if (typeof one === 'number') return [[path + name, one]];
    return one && typeof one === 'object' && !Array.isArray(one) ? numbersIn(one, `${path}${name}.`) : [];
  });
}
