/*
 * Describes what the reminder channels answer; `OwnerDigest` is also what the evening digest is
 * built on.
 */
import type { Tables } from '../../../db/tables.ts';

export type ReminderTemplate = Tables['reminder_templates'] & { label: string; timing: string };

export type OwnerDigest = { subject: string; body: string };

export type ReminderAnswers = {
  'atelier.reminders': ReminderTemplate[];
  'atelier.saveReminder': { ok: true };
  'atelier.digest': OwnerDigest;
  'atelier.broadcast': { recipients: number; queued: number };
};
