import type { ServiceContext } from '../../../context.ts';
import { may } from '../../../may.ts';
import { supervises } from '../access.ts';

/** Whether the acting user may set this person goals, start their reviews and keep notes on them. */
export function manages(ctx: ServiceContext, userId: number): boolean {
  return may(ctx, 'performance.manage') || supervises(ctx, userId);
}
