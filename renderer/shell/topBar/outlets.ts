import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { readPreference, savePreference } from '../../core/preferences.ts';

const keyOf = (branchId: number) => `zorvaline.outlet.${branchId}`;

/** The outlet that this device last sold for in a branch. */
export function rememberedOutlet(branchId: number): number | null {
  return Number(readPreference(keyOf(branchId))) || null;
}

/** Sells for another outlet of the branch from now on, also the next time on this device. */
export async function switchOutlet(outletId: number): Promise<void> {
  const business = await call('auth.switchOutlet', { outlet_id: outletId });
  useApp.getState().applyBootstrap(business);
  const branchId = business.session?.branch_id;
  if (branchId) savePreference(keyOf(branchId), String(outletId));
}
