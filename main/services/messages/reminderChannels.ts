import type { AppContext } from '../../host/context.ts';
import type { ReminderChannels } from '../receivables/records.ts';

/** Which of e-mail and SMS can carry a message to a customer now. */
export function reminderChannels(app: Pick<AppContext, 'db' | 'cloud'>): ReminderChannels {
  const enabled = app.db
    .prepare<{ channel: string }>('SELECT channel FROM notification_transports WHERE is_enabled = 1')
    .all()
    .map(({ channel }) => channel);
  const relayed =
    app.cloud.endpoints().email === 'platform' && app.cloud.platformServiceUrl('email') !== null;
  return { email: relayed || enabled.includes('email'), sms: enabled.includes('sms') };
}
