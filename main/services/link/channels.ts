import { msg } from '../../../shared/i18n/descriptor.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { checkAccess } from '../../ipc/access.ts';
import { handle } from '../../ipc/registry.ts';
import type { LanManager } from './manager.ts';

/** Lets the answer reach the window first. */
const RESTART_AFTER_MS = 150;

/** A new till links itself before anybody can sign in, so each handler tests the caller itself. */
const anybody = { public: true } as const;

export function registerLanHandlers(): void {
  handle('lan.status', anybody, (app) => {
    const overview = manager(app).overview();
    return mayManage(app) ? overview : { ...overview, pairing: null };
  });
  handle('lan.setMode', anybody, (app, change) => managed(app).setMode(change));
  handle('lan.discover', anybody, (app) => manager(app).discover());
  handle('lan.startPairing', anybody, (app) => managed(app).startPairing());
  handle('lan.cancelPairing', anybody, (app) => managed(app).cancelPairing());
  handle('lan.unlinkDevice', anybody, (app, { id }) => managed(app).unlinkDevice(id));
  handle('lan.link', anybody, (app, request) => managed(app).link(request));
  handle('lan.unlink', anybody, (app) => (isCutOff(manager(app)) ? manager(app) : managed(app)).unlink());
  handle('lan.restart', anybody, restartIfDue);
}

function manager({ link }: AppContext): LanManager {
  if (!link) throw new AppError('unavailable', msg('errors.ipc.action_not_available'));
  return link;
}

function managed(app: AppContext): LanManager {
  if (!isNewTill(app)) checkAccess(app, { permission: 'settings.manage' });
  return manager(app);
}

function mayManage(app: AppContext): boolean {
  const { session } = app;
  return (
    isNewTill(app) ||
    (!!session && hasPermission(session.permissions, 'settings.manage', session.is_super_admin))
  );
}

/** A till that was linked on its first day is never set up itself, but it does trade. */
function isNewTill(app: AppContext): boolean {
  return !app.settings().onboarded && !app.link?.client;
}

/** Nobody can sign in on such a till, so anybody may take it off the link. */
function isCutOff({ client }: LanManager): boolean {
  return client !== null && (!client.status().connected || client.incompatible);
}

function restartIfDue(app: AppContext): { restarting: boolean } {
  const link = manager(app);
  const restarting = link.overview().restart_required;
  if (restarting)
    setTimeout(() => void app.shutdown().finally(() => link.platform.restart()), RESTART_AFTER_MS);
  return { restarting };
}
