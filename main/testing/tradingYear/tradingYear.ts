/*
 * Drives a simulated shop through a period, day by day, on a mocked clock. Each day opens shifts,
 * runs randomly ordered actions, closes the shifts and, where due, closes the month and checks the
 * figures. A refused action does not end the run; its reason is kept and it is tried again until
 * it succeeds once. The seed feeds both the draws and the shuffling, so a run can be repeated. The
 * caller receives the open shop and must close it.
 */
import assert from 'node:assert/strict';
import { mock } from 'node:test';
import { BUSINESS_TYPES } from '../../../shared/business/businessTypes.ts';
import { addDays } from '../../../shared/days.ts';
import { randomFrom } from '../../../shared/testing/random.ts';
import { updateSettings } from '../../services/settings/settings.ts';
import { computerOf, reasonNotDone } from '../convergence/computer.ts';
import { DOMAIN_ACTIONS } from '../convergence/index.ts';
import { openShop, type Shop, type ShopPerson } from '../shop.ts';
import { closeMonth } from './closeMonth.ts';
import { assertEverythingAgrees, taxReturn } from './figures.ts';
import { furtherActions } from './furtherActions.ts';
import { lateActions } from './lateActions.ts';
import { moneyActions } from './moneyActions.ts';

/**
 * One shop with every module, in which all domains trade at random while the days pass. At the end of each month the
 * ledger, the documents and the stock must agree.
 */

const DOMAINS = [...DOMAIN_ACTIONS, moneyActions, furtherActions, lateActions];
/**
 * Successes and refusals are recorded by name, so an action's name has to be unique across the
 * domains.
 */
const ACTIONS = DOMAINS.flatMap(({ actions }) => Object.entries(actions));
const PEOPLE: readonly ShopPerson[] = ['owner', 'manager', 'cashier'];

export type TradingPeriod = {
  seed: number;
  from: string;
  /** The first day that is left out. */
  until: string;
  /**
   * Spread evenly over 600 minutes from 08:00 UTC: with 50 a day the first runs at 08:12 and the
   * last at 18:00.
   */
  actionsADay: number;
};

export type Traded = {
  shop: Shop;
  /** Actions that never succeeded, with the last refusal of each. */
  neverDone: string[];
};

export async function trade({ seed, from, until, actionsADay }: TradingPeriod): Promise<Traded> {
  const { draw, shuffle } = randomFrom(seed);
  const done = new Set<string>();
  const refusals = new Map<string, string>();
  let serial = 0;
  const at = (day: string, minutes = 0) => Date.parse(`${day}T08:00:00Z`) + minutes * 60_000;

  // Just Date is mocked, so real timers keep working. It happens before the shop opens, so that
  // its first records already carry the starting day.
  mock.timers.enable({ apis: ['Date'], now: at(from) });
  const shop = openShop();
  try {
    const computer = computerOf(shop, { draw, unique: (prefix) => `${prefix}${++serial}` });
    const modules = Object.fromEntries(
      DOMAINS.flatMap((domain) => domain.modules ?? []).map((key) => [key, true]),
    );
    // The modules are switched on before any prepare step runs, since those steps already call
    // into them.
    updateSettings(shop.ctx(), { extra_business_types: [...BUSINESS_TYPES], modules });
    for (const { prepare } of DOMAINS) await prepare?.(computer);

    const take = async ([name, action]: (typeof ACTIONS)[number], day: string) => {
      try {
        await action(computer);
        done.add(name);
      } catch (error) {
        refusals.set(name, reasonNotDone(`${name} on ${day}`, error).message);
      }
    };

    // Every action has its turn before any comes again.
    let turns: typeof ACTIONS = [];
    const declared = new Map<string, ReturnType<typeof taxReturn>>();
    for (let day = from; day < until; day = addDays(day, 1)) {
      mock.timers.setTime(at(day));
      // The first day's shifts are open already.
      for (const as of day > from ? PEOPLE : [])
        await shop.call('cash.openShift', { opening_float: 5000 }, { as });
      for (let n = 1; n <= actionsADay; n++) {
        mock.timers.setTime(at(day, (n * 600) / actionsADay));
        if (turns.length === 0) turns = shuffle(ACTIONS);
        await take(turns.pop()!, day);
        // Some need a record in a state that seldom lasts until their next turn.
        for (const turn of ACTIONS) if (refusals.has(turn[0]) && !done.has(turn[0])) await take(turn, day);
      }
      for (const as of PEOPLE) {
        // The count is up to 2 off what is expected, so closing also meets small differences, but
        // it never falls below zero.
        const counted = Math.max(0, (await computer.till.expectedCash(as))! + computer.int(-2, 2));
        await shop.call('cash.closeShift', { actual_cash: counted }, { as });
      }
      const tomorrow = addDays(day, 1);
      // Compares year and month as text: 2026-01-31 is followed by 2026-02, so that day ends its
      // month.
      const monthEnds = day.slice(0, 7) !== tomorrow.slice(0, 7);
      if (monthEnds) await closeMonth(shop, day);
      if (monthEnds || tomorrow === until) await assertEverythingAgrees(shop, from, day);
      // Returns of closed months are worked out again each day, so a late entry that alters one is
      // noticed on the day it happens. A new month is added after this loop and first compared on
      // the next day.
      for (const [month, filed] of declared)
        assert.deepEqual(taxReturn(shop, month), filed, `The tax return of ${month} changed until ${day}`);
      if (monthEnds) declared.set(day.slice(0, 7), taxReturn(shop, day.slice(0, 7)));
    }
  } catch (error) {
    // On failure the caller never gets the shop, so it has to be closed here.
    shop.close();
    throw error;
  } finally {
    mock.timers.reset();
  }
  const neverDone = ACTIONS.map(([name]) => name).filter((name) => !done.has(name));
  return { shop, neverDone: neverDone.map((name) => `${name}: ${refusals.get(name)}`) };
}
