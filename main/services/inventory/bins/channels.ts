/*
 * Registers the warehouse channels for bin stock, put-aways and pick lists, all under one
 * permission and one module, and hands each request on to the function that answers it.
 */
import { serve } from '../../../ipc/registry.ts';
import { longRead } from '../../../platform/longReads/longRead.ts';
import { putAway } from './binStock.ts';
import { getPick, listPicks } from './pickLists.ts';
import { pickItem, savePick, setPickStatus } from './picks.ts';

export function registerBinHandlers(): void {
  const use = { permission: 'warehouse.use', module: 'warehouse' } as const;

  serve('warehouse.binStock', use, (ctx, query) => longRead(ctx, 'warehouse.binStock', query));
  serve('warehouse.putaway', use, putAway);
  serve('warehouse.picks', use, listPicks);
  serve('warehouse.getPick', use, (ctx, { id }) => getPick(ctx, id));
  // What savePick gives back goes to getPick as the id, so the caller receives the list as it
  // stands after the change.
  serve('warehouse.savePick', use, (ctx, input) => getPick(ctx, savePick(ctx, input)));
  serve('warehouse.pickItem', use, (ctx, input) => getPick(ctx, pickItem(ctx, input)));
  serve('warehouse.setPickStatus', use, (ctx, input) => getPick(ctx, setPickStatus(ctx, input)));
}
