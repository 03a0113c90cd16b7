import { useEffect, useSyncExternalStore } from 'react';
import type { DataChanged } from '../../../main/ipc/events.ts';
import type { ProductUnit } from '../../../main/services/inventory/records.ts';
import { call, onEvent } from '../../core/calls.ts';
import { currentT } from '../../core/language.ts';

/**
 * The units of products, shared by every quantity on the screen: a table of fifty lines asks for them once. When the
 * catalogue changes they are read again, and the old ones serve meanwhile: without its units, a quantity typed in
 * crates would be reported in pieces.
 */
export type UnitsByProduct = ReadonlyMap<number, readonly ProductUnit[]>;

const GATHER_MS = 20;

let held: UnitsByProduct = new Map();
/** The products whose units were read since the last change. */
let current = new Set<number>();
let asked = new Set<number>();
let timer = 0;
const readers = new Set<() => void>();

function hold(next: UnitsByProduct): void {
  held = next;
  for (const reader of readers) reader();
}

function subscribe(reader: () => void): () => void {
  if (readers.size === 0) stopListening = onEvent('event.dataChanged', forgetChanged);
  readers.add(reader);
  return () => {
    readers.delete(reader);
    if (readers.size > 0) return;
    // Nobody hears of changes from now on.
    stopListening();
    held = new Map();
    current = new Set();
  };
}
let stopListening = () => {};

function forgetChanged({ channel = '', tables = [], reason }: DataChanged): void {
  const changed =
    /^(products|productUnits|units)\./.test(channel) ||
    tables.some((table) => /unit|product/.test(table)) ||
    reason === 'lan_reconnected';
  if (changed) forgetUnits();
}

function forgetUnits(): void {
  current = new Set();
  hold(new Map(held));
}

export function useProductUnits(productIds: readonly number[]): UnitsByProduct {
  const units = useSyncExternalStore(subscribe, () => held);
  const wanted = JSON.stringify(productIds);
  useEffect(() => {
    const missing = (JSON.parse(wanted) as number[]).filter(
      (id) => id && !(units.has(id) && current.has(id)) && !asked.has(id),
    );
    if (missing.length === 0) return;
    for (const id of missing) asked.add(id);
    if (!timer) timer = window.setTimeout(fetchAsked, GATHER_MS);
  }, [wanted, units]);
  return units;
}

async function fetchAsked(): Promise<void> {
  const product_ids = [...asked];
  asked = new Set();
  timer = 0;
  // A change that comes before the answer replaces this set, so the products are asked for again.
  const read = current;
  // Where it fails, quantities do without units until they are asked for again.
  const answer = await call('productUnits.for', { product_ids }).catch(() => null);
  if (!answer) return;
  for (const id of product_ids) read.add(id);
  hold(new Map([...held, ...product_ids.map((id) => [id, answer[id] ?? []] as const)]));
}

type NamedUnit = Pick<ProductUnit, 'name'> & Partial<Pick<ProductUnit, 'unit_id' | 'abbreviation'>>;

/** A product without a unit of its own is counted in pieces, for which each language has its own word. */
export function unitName(unit: NamedUnit | null | undefined): string {
  return unit?.unit_id === null ? currentT().t('inventory.units.each') : (unit?.name ?? '');
}

export function unitLabel(unit: NamedUnit | null | undefined): string {
  return unit?.abbreviation || unitName(unit);
}

export type UnitPurpose = 'stock' | 'purchase' | 'issue';

/** The unit that a quantity starts in. */
export function defaultUnit(units: readonly ProductUnit[], purpose: UnitPurpose): ProductUnit | undefined {
  const usual = units.find(
    (unit) =>
      (purpose === 'purchase' && unit.is_purchase_default) || (purpose === 'issue' && unit.is_issue_default),
  );
  return usual ?? units[0];
}
