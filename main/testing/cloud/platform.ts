/*
 * Makes a key pair at the start and signs every configuration it hands out with it. The public key
 * is returned, so that a client can be set up to check the signatures. `config` is read anew at
 * each signing, so a test's change to it shows in the next reply. The POST route adds the account
 * and the choice last made by that business.
 */
import { generateKeyPairSync, sign } from 'node:crypto';

import type { PlatformChoice } from '../../../shared/cloud/platform.ts';
import { SERVICE_KEYS } from '../../services/cloud/endpoints.ts';
import type { PlatformConfig } from '../../services/cloud/records.ts';
import type { SignedPlatformConfig } from '../../services/cloud/wire.ts';
import type { CloudServer } from './server.ts';

/** Health and the signed configuration, which names this server for every service but updates. */
export function platformRoutes(server: CloudServer) {
  const keys = generateKeyPairSync('ed25519');
  const choices = new Map<string, PlatformChoice>();
  const config: PlatformConfig = {
    kind: 'platform_config',
    version: 1,
    issued_at: '',
    enabled: true,
    domain: 'cloud.test',
    services: Object.fromEntries(
      SERVICE_KEYS.map((key) => [key, { enabled: key !== 'updates', url: server.url }]),
    ),
    entitlements: { cloud_backup_quota_mb: 100, cloud_backup_retention_days: 30, email_daily_limit: 100 },
  };
  // Milliseconds since 1970, not the real clock. The first copy is dated one second after the
  // epoch and the second two, so the order holds even for copies made at once.
  let issued = 0;

  /** The configuration with some fields replaced. Each copy is issued later than the one before. */
  function signed(changes: object = {}): SignedPlatformConfig {
    issued += 1000;
    // The signature covers exactly the bytes that travel as the payload, so the receiver must
    // check them before parsing. `changes` comes last and can replace even `issued_at`.
    const bytes = Buffer.from(
      JSON.stringify({ ...config, issued_at: new Date(issued).toISOString(), ...changes }),
    );
    return {
      payload: bytes.toString('base64url'),
      signature: sign(null, bytes, keys.privateKey).toString('base64url'),
    };
  }

  server.on('GET /api/health', () => ({ ok: true }), { public: true });
  server.on('GET /api/platform/version', () => ({ version: config.version }), { public: true });
  server.on('GET /api/platform/config', () => ({ config: signed() }), { public: true });
  server.on('POST /api/platform/config', ({ business, json }) => {
    const { choice } = json<{ choice?: PlatformChoice }>();
    // A request without a choice keeps the earlier one. If there never was one, `business` is
    // undefined and JSON leaves the field out.
    if (choice) choices.set(business, choice);
    return { config: signed({ account_id: business, business: choices.get(business) }) };
  });

  return { config, signed, publicKey: String(keys.publicKey.export({ type: 'spki', format: 'pem' })) };
}
