import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ReminderChannel } from '../../../shared/receivables/paymentReminders.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ReminderChannels } from '../receivables/records.ts';

type Host = Pick<AppContext, 'db' | 'cloud'>;

/** Which of e-mail and SMS can carry a message to a customer now. */
export function reminderChannels(app: Host): ReminderChannels {
  const enabled = app.db
    .prepare<{ channel: string }>('SELECT channel FROM notification_transports WHERE is_enabled = 1')
    .all()
    .map(({ channel }) => channel);
  const relayed =
    app.cloud.endpoints().email === 'platform' && app.cloud.platformServiceUrl('email') !== null;
  return { email: relayed || enabled.includes('email'), sms: enabled.includes('sms') };
}

/** Refuses what a person sends by hand while it couldn't leave: nobody may be told that it is on its way. */
export function assertCanLeave(app: Host, channel: ReminderChannel): void {
  if (!reminderChannels(app)[channel])
    throw new AppError('channel_off', msg(`errors.receivables.${channel}_off`));
}
