import { businessTypesInUse } from '../../../../shared/business/businessTypes.ts';
import { type Feature, featuresForBusinessTypes } from '../../../../shared/business/features.ts';
import { businessTypeName } from '../../../../shared/business/labels.ts';
import { FEATURE_GROUPS, scopeIncludes } from '../../../../shared/business/moduleScope.ts';
import {
  type AllModuleSwitches,
  type ModuleKey,
  normaliseModules,
} from '../../../../shared/business/modules.ts';
import { getProfile } from '../../../../shared/business/resolution.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard, useSettings, useSettingsForm } from '../../../features/settings/index.ts';
import { Section, Stack, Toggle } from '../../../kit/index.ts';
import { BusinessTypesCard } from './BusinessTypesCard.tsx';
import { useUnfinishedQuestion } from './useUnfinishedWork.ts';

/** What the business is, and which modules it uses. */
export default function FeatureSettings() {
  return (
    <>
      <BusinessTypesCard />
      <ModulesCard />
    </>
  );
}

function ModulesCard() {
  const translator = useT();
  const { t, tk, list } = translator;
  const settings = useSettings();
  const profile = getProfile(settings.business_type);
  const types = businessTypesInUse(settings);
  const shown = featuresForBusinessTypes(types);
  const unfinishedQuestion = useUnfinishedQuestion();

  // The form keeps the person's own choices, so a module comes back as it was when its requirement does.
  const patchOf = (chosen: AllModuleSwitches) => ({
    modules: normaliseModules(Object.fromEntries(shown.map(({ key }) => [key, chosen[key] === true]))),
  });
  const form = useSettingsForm<AllModuleSwitches>({
    initial: { ...profile.modules, ...settings.modules },
    patch: patchOf,
    ask: (chosen) => unfinishedQuestion(patchOf(chosen)),
  });
  const effective = normaliseModules(form.values);

  const moduleName = (key: ModuleKey) => t(`business.module.${key}.label`);
  const typeNames = (some: readonly string[]) => list(some.map((type) => businessTypeName(translator, type)));
  const missingFor = ({ requires }: Feature) => requires.filter((key) => !effective[key]);

  function mainHint(feature: Feature): string {
    const missing = missingFor(feature);
    if (missing.length > 0) return t('settings.modules.needs', { modules: list(missing.map(moduleName)) });
    const hint = t(`business.module.${feature.key}.hint`);
    if (!profile.modules[feature.key]) return hint;
    return t('settings.modules.hint_with_profile', { hint, profile: typeNames([profile.type]) });
  }

  function hintFor(feature: Feature): string {
    if (feature.businessTypes === '*') return mainHint(feature);
    const using = types.filter((type) => scopeIncludes(feature.businessTypes, type));
    return `${mainHint(feature)} ${t('settings.features.for_types', { types: typeNames(using) })}`;
  }

  const core = shown.filter(({ kind }) => kind === 'core').map(({ key }) => moduleName(key));
  return (
    <SettingsCard
      title={t('settings.modules.title')}
      description={t('settings.features.description', { types: typeNames(types) })}
      form={form}
    >
      <p className="settings-note">{t('settings.modules.always_on', { modules: list(core, 'unit') })}</p>
      {FEATURE_GROUPS.map((group) => {
        const features = shown.filter((feature) => feature.group === group.key && feature.kind !== 'core');
        if (group.key === 'core' || features.length === 0) return null;
        return (
          <Section key={group.key} title={tk(`business.feature_group.${group.key}`, undefined, group.label)}>
            <Stack gap="xs">
              {features.map((feature) => (
                <Toggle
                  key={feature.key}
                  checked={effective[feature.key]}
                  onChange={(on) => form.set({ [feature.key]: on })}
                  disabled={missingFor(feature).length > 0}
                  label={moduleName(feature.key)}
                  hint={hintFor(feature)}
                />
              ))}
            </Stack>
          </Section>
        );
      })}
    </SettingsCard>
  );
}
