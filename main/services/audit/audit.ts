import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';

/**
 * Writes who did what, in the caller's transaction: an operation that fails leaves no entry. A refusal that must
 * leave one writes it before it refuses. Nothing secret belongs into the two states.
 */
export function audit(
  ctx: ServiceContext,
  action: string,
  entity: string | null = null,
  entityId: string | number | null = null,
  before: unknown = null,
  after: unknown = null,
): void {
  ctx.db
    .prepare(
      `INSERT INTO audit_logs
         (user_id, user_name, action, entity, entity_id, before_json, after_json, device_id, branch_id, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    )
    .run(
      ctx.user?.id,
      ctx.user?.full_name,
      action,
      entity,
      entityId === null ? null : String(entityId),
      json(before),
      json(after),
      ctx.deviceId,
      ctx.branchId,
      now(),
    );
}

function json(state: unknown): string | null {
  return state === null || state === undefined ? null : JSON.stringify(state);
}
