import { randomFrom } from '../../shared/testing/random.ts';
import type { TableName, Tables } from '../db/tables.ts';
import type { Computer } from './convergence/computer.ts';
import { DOMAIN_ACTIONS } from './convergence/index.ts';
import type { Shop } from './shop.ts';
import { tillOf } from './till.ts';

const TRIES = 3;

class NothingToChoose extends Error {}

/** Does the work of every domain in one shop, so that no page of it is empty. All modules have to be on. */
export async function workInEveryDomain(shop: Shop): Promise<void> {
  const { draw } = randomFrom(1);
  const int = (least: number, most: number) => least + Math.floor(draw() * (most - least + 1));
  let serial = 0;

  function any<Table extends TableName>(table: Table, where = '1'): Tables[Table] {
    const sql = `SELECT * FROM ${table} WHERE deleted_at IS NULL AND (${where}) ORDER BY id`;
    const rows = shop.db.prepare<Tables[Table]>(sql).all();
    if (rows.length === 0) throw new NothingToChoose();
    return rows[int(0, rows.length - 1)]!;
  }

  const computer: Computer = {
    shop,
    till: tillOf(shop),
    int,
    unique: (prefix) => `${prefix} ${++serial}`,
    any,
  };
  for (const { prepare } of DOMAIN_ACTIONS) await prepare?.(computer);
  for (let round = 0; round < TRIES; round++) {
    for (const action of DOMAIN_ACTIONS.flatMap(({ actions }) => Object.values(actions))) {
      try {
        await action(computer);
      } catch (error) {
        // What one record does not allow, or has no record yet, is done in another round.
        if (!(error instanceof NothingToChoose) && !(error as { code?: string }).code) throw error;
      }
    }
  }
}
