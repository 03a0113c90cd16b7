/*
 * Connects the platform channels to their handlers: reading the status names no permission, while
 * refreshing, saving a choice and testing a connection require that of the owner.
 */
import { OWNER_PERMISSION } from '../../../shared/permissions/catalog.ts';
import { handle } from '../../ipc/registry.ts';
import { refreshPlatform, saveChoice, testConnection } from './platformSettings.ts';

export function registerCloudHandlers(): void {
  const owner = { permission: OWNER_PERMISSION } as const;
  handle('platform.status', {}, ({ cloud }) => cloud.platformStatus());
  handle('platform.refresh', owner, refreshPlatform);
  handle('platform.saveChoice', owner, saveChoice);
  handle('platform.testConnection', owner, testConnection);
}
