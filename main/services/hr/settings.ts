import { addDays, addMonths } from '../../../shared/days.ts';
import { firstOfMonth } from '../../../shared/hr/dates.ts';
import { heldBefore, heldOn, heldSince, thatEnded } from '../../../shared/hr/heldBefore.ts';
import {
  type PayrollRules,
  payrollRulesFor,
  payrollRulesProblems,
  sameTaxes,
} from '../../../shared/hr/payroll/rules.ts';
import { asUtc } from '../../../shared/hr/timeClock.ts';
import {
  hoursBefore,
  hoursFromStore,
  hoursToStore,
  type StoredHours,
  sameHours,
} from '../../../shared/hr/workingHours.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { dayOf, today } from '../settings/clock.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';
import { getSettings } from '../settings/settings.ts';
import { need } from './access.ts';
import type { HrSettings, HrSettingsWithRules, TaxRules } from './records.ts';

function defaultHrSettings(currency: string): HrSettings {
  return {
    country: currency.toUpperCase() === 'NGN' ? 'NG' : 'CUSTOM',
    rules: null,
    earlier_rules: [],
    workdays: [1, 2, 3, 4, 5],
    day_start: '09:00',
    day_end: '17:00',
    overtime_multiplier: 1.5,
    grace_minutes: 10,
    earlier_hours: [],
    leave_year_start_month: 1,
    employee_no_prefix: 'EMP',
    onboarding_tasks: [
      english('settings.starting_text.sign_contract'),
      english('settings.starting_text.id_details'),
      english('settings.starting_text.bank_details'),
      english('settings.starting_text.pin_and_role'),
      english('settings.starting_text.handbook'),
    ],
    offboarding_tasks: [
      english('settings.starting_text.keys_back'),
      english('settings.starting_text.advances'),
      english('settings.starting_text.final_pay'),
      english('settings.starting_text.till_access'),
      english('settings.starting_text.service_letter'),
    ],
    warn_days: 30,
    email_payslips: true,
    payslip_note: '',
  };
}

/** The settings in force. The result is cached, so don't mutate it. */
export function hrSettings({ db }: Pick<ServiceContext, 'db'>): HrSettings {
  return db.remember('hrSettings', () => {
    const { hours_before, ...stored } = getSetting<Partial<StoredSettings> | null>(db, 'hr', null) ?? {};
    const settings = { ...defaultHrSettings(getSettings(db).currency), ...stored };
    // An earlier version stored them as they are.
    return hours_before ? { ...settings, earlier_hours: hoursFromStore(settings, hours_before) } : settings;
  });
}

type StoredSettings = Omit<HrSettings, 'earlier_hours'> & { hours_before: StoredHours };

function toStore({ earlier_hours, ...settings }: HrSettings): StoredSettings {
  return { ...settings, hours_before: hoursToStore({ ...settings, earlier_hours }) };
}

export function hrSettingsWithRules(ctx: ServiceContext): HrSettingsWithRules {
  const settings = hrSettings(ctx);
  return {
    settings,
    rules: fullRules(ctx, settings),
    preset: fullRules(ctx, { country: settings.country, rules: null }),
    new_hours: newHours(ctx),
    new_rules: newRules(ctx, settings),
  };
}

function fullRules(ctx: ServiceContext, { country, rules }: TaxRules, day = today(ctx)): PayrollRules {
  return payrollRulesFor(country, { day, decimals: getSettings(ctx.db).decimal_places }, rules);
}

/** A payroll goes by those of its last day, whenever it is prepared. */
export function taxRulesOn(ctx: ServiceContext, day: string): PayrollRules {
  const settings = hrSettings(ctx);
  return fullRules(ctx, heldOn<TaxRules>(day, settings, settings.earlier_rules), day);
}

/** The day after the last paid one, or the first on which anybody clocked in. */
function firstUnpaidDay(ctx: ServiceContext): { day: string | null; isFirstPay: boolean } {
  const { paid_to, clock_in } = ctx.db
    .prepare<{ paid_to: string | null; clock_in: string | null }>(
      `SELECT (SELECT MAX(period_to) FROM payroll_runs WHERE status = 'posted' AND deleted_at IS NULL) AS paid_to,
         (SELECT MIN(clock_in) FROM time_clock WHERE deleted_at IS NULL) AS clock_in`,
    )
    .get()!;
  if (paid_to) return { day: addDays(paid_to, 1), isFirstPay: false };
  return { day: clock_in && dayOf(ctx, asUtc(clock_in)), isFirstPay: true };
}

/** Before the first payroll, new hours may well be the ones that have always held, so the form suggests no day. */
function newHours(ctx: ServiceContext): HrSettingsWithRules['new_hours'] {
  const { day: earliest, isFirstPay } = firstUnpaidDay(ctx);
  const usual = today(ctx);
  return earliest && earliest < usual ? { earliest, usual: isFirstPay ? '' : usual } : null;
}

/**
 * The first day for which tax rules can change. Those for days that are paid change the next payroll, which takes or gives back
 * the difference. Before the first payroll, that may pay some months of last year.
 */
function firstUntaxedDay(ctx: ServiceContext): { earliest: string; unpaid: string; isFirstPay: boolean } {
  const { day, isFirstPay } = firstUnpaidDay(ctx);
  const lastYear = `${Number(today(ctx).slice(0, 4)) - 1}-01-01`;
  if (isFirstPay || !day) return { earliest: lastYear, unpaid: lastYear, isFirstPay };
  // In January, a last year that was meant to be this one is refused.
  const [earliest = day] = [day, firstOfMonth(addMonths(today(ctx), -11))].sort();
  return { earliest, unpaid: day, isFirstPay };
}

/**
 * Only people know from which day new tables count, so the form suggests none. It also asks when everything up to today is
 * paid: next year's tables are out before the last weeks of this one. Before the first payroll, a change mostly corrects what
 * was typed, and rules that take nothing were only not entered yet.
 */
function newRules(ctx: ServiceContext, settings: HrSettings): HrSettingsWithRules['new_rules'] {
  const { earliest, unpaid, isFirstPay } = firstUntaxedDay(ctx);
  if (!isFirstPay) return { earliest, unpaid, usual: '' };
  const isEntered = !sameTaxes(fullRules(ctx, settings), fullRules(ctx, { country: 'CUSTOM', rules: null }));
  return isEntered ? { earliest, unpaid, usual: heldSince(settings.earlier_rules) || earliest } : null;
}

/** Unless somebody says otherwise, new rules count for all that isn't paid yet. */
function earlierRules(
  ctx: ServiceContext,
  before: HrSettings,
  after: HrSettings,
  { onlyMoved, from }: { onlyMoved: boolean; from: string | undefined },
) {
  const { earliest, unpaid, isFirstPay } = firstUntaxedDay(ctx);
  const { country, rules, earlier_rules } = before;
  const first = from && from < earliest ? earliest : (from ?? unpaid);
  // Paid days keep their rules only as far as nobody has said otherwise.
  const since = onlyMoved ? heldSince(earlier_rules) : '';
  const [changes] = [first, unpaid, since].filter((day) => day >= earliest).sort();
  const earlier = heldBefore<TaxRules>({ country, rules }, earlier_rules, first, {
    onlyMoved,
    unpaid: changes ?? first,
  });
  return thatEnded<TaxRules>(earlier, after, (one) => [one.country, one.rules]).filter(
    ({ last_day }) => !isFirstPay || last_day >= earliest,
  );
}

/** Pay that is out stays as it is. Unless somebody says otherwise, new hours begin today. */
function earlierHours(ctx: ServiceContext, before: HrSettings, after: HrSettings, from = today(ctx)) {
  const { day: unpaid } = firstUnpaidDay(ctx);
  if (!unpaid) return [];
  return hoursBefore(before, from, { onlyMoved: sameHours(before, after), unpaid });
}

/** Changes only what the patch carries. The channel's schema has checked the range of each field. */
export function saveHrSettings(
  ctx: ServiceContext,
  { hours_from, rules_from, ...patch }: ChannelData<'hr.saveSettings'>,
): HrSettings {
  requireUser(ctx);
  if ([patch.rules, patch.country, patch.payslip_note, rules_from].some((one) => one !== undefined)) {
    need(ctx, 'payroll.settings');
  }
  const before = hrSettings(ctx);
  // The round trip drops undefined fields at every depth, and keeps the nulls that remove a scheme.
  const merged: HrSettings = { ...before, ...JSON.parse(JSON.stringify(patch)) };
  const settings: HrSettings = {
    ...merged,
    country: merged.country.toUpperCase(),
    workdays: [...new Set(merged.workdays)].sort((a, b) => a - b),
    onboarding_tasks: merged.onboarding_tasks.filter(Boolean),
    offboarding_tasks: merged.offboarding_tasks.filter(Boolean),
  };
  if (settings.day_end <= settings.day_start) {
    throw invalid(msg('errors.hr.working_day_times'), { field: 'day_end' });
  }
  const rules = fullRules(ctx, settings);
  const [problem] = settings.rules ? payrollRulesProblems(rules) : [];
  if (problem) throw invalid({ key: problem });

  const keepsTaxes = sameTaxes(rules, fullRules(ctx, before));
  if (rules_from || !keepsTaxes) {
    settings.earlier_rules = earlierRules(ctx, before, settings, { onlyMoved: keepsTaxes, from: rules_from });
  }

  if (hours_from || !sameHours(before, settings)) {
    settings.earlier_hours = earlierHours(ctx, before, settings, hours_from);
  }
  ctx.db.transaction(() => {
    setBusinessSetting(ctx, 'hr', toStore(settings), toStore(before));
    audit(ctx, 'hr.settings_saved', 'settings', null, before, settings);
  });
  return hrSettings(ctx);
}
