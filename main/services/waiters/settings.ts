/*
 * Reads and saves the waiter options and tells whether the waiter module is on. Stored values are
 * laid over the defaults, so an option that was never saved still has a value.
 */
import { WAITER_DEFAULTS, type WaiterSettings } from '../../../shared/waiters/settings.ts';
import type { ServiceContext } from '../../context.ts';
import { audit } from '../audit/audit.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';

export function waitersOn(ctx: ServiceContext): boolean {
  try {
    return moduleEnabled(ctx.db, 'waiters');
  } catch {
    // A failed lookup counts as switched off, so callers need no error handling of their own.
    return false;
  }
}

/** The stored values may come from another device, so readers keep the numbers within their own bounds. */
export function waiterSettings(ctx: ServiceContext): WaiterSettings {
  return { ...WAITER_DEFAULTS, ...getSetting<Partial<WaiterSettings>>(ctx.db, 'waiters', {}) };
}

export function saveSettings(ctx: ServiceContext, patch: Partial<WaiterSettings>): WaiterSettings {
  const before = waiterSettings(ctx);
  // An undefined value would otherwise overwrite the stored one in the spread; null and false are
  // kept.
  const given = Object.entries(patch).filter(([, value]) => value !== undefined);
  const settings = { ...before, ...Object.fromEntries(given) };
  ctx.db.transaction(() => {
    setBusinessSetting(ctx, 'waiters', settings, before);
    audit(ctx, 'waiter.settings_changed', 'settings', null, before, settings);
  });
  return settings;
}
