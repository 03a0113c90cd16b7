/*
 * Connects the restaurant.* channels for modifier groups to the functions in groups.ts. Reading a
 * group list or the menu needs the restaurant module, while changes also need the manage
 * permission.
 */
import { after, serve } from '../../../ipc/registry.ts';
import { deleteGroup, listGroups, menu, reorderGroups, saveGroup, setProductGroups } from './groups.ts';

export function registerModifierHandlers(): void {
  const ask = { module: 'restaurant' } as const;
  const manage = { ...ask, permission: 'restaurant.manage' } as const;
  // Passes on the context alone, so that no second argument can reach listGroups as its product
  // filter.
  const allGroups = (ctx: Parameters<typeof listGroups>[0]) => listGroups(ctx);

  serve('restaurant.modifierGroups', { ...ask, permission: 'restaurant.use' }, (ctx, { product_id }) =>
    listGroups(ctx, { productId: product_id }),
  );
  // Saving, deleting and reordering are each paired with the full list of groups.
  serve('restaurant.saveModifierGroup', manage, after(saveGroup, allGroups));
  serve('restaurant.deleteModifierGroup', manage, after(deleteGroup, allGroups));
  serve('restaurant.saveModifierGroupOrder', manage, after(reorderGroups, allGroups));

  // Every till needs these to sell.
  serve('restaurant.modifierMenu', ask, menu);
  serve('restaurant.productModifierGroups', ask, (ctx, { product_id }) =>
    listGroups(ctx, { productId: product_id }),
  );
  serve('restaurant.setProductModifierGroups', manage, setProductGroups);
}
