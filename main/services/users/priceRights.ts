import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { may } from '../../may.ts';
import { requireApprover } from './supervisors.ts';

/**
 * Whoever writes up work sets its price, and the till then charges it without asking. So what is given away there,
 * below the list price or as a discount, takes the same right as at the till, or a supervisor. What was given before
 * may stay. Answers whoever approved it, if that was needed.
 */
export function requirePriceRight(
  ctx: ServiceContext,
  { given, before = 0, discount = 0 }: { given: number; before?: number; discount?: number },
  authorizedBy: number | null | undefined,
): number | null {
  if (given <= before) return null;
  if (may(ctx, 'sale.discount', 'sale.price_override')) return null;
  const permission = discount > 0 ? 'sale.discount' : 'sale.price_override';
  return requireApprover(ctx, permission, authorizedBy, {
    needed: msg('errors.sales.below_list_price'),
    notAllowed: msg('errors.sales.user_not_allowed_approve_action'),
  }).id;
}
