/*
 * Loads the modifier menu and turns it into a lookup from a product to its groups.
 */
import { useMemo } from 'react';
import type { ModifierGroup } from '../../../shared/catalogue/modifiers.ts';
import { useQuery } from '../../core/queries.ts';

/** The modifier groups of every product. `ready` tells "no groups" from "not loaded yet". */
export function useModifierMenu(enabled: boolean) {
  const { data, error, refresh } = useQuery('restaurant.modifierMenu', undefined, {
    enabled,
    keepPrevious: true,
  });
  return useMemo(() => {
    // While disabled, `data` is ignored: `groupsFor` gives an empty list, yet `ready` is true.
    const menu = enabled ? data : null;
    const groups = new Map(menu?.groups.map((group) => [group.id, group]));
    return {
      // An id without a group is left out.
      groupsFor: (productId: number): ModifierGroup[] =>
        (menu?.products[productId] ?? []).flatMap((id) => groups.get(id) ?? []),
      refresh,
      ready: !enabled || menu !== null,
      failed: error !== null,
    };
  }, [enabled, data, error, refresh]);
}
