import { useCallback, useEffect, useRef, useState } from 'react';
import type { OffTheShelf } from '../../../main/services/inventory/counts/records.ts';
import { call } from '../../core/calls.ts';

/** By `stockKey`. That of a product leaves out its variants. */
export type HeldStock = ReadonlyMap<string, number>;

export const stockKey = (productId: number, warehouseId: number, variantId: number | null = null) =>
  `${productId}:${variantId}:${warehouseId}`;

/** The most that one request answers. */
const PRODUCTS = 200;
const PLACES = 20;

type StockAt = {
  held: HeldStock;
  missed: HeldStock;
  offTheShelf: ReadonlyMap<string, OffTheShelf>;
  /** The products that never had any stock. */
  neverStocked: ReadonlySet<number>;
};

const UNKNOWN = { held: null, missed: null, offTheShelf: null, neverStocked: null };

/**
 * What is held of some products in some places, what the counts of the last days have missed there, and what may not be on
 * the shelf. All are null while that is not known.
 */
export function useStockAt(
  productIds: readonly number[],
  warehouseIds: readonly number[],
  variantIds: readonly number[] = [],
) {
  const asked = JSON.stringify([productIds, warehouseIds, variantIds]);
  const [answer, setAnswer] = useState<{ asked: string } & StockAt>();
  const latest = useRef(asked);

  const refresh = useCallback(async () => {
    latest.current = asked;
    const [products, places, variants] = JSON.parse(asked) as [number[], number[], number[]];
    const goods = [
      ...sliced(products, PRODUCTS).map((product_ids) => ({ product_ids })),
      ...sliced(variants, PRODUCTS).map((variant_ids) => ({ product_ids: [], variant_ids })),
    ];
    const requests = goods.flatMap((some) =>
      sliced(places, PLACES).map((warehouse_ids) => call('inventory.stockAt', { ...some, warehouse_ids })),
    );
    // Where it fails, the quantities stay unknown; the main process reckons with its own.
    const rows = await Promise.all(requests).catch(() => null);
    if (!rows || latest.current !== asked) return;
    const byKey = rows
      .flat()
      .map((row) => [stockKey(row.product_id, row.warehouse_id, row.variant_id), row] as const);
    const each = (figure: 'quantity' | 'missed') => new Map(byKey.map(([key, row]) => [key, row[figure]]));
    const neverStocked = new Set(
      rows.flat().flatMap((row) => (row.never_stocked && !row.variant_id ? row.product_id : [])),
    );
    const figures = { held: each('quantity'), missed: each('missed'), offTheShelf: new Map(byKey) };
    setAnswer({ asked, ...figures, neverStocked });
  }, [asked]);
  useEffect(() => {
    void refresh();
  }, [refresh]);

  const { held, missed, offTheShelf, neverStocked } = answer?.asked === asked ? answer : UNKNOWN;
  return { held, missed, offTheShelf, neverStocked, refresh };
}

/**
 * The ref of an input that shows what is held until somebody types. A quantity that arrives after the input took the
 * focus is typed over, not added to; once something is typed, it leaves that alone.
 */
export function useTypedOver(held: number | null, untouched: boolean) {
  const entry = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (held !== null && untouched && document.activeElement === entry.current) entry.current?.select();
  }, [held, untouched]);
  return entry;
}

function sliced<Item>(items: readonly Item[], size: number): Item[][] {
  return Array.from({ length: Math.ceil(items.length / size) }, (_, part) =>
    items.slice(part * size, (part + 1) * size),
  );
}
