import type { PermissionCode } from '../../../../shared/permissions/catalog.ts';
import type { CartLine } from '../../../../shared/sales/cart.ts';
import type { AppSettings } from '../../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { sellingPlaceId } from '../../inventory/places.ts';
import { getSettings } from '../../settings/settings.ts';
import { requirePermissionOrAuth } from '../approvals.ts';
import type { Promised } from './promised.ts';

export type CheckoutInput = Omit<ChannelData<'sales.checkout'>, 'lines'> & {
  lines: readonly CartLine[];
  /** For callers in the main process: no open shift is needed, and the sale is stored without one. */
  without_shift?: boolean;
};

export type Customer = Tables['customers'];

/** What every step of one checkout knows. */
export type CheckoutRequest = {
  ctx: ServiceContext;
  input: CheckoutInput;
  settings: AppSettings;
  warehouseId: number;
  /** The walk-in customer when nobody else is named. */
  customer: Customer | undefined;
  /** The same, but null for the walk-in customer, who has no account, points or prices of their own. */
  registered: Customer | null;
  promised: Promised;
  /** The cashier answers for what is given away, unless a check relied on a supervisor. */
  givenAwayBy: number;
  /** Refuses unless the cashier, or the request's supervisor, holds the permission. */
  requireRight(permission: PermissionCode, what: string): void;
};

export function newRequest(
  ctx: ServiceContext,
  input: CheckoutInput,
  customer: Customer | undefined,
  promised: Promised,
): CheckoutRequest {
  const request: CheckoutRequest = {
    ctx,
    input,
    settings: getSettings(ctx.db),
    warehouseId: sellingPlaceId(ctx),
    customer,
    registered: customer && !customer.is_walk_in ? customer : null,
    promised,
    givenAwayBy: requireUser(ctx).id,
    requireRight(permission, what) {
      const approver = requirePermissionOrAuth(ctx, permission, input.authorized_by, what);
      if (approver) request.givenAwayBy = approver.id;
    },
  };
  return request;
}
