import { dialled } from '../../../../shared/customers/contact.ts';
import { CHANNELS, type ReminderChannel, type ReminderKey } from '../../../../shared/fashion/reminders.ts';
import { fillTemplate, type TemplateValues } from '../../../../shared/fillTemplate.ts';
import { sayStartingText } from '../../../../shared/settings/startingTexts.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import { claimAutomaticChannels } from '../../messages/automaticSender.ts';
import { queueMessage } from '../../messages/outbox.ts';
import { notify } from '../../notifications/notifications.ts';
import { getSettings } from '../../settings/settings.ts';
import { enabledTemplates } from './templates.ts';

/** The `scope` of a reminder names its occasion, such as "order:12". A recipient gets it once for each scope. */

type Template = Tables['reminder_templates'] & { channel: ReminderChannel };
type Contact = Pick<Tables['customers'], 'name' | 'phone' | 'whatsapp' | 'email'>;

/** The channels that this computer has an enabled transport for. */
function channelsOn({ db }: ServiceContext): readonly ReminderChannel[] {
  return db.remember(channelsOn, () => {
    const enabled = db.prepare('SELECT 1 FROM notification_transports WHERE channel = ? AND is_enabled = 1');
    return CHANNELS.filter((channel) => enabled.get(channel));
  });
}

/** The channels for what a scan finds. Every computer scans, but only one of them may send. */
export function automaticChannels(ctx: ServiceContext, at: string): readonly ReminderChannel[] {
  return claimAutomaticChannels(ctx, channelsOn(ctx), new Date(at));
}

/** The templates that go out to a client: enabled, on one of these channels, and on one that the house uses. */
export function clientTemplates(
  ctx: ServiceContext,
  key: ReminderKey,
  channels: readonly ReminderChannel[],
): Template[] {
  const { messaging } = getSettings(ctx.db).fashion;
  const wanted = channels.filter(
    (channel) => channel === 'email' || messaging === 'both' || messaging === channel,
  );
  return templatesOn(ctx, key, wanted);
}

/** Staff get no e-mail, and the house's choice of channels for clients does not apply to them. */
export function staffTemplates(
  ctx: ServiceContext,
  key: ReminderKey,
  channels: readonly ReminderChannel[],
): Template[] {
  return templatesOn(
    ctx,
    key,
    channels.filter((channel) => channel !== 'email'),
  );
}

function templatesOn(ctx: ServiceContext, key: ReminderKey, channels: readonly string[]): Template[] {
  return enabledTemplates(ctx, key).filter((template): template is Template =>
    channels.includes(template.channel),
  );
}

/** Returns how many messages are new. A reminder that cannot go is skipped without an error. */
export function remindClient(
  ctx: ServiceContext,
  key: ReminderKey,
  customerId: number,
  vars: TemplateValues,
  scope: string,
  channels = channelsOn(ctx),
): number {
  const templates = clientTemplates(ctx, key, channels);
  if (templates.length === 0) return 0;
  const client = ctx.db
    .prepare<Contact>(
      'SELECT name, phone, whatsapp, email FROM customers WHERE id = ? AND deleted_at IS NULL AND is_walk_in = 0',
    )
    .get(customerId);
  if (!client) return 0;
  const values = {
    house: getSettings(ctx.db).business_name,
    name: client.name.trim().split(' ')[0],
    ...vars,
  };
  return templates.filter((template) =>
    queueReminder(ctx, 'reminder', template, addressOf(client, template.channel), values, scope, customerId),
  ).length;
}

/** SQL: the messages of one reminder and scope that have not left yet. */
const WAITING = `status = 'queued' AND dedupe_key > ? || ':' AND dedupe_key < ? || ';'`;

/** Lets what was just queued for clients leave only after so many milliseconds. */
export function holdReminder(ctx: ServiceContext, key: ReminderKey, scope: string, time: number): void {
  const queued = `reminder:${key}:${scope}`;
  const until = new Date(Date.parse(now()) + time).toISOString();
  ctx.db
    .prepare(`UPDATE notification_outbox SET next_attempt_at = ? WHERE ${WAITING}`)
    .run(until, queued, queued);
}

/** Takes back what has not left yet, and says whether there was anything. */
export function withdrawReminder(ctx: ServiceContext, key: ReminderKey, scope: string): boolean {
  const queued = `reminder:${key}:${scope}`;
  return ctx.db.prepare(`DELETE FROM notification_outbox WHERE ${WAITING}`).run(queued, queued).changes > 0;
}

function addressOf({ phone, whatsapp, email }: Contact, channel: ReminderChannel): string {
  if (channel === 'email') return email?.trim() ?? '';
  return (channel === 'whatsapp' && dialled(whatsapp)) || dialled(phone);
}

const WARNINGS: readonly ReminderKey[] = ['order_at_risk', 'rework_returned'];
/** These are for tailors, who are not among the people that hear of atelier notices. */
const PUSHED_TO_THOSE_NAMED: readonly ReminderKey[] = ['task_assigned', 'rework_returned'];

/** Raises one notice and writes to the phones of the people named. Returns how many messages are new. */
export function remindStaff(
  ctx: ServiceContext,
  key: ReminderKey,
  userIds: readonly (number | null | undefined)[],
  vars: TemplateValues,
  scope: string,
  link?: { entity: string; entity_id: number } | null,
  channels = channelsOn(ctx),
): number {
  const [first] = enabledTemplates(ctx, key);
  if (!first) return 0;
  const values = { house: getSettings(ctx.db).business_name, ...vars };
  const people = ctx.db
    .prepare<{ id: number; full_name: string; phone: string | null }>(
      `SELECT id, full_name, phone FROM users
       WHERE id IN (SELECT value FROM json_each(?)) AND is_active = 1 AND deleted_at IS NULL ORDER BY id`,
    )
    .all(JSON.stringify(userIds));
  notify(ctx, {
    kind: `atelier_${key}`,
    title: first.subject ? fillTemplate(first.subject, values) : key,
    body: fillTemplate(first.body, values),
    level: WARNINGS.includes(key) ? 'warning' : 'info',
    dedupe_key: `staff:${key}:${scope}`,
    ...link,
    ...(PUSHED_TO_THOSE_NAMED.includes(key) && people.length > 0 && { user_ids: people.map(({ id }) => id) }),
  });
  const templates = staffTemplates(ctx, key, channels);
  return people.flatMap(({ full_name, phone }) =>
    templates.filter((template) =>
      queueReminder(ctx, 'staff', template, dialled(phone), { ...values, worker: full_name }, scope),
    ),
  ).length;
}

function queueReminder(
  ctx: ServiceContext,
  prefix: 'reminder' | 'staff',
  { key, channel, subject, body }: Template,
  recipient: string,
  values: TemplateValues,
  scope: string,
  customer_id?: number,
): boolean {
  if (!recipient) return false;
  const t = documentTranslator(ctx.db);
  const said = (text: string) => fillTemplate(sayStartingText(t, text), values);
  const id = queueMessage(ctx, {
    customer_id,
    channel,
    recipient,
    subject: subject && said(subject),
    body: said(body),
    dedupe_key: `${prefix}:${key}:${scope}:${channel}:${recipient.toLowerCase()}`,
    source: `reminder.${key}`,
    source_id: scope,
    afterOthers: key === 'promotion',
  });
  return id !== null;
}
