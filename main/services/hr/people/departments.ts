/*
 * Lists, saves and removes departments. One save call serves three cases: no id inserts, an id
 * updates, and an id with the remove flag soft-deletes. Each runs in one transaction with its
 * audit entry, and a removal relies on the head count that the list query works out.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { optionalText } from '../input.ts';
import type { Department } from '../records.ts';

export function listDepartments(ctx: ServiceContext): Department[] {
  // Counts people from undeleted profiles of undeleted users who have not left. IS NOT also counts
  // a profile whose status is null, which <> would drop.
  return ctx.db
    .prepare<Department>(
      `SELECT d.id, d.name, d.code, d.head_user_id, head.full_name AS head_name, d.parent_id, d.is_active,
         COALESCE(staff.people, 0) AS people
       FROM departments d LEFT JOIN users head ON head.id = d.head_user_id
       LEFT JOIN (SELECT w.department_id, COUNT(*) AS people FROM worker_profiles w JOIN users u ON u.id = w.user_id
                  WHERE w.deleted_at IS NULL AND w.status IS NOT 'left' AND u.deleted_at IS NULL GROUP BY 1) staff
         ON staff.department_id = d.id
       WHERE d.deleted_at IS NULL ORDER BY d.name COLLATE NOCASE`,
    )
    .all();
}

export function saveDepartment(ctx: ServiceContext, input: ChannelData<'hr.saveDepartment'>): number {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const stored = input.id
      ? requireRow(ctx, 'departments', input.id, msg('errors.missing.department'))
      : undefined;
    // Comes before the checks of the name, so a removal may send an empty one.
    if (stored && input.remove) return removeDepartment(ctx, stored.id);

    const name = optionalText(input.name, 120);
    if (!name) throw invalid(msg('errors.hr.name_the_department'), { field: 'name' });
    if (stored && input.parent_id === stored.id)
      throw invalid(msg('errors.hr.department_not_its_own_parent'));
    // With no stored id the condition becomes IS NOT NULL, so a new department is compared with
    // every undeleted one.
    const others = ctx.db
      .prepare<{ name: string }>('SELECT name FROM departments WHERE deleted_at IS NULL AND id IS NOT ?')
      .all(stored?.id);
    // Compared here because SQLite folds only ASCII letters by itself: "Économat" and "économat"
    // must clash.
    if (others.some((other) => other.name.toLowerCase() === name.toLowerCase())) {
      throw invalid(msg('errors.hr.department_exists', { name }), { field: 'name' });
    }
    assertLink(ctx, 'users', input.head_user_id, stored?.head_user_id, msg('errors.missing.person'));
    assertLink(ctx, 'departments', input.parent_id, stored?.parent_id, msg('errors.missing.department'));

    // Fields left out are not kept from the stored row: a missing head or parent becomes null, and
    // a missing is_active means active.
    const values = {
      name,
      code: optionalText(input.code, 20),
      head_user_id: input.head_user_id ?? null,
      parent_id: input.parent_id ?? null,
      is_active: input.is_active === false ? 0 : 1,
    };
    if (stored) updateRow(ctx, 'departments', stored.id, values);
    const id = stored?.id ?? insertRow(ctx, 'departments', values);
    audit(ctx, 'hr.department_saved', 'department', id, null, values);
    return id;
  });
}

function removeDepartment(ctx: ServiceContext, id: number): number {
  // Those who have left do not count, so a department with only former staff can be removed.
  const count = listDepartments(ctx).find((department) => department.id === id)?.people;
  if (count) throw invalid(msg('errors.hr.department_has_people', { count }));
  updateRow(ctx, 'departments', id, { deleted_at: now() });
  audit(ctx, 'hr.department_removed', 'department', id);
  return id;
}
