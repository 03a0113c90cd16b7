/*
 * Runs a short period of random trading and expects each action to have succeeded at least once.
 * It then clears each reset group in turn, inside a transaction that is rolled back, and collects
 * whatever no longer agrees. All groups are tried on the same shop, so they depend on that
 * rollback.
 */
import { beforeEach, expect, test } from 'vitest';
import { RESET_GROUPS } from '../../services/dataReset/groups.ts';
import { performReset, previewReset } from '../../services/dataReset/reset.ts';
import { findInconsistencies } from '../consistency.ts';
import { repeatable } from '../repeatable.ts';
import type { Shop } from '../shop.ts';
import { balancesOf } from './figures.ts';
import { trade } from './tradingYear.ts';

beforeEach(() => repeatable());

test('three weeks of trading in every domain add up, also after a part was cleared', async () => {
  const { shop, neverDone } = await trade({
    seed: 4,
    from: '2026-01-19',
    until: '2026-02-09',
    actionsADay: 50,
  });
  const groups = RESET_GROUPS.map(({ key }) => key);
  const wrong = groups.map((key) => [key, afterReset(shop, key)]);
  // Closed before the expectations, so a failing one does not leave the shop open.
  shop.close();
  expect(neverDone).toEqual([]);
  expect(wrong).toEqual(groups.map((key) => [key, []]));
});

/** What no longer adds up once a group is cleared. The shop stays as it is. */
function afterReset(shop: Shop, group: string): string[] {
  const { db, ctx } = shop;
  const undo = new Error('undo');
  const count = (from: string) => db.prepare<{ n: number }>(`SELECT COUNT(*) AS n FROM ${from}`).get()!.n;
  // A paid appointment that loses its sale would look unpaid, so this count must not rise.
  const chargeable = () => count(`appointments WHERE status = 'done' AND sale_id IS NULL`);
  const before = chargeable();
  let wrong: string[] = [];
  try {
    db.transaction(() => {
      const { groups } = previewReset(ctx(), [group]);
      performReset(ctx(), groups, { reset_id: group, backup: '', cloud: 'local_only' });
      wrong = findInconsistencies(db);
      if (chargeable() > before) wrong.push('An appointment that was paid would be charged again');
      // Figures for the same thing must be equal: 500 against 480 makes two distinct values and is
      // reported.
      for (const [what, figures] of Object.entries(balancesOf(shop)))
        if (new Set(Object.values(figures)).size > 1) wrong.push(`${what}: ${JSON.stringify(figures)}`);
      // Throwing is what rolls the transaction back. The findings survive because wrong is
      // declared outside it, and any other error is passed on.
      throw undo;
    });
  } catch (error) {
    if (error !== undo) throw error;
  }
  return wrong;
}
