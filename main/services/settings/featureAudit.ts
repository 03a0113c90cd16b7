import { type AllModuleSwitches, MODULE_KEYS } from '../../../shared/business/modules.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../context.ts';
import { audit } from '../audit/audit.ts';
import { enabledModules } from './modules.ts';
import { getSettings } from './settings.ts';

export type BusinessBefore = {
  readonly settings: AppSettings;
  readonly modules: Readonly<AllModuleSwitches>;
};

/** What `auditFeatureChanges` compares with: take it before the change. */
export function businessNow(ctx: ServiceContext): BusinessBefore {
  return { settings: getSettings(ctx.db), modules: enabledModules(ctx.db) };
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
