import { serve } from '../../ipc/registry.ts';
import { listAudit } from '../users/auditLog.ts';

export function registerAuditHandlers(): void {
  serve('audit.list', { permission: 'audit.view' }, listAudit);
}
