/*
 * Builds the English names and hints of the modules, and the names of the feature groups, out of
 * the catalogues that define them.
 */
import { FEATURE_GROUPS } from '../../../business/moduleScope.ts';
import { MODULE_CATALOG } from '../../../business/modules.ts';
import { textsFrom } from '../fromTables.ts';

/**
 * A module gives two texts, a label and a hint; a feature group gives one, directly under its key
 * with no ".label" at the end.
 */
export const modules = {
  ...textsFrom(MODULE_CATALOG, (module) => [
    [`business.module.${module.key}.label`, module.label],
    [`business.module.${module.key}.hint`, module.hint],
  ]),
  ...textsFrom(FEATURE_GROUPS, (group) => [[`business.feature_group.${group.key}`, group.label]]),
} as const;
