import { msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ReminderChannels } from '../receivables/records.ts';
import { platformMailTransport } from './platformMail.ts';
import type { OwnChannel } from './records.ts';
import { getTransport } from './transportSettings.ts';

type Host = Pick<AppContext, 'db' | 'cloud'>;

/** Which of e-mail and SMS can carry a message to a customer now. */
export function reminderChannels(app: Host): ReminderChannels {
  return { email: canLeave(app, 'email'), sms: canLeave(app, 'sms') };
}

/** Whether this computer can send on a channel. */
export function canLeave(app: Host, channel: OwnChannel): boolean {
  const isRelayed = channel === 'email' && platformMailTransport(app.cloud) !== undefined;
  return isRelayed || getTransport(app, channel)?.is_enabled === true;
}

/** Refuses what a person sends by hand while it couldn't leave: nobody may be told that it is on its way. */
export function assertCanLeave(app: Host, channel: OwnChannel): void {
  if (canLeave(app, channel)) return;
  const message =
    channel === 'whatsapp'
      ? msg('errors.sales.value_not_set_up_yet_switch', { channel })
      : msg(`errors.receivables.${channel}_off`);
  throw new AppError('channel_off', message);
}
