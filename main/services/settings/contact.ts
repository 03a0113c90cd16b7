/*
 * Saves the address, phone, email and country of the first organization by id, and passes a new
 * address or phone on to the default branch. It compares the cleaned input with the stored row
 * first, so an unchanged form writes nothing. Where no organization is stored, it answers ok
 * without saving.
 */
import { isDeepStrictEqual } from 'node:util';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';

/** Where the business is reached, as its receipts and letters say it, and so its main branch. */
export function saveContact(ctx: ServiceContext, contact: ChannelData<'business.saveContact'>): { ok: true } {
  const organization = ctx.db
    .prepare<Pick<Tables['organizations'], 'id' | keyof typeof contact>>(
      'SELECT id, address, phone, email, country FROM organizations ORDER BY id LIMIT 1',
    )
    .get();
  if (!organization) return { ok: true };
  const { id, ...before } = organization;
  const { address, phone, email, country } = contact;
  // Blank fields become null, so an empty phone over a stored null counts as no change.
  const after = {
    address: address || null,
    phone: phone || null,
    email: email || null,
    country: country || null,
  };
  if (isDeepStrictEqual({ ...before }, after)) return { ok: true };
  ctx.db.transaction(() => {
    updateRow(ctx, 'organizations', id, after);
    // An email or country that changes alone leaves the branch as it is.
    if (after.address !== before.address || after.phone !== before.phone) moveMainBranch(ctx, after);
    audit(ctx, 'settings.updated', 'organization', id, before, after);
  });
  return { ok: true };
}

function moveMainBranch(
  ctx: ServiceContext,
  { address, phone }: Pick<Tables['branches'], 'address' | 'phone'>,
): void {
  const main = ctx.db.prepare<{ id: number }>('SELECT id FROM branches WHERE is_default = 1').get();
  if (main) updateRow(ctx, 'branches', main.id, { address, phone });
}
