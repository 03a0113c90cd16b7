import { msg } from '../../../shared/i18n/descriptor.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import type { SettingsPatch } from '../../../shared/settings/settings.ts';
import type { SessionUser } from '../../../shared/users/session.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { withTypeChangeModules } from './businessTypes.ts';
import { auditFeatureChanges, businessNow } from './featureAudit.ts';
import { listNumbering } from './numbering.ts';
import { auditReceiptChange } from './receiptAudit.ts';
import type { NumberingRow, SettingsInForce } from './records.ts';
import { updateSettings } from './settings.ts';

export function settingsInForce(ctx: AppContext): SettingsInForce {
  return { settings: ctx.settings(), modules: ctx.modules() };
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
  ctx.db.transaction(() => {
    const after = updateSettings(service, withTypeChangeModules(before.settings, patch));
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
  ctx.db.transaction(() => {
    updateSettings(ctx, { numbering: { [key]: form } });
    audit(ctx, 'settings.numbering', 'numbering', key, null, series);
  });
  return listNumbering(ctx);
}
