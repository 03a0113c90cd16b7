/*
 * Connects the reminders to the rest of the program at startup. Managers of the atelier reach the
 * templates, digest and broadcast through four channels, while order events and new measurements
 * call their handlers directly, with no channel in between.
 */
import { after, done, serve } from '../../../ipc/registry.ts';
import { today } from '../../settings/clock.ts';
import { onEvent } from '../events.ts';
import { onMeasured } from '../measurements/versions.ts';
import { broadcast } from './broadcast.ts';
import { ownerDigest } from './digest.ts';
import { confirmMeasurements, remindOfOrder } from './eventReminders.ts';
import { listTemplates, saveTemplate } from './templates.ts';

export function registerReminderHandlers(): void {
  const manage = { permission: 'atelier.manage', module: 'atelier' } as const;

  serve('atelier.reminders', manage, listTemplates);
  serve('atelier.saveReminder', manage, after(saveTemplate, done));
  serve('atelier.digest', manage, (ctx, { day = today(ctx) }) => ownerDigest(ctx, day));
  serve('atelier.broadcast', manage, broadcast);

  onEvent(remindOfOrder);
  onMeasured(confirmMeasurements);
}
