/*
 * Reads and saves the laundry's surcharge, fees and express time as one option. Reading lays the
 * stored values over the defaults, so an option saved without some field still yields a complete
 * object. Saving starts from that same reading, bounds the fields, and writes option and audit
 * entry in one transaction.
 */
import type { LaundrySettings } from '../../../shared/laundry/pricing.ts';
import { roundMoney } from '../../../shared/money.ts';
import { clamp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { audit } from '../audit/audit.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';

const OPTION = 'laundry_settings';

const DEFAULTS: LaundrySettings = {
  express_surcharge_percent: 50,
  express_hours: 6,
  pickup_fee: 0,
  delivery_fee: 0,
  starch_price: 0,
};

export function laundrySettings({ db }: ServiceContext): LaundrySettings {
  return { ...DEFAULTS, ...getSetting<Partial<LaundrySettings>>(db, OPTION, {}) };
}

export function saveLaundrySettings(ctx: ServiceContext, input: Partial<LaundrySettings>): LaundrySettings {
  const stored = laundrySettings(ctx);
  // Only a missing or null field falls back to the stored value; a fee of 0 is kept as 0.
  const wanted = (key: keyof LaundrySettings) => input[key] ?? stored[key];
  const amount = (key: keyof LaundrySettings) => Math.max(0, roundMoney(wanted(key)));
  // Zero express hours become the default 6, 0.4 rounds to 0 and is raised to 1, and 300 is cut to
  // 240.
  const settings = {
    express_surcharge_percent: clamp(wanted('express_surcharge_percent'), 0, 500),
    express_hours: clamp(Math.round(wanted('express_hours') || DEFAULTS.express_hours), 1, 240),
    pickup_fee: amount('pickup_fee'),
    delivery_fee: amount('delivery_fee'),
    starch_price: amount('starch_price'),
  };
  ctx.db.transaction(() => {
    setBusinessSetting(ctx, OPTION, settings, stored);
    audit(ctx, 'laundry.settings_saved', 'settings', null, null, settings);
  });
  return settings;
}
