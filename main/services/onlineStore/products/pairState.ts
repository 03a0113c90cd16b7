import {
  pushes,
  type WooFieldRule,
  type WooProductField,
} from '../../../../shared/onlineStore/onlineStore.ts';
import { parseJson } from '../../../json.ts';
import { pick } from '../../../pick.ts';
import { isNumberedSku } from '../../catalogue/codes.ts';
import type { StoreProduct } from '../api/types.ts';
import { normaliseGmt, textOf } from '../api/values.ts';
import { fingerprint, linkByLocal, saveLink, type WooLink } from '../links.ts';
import { ageOf } from '../restoredStore.ts';
import type { StoreRun } from '../run.ts';
import {
  agreedAfter,
  decide,
  type FieldSnapshot,
  takenOnly,
  type WooDecision,
  withoutStoreValue,
  withoutTillValue,
} from './decision.ts';
import type { LocalProduct } from './local.ts';
import { canonLocal, canonRemote, sameText, storeHasValue } from './mapping.ts';
import { agreedElsewhere, agreedOf, editedSince } from './takenOver.ts';

/**
 * What a product's link remembers. The store rewrites some texts and cannot hold some values, so the two sides of a
 * settled field may differ for good. Beside the agreed values, the link therefore keeps a fingerprint of each field
 * on each side as it was last settled, and a field moves again only when one of the two changes.
 */
export type Pair = { local: FieldSnapshot; remote: FieldSnapshot; agreed: FieldSnapshot | null };

/** All of them where none are named. */
export type Settled = readonly WooProductField[] | undefined;

type Fingerprints = { [field in WooProductField]?: string };

export function localSnapshot({ rules }: StoreRun, product: LocalProduct): FieldSnapshot {
  return Object.fromEntries(rules.map(({ field }) => [field, canonLocal(product, field)]));
}

export function remoteSnapshot({ rules, decimals }: StoreRun, product: StoreProduct): FieldSnapshot {
  return Object.fromEntries(rules.map((rule) => [rule.field, canonRemote(product, rule, decimals)]));
}

function fingerprints(run: StoreRun, snapshot: FieldSnapshot, side: 'local' | 'remote'): Fingerprints {
  return Object.fromEntries(
    run.rules.map(({ field, remote, direction }) => {
      // The store lays a description out anew between writing and reading it.
      const reflowed = side === 'remote' && field === 'description';
      const value = reflowed ? String(snapshot[field]).replace(/\s+/g, ' ') : snapshot[field];
      return [field, fingerprint(value, remote, direction)];
    }),
  );
}

/** The fields of one side that are as they were last settled. */
function unchangedFields(
  run: StoreRun,
  link: WooLink | undefined,
  snapshot: FieldSnapshot,
  side: 'local' | 'remote',
) {
  const settled = parseJson(link?.[`${side}_hash`]) as Fingerprints | null | undefined;
  const current = fingerprints(run, snapshot, side);
  return run.rules.map(({ field }) => field).filter((field) => settled?.[field] === current[field]);
}

export function storeCopyIsSettled(run: StoreRun, link: WooLink, product: StoreProduct): boolean {
  return unchangedFields(run, link, remoteSnapshot(run, product), 'remote').length === run.rules.length;
}

export function decidePair(
  run: StoreRun,
  product: LocalProduct,
  stored: StoreProduct,
  link: WooLink | undefined,
): Pair & WooDecision {
  const policy = run.connection.options.conflict_policy;
  const local = localSnapshot(run, product);
  const remote = remoteSnapshot(run, stored);
  const known = link ?? linkByLocal(run, 'product', product.id);
  // Without its link, a pair is settled as a person has decided.
  const isSettled = !link && known !== undefined;
  const isNew = !known;
  const goods = { table: 'products', id: product.id } as const;
  const elsewhere = isSettled ? null : agreedElsewhere(run, goods, link, stored, { local, remote });
  const agreed = elsewhere ? { ...agreedOf(link), ...elsewhere } : agreedOf(link);
  const pair = { local, remote, agreed };
  const edited = link && elsewhere ? editedSince(run, goods, link) : [];
  const tillKept = unchangedFields(run, link, local, 'local').filter((field) => !edited.includes(field));
  const storeKept = unchangedFields(run, link, remote, 'remote');
  // A side that has not changed is the base against which the other one has. A restored store has nothing new.
  const base =
    ageOf(run, link, stored) === 'restored'
      ? remote
      : pair.agreed && { ...pair.agreed, ...only(remote, storeKept), ...only(local, tillKept) };
  // The website may have been down since somebody chose its side. What they have typed at the till after that is newer.
  const typed =
    policy === 'woocommerce' && run.decidedAt ? editedSince(run, goods, { synced_at: run.decidedAt }) : [];
  // Each side goes on with its own code and name: these are on labels here, and people search for those of the website.
  const isKnownByBarcode = isNew && !sameText(textOf(stored.sku), product.sku ?? '');
  const isHiddenByItself = remote.active === false && agreedOf(known)?.active === undefined;
  const rules = run.rules
    .filter(({ field }) => !(tillKept.includes(field) && storeKept.includes(field)))
    .filter(({ field }) => !(field === 'price' && stored.type === 'variable'))
    // A number that the till gave by itself may be another product's in the store, and is on labels here.
    .filter(({ field }) => !(field === 'sku' && isNumberedSku(product.sku) && !remote.sku))
    .filter(({ field }) => !(isKnownByBarcode && (field === 'name' || (field === 'sku' && remote.sku))))
    // Goods for the shop alone are hidden online. Only a change travels, or one side would publish them, or stop selling them.
    .filter(({ field, direction }) => !(field === 'active' && direction === 'both' && isHiddenByItself))
    .map((rule) => (storeHasValue(stored, rule) ? rule : withoutStoreValue(rule, local, base)))
    .map((rule) => withoutTillValue(rule, local, agreedOf(known)))
    // The page that the website's customers read, with its pictures, gives way to no plain text when the two are paired.
    .map((rule) =>
      rule.field === 'description' && remote.description && !known?.local_hash ? takenOnly(rule) : rule,
    )
    .map((rule) => (rule.field === 'price' && product.has_price_rule ? sentOnly(rule) : rule))
    .map((rule) => (typed.includes(rule.field) && rule.direction === 'both' ? sentOnly(rule) : rule));
  const times = { localTime: product.updated_at, remoteTime: normaliseGmt(stored.date_modified_gmt) };
  return { ...pair, ...decide({ local, remote, agreed: base, rules, policy, ...times }) };
}

const sentOnly = (rule: WooFieldRule): WooFieldRule => ({
  ...rule,
  direction: pushes(rule.direction) ? 'push' : 'off',
});

export function only(snapshot: FieldSnapshot, fields: readonly WooProductField[]): FieldSnapshot {
  return Object.fromEntries(fields.map((field) => [field, snapshot[field]]));
}

export function rulesOf(run: StoreRun, fields: readonly WooProductField[]): WooFieldRule[] {
  return run.rules.filter(({ field }) => fields.includes(field));
}

/** The fields that have not moved are not `settled`, such as those of a pair in conflict, or one that the store refuses. */
export function saveProductLink(
  run: StoreRun,
  productId: number,
  stored: StoreProduct,
  { local, remote, agreed }: Pair,
  { settled, ...stock }: { settled?: Settled } & Partial<Pick<WooLink, 'stock_hash' | 'counted_at'>> = {},
): void {
  const link = settled && linkByLocal(run, 'product', productId);
  const settledAs = (snapshot: FieldSnapshot, side: 'local' | 'remote') => {
    const current = fingerprints(run, snapshot, side);
    return settled
      ? { ...(parseJson(link?.[`${side}_hash`]) as Fingerprints), ...pick(current, settled) }
      : current;
  };
  saveLink(run, 'product', productId, stored.id, {
    ...stock,
    ...(stored.type === 'variation' && { remote_parent_id: stored.parent_id ?? null }),
    agreed_json: JSON.stringify(agreedAfter(local, remote, agreed)),
    remote_modified_at: normaliseGmt(stored.date_modified_gmt),
    pushed_stock: stored.stock_quantity ?? null,
    ...(settled?.length !== 0 && {
      local_hash: JSON.stringify(settledAs(local, 'local')),
      remote_hash: JSON.stringify({ ...settledAs(remote, 'remote'), made: stored.date_created_gmt ?? null }),
    }),
  });
}
