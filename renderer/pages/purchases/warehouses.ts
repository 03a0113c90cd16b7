import { useSettings } from '../../core/app.ts';
import { useWarehouses } from '../../features/stock/index.ts';

export function useSeveralWarehouses(): boolean {
  return useSettings().inventory.warehouses;
}

/** The warehouses that can take a delivery: the default one first, then by name. */
export function useDeliveryPlaces() {
  return (useWarehouses() ?? [])
    .filter(({ is_active }) => is_active)
    .sort((a, b) => b.is_default - a.is_default || a.name.localeCompare(b.name));
}
