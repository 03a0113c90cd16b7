import type { ServiceContext } from '../../../context.ts';
import type { ComponentAssignment } from '../records.ts';

/** Also those of components that have since been switched off or deleted. */
export function employeeComponents(ctx: ServiceContext, userId: number): ComponentAssignment[] {
  return ctx.db
    .prepare<ComponentAssignment>(
      `SELECT a.id, a.component_id, c.name, c.kind, c.calc, a.value, a.starts_on, a.ends_on, a.note
       FROM employee_components a JOIN pay_components c ON c.id = a.component_id
       WHERE a.user_id = ? AND a.deleted_at IS NULL ORDER BY c.sort_order, c.id, a.id`,
    )
    .all(userId);
}
