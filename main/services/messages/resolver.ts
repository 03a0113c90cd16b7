/*
 * Turns a channel into a transport that is ready to send, from the settings stored at that moment.
 * Push needs the cloud relay, e-mail prefers the platform's relay, and whatever remains uses the
 * business's own account with its unsealed secret. Anything missing is thrown as
 * `TransportNotConfiguredError`, while other errors mean a channel that is set up but faulty.
 * `isChannelSetUp` depends on that difference.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { AppContext } from '../../host/context.ts';
import { platform } from '../../platform/platform.ts';
import { businessCallingCode } from '../settings/callingCode.ts';
import { SmsGatewayTransport, WhatsAppCloudTransport } from './gateways.ts';
import { platformMailTransport } from './platformMail.ts';
import { pushTransport } from './pushTransport.ts';
import type { MessageChannel, OwnChannel } from './records.ts';
import { describeSmtpConfig } from './smtp/config.ts';
import { SmtpTransport } from './smtp/smtpTransport.ts';
import { type MessageTransport, TransportNotConfiguredError } from './transport.ts';
import { getTransport } from './transportSettings.ts';

/** Throws `TransportNotConfiguredError` for a channel that is not set up. */
export type TransportResolver = (channel: MessageChannel) => MessageTransport;

/**
 * Push is absent because it has no settings of its own to switch off.
 */
const SWITCHED_OFF = {
  email: english('errors.stored.email_off'),
  sms: english('errors.stored.sms_off'),
  whatsapp: english('errors.stored.whatsapp_off'),
};

/** The set-up is read on every call, so a change applies from the next message on. */
export function createTransportResolver(app: AppContext, timeoutMs?: number): TransportResolver {
  return (channel) => {
    if (channel === 'push') {
      return pushTransport(app) ?? notConfigured(english('errors.stored.push_needs_cloud'));
    }
    // The relay comes first: where it is available, the business's own mail settings aren't even
    // read.
    return (channel === 'email' && platformMailTransport(app.cloud)) || ownTransport(app, channel, timeoutMs);
  };
}

/** A channel with a fault, such as a secret that can't be unsealed, counts as set up: its messages show the fault. */
export function isChannelSetUp(resolve: TransportResolver, channel: MessageChannel): boolean {
  try {
    // Resolving is the whole test. The transport is dropped and nothing is sent.
    resolve(channel);
    return true;
  } catch (error) {
    return !(error instanceof TransportNotConfiguredError);
  }
}

function ownTransport(app: AppContext, channel: OwnChannel, timeoutMs?: number): MessageTransport {
  const stored = getTransport(app, channel);
  // `notConfigured` returns never, so from here on `stored` is known to exist.
  if (!stored?.is_enabled) notConfigured(SWITCHED_OFF[channel]);
  // Comes before the checks of the addresses, so a missing or unreadable secret is the first fault
  // to be reported.
  const secret = unseal(stored.secret_cipher);

  if (channel === 'email') {
    const config = describeSmtpConfig(stored.config);
    if (!config.host || !config.from_address) {
      notConfigured(english('errors.stored.mail_addresses_needed'));
    }
    return new SmtpTransport(config, secret, timeoutMs);
  }
  const { endpoint = '', sender = '' } = stored.config;
  // The secret travels with every request, so plain http is refused. An endpoint that was left out
  // is an empty string and fails here too.
  if (!/^https:\/\//i.test(endpoint)) {
    notConfigured(`The ${channel === 'sms' ? 'SMS gateway' : 'WhatsApp endpoint'} must be an https address.`);
  }
  return channel === 'sms'
    ? new SmsGatewayTransport({ endpoint, sender }, secret, { timeoutMs })
    : new WhatsAppCloudTransport({ endpoint, callingCode: businessCallingCode(app.db) }, secret, {
        timeoutMs,
      });
}

function unseal(cipher: Uint8Array | null): string {
  // No stored secret has two causes: none was entered, or this platform has no secure storage to
  // keep it in. The message tells them apart.
  if (!cipher) {
    notConfigured(
      platform().supports('secure-storage')
        ? english('errors.stored.no_secret')
        : english('errors.stored.secret_not_kept'),
    );
  }
  try {
    return platform().unprotect(cipher);
  } catch {
    // A plain error on purpose: as `TransportNotConfiguredError` it would make the channel look as
    // if it had not been set up.
    throw new Error(english('errors.stored.secret_not_read'));
  }
}

function notConfigured(whatIsMissing: string): never {
  throw new TransportNotConfiguredError(whatIsMissing);
}
