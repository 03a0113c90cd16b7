import { msg } from '../../../shared/i18n/descriptor.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { AppSettings, SettingsPatch } from '../../../shared/settings/settings.ts';
import { withTypeChangeModules } from '../../../shared/settings/typeChange.ts';
import type { SessionUser } from '../../../shared/users/session.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink } from '../../db/rows.ts';
import { AppError, notFound } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { auditFeatureChanges, type BusinessBefore, businessNow } from './featureAudit.ts';
import { goOnSelling } from './goOnSelling.ts';
import { keepTillsOwn, settingsAtTill } from './linkedTillSettings.ts';
import { listNumbering } from './numbering.ts';
import { auditReceiptChange } from './receiptAudit.ts';
import type { NumberingRow, SettingsInForce } from './records.ts';
import { getSettings, updateSettings } from './settings.ts';

export function settingsInForce(ctx: AppContext): SettingsInForce {
  return { settings: settingsAtTill(ctx.serviceContext()), modules: ctx.modules() };
}

/**
 * A change that a person makes. Screens may send back the whole document that they hold, but two of its parts never
 * change here: that the business is set up, and the owner's consent to the assistant.
 */
export function changeSettings(
  ctx: AppContext,
  { onboarded: _, ai: __, ...patch }: SettingsPatch,
): SettingsInForce {
  guardReceiptPatch(ctx.session, patch);
  const service = ctx.serviceContext();
  const before = businessNow(service);
  assertReferences(service, before.settings, patch);
  ctx.db.transaction(() => {
    const complete = withoutStaleRates(
      before.settings,
      withModuleChanges(before, keepTillsOwn(service, patch)),
    );
    const after = updateSettings(service, withPointsAsBefore(before.settings, complete));
    goOnSelling(service, before);
    auditFeatureChanges(service, before);
    const was = { business_type: before.settings.business_type };
    const is = { business_type: after.business_type };
    if (was.business_type !== is.business_type) {
      audit(service, 'business.type_changed', 'settings', null, was, is);
    }
    audit(
      service,
      'settings.updated',
      'settings',
      null,
      { ...was, modules: before.settings.modules },
      { ...is, modules: after.modules },
    );
    if (patch.receipt) auditReceiptChange(service, before.settings.receipt, after.receipt);
  });
  ctx.settingsChanged(before.settings);
  return settingsInForce(ctx);
}

/**
 * A new main type brings its own modules. Where Loyalty comes on, customers earn points, as they do from the start in a business
 * that is set up with it.
 */
export function withModuleChanges(
  { settings, modules }: BusinessBefore,
  patch: SettingsPatch,
): SettingsPatch {
  const complete = withTypeChangeModules(settings, patch);
  if (!complete.modules?.loyalty || modules.loyalty) return complete;
  return { ...complete, loyalty: { enabled: true, ...complete.loyalty } };
}

/** Rates are meant for the currency that they were typed in. After a change the owner has to type them anew. */
function withoutStaleRates({ currency, currencies }: AppSettings, patch: SettingsPatch): SettingsPatch {
  if (!patch.currency || patch.currency === currency) return patch;
  const list = currencies.list.filter(({ code }) => code !== patch.currency);
  return { ...patch, currencies: { enabled: false, list: list.map((other) => ({ ...other, rate: 0 })) } };
}

/** With other decimals, a currency unit has more or fewer minor units. A point is still worth as many, and earned for as many. */
function withPointsAsBefore({ decimal_places, loyalty }: AppSettings, patch: SettingsPatch): SettingsPatch {
  const added = (patch.decimal_places ?? decimal_places) - decimal_places;
  if (added === 0 || patch.loyalty?.points_per_currency_unit !== undefined) return patch;
  const points_per_currency_unit = tidyQuantity(loyalty.points_per_currency_unit * 10 ** added);
  return { ...patch, loyalty: { ...patch.loyalty, points_per_currency_unit } };
}

function assertReferences(ctx: ServiceContext, stored: AppSettings, patch: SettingsPatch): void {
  assertLink(
    ctx,
    'tax_rates',
    patch.default_tax_rate_id,
    stored.default_tax_rate_id,
    msg('errors.missing.tax_rate'),
  );
  assertLink(
    ctx,
    'printer_profiles',
    patch.receipt?.printer_profile_id,
    stored.receipt.printer_profile_id,
    msg('errors.missing.printer'),
  );
  assertLink(
    ctx,
    'payment_methods',
    patch.pos?.default_payment_method_id,
    stored.pos.default_payment_method_id,
    msg('errors.missing.payment_method'),
  );
  for (const key of Object.keys(patch.numbering ?? {})) assertSeries(stored, key);
}

function assertSeries(settings: AppSettings, key: string): void {
  if (!Object.hasOwn(settings.numbering, key)) throw notFound(msg('errors.missing.numbering_series'));
}

function guardReceiptPatch(person: SessionUser | null, patch: SettingsPatch): void {
  if (!patch.receipt) return;
  if (person && hasPermission(person.permissions, 'receipt.configure', person.is_super_admin)) return;
  throw new AppError('forbidden', msg('errors.receipt.admin_only'), undefined, 403);
}

/** The counter goes on: a new form holds from the next number. */
export function saveNumbering(
  ctx: ServiceContext,
  series: ChannelData<'settings.saveNumbering'>,
): NumberingRow[] {
  const { key, ...form } = series;
  assertSeries(getSettings(ctx.db), key);
  ctx.db.transaction(() => {
    updateSettings(ctx, { numbering: { [key]: form } });
    audit(ctx, 'settings.numbering', 'numbering', key, null, series);
  });
  return listNumbering(ctx);
}
