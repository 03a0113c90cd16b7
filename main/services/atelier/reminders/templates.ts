/*
 * Keeps the reminder texts, one row for each reminder and channel, seeded from the built-in
 * REMINDERS list and then editable. Reads go through storedTemplates, which also returns deleted
 * rows; seeding needs those, while the other readers filter them out. The scan and the template
 * list both seed first, so a reminder added to REMINDERS gets its rows without a separate step.
 */
import {
  CHANNELS,
  REMINDERS,
  type ReminderChannel,
  type ReminderKey,
} from '../../../../shared/fashion/reminders.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { seededIdentity } from '../../../db/seeds/seededRows.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import type { ReminderTemplate } from './records.ts';

type StoredTemplate = Tables['reminder_templates'];

/** Deleted ones too, lowest id first. */
function storedTemplates({ db }: ServiceContext): readonly StoredTemplate[] {
  return db.remember(storedTemplates, () =>
    db.prepare<StoredTemplate>('SELECT * FROM reminder_templates ORDER BY id').all(),
  );
}

export function templatesOf(ctx: ServiceContext, key: ReminderKey): StoredTemplate[] {
  return storedTemplates(ctx).filter((template) => template.key === key && !template.deleted_at);
}

/**
 * The order by id carries through, and remindStaff takes the first entry for the text of its
 * notice.
 */
export function enabledTemplates(ctx: ServiceContext, key: ReminderKey): StoredTemplate[] {
  return templatesOf(ctx, key).filter(({ enabled }) => enabled);
}

/** Adds the missing templates; a deleted one stays away. E-mail to clients starts switched off. */
export function seedReminderTemplates(ctx: ServiceContext): void {
  // Deleted rows count as stored here, which is what keeps them from being added again.
  const stored = new Set(storedTemplates(ctx).map(({ key, channel }) => `${key} ${channel}`));
  // The label and timing are left out of the row; listTemplates takes them from REMINDERS when it
  // reads.
  const missing = REMINDERS.flatMap(({ label: _, timing: __, ...reminder }) =>
    CHANNELS.filter((channel) => !stored.has(`${reminder.key} ${channel}`)).map((channel) => ({
      ...reminder,
      channel,
    })),
  );
  // Each scan comes through here, so the usual case ends without opening a transaction.
  if (missing.length === 0) return;
  ctx.db.transaction(() => {
    for (const template of missing) {
      insertRow(ctx, 'reminder_templates', {
        ...template,
        ...seededIdentity('reminder_templates', [template.key, template.channel]),
        enabled: template.channel !== 'email' || template.audience !== 'client',
      });
    }
  });
}

export function listTemplates(ctx: ServiceContext): ReminderTemplate[] {
  seedReminderTemplates(ctx);
  // Sorts by reminder in the order of REMINDERS, then by channel. With three channels, the second
  // reminder on the third channel gets 1 * 3 + 2 = 5, just before the third reminder's first
  // channel at 6. Keys no longer in REMINDERS come last.
  const placeOf = ({ key, channel }: StoredTemplate) => {
    const place = REMINDERS.findIndex((reminder) => reminder.key === key);
    return (
      (place < 0 ? REMINDERS.length : place) * CHANNELS.length + CHANNELS.indexOf(channel as ReminderChannel)
    );
  };
  // The filter also makes a new array, so the sort in place leaves the remembered one in id order.
  return storedTemplates(ctx)
    .filter(({ deleted_at }) => !deleted_at)
    .sort((a, b) => placeOf(a) - placeOf(b))
    .map((template) => {
      const builtIn = REMINDERS.find(({ key }) => key === template.key);
      return { ...template, label: builtIn?.label ?? template.key, timing: builtIn?.timing ?? '' };
    });
}

/** Changes only the fields that are given. */
export function saveTemplate(ctx: ServiceContext, input: ChannelData<'atelier.saveReminder'>): void {
  requireUser(ctx);
  const { id, enabled, offset_minutes, subject, body } = input;
  const stored = requireRow(ctx, 'reminder_templates', id, msg('errors.missing.reminder'));
  // A body that was not given is undefined and passes; one of only spaces is refused.
  if (body?.trim() === '')
    throw invalid(msg('errors.fashion_reminders.message_needs_some_words'), { field: 'body' });
  // A blank subject is stored as null, and remindStaff then uses the key as the notice's title.
  const changes = {
    ...(enabled !== undefined && { enabled: Number(enabled) }),
    ...(offset_minutes !== undefined && { offset_minutes }),
    ...(subject !== undefined && { subject: subject?.trim() || null }),
    ...(body !== undefined && { body: body.trim() }),
  };
  // The change and its audit entry are saved together or not at all.
  ctx.db.transaction(() => {
    updateRow(ctx, 'reminder_templates', id, changes);
    audit(ctx, 'atelier.reminder_edited', 'reminder_template', id, stored, changes);
  });
}
