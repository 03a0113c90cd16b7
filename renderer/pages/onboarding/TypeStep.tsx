/*
 * Lets the person choose a business type and shows at once what that type brings. The cards are
 * grouped by family and write `business_type`; the panel beside them derives the menu, the
 * included modules and the switches for further ones from the same answers. The switches write
 * `extras`, which holds just the differences from the type's own modules. No state is kept here,
 * so coming back to the step shows the earlier choice.
 */
import { Check } from 'lucide-react';
import type { CSSProperties } from 'react';

import type { BusinessType } from '../../../shared/business/businessTypes.ts';
import { businessTypeName } from '../../../shared/business/labels.ts';
import { featureAppliesTo } from '../../../shared/business/moduleScope.ts';
import { MODULE_CATALOG, normaliseModules, optionalModulesFor } from '../../../shared/business/modules.ts';
import { BUSINESS_TYPE_LIST, getProfile } from '../../../shared/business/resolution.ts';
import { translateNav } from '../../../shared/navigation/labels.ts';
import { effectiveNav } from '../../../shared/navigation/menu.ts';
import { useT } from '../../core/language.ts';
import { Icon, Toggle } from '../../kit/index.ts';
import { NAV_ICONS } from '../../shell/menu/navIcons.ts';
import { Motif } from '../../theme/Motif.tsx';
import { accentFor } from '../../theme/tokens.ts';
import type { StepProps } from './steps.ts';

/**
 * Grouped once, when the module loads. A Map keeps the order of insertion, so the families and the
 * types within them stand in the order of the list.
 */
const FAMILIES = Map.groupBy(BUSINESS_TYPE_LIST, ({ family }) => family);

/**
 * Choosing another type also empties `extras`. A module switched on for the former type would
 * otherwise still be sent with the set-up, even if the new type does not offer it. Choosing the
 * type that is already checked fires no change, so its switches stay as they are.
 */
export function TypeStep({ answers, change }: StepProps) {
  const { t } = useT();
  return (
    <div className="setup-trade">
      <div className="setup-families" role="radiogroup" aria-label={t('onboarding.type.title')}>
        {[...FAMILIES].map(([family, types]) => (
          <section key={family}>
            <h2>{t(`business.family.${family}`)}</h2>
            <div className="setup-types">
              {types.map(({ type }) => (
                <TypeCard
                  key={type}
                  type={type}
                  chosen={type === answers.business_type}
                  onChoose={() => change({ business_type: type, extras: {} })}
                />
              ))}
            </div>
          </section>
        ))}
      </div>
      <WhatYouGet answers={answers} change={change} />
    </div>
  );
}

/**
 * The label wraps the radio button, so a click anywhere on the card chooses it. All cards share
 * one `name`, which makes them a single group for the arrow keys across the families.
 */
function TypeCard({ type, chosen, onChoose }: { type: BusinessType; chosen: boolean; onChoose: () => void }) {
  const translator = useT();
  const { description } = getProfile(type);
  return (
    <label className="setup-choice setup-type" style={{ '--trade': accentFor(type) } as CSSProperties}>
      <input type="radio" name="business_type" value={type} checked={chosen} onChange={onChoose} />
      <Motif type={type} />
      <span className="setup-choice-words">
        <strong>{businessTypeName(translator, type)}</strong>
        <small>{translator.tk(`business.profile.${type}.description`, undefined, description)}</small>
      </span>
      <span className="setup-dot">
        <Icon icon={Check} size={14} />
      </span>
    </label>
  );
}

/** The menu and the modules of the chosen type, following every switch. */
function WhatYouGet({ answers, change }: Pick<StepProps, 'answers' | 'change'>) {
  const translator = useT();
  const { t, tk } = translator;
  // A switch that was turned on and off again stays in `extras` as false; `setUpFrom` leaves such
  // entries out.
  const { business_type: type, extras } = answers;
  const profile = getProfile(type);
  // The extras are spread last, so a switch wins over what the profile says about the same module.
  const modules = normaliseModules({ ...profile.modules, ...extras });
  // An entry that belongs to no module stays in the menu; one whose module is off is dropped.
  const menu = effectiveNav(profile, modules).filter(({ module }) => !module || modules[module]);
  // Taken from the profile and not from `modules`, so turning on a switch does not move that
  // module into the sentence about what is included.
  const included = MODULE_CATALOG.filter(({ key, kind }) => kind !== 'core' && profile.modules[key]);
  // Also worked out from the profile: a module that has been switched on keeps its place in this
  // list and can be switched off again.
  const addable = optionalModulesFor(profile.modules).filter(({ key }) => featureAppliesTo(key, type));
  const moduleLabel = (key: string, label: string) => tk(`business.module.${key}.label`, undefined, label);
  const name = businessTypeName(translator, type);

  return (
    <aside className="setup-gets" aria-label={name}>
      <h2>{t('onboarding.type.menu')}</h2>
      <ul className="setup-menu">
        {translateNav(translator, menu).map(({ key, label, icon }) => (
          <li key={key}>
            <Icon icon={NAV_ICONS[icon]} />
            {label}
          </li>
        ))}
      </ul>
      <p className="setup-note">
        {t('onboarding.type.included', {
          type: name,
          modules: translator.list(included.map(({ key, label }) => moduleLabel(key, label))),
        })}
      </p>
      {addable.length > 0 && <h2>{t('onboarding.type.also_does')}</h2>}
      {addable.map(({ key, label, hint }) => (
        <Toggle
          key={key}
          checked={modules[key]}
          onChange={(on) => change({ extras: { ...extras, [key]: on } })}
          label={moduleLabel(key, label)}
          hint={tk(`business.module.${key}.hint`, undefined, hint)}
        />
      ))}
    </aside>
  );
}
