import { useQuery } from '../../../core/queries.ts';

/** The bins of a warehouse as the options of a drop-down; none while the warehouse is not known. */
export function useBinOptions(warehouseId: number | undefined) {
  const bins = useQuery('inventory.bins', { warehouseId }, { enabled: warehouseId !== undefined }).data ?? [];
  return bins.map(({ id, zone, code }) => ({ value: id, label: zone ? `${zone} · ${code}` : code }));
}
