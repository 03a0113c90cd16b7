import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import type { BranchRow } from './records.ts';
import { SUPER_ADMINS } from './rights.ts';

export function listBranches(ctx: ServiceContext): BranchRow[] {
  return ctx.db
    .prepare<BranchRow>('SELECT * FROM branches WHERE deleted_at IS NULL ORDER BY is_default DESC, name')
    .all();
}

export function saveBranch(ctx: ServiceContext, input: ChannelData<'branches.save'>): number {
  requireUser(ctx);
  const branch = {
    code: input.code.trim().toUpperCase(),
    name: input.name.trim(),
    address: input.address ?? null,
    phone: input.phone ?? null,
    is_active: input.is_active === false ? 0 : 1,
  };
  if (!branch.code || !branch.name) throw invalid(msg('errors.auth.branch_code_name_required'));
  return ctx.db.transaction(() => {
    const business = ctx.db.prepare<{ id: number }>('SELECT id FROM organizations ORDER BY id').get();
    if (!business) throw invalid(msg('errors.auth.organization_not_set_up'));
    const id = input.id ? changeBranch(ctx, input.id, branch) : addBranch(ctx, business.id, branch);
    saveValuesForId(ctx, 'branches', id, input.custom_fields, { creating: !input.id });
    return id;
  });
}

type Branch = Pick<BranchRow, 'code' | 'name' | 'address' | 'phone' | 'is_active'>;

function changeBranch(ctx: ServiceContext, id: number, branch: Branch): number {
  const known = ctx.db
    .prepare<{ is_active: number }>('SELECT is_active FROM branches WHERE id = ? AND deleted_at IS NULL')
    .get(id);
  if (!known) throw notFound(msg('errors.missing.branch'));
  if (known.is_active && !branch.is_active) refuseToStrand(ctx, id);
  if (known.is_active !== branch.is_active) switchWarehouses(ctx, id, branch.is_active);
  updateRow(ctx, 'branches', id, branch);
  audit(ctx, 'branch.updated', 'branch', id, null, branch);
  return id;
}

/** They would go on selling in a branch that is closed, or find no way into another one. */
function refuseToStrand({ db }: ServiceContext, branchId: number): void {
  const people = db
    .prepare<{ full_name: string }>(
      `SELECT full_name FROM users u JOIN user_branches ub ON ub.user_id = u.id
       WHERE ub.branch_id = ? AND u.is_active = 1 AND u.deleted_at IS NULL AND u.id NOT IN (${SUPER_ADMINS})
         AND NOT EXISTS (
         SELECT 1 FROM user_branches other JOIN branches b ON b.id = other.branch_id
         WHERE other.user_id = u.id AND b.id <> ub.branch_id AND b.is_active = 1 AND b.deleted_at IS NULL)
       ORDER BY full_name`,
    )
    .all(branchId);
  if (people.length === 0) return;
  const names = people.map(({ full_name }) => full_name).join(', ');
  throw invalid(msg('errors.auth.people_only_in_branch', { names }));
}

/** What still holds goods or awaits some stays in use, so that they can be transferred. */
function switchWarehouses(ctx: ServiceContext, branchId: number, is_active: number): void {
  const places = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM warehouses w WHERE branch_id = ? AND is_active <> ? AND deleted_at IS NULL AND is_default = 0
         AND (is_active = 0 OR NOT EXISTS (
           SELECT 1 FROM inventory_levels WHERE warehouse_id = w.id AND quantity <> 0
           UNION ALL SELECT 1 FROM stock_transfers t WHERE w.id IN (t.from_warehouse_id, t.to_warehouse_id)
             AND t.status = 'dispatched' AND t.deleted_at IS NULL))`,
    )
    .all(branchId, is_active);
  for (const { id } of places) updateRow(ctx, 'warehouses', id, { is_active });
}

/** It begins with a place to sell from. */
function addBranch(ctx: ServiceContext, businessId: number, branch: Branch): number {
  const id = insertRow(ctx, 'branches', { ...branch, organization_id: businessId, is_default: 0 });
  insertRow(ctx, 'warehouses', {
    branch_id: id,
    code: `${branch.code}-MAIN`,
    name: `${branch.name} Store`,
    is_default: 0,
    is_active: 1,
    purpose: 'selling',
  });
  audit(ctx, 'branch.created', 'branch', id, null, branch);
  return id;
}
