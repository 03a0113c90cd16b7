import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';

/**
 * Writes down who did what, inside the caller's transaction where there is one: what is rolled back leaves no
 * entry. `before` and `after` never hold a password, a PIN or another secret.
 */
export function audit(
  ctx: ServiceContext,
  action: string,
  entity: string | null = null,
  entityId: string | number | null = null,
  before?: unknown,
  after?: unknown,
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
      asJson(before),
      asJson(after),
      ctx.deviceId,
      ctx.branchId,
      now(),
    );
}

function asJson(state: unknown): string | null {
  return state === undefined || state === null ? null : JSON.stringify(state, withoutKeys);
}

/** Many services want their key in the address, as a login or a parameter. More people read this than the settings. */
function withoutKeys(_: string, value: unknown): unknown {
  const url = typeof value === 'string' && /^https?:/i.test(value) ? URL.parse(value) : null;
  return url?.search || url?.username || url?.password ? url.origin + url.pathname : value;
}
