/*
 * Compares the addresses that reports and alerts go to with those of the users, and warns about a
 * user who no longer works here while an address of theirs is still read and no working colleague
 * has it. Both sides are normalised the same way before they are compared.
 */
import { english } from '../../../shared/i18n/english.ts';
import { aiPreferences } from '../../../shared/insights/preferences.ts';
import type { ServiceContext } from '../../context.ts';
import { notify } from '../notifications/notifications.ts';
import { listSchedules } from '../reports/schedules/schedules.ts';
import { getSettings } from '../settings/settings.ts';
import { staffRecipients } from './staffMessages.ts';

type Person = { uuid: string; name: string; email: string | null; phone: string | null; works: number };

/**
 * Case and outer spaces don't count in an email, and only digits count in a phone number.
 */
const comparable = (address: string) =>
  address.includes('@') ? address.trim().toLowerCase() : address.replace(/\D/g, '');

/**
 * Reports and alerts go to addresses that somebody typed once, so whoever has left would read the day's takings for
 * years. Only the business knows whether an address was theirs alone, and is told once.
 */
export function reportFormerReaders(ctx: ServiceContext): void {
  const { brief, features } = aiPreferences(getSettings(ctx.db).ai);
  const schedules = listSchedules(ctx).filter(({ is_active }) => is_active);
  // The brief's addresses count only while that feature is on, as a schedule's do only while it is
  // active.
  const read = new Set(
    [
      ...staffRecipients(ctx).map(({ recipient }) => recipient),
      ...schedules.flatMap(({ email_recipients, whatsapp_numbers }) => [
        ...email_recipients,
        ...whatsapp_numbers,
      ]),
      ...(features.brief ? [...brief.emails, ...brief.whatsapp] : []),
    ].map(comparable),
  );
  if (read.size === 0) return;
  // Deleted users are selected too, with a falsy `works`, because they have left as well.
  const people = ctx.db
    .prepare<Person>(
      'SELECT uuid, full_name AS name, email, phone, is_active = 1 AND deleted_at IS NULL AS works FROM users',
    )
    .all();
  const addressesOf = ({ email, phone }: Person) => [email, phone].filter((address) => address !== null);
  const inUse = new Set(
    people
      .filter(({ works }) => works)
      .flatMap(addressesOf)
      .map(comparable),
  );
  for (const person of people) {
    // The email is tried before the phone, so if both are still read, the notice names the email.
    const address = addressesOf(person).find(
      (one) => read.has(comparable(one)) && !inUse.has(comparable(one)),
    );
    if (person.works || !address) continue;
    notify(ctx, {
      kind: 'report.former_reader',
      title: english('notifications.notice.former_reader', { name: person.name }),
      body: english('notifications.notice.former_reader_help', { address }),
      level: 'warning',
      dedupe_key: `former-reader-${person.uuid}-${comparable(address)}`,
      push: false,
    });
  }
}
