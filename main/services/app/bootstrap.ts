import { businessTypesInUse } from '../../../shared/business/businessTypes.ts';
import { getProfile } from '../../../shared/business/resolution.ts';
import { knownZone } from '../../../shared/days.ts';
import { resolveSignIn } from '../../../shared/signIn/design.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { restoredAt } from '../../db/restoredAt.ts';
import type { Tables } from '../../db/tables.ts';
import type { AppContext } from '../../host/context.ts';
import { platform } from '../../platform/platform.ts';
import { demoSeedAvailable } from '../demo/demo.ts';
import { computerZone } from '../settings/clock.ts';
import { settingsAtTill } from '../settings/linkedTillSettings.ts';
import { computerBranch } from '../users/computerBranch.ts';
import { clockFellBackFrom } from './clockFellBack.ts';
import type { BootstrapPayload, BootstrapPerson } from './records.ts';

export function buildBootstrap(ctx: AppContext): BootstrapPayload {
  const { db } = ctx;
  const settings = settingsAtTill(ctx.serviceContext());
  const inUse = businessTypesInUse(settings);
  const host = platform();
  return {
    version: host.version,
    platform: process.platform,
    device_id: host.deviceId(),
    onboarded: settings.onboarded,
    settings,
    time_zone: knownZone(settings.timezone) ?? computerZone(),
    profile: getProfile(settings.business_type),
    modules: ctx.modules(),
    business: { inUse, active: inUse },
    session: ctx.session,
    training: ctx.training,
    organization:
      db.prepare<Tables['organizations']>('SELECT * FROM organizations ORDER BY id LIMIT 1').get() ?? null,
    branches: db
      .prepare<Tables['branches']>(
        'SELECT * FROM branches WHERE deleted_at IS NULL AND is_active = 1 ORDER BY is_default DESC, name',
      )
      .all(),
    computer_branch: computerBranch(ctx.serviceContext()),
    users: peopleToSignIn(db),
    payment_methods: db
      .prepare<Tables['payment_methods']>(
        'SELECT * FROM payment_methods WHERE is_active = 1 AND deleted_at IS NULL ORDER BY sort_order, id',
      )
      .all(),
    tax_rates: db
      .prepare<Tables['tax_rates']>(
        'SELECT * FROM tax_rates WHERE is_active = 1 AND deleted_at IS NULL ORDER BY is_default DESC, rate',
      )
      .all(),
    needs_demo: demoSeedAvailable({ db }),
    update: ctx.updates.current(),
    sync: ctx.sync.status(),
    is_packaged: host.isPackaged,
    restored_at: restoredAt(db),
    clock_fell_back_from: clockFellBackFrom(db),
    org_code: ctx.cloud.account().org_code ?? null,
    sign_in: resolveSignIn(settings.branding),
  };
}

/** Whoever has two-step codes switched on can't sign in by PIN. */
function peopleToSignIn(db: NodeSqliteDriver): BootstrapPerson[] {
  return db
    .prepare<BootstrapPerson>(
      `SELECT u.id, u.full_name, u.username, u.avatar_path,
              u.pin_hash IS NOT NULL AND t.user_id IS NULL AS has_pin
       FROM users u LEFT JOIN user_totp t ON t.user_id = u.id AND t.enabled_at IS NOT NULL
       WHERE u.is_active = 1 AND u.deleted_at IS NULL
       ORDER BY u.full_name`,
    )
    .all();
}
