import { useState } from 'react';
import type { WarehouseRow } from '../../../main/services/inventory/records.ts';
import { PLACE_PERMISSIONS } from '../../../shared/inventory/stockIssues.ts';
import { useApp } from '../../core/app.ts';
import { useQuery } from '../../core/queries.ts';
import { type HeldStock, stockKey, useStockAt } from './stockAt.ts';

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

/** The person's outlet first, then their branch: whoever asks for stock mostly wants it there. */
export function ownPlacesFirst<P extends Place>(places: readonly P[], person: Person): P[] {
  const distance = (place: P) =>
    place.id === person.outlet_id ? 0 : place.branch_id === person.branch_id ? 1 : 2;
  return places.toSorted((a, b) => distance(a) - distance(b));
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
function usePreferredPlace<P extends Place>(places: readonly P[]): P | undefined {
  const person = useApp((app) => app.session);
  return person ? preferredPlace(places, person) : undefined;
}

/**
 * Where the stock of these products is corrected unless somebody chooses another place: the preferred one or, where it has
 * none of them, a place of its branch that has some. Who has counted the kitchen's flour must not add it to the shop.
 */
export function placeToCorrect<P extends Place>(
  places: readonly P[],
  preferred: P | undefined,
  productIds: readonly number[],
  held: HeldStock | null,
): P | undefined {
  const hasSome = ({ id }: P) => productIds.some((product) => held?.get(stockKey(product, id)));
  const ofBranch = places.filter((place) => place.branch_id === preferred?.branch_id);
  return [preferred, ...ofBranch].find((place) => place && hasSome(place)) ?? preferred;
}

/** What each place has of these products, and in which of them their stock is corrected. */
export function useStockToCorrect<P extends Place>(productIds: readonly number[], places: readonly P[]) {
  const preferred = usePreferredPlace(places);
  const stock = useStockAt(
    productIds,
    places.map((place) => place.id),
  );
  // It stays where the correction began, whatever moves meanwhile.
  const [begun, begin] = useState(stock.held);
  if (!begun && stock.held) begin(stock.held);
  return { ...stock, place: placeToCorrect(places, preferred, productIds, begun)?.id ?? null };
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
