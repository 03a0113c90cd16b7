/*
 * Holds the rules of the wizard apart from its screens: the first answers, the order of the steps,
 * what is wrong with a step, and the request made from the answers. The page keeps one `Answers`
 * object, asks `problemsOf` about the current step and calls `setUpFrom` after the last one.
 * `setUpFrom` checks nothing itself: a percentage that cannot be read would reach the request as
 * NaN, so the steps must have passed first.
 */
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { ModuleKey } from '../../../shared/business/modules.ts';
import { DEFAULT_FASHION_SETTINGS } from '../../../shared/fashion/settings.ts';
import type { MessageKey } from '../../../shared/i18n/keys.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { currencyInfo, preferredLanguages } from '../../core/region.ts';
import { firstLocale } from './firstLocale.ts';

/** What the wizard asks, and when an answer will do. Numbers are kept as they are typed. */

export type Step = 'language' | 'business' | 'type' | 'atelier' | 'branch' | 'admin';

/**
 * Taken from the channel's own input type, so a change to that channel shows up here as a type
 * error.
 */
type SetUp = ChannelInput<'settings.completeOnboarding'>;

/**
 * The opening days are not asked in the wizard; `setUpFrom` takes them from these `hours`.
 */
const { subtypes, unit, pickup_requires_balance, hours, pay_model, messaging } = DEFAULT_FASHION_SETTINGS;

/**
 * `Answers` is inferred from this object, so a new question starts with a field here. `subtypes`
 * is the very array of the shared defaults: a step must replace it, not change it in place.
 */
export const FIRST_ANSWERS = {
  business_name: '',
  business_type: 'supermarket',
  address: '',
  phone: '',
  email: '',
  country: '',
  // Nobody should sell in dollars because they overlooked a field.
  currency: '',
  tax_rate: '0',
  tax_inclusive: false,
  branch_name: '',
  branch_code: 'MAIN',
  seed_demo: true,
  full_name: '',
  username: '',
  password: '',
  confirm: '',
  pin: '',
  /** Modules added to those of the business type. */
  extras: {} as Partial<Record<ModuleKey, boolean>>,
  subtypes,
  unit,
  deposit: '50',
  pickup_requires_balance,
  opens: hours.open,
  closes: hours.close,
  pay_model,
  messaging,
};

export type Answers = typeof FIRST_ANSWERS;
/**
 * A field without a problem must have no key at all, since the page counts the keys to decide
 * whether the step may be left.
 */
export type Problems = { [field in keyof Answers]?: MessageKey };

export function stepsFor(businessType: string): Step[] {
  const atelier: Step[] = businessType === 'fashion_design' ? ['atelier'] : [];
  return ['language', 'business', 'type', ...atelier, 'branch', 'admin'];
}

/** "7.5", or "7,5" as half the world types it. */
export function typedNumber(text: string): number {
  // Empty text counts as 0. Text that is no number becomes NaN, which tells it apart from a typed
  // 0: "7,5" gives 7.5 and "7%" gives NaN.
  return text.trim() === '' ? 0 : (readNumber(text) ?? Number.NaN);
}

/**
 * Both ends are allowed. NaN fails either comparison, so unreadable text is refused without a test
 * of its own.
 */
const isPercentage = (text: string) => typedNumber(text) >= 0 && typedNumber(text) <= 100;
/**
 * Hours need two digits and run from 00 to 23: "09:00" passes, "9:00" and "24:00" do not.
 */
const isTime = (text: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(text);
/**
 * Spaces around the text do not count, so " B " has a length of 1.
 */
const isShort = (text: string, least: number) => text.trim().length < least;

/** What keeps a person on this step, by field. */
export function problemsOf(step: Step, answers: Answers, defaultBranch: string): Problems {
  const problems: Problems = {};
  // Sets a key only when something is wrong; the order of the calls becomes the order of the keys.
  const check = (field: keyof Answers, wrong: boolean, words: MessageKey) => {
    if (wrong) problems[field] = words;
  };
  if (step === 'business') {
    check('business_name', isShort(answers.business_name, 2), 'onboarding.problem.two_characters');
    check('currency', !answers.currency, 'onboarding.problem.currency');
    check('tax_rate', !isPercentage(answers.tax_rate), 'onboarding.problem.percentage');
  }
  if (step === 'atelier') {
    check('deposit', !isPercentage(answers.deposit), 'onboarding.problem.percentage');
    check('opens', !isTime(answers.opens), 'errors.validation.use_time_like_0900');
    check('closes', !isTime(answers.closes), 'errors.validation.use_time_like_0900');
  }
  if (step === 'branch') {
    // Only an empty name gives way to the default. A space is kept, trimmed to nothing by
    // `isShort` and refused. `setUpFrom` uses the same fallback, so what is checked here is what
    // gets sent.
    const name = answers.branch_name || defaultBranch;
    check('branch_name', isShort(name, 2), 'onboarding.problem.two_characters');
    check('branch_code', isShort(answers.branch_code, 1), 'onboarding.problem.branch_code');
  }
  if (step === 'admin') {
    const { password, confirm, pin } = answers;
    check('full_name', isShort(answers.full_name, 2), 'onboarding.problem.two_characters');
    check('username', isShort(answers.username, 3), 'errors.validation.username_least_3_characters');
    // Not trimmed, unlike the names: spaces are part of a password, and `setUpFrom` sends it as
    // typed.
    check('password', password.length < 6, 'errors.validation.password_least_6_characters');
    check('confirm', confirm !== password, 'onboarding.admin.mismatch');
    // The group is optional, so an empty PIN passes and is later sent as null. "123" is too short
    // and "12a4" is not all digits.
    check('pin', !/^(\d{4,8})?$/.test(pin), 'errors.validation.pin_4_8_digits');
  }
  return problems;
}

/** Only these can be saved again later, when somebody edits the person. */
export function usernameFrom(typed: string): string {
  // Other characters are dropped, not replaced: "ada owner" becomes "adaowner", and accented
  // letters disappear.
  return typed.replace(/[^A-Za-z0-9._-]/g, '');
}

/**
 * Optional texts that were left empty are sent as null. Of the extras only those switched on go
 * along, and the arrays are copied so that the request does not share them with the answers or the
 * defaults. For other types the spread of `false` adds nothing, so answers about an atelier are
 * not sent for a bakery.
 */
export function setUpFrom(answers: Answers, language: string, defaultBranch: string): SetUp {
  const { business_type, extras } = answers;
  return {
    language,
    locale: firstLocale(language, answers, preferredLanguages()),
    business_name: answers.business_name.trim(),
    business_type,
    address: answers.address || null,
    phone: answers.phone || null,
    email: answers.email || null,
    country: answers.country || null,
    currency: answers.currency,
    currency_symbol: currencyInfo(answers.currency)?.symbol ?? null,
    tax_rate: typedNumber(answers.tax_rate),
    tax_inclusive: answers.tax_inclusive,
    branch_name: (answers.branch_name || defaultBranch).trim(),
    branch_code: answers.branch_code.trim().toUpperCase(),
    admin: {
      full_name: answers.full_name.trim(),
      username: answers.username.trim(),
      password: answers.password,
      pin: answers.pin || null,
    },
    seed_demo: answers.seed_demo,
    modules: Object.fromEntries(Object.entries(extras).filter(([, on]) => on)),
    ...(business_type === 'fashion_design' && {
      fashion: {
        subtypes: [...answers.subtypes],
        unit: answers.unit,
        deposit_percent: typedNumber(answers.deposit),
        pickup_requires_balance: answers.pickup_requires_balance,
        hours: { open: answers.opens, close: answers.closes, days: [...hours.days] },
        pay_model: answers.pay_model,
        messaging: answers.messaging,
      },
    }),
  };
}
