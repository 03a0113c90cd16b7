/*
 * Changes which business types a shop runs as: one main type and a list of extra ones. The three
 * changing functions work out the next pair of values and hand it to changeBusinessTypes, which
 * stores and audits it in one transaction and then announces it. They all answer with a fresh
 * TypeChange, also when there was nothing to do.
 */
import { type BusinessType, businessTypesInUse } from '../../../shared/business/businessTypes.ts';
import { BUSINESS_TYPE_LIST, typeSpecificModules } from '../../../shared/business/resolution.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { AppSettings, SettingsPatch } from '../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { audit } from '../audit/audit.ts';
import { withModuleChanges } from './changes.ts';
import { auditFeatureChanges, businessNow } from './featureAudit.ts';
import { goOnSelling } from './goOnSelling.ts';
import type { BusinessOverview, TypeChange } from './records.ts';
import { getSettings, updateSettings } from './settings.ts';

type NamedType = { readonly business_type: BusinessType };
/**
 * Both fields are required, so each change writes the main type and the extra ones together.
 */
type Types = Required<Pick<SettingsPatch, 'business_type' | 'extra_business_types'>>;

export function businessOverview(ctx: ServiceContext): BusinessOverview {
  const inUse = businessTypesInUse(getSettings(ctx.db));
  return {
    in_use: inUse,
    types: BUSINESS_TYPE_LIST.map((type) => ({ ...type, in_use: inUse.includes(type.type) })),
  };
}

/** The former main type doesn't stay on beside the new one. */
export function setBusinessType(ctx: AppContext, { business_type }: NamedType): TypeChange {
  const { business_type: current, extra_business_types } = ctx.settings();
  // Choosing the current type again writes nothing and leaves no audit entry.
  if (business_type === current) return typeChange(ctx);
  return changeBusinessTypes(ctx, { business_type, extra_business_types }, 'business.type_changed');
}

/** Switches on what only few trades have; what every business may use stays as the owner left it. */
export function addBusinessType(ctx: AppContext, { business_type: added }: NamedType): TypeChange {
  const { business_type, extra_business_types, modules } = ctx.settings();
  if (businessTypesInUse(ctx.settings()).includes(added)) return typeChange(ctx);
  // Turns a list of module keys into switches that are all on. Spread after the present modules
  // below, they also win over a switch the owner had turned off.
  const brought = Object.fromEntries(typeSpecificModules(added).map((key) => [key, true]));
  return changeBusinessTypes(
    ctx,
    { business_type, extra_business_types: [...extra_business_types, added] },
    'business.type_added',
    { ...modules, ...brought },
  );
}

/** The switches of its modules stay: they count again when the type comes back. */
export function removeBusinessType(ctx: AppContext, { business_type: removed }: NamedType): TypeChange {
  const { business_type, extra_business_types } = ctx.settings();
  if (removed === business_type) {
    // Thrown before anything is written; a shop can't be left without its main type.
    throw new AppError('main_business_type', msg('errors.license.main_business_type_kept'));
  }
  const kept = extra_business_types.filter((type) => type !== removed);
  return changeBusinessTypes(ctx, { business_type, extra_business_types: kept }, 'business.type_removed');
}

function changeBusinessTypes(
  ctx: AppContext,
  next: Types,
  action: 'business.type_changed' | 'business.type_added' | 'business.type_removed',
  modules?: SettingsPatch['modules'],
): TypeChange {
  const service = ctx.serviceContext();
  // Has to be read before the update, since the steps below compare against it.
  const before = businessNow(service);
  // The settings, their follow-up steps and the audit entries stand or fall together.
  ctx.db.transaction(() => {
    // The modules key is left out altogether unless switches were passed, as only adding a type
    // does.
    const patch: SettingsPatch = {
      business_type: next.business_type,
      extra_business_types: next.extra_business_types,
      ...(modules && { modules }),
    };
    const after = updateSettings(service, withModuleChanges(before, patch));
    // Runs once the new settings are stored, and is handed the former state.
    goOnSelling(service, before);
    audit(service, action, 'settings', null, typesOf(before.settings), typesOf(after));
    auditFeatureChanges(service, before);
  });
  // Comes after the transaction, so nobody hears of a change that failed halfway.
  ctx.settingsChanged(before.settings);
  return typeChange(ctx);
}

/**
 * Keeps the audit entry to the two fields that this change is about.
 */
function typesOf({ business_type, extra_business_types }: AppSettings) {
  return { business_type, extra_business_types };
}

/**
 * Reads everything from the context at the time of the call, so after a change it has to come
 * last.
 */
function typeChange(ctx: AppContext): TypeChange {
  return { settings: ctx.settings(), modules: ctx.modules(), bootstrap: ctx.bootstrap() };
}
