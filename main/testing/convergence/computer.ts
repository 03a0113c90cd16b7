import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { TableName, Tables } from '../../db/tables.ts';
import type { Shop } from '../shop.ts';
import { type Till, tillOf } from '../till.ts';

/** One of the computers of the convergence test, as an action sees it. */
export type Computer = {
  shop: Shop;
  till: Till;
  /** A whole number from `least` to `most`, from the test's seed. */
  int(least: number, most: number): number;
  /** A text that no other call returns. */
  unique(prefix: string): string;
  /** A random record that is not deleted. When there is none, the action ends here without failing. */
  any<Table extends TableName>(table: Table, where?: string): Tables[Table];
};

/** What a domain adds to the convergence test. */
export type DomainActions = {
  modules?: readonly ModuleKey[];
  /** Runs on every computer before its first action. */
  prepare?(computer: Computer): Promise<unknown>;
  /** An action may be refused now and then, but each must succeed at least once. */
  actions: Record<string, (computer: Computer) => Promise<unknown>>;
  /** Columns of synced tables that each computer keeps for itself, as "table.column", or a whole child table. */
  localColumns?: readonly string[];
};

export class NothingToChoose extends Error {}

type Named = { id: number; uuid: string };

export type Choices = {
  /** From 0 up to 1, from the test's seed. */
  draw(): number;
  unique: Computer['unique'];
  /** The uuid of the record that was chosen last, by table. Half of the time another computer takes the same one. */
  lastChosen?: Map<string, string>;
};

export function computerOf(shop: Shop, { draw, unique, lastChosen = new Map() }: Choices): Computer {
  return {
    shop,
    till: tillOf(shop),
    int: (least, most) => least + Math.floor(draw() * (most - least + 1)),
    unique,
    any<Table extends TableName>(table: Table, where = '1') {
      const sql = `SELECT * FROM ${table} WHERE deleted_at IS NULL AND (${where}) ORDER BY id`;
      const rows = shop.db.prepare<Tables[Table] & Named>(sql).all();
      if (rows.length === 0) throw new NothingToChoose(`No ${table} to choose from`);
      const last = draw() < 0.5 && rows.find(({ uuid }) => uuid === lastChosen.get(table));
      const chosen = last || rows[Math.floor(draw() * rows.length)]!;
      lastChosen.set(table, chosen.uuid);
      return chosen;
    },
  };
}

/** Why the action was not done. Throws when that is a fault of the program. */
export function reasonNotDone(name: string, error: unknown): { refused: boolean; message: string } {
  const { code, message } = error as { code?: string; message: string };
  const refused = code !== undefined && !['unexpected', 'duplicate', 'in_use', 'schema'].includes(code);
  if (!refused && !(error instanceof NothingToChoose)) throw new Error(`"${name}" failed`, { cause: error });
  return { refused, message };
}
