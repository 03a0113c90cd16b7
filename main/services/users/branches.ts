/*
 * Lists and saves branches and keeps their warehouses in step with whether the branch is open. A
 * new branch gets a warehouse to sell from. Closing one first makes sure that another branch is
 * open and that nobody is left without one, then hands on the default warehouse and switches off
 * those that are empty. A warehouse that still holds goods outlives its branch until
 * closeIfEmptied is called for it after the last of them were sent away. A save runs in one
 * transaction, so a refusal at any step leaves nothing behind.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import type { BranchRow } from './records.ts';
import { SUPER_ADMINS } from './rights.ts';

/**
 * Closed branches are listed too; only deleted ones are left out.
 */
export function listBranches(ctx: ServiceContext): BranchRow[] {
  return ctx.db
    .prepare<BranchRow>('SELECT * FROM branches WHERE deleted_at IS NULL ORDER BY is_default DESC, name')
    .all();
}

export function saveBranch(ctx: ServiceContext, input: ChannelData<'branches.save'>): number {
  requireUser(ctx);
  // Codes are compared and stored in one form: " apt " becomes "APT". Without is_active the branch
  // counts as open, so closing takes an explicit false.
  const branch = {
    code: input.code.trim().toUpperCase(),
    name: input.name.trim(),
    address: input.address ?? null,
    phone: input.phone ?? null,
    is_active: input.is_active === false ? 0 : 1,
  };
  // Checked after trimming, so a code or name of nothing but spaces is refused as well.
  if (!branch.code || !branch.name) throw invalid(msg('errors.auth.branch_code_name_required'));
  return ctx.db.transaction(() => {
    const business = ctx.db.prepare<{ id: number }>('SELECT id FROM organizations ORDER BY id').get();
    if (!business) throw invalid(msg('errors.auth.organization_not_set_up'));
    const id = input.id ? changeBranch(ctx, input.id, branch) : addBranch(ctx, business.id, branch);
    // Custom fields hang on the branch's id, which a new branch has only now.
    saveValuesForId(ctx, 'branches', id, input.custom_fields, { creating: !input.id });
    return id;
  });
}

type Branch = Pick<BranchRow, 'code' | 'name' | 'address' | 'phone' | 'is_active'>;

function changeBranch(ctx: ServiceContext, id: number, branch: Branch): number {
  const known = ctx.db
    .prepare<BranchRow>('SELECT * FROM branches WHERE id = ? AND deleted_at IS NULL')
    .get(id);
  if (!known) throw notFound(msg('errors.missing.branch'));
  // Only the step from open to closed is checked. Both refusals come before the first write, and
  // the default moves before switchWarehouses runs, because that passes over a default warehouse
  // and would leave it open.
  if (known.is_active && !branch.is_active) {
    refuseLast(ctx, id);
    refuseToStrand(ctx, id);
    moveDefaultWarehouse(ctx, id);
  }
  if (known.is_active !== branch.is_active) switchWarehouses(ctx, id, branch.is_active);
  updateRow(ctx, 'branches', id, branch);
  // "known" still holds the row as it was before the update, which is how moveBusiness can tell a
  // changed address or phone from an old one.
  if (known.is_default) moveBusiness(ctx, known, branch);
  audit(ctx, 'branch.updated', 'branch', id, null, branch);
  return id;
}

/** Papers of the main branch name the business's own address and phone. */
function moveBusiness(ctx: ServiceContext, before: Branch, { address, phone }: Branch): void {
  const business = ctx.db.prepare<{ id: number }>('SELECT id FROM organizations ORDER BY id').get()!;
  // An emptied address or phone does not reach the business, which then keeps the one it has.
  if (address && address !== before.address) updateRow(ctx, 'organizations', business.id, { address });
  if (phone && phone !== before.phone) updateRow(ctx, 'organizations', business.id, { phone });
}

/**
 * The branch in question is left out by its id, since it is still marked active at this point.
 */
function refuseLast({ db }: ServiceContext, branchId: number): void {
  const other = db.prepare('SELECT 1 FROM branches WHERE id <> ? AND is_active = 1 AND deleted_at IS NULL');
  if (!other.get(branchId)) throw invalid(msg('errors.auth.only_branch_in_use'));
}

/** They would go on selling in a branch that is closed, or find no way into another one. */
function refuseToStrand({ db }: ServiceContext, branchId: number): void {
  // Finds active people of this branch who belong to no other open one. Super admins are exempt.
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

/** Where nobody names a warehouse, goods land in a branch that is open from now on. */
function moveDefaultWarehouse(ctx: ServiceContext, closing: number): void {
  const { db } = ctx;
  const former = db
    .prepare<{ id: number }>(
      'SELECT id FROM warehouses WHERE branch_id = ? AND is_default = 1 AND deleted_at IS NULL',
    )
    .get(closing);
  // Prefers the default branch, then a place that sells, then the oldest warehouse; the uuid
  // settles a tie so that the choice is the same each time.
  const next = db
    .prepare<{ id: number }>(
      `SELECT w.id FROM warehouses w JOIN branches b ON b.id = w.branch_id
       WHERE b.id <> ? AND b.is_active = 1 AND b.deleted_at IS NULL AND w.is_active = 1 AND w.deleted_at IS NULL
       ORDER BY b.is_default DESC, w.purpose = 'selling' DESC, w.created_at, w.uuid LIMIT 1`,
    )
    .get(closing);
  // With no default in the closing branch there is nothing to move, and with no open warehouse
  // elsewhere the old default stays.
  if (!former || !next) return;
  // The old mark goes before the new one is set, so two defaults never stand side by side.
  updateRow(ctx, 'warehouses', former.id, { is_default: 0 });
  updateRow(ctx, 'warehouses', next.id, { is_default: 1 });
}

/** What still holds goods or awaits some stays in use until these are transferred. */
const IS_EMPTY = `NOT EXISTS (
  SELECT 1 FROM inventory_levels WHERE warehouse_id = w.id AND quantity <> 0
  UNION ALL SELECT 1 FROM stock_transfers WHERE to_warehouse_id = w.id AND status = 'dispatched' AND deleted_at IS NULL)`;

/**
 * Works both ways. Closing (0) picks the active warehouses that are empty; opening (1) picks every
 * inactive one, whatever it holds. The default warehouse is left alone either way, and the alias w
 * has to stay because IS_EMPTY refers to it. A purchase order that is still open does not count as
 * awaited goods.
 */
function switchWarehouses(ctx: ServiceContext, branchId: number, is_active: number): void {
  const places = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM warehouses w WHERE branch_id = ? AND is_active <> ? AND deleted_at IS NULL AND is_default = 0
         AND (is_active = 0 OR ${IS_EMPTY})`,
    )
    .all(branchId, is_active);
  for (const { id } of places) updateRow(ctx, 'warehouses', id, { is_active });
}

/** Call it once goods were sent away: deliveries would go on landing in a branch that has closed. */
export function closeIfEmptied(ctx: ServiceContext, warehouseId: number): void {
  // In an open branch an empty warehouse stays in use. In a closed one with 18 pieces, sending 10
  // changes nothing, and sending the other 8 switches it off.
  const emptied = ctx.db
    .prepare(
      `SELECT 1 FROM warehouses w JOIN branches b ON b.id = w.branch_id
       WHERE w.id = ? AND b.is_active = 0 AND w.is_active = 1 AND w.is_default = 0 AND ${IS_EMPTY}`,
    )
    .get(warehouseId);
  if (emptied) updateRow(ctx, 'warehouses', warehouseId, { is_active: 0 });
}

/** It begins with a place to sell from. */
function addBranch(ctx: ServiceContext, businessId: number, branch: Branch): number {
  // Neither the branch nor its warehouse starts as the default, so adding one does not change
  // where goods land.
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
