/*
 * Connects the recycle bin's three channels to their functions; purging opens with audit.view
 * because purgeRecord checks the stricter permission itself.
 */
import { after, done, serve } from '../../ipc/registry.ts';
import { listDeleted, purgeRecord, restoreRecord } from './recycleBin.ts';

export function registerRecycleBinHandlers(): void {
  serve('records.deleted', { permission: 'audit.view' }, listDeleted);
  serve('records.restore', { permission: 'settings.manage' }, after(restoreRecord, done));
  serve('records.purge', { permission: 'audit.view' }, after(purgeRecord, done));
}
