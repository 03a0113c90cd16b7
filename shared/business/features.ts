/*
 * Joins the module catalogue with the scope table into one description per module, built once on
 * loading, and then finds entries by key or by business type.
 */
import { type BusinessTypeScope, type FeatureGroup, featureAppliesTo, MODULE_SCOPE } from './moduleScope.ts';
import { MODULE_CATALOG, type ModuleInfo, type ModuleKey } from './modules.ts';

/** A module as the Modules settings page and the guide search describe it. */
export type Feature = {
  readonly key: ModuleKey;
  readonly label: string;
  readonly description: string;
  readonly kind: ModuleInfo['kind'];
  readonly group: FeatureGroup;
  readonly businessTypes: BusinessTypeScope;
  readonly requires: readonly ModuleKey[];
};

export const FEATURE_CATALOG: readonly Feature[] = MODULE_CATALOG.map((module) => ({
  key: module.key,
  label: module.label,
  description: module.hint,
  kind: module.kind,
  ...MODULE_SCOPE[module.key],
  requires: module.requires ?? [],
}));

export function featureInfo(key: string): Feature | undefined {
  return FEATURE_CATALOG.find((feature) => feature.key === key);
}

/**
 * Keeps catalogue order and lists a feature once even if several types match: "restaurant" and
 * "bar" together give `kds` once. No types give an empty list.
 */
export function featuresForBusinessTypes(businessTypes: readonly string[]): Feature[] {
  return FEATURE_CATALOG.filter((feature) =>
    businessTypes.some((type) => featureAppliesTo(feature.key, type)),
  );
}
