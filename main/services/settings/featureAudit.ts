import { type AllModuleSwitches, MODULE_KEYS } from '../../../shared/business/modules.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../context.ts';
import { detailChangedAt, fieldName } from '../../db/editTimes.ts';
import { audit } from '../audit/audit.ts';
import { enabledModules } from './modules.ts';
import { getSettings } from './settings.ts';

export type BusinessBefore = {
  readonly settings: AppSettings;
  readonly modules: Readonly<AllModuleSwitches>;
  /** When people last switched Inventory on or off, on whichever computer. Empty if it is as the trade has it. */
  readonly inventorySwitchedAt: string;
};

/** What `auditFeatureChanges` compares with: take it before the change. */
export function businessNow(ctx: ServiceContext): BusinessBefore {
  const stored = ctx.db
    .prepare<{ details_at: string | null }>(
      `SELECT details_at FROM business_settings WHERE section = 'modules'`,
    )
    .get();
  return {
    settings: getSettings(ctx.db),
    modules: enabledModules(ctx.db),
    inventorySwitchedAt: detailChangedAt('business_settings', { ...stored }, fieldName('value', 'inventory')),
  };
}

/** Writes down which modules a change of the settings brought into force or took out of it. */
export function auditFeatureChanges(ctx: ServiceContext, before: BusinessBefore): void {
  const modules = enabledModules(ctx.db);
  for (const key of MODULE_KEYS) {
    if (modules[key] === before.modules[key]) continue;
    const action = modules[key] ? 'feature.enabled' : 'feature.disabled';
    audit(ctx, action, 'module', key, { on: before.modules[key] }, { on: modules[key] });
  }
}
