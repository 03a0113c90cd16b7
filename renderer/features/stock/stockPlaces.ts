import type { WarehouseRow } from '../../../main/services/inventory/records.ts';
import { PLACE_PERMISSIONS } from '../../../shared/inventory/stockIssues.ts';
import { useApp } from '../../core/app.ts';
import { useQuery } from '../../core/queries.ts';

type Place = Pick<WarehouseRow, 'id' | 'branch_id' | 'purpose' | 'is_default'>;
type Person = { branch_id: number | null; outlet_id?: number | null };

/** Where goods that a person brings in most likely land: their outlet, else a place of their branch. */
export function preferredPlace<P extends Place>(places: readonly P[], person: Person): P | undefined {
  const ofBranch = places.filter((place) => place.branch_id === person.branch_id);
  return (
    places.find((place) => place.id === person.outlet_id) ??
    ofBranch.find((place) => place.is_default) ??
    ofBranch.find((place) => place.purpose === 'selling') ??
    ofBranch[0] ??
    places.find((place) => place.is_default) ??
    places[0]
  );
}

/** Every stock place, the default one first, for people who may see them; null until they are known. */
export function useWarehouses(): WarehouseRow[] | null {
  const visible = useApp(
    (app) => app.moduleOn('inventory') && PLACE_PERMISSIONS.some((permission) => app.can(permission)),
  );
  const { data } = useQuery('inventory.warehouses', undefined, { enabled: visible });
  return visible ? data : NONE;
}

const NONE: WarehouseRow[] = [];

/** Of these places, the one that the signed-in person most likely means: nobody should change another branch's stock by default. */
export function usePreferredPlace<P extends Place>(places: readonly P[]): P | undefined {
  const person = useApp((app) => app.session);
  return person ? preferredPlace(places, person) : undefined;
}

/** The stock places in use, for people who may see them, and the one that the signed-in person most likely means. */
export function useStockPlaces() {
  const places = useWarehouses()?.filter((place) => place.is_active) ?? [];
  return { places, preferred: usePreferredPlace(places) };
}

/** The name of a place, with its branch where there are places of several. */
export function placeName(place: Pick<WarehouseRow, 'name' | 'branch_name'>, withBranch = true): string {
  return withBranch && place.branch_name ? `${place.name} · ${place.branch_name}` : place.name;
}
