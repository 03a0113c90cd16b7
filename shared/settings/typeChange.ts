import { modulesForTypeChange } from '../business/resolution.ts';
import type { AppSettings, SettingsPatch } from './settings.ts';

/**
 * Where a patch moves the main type, the stored switches follow it and the type leaves those beside the main one. The
 * patch's own switches win.
 */
export function withTypeChangeModules(before: AppSettings, patch: SettingsPatch): SettingsPatch {
  const { business_type: type } = patch;
  if (!type || type === before.business_type) return patch;
  const alongside = (patch.extra_business_types ?? before.extra_business_types).filter(
    (other) => other !== type,
  );
  const followed = modulesForTypeChange(before.modules, before.business_type, type, alongside);
  return { ...patch, extra_business_types: alongside, modules: { ...followed, ...patch.modules } };
}
