/*
 * Checks how service addresses are settled from a platform configuration, a business's choice and
 * the fallbacks, and which of two choices rules. Each row starts from shared valid values and
 * changes just what matters to it.
 */
import { expect, it } from 'vitest';

import { DEFAULT_BUSINESS_CHOICE, type PlatformChoice } from '../../../shared/cloud/platform.ts';
import { effectiveChoice, resolveEndpoints, SERVICE_KEYS } from './endpoints.ts';
import type { PlatformConfig } from './records.ts';

const CONFIG: PlatformConfig = {
  kind: 'platform_config',
  version: 1,
  issued_at: '2026-01-01T00:00:00Z',
  enabled: true,
  domain: 'test',
  services: Object.fromEntries(
    SERVICE_KEYS.map((key) => [key, { enabled: true, url: `https://${key}.test//` }]),
  ),
  entitlements: { cloud_backup_quota_mb: 1, cloud_backup_retention_days: 1, email_daily_limit: 1 },
};
const FOLDER = { kind: 'folder', url: null };
const ALL_OWN = { mode: 'own', sync: 'own', backups: 'own', email: 'own' } as const;
/**
 * The source 'device' marks a real choice, as opposed to the stand-by one that it is copied from.
 */
const chosen = (changes: Partial<PlatformChoice>) => ({
  ...DEFAULT_BUSINESS_CHOICE,
  source: 'device',
  ...changes,
});

// A row holds its name, changes to CONFIG, changes to the choice, and the expected fields. Changes
// replace whole top-level fields, so the row with its own `services` has no service but api.
it.each<[string, Partial<PlatformConfig>, Partial<PlatformChoice>, object]>([
  [
    'the platform, whatever single services say in platform mode',
    {},
    { ...ALL_OWN, mode: 'platform' },
    {
      cloudUrl: 'https://api.test',
      syncUrl: 'https://sync.test',
      backupTarget: { kind: 'platform' },
      email: 'platform',
    },
  ],
  [
    'the fallbacks while the platform is off',
    { enabled: false },
    {},
    {
      cloudUrl: 'stored',
      syncUrl: 'https://settings.example',
      backupTarget: FOLDER,
      email: 'own',
      updatesUrl: null,
    },
  ],
  [
    'no unencrypted public address',
    { services: { api: { enabled: true, url: 'http://api.test' } } },
    {},
    { cloudUrl: 'stored' },
  ],
  [
    'no backups or mail without entitlements',
    { entitlements: undefined },
    {},
    { backupTarget: FOLDER, email: 'own' },
  ],
  [
    'the business’s own servers',
    {},
    { ...ALL_OWN, sync_url: 'http://10.0.0.2/', backup_url: 'https://own.test' },
    { syncUrl: 'http://10.0.0.2', backupTarget: { kind: 'server', url: 'https://own.test' }, email: 'own' },
  ],
  [
    'nobody else’s server when its own is unusable',
    {},
    { ...ALL_OWN, sync_url: 'http://own.test' },
    { syncUrl: null, backupTarget: FOLDER, cloudBackupAllowed: false },
  ],
])('uses %s', (_, config, choice, endpoints) => {
  // 'stored' is no URL and still comes back, since the cloud fallback is returned unchecked. The
  // sync fallback is checked, so it must be a real address.
  const fallbacks = { cloudUrl: 'stored', syncUrl: 'https://settings.example' };
  expect(resolveEndpoints({ ...CONFIG, ...config }, chosen(choice), fallbacks)).toMatchObject(endpoints);
});

const [may, june] = [chosen({ updated_at: '2026-05-01' }), chosen({ updated_at: '2026-06-01' })];

// Equal stamps go to the server, as with May against May, unless the server holds the stand-by
// choice.
it.each([
  [may, june, 'device'],
  [june, may, 'server'],
  [may, may, 'server'],
  [chosen({}), chosen({}), 'server'],
  [DEFAULT_BUSINESS_CHOICE, chosen({}), 'device'],
  [DEFAULT_BUSINESS_CHOICE, null, 'default'],
  [null, null, 'default'],
])('lets the later real choice rule (%#)', (server, local, from) => {
  expect(effectiveChoice(server, local).from).toBe(from);
});
