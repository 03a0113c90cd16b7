/*
 * Serves the audit list to those with permission to view it, handing long reads to longRead and
 * answering others directly.
 */
import { serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { isLongAuditRead, listAudit } from '../users/auditLog.ts';

export function registerAuditHandlers(): void {
  serve('audit.list', { permission: 'audit.view' }, (ctx, query) =>
    isLongAuditRead(ctx, query) ? longRead(ctx, 'audit.list', query) : listAudit(ctx, query),
  );
}
