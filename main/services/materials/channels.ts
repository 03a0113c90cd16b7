/*
 * Binds the channels for materials, rolls and costs to the functions that answer them, and states
 * the permission and module each one needs. The handlers pass on the caller's context with the
 * fields or the whole query that the function takes. Production and atelier have separate
 * permissions here.
 */
import { serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { clientFabrics } from './clientFabrics.ts';
import { listCosts, priceHistory } from './costs.ts';
import { listMaterials, saveMaterial } from './materials.ts';
import { findRoll, listRolls, receiveRoll } from './rolls.ts';

export function registerMaterialHandlers(): void {
  const module = 'production';
  const use = { permission: 'production.use', module } as const;
  const manage = { permission: 'production.manage', module } as const;

  serve('materials.list', use, listMaterials);
  serve('materials.save', manage, (ctx, input) => ({ id: saveMaterial(ctx, input) }));
  serve('materials.receiveRoll', { permission: 'inventory.adjust', module, once: true }, (ctx, input) => ({
    id: receiveRoll(ctx, input),
  }));
  serve('materials.rolls', use, (ctx, { product_id }) => listRolls(ctx, product_id));
  serve('materials.findRoll', use, (ctx, { code }) => findRoll(ctx, code));
  serve('materials.priceHistory', use, (ctx, { product_id }) => priceHistory(ctx, product_id));
  // Batches and orders share one cost query. Batches are read directly, while orders go through
  // `longRead` with their kind as an argument.
  serve('production.costs', manage, (ctx, query) => listCosts(ctx, 'batches', query));

  serve('atelier.clientFabrics', { permission: 'atelier.use', module: 'atelier' }, clientFabrics);
  serve('atelier.costs', { permission: 'atelier.manage', module: 'atelier' }, (ctx, query) =>
    longRead(ctx, 'materials.costs', 'orders', query),
  );
}
