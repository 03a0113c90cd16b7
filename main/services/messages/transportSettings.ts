/** The business's own mail server, SMS gateway and WhatsApp account. They stay on this computer. */

import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { platform } from '../../platform/platform.ts';
import { audit } from '../audit/audit.ts';
import type { OwnChannel, PublicTransport, TransportConfig } from './records.ts';

/**
 * Carries the sealed secret for use inside the service; publicTransports reduces it to has_secret.
 */
type TransportRecord = Omit<PublicTransport, 'has_secret'> & { secret_cipher: Uint8Array | null };

export function getTransport(
  { db }: Pick<ServiceContext, 'db'>,
  channel: OwnChannel,
): TransportRecord | undefined {
  const row = db
    .prepare<Tables['notification_transports']>('SELECT * FROM notification_transports WHERE channel = ?')
    .get(channel);
  if (!row) return undefined;
  const config = (parseJson(row.config_json) ?? {}) as TransportConfig;
  const { secret_cipher, updated_at } = row;
  return { channel, is_enabled: row.is_enabled === 1, config, secret_cipher, updated_at };
}

/**
 * Returns an entry for each of the three channels, even one never saved, which shows as disabled
 * with an empty config.
 */
export function publicTransports(ctx: ServiceContext): PublicTransport[] {
  return (['email', 'whatsapp', 'sms'] as const).map((channel) => {
    const stored = getTransport(ctx, channel);
    return {
      channel,
      is_enabled: stored?.is_enabled ?? false,
      config: stored?.config ?? {},
      has_secret: Boolean(stored?.secret_cipher),
      updated_at: stored?.updated_at ?? null,
    };
  });
}

/** A null secret removes the stored one; an empty or missing one keeps it. */
export function saveTransport(ctx: ServiceContext, input: ChannelData<'notifications.saveTransport'>): void {
  const { channel, config, secret } = input;
  // Sealing comes before the transaction, so a device without secure storage fails with nothing
  // written.
  const sealed = secret ? seal(channel, secret) : null;
  // "abc" gives a cipher and counts as changed, null gives no cipher but also counts, and an empty
  // or missing secret does not.
  const secret_changed = sealed !== null || secret === null;
  ctx.db.transaction(() => {
    // Read inside the transaction, so the values carried over and audited are those of the row
    // being replaced.
    const stored = getTransport(ctx, channel);
    // Leaving out is_enabled keeps the stored state, and a channel saved for the first time starts
    // disabled.
    const is_enabled = input.is_enabled ?? stored?.is_enabled ?? false;
    // REPLACE swaps the whole row, so a secret that is kept has to be written again.
    ctx.db
      .prepare(
        `INSERT OR REPLACE INTO notification_transports (channel, is_enabled, config_json, secret_cipher, updated_at)
         VALUES (?, ?, ?, ?, ?)`,
      )
      .run(
        channel,
        Number(is_enabled),
        JSON.stringify(config),
        secret_changed ? sealed : stored?.secret_cipher,
        now(),
      );
    const before = stored && { is_enabled: stored.is_enabled, config: stored.config };
    // The audit entry learns whether the secret changed, but gets neither the secret nor its
    // cipher.
    const after = { is_enabled, config, secret_changed };
    audit(ctx, 'notifications.transport_saved', 'notification_transport', channel, before, after);
  });
}

/**
 * Throws rather than let a secret be stored unsealed.
 */
function seal(channel: OwnChannel, secret: string): Uint8Array {
  if (platform().supports('secure-storage')) return platform().protect(secret);
  const message = msg('errors.notifications_handlers.device_cannot_store_password_safely_so');
  throw new AppError('no_secure_storage', message, { channel });
}
