import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { getSetting, setBusinessSetting } from './options.ts';

const OPTION = 'computers';

/** What people call the business's computers, by device id. Each main till names those that are linked to it. */
export function computerNames(db: NodeSqliteDriver): Record<string, string> {
  return getSetting<Record<string, string>>(db, OPTION, {});
}

export function shareComputerNames(ctx: ServiceContext, names: Readonly<Record<string, string>>): void {
  const known = computerNames(ctx.db);
  if (Object.entries(names).some(([id, name]) => known[id] !== name)) {
    setBusinessSetting(ctx, OPTION, { ...known, ...names });
  }
}
