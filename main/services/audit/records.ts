/*
 * Types audit entries as their table's rows, and the list's answer as a page.
 */
import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';

export type AuditEntry = Tables['audit_logs'];

export interface AuditAnswers {
  'audit.list': PageResult<AuditEntry>;
}
