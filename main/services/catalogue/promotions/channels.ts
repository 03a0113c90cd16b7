/*
 * Connects the promotion channels to the functions that read and write promotions. Saving and
 * deleting answer with the list read again, while the two channels for the till ask for `pos.use`
 * and name no module.
 */
import { after, serve } from '../../../ipc/registry.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import {
  applicablePromotions,
  deletePromotion,
  exhaustedPromotions,
  listPromotions,
  savePromotion,
} from './promotions.ts';

export function registerPromotionHandlers(): void {
  const manage = { permission: 'promotion.manage', module: 'promotions' } as const;
  const till = { permission: 'pos.use' } as const;

  serve(
    'promotions.list',
    { permission: ['product.view', 'promotion.manage'], module: 'promotions' },
    listPromotions,
  );
  serve('promotions.save', manage, after(savePromotion, listPromotions));
  serve('promotions.delete', manage, after(deletePromotion, listPromotions));

  serve('promotions.applicable', till, (ctx) =>
    moduleEnabled(ctx.db, 'promotions') ? applicablePromotions(ctx) : [],
  );
  // The service gives a Set, and the channel answers an array. Without a sale there is no customer
  // either.
  serve('promotions.exhausted', till, (ctx, sale) => [
    ...exhaustedPromotions(ctx, sale?.customer_id, sale?.idempotency_key),
  ]);
}
