import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { TableName, Tables } from '../../db/tables.ts';
import type { Shop } from '../shop.ts';
import type { Till } from '../till.ts';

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
  /**
   * As `any`, among the records that only this computer changes until the next full sync. Use it for whatever has
   * child rows or sums that must add up: of two computers' edits, only the later one stays.
   */
  mine<Table extends TableName>(table: Table, where?: string): Tables[Table];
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
