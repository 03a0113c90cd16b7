import type { AllModuleSwitches, ModuleKey } from '../../../shared/business/modules.ts';
import { modulesInForce } from '../../../shared/business/resolution.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { getSettings } from './settings.ts';

/** The modules in force, worked out only when the settings have changed. */
export function enabledModules(db: NodeSqliteDriver): Readonly<AllModuleSwitches> {
  return db.remember(enabledModules, () => Object.freeze(modulesInForce(getSettings(db))));
}

export function moduleEnabled(db: NodeSqliteDriver, key: ModuleKey): boolean {
  return enabledModules(db)[key];
}

/** Whether goods may go out that aren't in stock: where nobody counts stock, nobody could put it right either. */
export function mayOversell(db: NodeSqliteDriver): boolean {
  return getSettings(db).pos.allow_negative_stock || !moduleEnabled(db, 'inventory');
}
