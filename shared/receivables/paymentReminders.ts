import { daysBetween } from '../days.ts';
import { fillTemplate } from '../fillTemplate.ts';
import { roundHalfUp } from '../rounding.ts';

export type ReminderChannel = 'email' | 'sms';

export type ReminderRules = {
  enabled: boolean;
  channels: readonly ReminderChannel[];
  /** 0 for no reminder before the due day. */
  days_before: number;
  on_due: boolean;
  /** 0 for no reminder after the due day. */
  every_days_after: number;
  max_count: number;
  /** "HH:MM" in the business's time zone. */
  quiet_start: string;
  quiet_end: string;
  /** The shop's own wording; blank for the built-in one. */
  email_subject: string;
  email_body: string;
  sms_body: string;
};

export type ReminderKey = 'before' | 'due' | `after:${number}`;

/** The reminder to send today for a sale, or null. Each key goes out once, so a missed day is caught up. */
export function dueReminder(
  rules: Pick<ReminderRules, 'days_before' | 'on_due' | 'every_days_after' | 'max_count'>,
  due: string,
  today: string,
  sent: readonly string[],
): ReminderKey | null {
  if (sent.length >= Math.max(rules.max_count, 0)) return null;
  const key = reminderKey(rules, daysBetween(due, today));
  return key && !sent.includes(key) ? key : null;
}

/** The steps that came up for a sale between two days, these included. */
export function remindersBetween(
  rules: Pick<ReminderRules, 'days_before' | 'on_due' | 'every_days_after' | 'max_count'>,
  due: string,
  from: string,
  until: string,
): ReminderKey[] {
  const [first, last] = [daysBetween(due, from), daysBetween(due, until)];
  const every = roundHalfUp(rules.every_days_after);
  const passed = every > 0 ? Math.max(0, Math.floor(first / every)) : 0;
  const steps = Array.from({ length: rules.max_count }, (_, step) => (passed + step + 1) * every);
  const reached = [-rules.days_before, 0, ...steps].filter((days) => days > first && days <= last);
  const keys = new Set([first, ...reached].flatMap((days) => reminderKey(rules, days) ?? []));
  return [...keys].slice(0, rules.max_count);
}

function reminderKey(
  rules: Pick<ReminderRules, 'days_before' | 'on_due' | 'every_days_after'>,
  late: number,
): ReminderKey | null {
  if (late < 0) return rules.days_before > 0 && -late <= rules.days_before ? 'before' : null;
  const every = Math.max(roundHalfUp(rules.every_days_after), 0);
  const step = every > 0 ? Math.floor(late / every) : 0;
  if (step >= 1) return `after:${step}`;
  return rules.on_due ? 'due' : null;
}

export type ReminderValues = Record<'customer' | 'balance' | 'due_date' | 'business', string>;

/** Fills {customer}, {balance}, {due_date} and {business}; other braces stay as typed. */
export function fillReminder(template: string, values: ReminderValues): string {
  return fillTemplate(template, values);
}
