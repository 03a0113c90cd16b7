import { longRead } from '../../host/longReads/longRead.ts';
import { serve } from '../../ipc/registry.ts';
import { listAudit } from '../users/auditLog.ts';

export function registerAuditHandlers(): void {
  // A search reads the whole log.
  serve('audit.list', { permission: 'audit.view' }, (ctx, query) =>
    query.search ? longRead(ctx, 'audit.list', query) : listAudit(ctx, query),
  );
}
