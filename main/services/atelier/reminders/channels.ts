import { after, done, serve } from '../../../ipc/registry.ts';
import { listTemplates, saveTemplate } from './templates.ts';

export function registerReminderHandlers(): void {
  const manage = { permission: 'atelier.manage', module: 'atelier' } as const;

  serve('atelier.reminders', manage, listTemplates);
  serve('atelier.saveReminder', manage, after(saveTemplate, done));
}
