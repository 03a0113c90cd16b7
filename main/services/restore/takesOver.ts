/*
 * Builds one warning for the owner out of separate checks: which stored secrets no longer unseal
 * here, and whether reminders to customers or stock for the online store are switched on. A secret
 * is tested by trying to unseal it, and the result is thrown away. `recordRestore` calls this
 * inside its transaction, once the kept settings are written back.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { platform } from '../../platform/platform.ts';
import { getTransport } from '../messages/transportSettings.ts';
import { notify } from '../notifications/notifications.ts';
import { sendsStock } from '../onlineStore/connections.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { getSettings } from '../settings/settings.ts';
import { unsealSecret } from '../webhooks/signing.ts';
import { comesBackText } from './lastSale.ts';

export const remindsCustomers = (db: NodeSqliteDriver): boolean =>
  getSettings(db).credit.reminders.enabled || moduleEnabled(db, 'gym_pro') || moduleEnabled(db, 'atelier');

/** Tells the owner what a computer that goes on with another one's backup still needs of them. */
export function tellWhatIsNeeded(ctx: ServiceContext): void {
  // A check with nothing to say gives `false` or another value that is no string, and the filter
  // keeps that out of the joined text.
  const lines = [
    comesBackText(ctx.db),
    ...secretsToEnter(ctx),
    (remindsCustomers(ctx.db) || sendsStock(ctx)) && english('notifications.notice.lost_computer_found'),
  ].filter((line) => typeof line === 'string');
  if (lines.length === 0) return;
  notify(ctx, {
    kind: 'backup.restored',
    level: 'warning',
    title: english('notifications.notice.computer_replaced'),
    body: lines.join(' · '),
  });
}

/**
 * What the other computer has sealed can't be read here, and messages would wait without a word. The online store asks for
 * its keys by itself.
 */
function secretsToEnter(ctx: ServiceContext): string[] {
  const { unprotect } = platform();
  // Channels that are switched off ask for nothing. If email and SMS both fail, the owner still
  // reads one sentence, as only a count above zero matters.
  const accounts = (['email', 'sms', 'whatsapp'] as const)
    .map((channel) => getTransport(ctx, channel))
    .filter((account) => account?.is_enabled && fails(unprotect, account.secret_cipher));
  const hooks = ctx.db
    .prepare<{ secret: string }>('SELECT secret FROM webhooks WHERE is_active = 1 AND deleted_at IS NULL')
    .all()
    .filter(({ secret }) => fails(unsealSecret, secret));
  return [
    ...(accounts.length > 0 ? [english('notifications.notice.enter_passwords_again')] : []),
    ...(hooks.length > 0 ? [english('notifications.notice.add_webhooks_again')] : []),
  ];
}

/**
 * A missing secret does not count as failing, so an account without one raises no request;
 * whatever `unseal` throws means unreadable.
 */
function fails<Sealed>(unseal: (sealed: Sealed) => unknown, sealed: Sealed | null): boolean {
  try {
    if (sealed) unseal(sealed);
    return false;
  } catch {
    return true;
  }
}
