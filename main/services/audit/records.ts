import type { PageResult } from '../../db/paginate.ts';
import type { Tables } from '../../db/tables.ts';

export type AuditEntry = Tables['audit_logs'];

export interface AuditAnswers {
  'audit.list': PageResult<AuditEntry>;
}
