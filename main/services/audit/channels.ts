import { serve } from '../../ipc/registry.ts';
import { listAudit } from './list.ts';

export function registerAuditHandlers(): void {
  serve('audit.list', { permission: 'audit.view' }, listAudit);
}
