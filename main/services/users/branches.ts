import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import type { BranchRow } from './records.ts';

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
  const known = ctx.db.prepare('SELECT 1 FROM branches WHERE id = ? AND deleted_at IS NULL').get(id);
  if (!known) throw notFound(msg('errors.missing.branch'));
  updateRow(ctx, 'branches', id, branch);
  audit(ctx, 'branch.updated', 'branch', id, null, branch);
  return id;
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
