import { platform } from '../../platform/platform.ts';
import type { AppContext } from '../context.ts';
import type { Circumstances } from './report.ts';

/** Each fact is read by itself: after a failed start only some of them can be. */
export function readCircumstances(ctx: AppContext): Circumstances {
  const account = attempt(() => ctx.cloud.account());
  const settings = attempt(() => ctx.settings());
  return {
    app_version: attempt(() => platform().version) ?? 'unknown',
    device_id: attempt(() => platform().deviceId()) ?? 'unknown',
    device_name: attempt(() => platform().deviceName()),
    org_code: account?.org_code ?? null,
    organization_name: account?.business_name ?? settings?.business_name ?? null,
    account_email: account?.owner_email ?? null,
    business_type: settings?.business_type ?? null,
  };
}

function attempt<T>(read: () => T): T | null {
  try {
    return read();
  } catch {
    return null;
  }
}
