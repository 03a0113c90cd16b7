import { english } from '../../../../shared/i18n/english.ts';
import { decimalText } from '../../../../shared/money.ts';
import { pulls, pushes } from '../../../../shared/onlineStore/onlineStore.ts';
import { pick } from '../../../pick.ts';
import { hasNumberedSku } from '../../catalogue/variants.ts';
import { logOnce, tellOfProduct } from '../activity.ts';
import { PAGE_SIZE } from '../api/client.ts';
import type { StoreBody, StoreProduct, StoreVariation } from '../api/types.ts';
import { decodeEntities, entriesOf, normaliseGmt, textOf, toMinor } from '../api/values.ts';
import { askForVariants, dropQuestionForVariants } from '../conflicts.ts';
import { deleteVariationLinks, linkByLocal, linkByRemote, saveLink, type WooLink } from '../links.ts';
import { openingCount } from '../orders/openOrders.ts';
import { hearFromOthers, tellOthers } from '../otherComputers.ts';
import { enqueue, recordJob } from '../queue.ts';
import { ageOf } from '../restoredStore.ts';
import type { StoreRun } from '../run.ts';
import { wasMadeWithoutSizes, withoutSizes } from '../tillMark.ts';
import { concernsSku, REFUSAL_DELAY } from './batch.ts';
import { decide, type FieldSnapshot, withoutStoreValue, withoutTillValue } from './decision.ts';
import {
  amountInSize,
  applyRemoteVariation,
  type LocalProduct,
  type LocalVariant,
  loadLocalProduct,
  productBySku,
  variantSkuFromStore,
} from './local.ts';
import {
  attributesOf,
  hasSameAttributes,
  listsOptionsOf,
  sameText,
  sentStock,
  toWooVariation,
  withAttributesOf,
} from './mapping.ts';
import { toTillPrice } from './priceTax.ts';
import { isCountedHere, leaveCountToSizes, openingStock, stockStep } from './stock.ts';
import { agreedHereOrElsewhere, agreedOf } from './takenOver.ts';

/** An update carries the variation's id in its body. The variant's state and `price` are agreed once the store has taken them. */
type Change = { variant: LocalVariant; body: StoreBody; price: number };

/** Where a variation stands for any option, it has none. A size such as 38 may be a number. */
const optionsOf = ({ attributes }: StoreVariation) =>
  entriesOf(attributes)
    .map(({ name, option, ...attribute }) => ({ ...attribute, name: textOf(name), option: textOf(option) }))
    .filter(({ option }) => option !== '');

export const nameOfVariation = ({ id, attributes }: StoreVariation) =>
  entriesOf(attributes)
    .map(({ option }) => decodeEntities(option))
    .join(' / ') || `Variation ${id}`;

export async function storeVariations(run: StoreRun, parent: StoreProduct): Promise<StoreVariation[]> {
  const variations: StoreVariation[] = [];
  for await (const { items } of run.client.eachPage<StoreVariation>(`products/${parent.id}/variations`, {})) {
    for (const item of items) {
      // A variation without a SKU of its own shows its parent's.
      const sku = item.sku === parent.sku ? '' : item.sku;
      variations.push({ ...item, ...(sku !== undefined && { sku }), attributes: optionsOf(item) });
    }
  }
  return variations;
}

/**
 * Each variant's partner: by link, then by a SKU that somebody gave it, then by attributes, since many variations have
 * no SKU of their own. What is certain goes first, so that a guess never takes another variant's partner.
 */
function pairVariations(
  run: StoreRun,
  variants: readonly LocalVariant[],
  variations: readonly StoreVariation[],
): Map<LocalVariant, StoreVariation> {
  const byId = new Map(variations.map((variation) => [variation.id, variation]));
  const bySku = new Map(variations.map((variation) => [textOf(variation.sku).toLowerCase(), variation]));
  const free = new Set(variations);
  const pairs = new Map<LocalVariant, StoreVariation>();
  const finders: ((variant: LocalVariant) => StoreVariation | undefined)[] = [
    ({ id }) => byId.get(linkByLocal(run, 'variation', id)?.remote_id ?? 0),
    ({ name, sku }) => (sku && !hasNumberedSku({ name, sku }) ? bySku.get(sku.toLowerCase()) : undefined),
    (variant) => [...free].find((variation) => hasSameAttributes(variant, variation)),
    (variant) => [...free].find((variation) => listsOptionsOf(variant, variation)),
  ];
  for (const find of finders) {
    for (const variant of variants) {
      const partner = pairs.has(variant) ? undefined : find(variant);
      if (partner && free.delete(partner)) pairs.set(variant, partner);
    }
  }
  return pairs;
}

export const isCountedBySize = (variations: readonly StoreVariation[]) =>
  variations.some(({ manage_stock }) => manage_stock === true);

/**
 * Whether the store sells packs of what the till counts by weight, such as "1 kg" and "5 kg" of its loose rice. They are no sizes
 * in which the till could keep it.
 */
export const arePacksOf = (
  run: StoreRun,
  product: LocalProduct,
  variations: readonly StoreVariation[],
): boolean =>
  variations.length > 0 &&
  isCountedHere(run, product, null) &&
  variations.every((variation) => amountInSize(run.ctx, product.id, nameOfVariation(variation)));

/**
 * Whether the till takes in the variations that it lacks. While it counts a product as a whole and the store has no size
 * in stock, it does not: nobody could sell sizes of which the till has none.
 */
export const takesVariations = (
  run: StoreRun,
  product: LocalProduct,
  variations: readonly StoreVariation[],
) =>
  pulls(run.connection.options.products) &&
  run.connection.options.create_local &&
  !arePacksOf(run, product, variations) &&
  (product.variants.length > 0 ||
    variations.some(
      ({ manage_stock, stock_quantity }) => manage_stock === true && Number(stock_quantity) > 0,
    ) ||
    !isCountedHere(run, product, null));

/**
 * A new product is in the store seconds after it is saved here, and only then gets its sizes. From the first one on, the store
 * sells it by size too. What the shop itself sells there as a whole stays so.
 */
export async function soldBySize(
  run: StoreRun,
  { variants }: LocalProduct,
  stored: StoreProduct,
): Promise<StoreProduct> {
  const isDue = stored.type === 'simple' && variants.length > 0 && wasMadeWithoutSizes(stored);
  if (!isDue || !mayCreate(run)) return stored;
  const attributes = withAttributesOf(variants, entriesOf(stored.attributes));
  const change = { type: 'variable', manage_stock: false, attributes };
  const body = { ...change, meta_data: [withoutSizes(false)] };
  const answer = await run.client.put(`products/${stored.id}`, body).catch(run.client.nullUnlessDown);
  return answer ? { ...stored, ...change, stock_quantity: null } : stored;
}

/**
 * Keeps a product's variants and its store variations in step. Price, stock and whether one is for sale travel; nothing
 * is deleted.
 */
export async function syncVariations(
  run: StoreRun,
  product: LocalProduct,
  parent: StoreProduct,
  variations: readonly StoreVariation[],
): Promise<void> {
  if (parent.type !== 'variable') {
    if (product.variants.length === 0) return;
    // Its sizes went when somebody made it a simple one. They are made again once it is sold by size.
    deleteVariationLinks(run, parent.id);
    const message = english('errors.stored.store_product_simple', { name: product.name });
    const pair = { entity: 'product', local_id: product.id, remote_id: parent.id };
    logOnce(run.ctx, run.connection.id, {
      ...pair,
      level: 'warn',
      event: 'variation.type_mismatch',
      message,
    });
    if (mayCreate(run) && askForVariants(run.ctx, run.connection.id, { ...pair, label: product.name }))
      tellOfProduct(run.ctx, run.connection.id, message);
    return;
  }
  dropQuestionForVariants(run.ctx, run.connection.id, { local_id: product.id, remote_id: parent.id });
  if (arePacksOf(run, product, variations)) return tellOfPacks(run, product, parent);
  const pairs = pairVariations(run, product.variants, variations);
  const matched = new Set(pairs.values());
  const unpaired = product.variants.filter((variant) => !pairs.has(variant));
  const deleted = unpaired.filter((variant) => wasDeletedThere(run, variant, parent));
  tellOfDeleted(run, product, deleted);
  const missing = unpaired.filter((variant) => !deleted.includes(variant));
  const unknown = variations.filter(
    (variation) => !matched.has(variation) && !linkByRemote(run, 'variation', variation.id),
  );
  const isNew = !product.variants.some(({ id }) => linkByLocal(run, 'variation', id));
  const isUnlike = missing.length > 0 && unknown.length > 0 && (isNew || wasUnlike(run, product));
  if (isUnlike) tellOfOtherNames(run, product, parent, missing, unknown);
  const updates: Change[] = [];
  for (const [stored, partner] of pairs) {
    await run.yieldToTill();
    const { variant, body, price } = await reconcileVariant(run, product, stored, partner);
    if (Object.keys(body).length > 0) updates.push({ variant, price, body: { ...body, id: partner.id } });
    else saveVariationLink(run, variant, parent, partner, price);
  }

  // The store may refuse what a new size needs, and still has to know how many of the others are left.
  await sendChanges(run, product, parent, updates);
  if (isUnlike) return;
  if (mayCreate(run)) await sendChanges(run, product, parent, await creates(run, product, parent, missing));

  if (product.is_deleted || !takesVariations(run, product, variations)) return;
  if (unknown.length === 0 || !(await hearFromOthers(run, unknown[0]!))) return;
  const heardOf = loadLocalProduct(run, product.id)!;
  if (heardOf.variants.length > product.variants.length)
    return syncVariations(run, heardOf, parent, variations);
  let isCountedAsWhole = product.variants.length === 0 && product.stock !== 0;
  for (const variation of unknown) {
    await run.yieldToTill();
    const opening_stock = variation.manage_stock === true ? await openingCount(run, variation) : null;
    run.ctx.db.transaction(() => {
      const isCreated = createVariant(run, product, parent, variation, opening_stock);
      if (isCreated && isCountedAsWhole) leaveCountToSizes(run, product, parent);
      isCountedAsWhole &&= !isCreated;
    });
  }
}

/** Keeps a variant in step that the store sells as a product of its own. No other product hides it there. */
export async function syncSizeAlone(
  run: StoreRun,
  product: LocalProduct,
  variantId: number,
  stored: StoreProduct,
): Promise<void> {
  const variant = product.variants.find(({ id }) => id === variantId);
  if (!variant) return;
  const { attributes: _, ...partner } = stored;
  const change = await reconcileVariant(run, product, variant, partner, true);
  if (Object.keys(change.body).length === 0)
    saveVariationLink(run, change.variant, null, partner, change.price);
  else await sendChanges(run, product, null, [{ ...change, body: { ...change.body, id: stored.id } }]);
}

/** Whether somebody deleted this size in the store. A store that was restored from a backup has only lost it. */
const wasDeletedThere = (run: StoreRun, { id }: LocalVariant, parent: StoreProduct) =>
  !run.connection.cursors.restored && linkByLocal(run, 'variation', id)?.remote_parent_id === parent.id;

/** Made again, they would be for sale again. One that the shop adds there itself is paired by its name. */
function tellOfDeleted(run: StoreRun, { name }: LocalProduct, deleted: readonly LocalVariant[]): void {
  for (const { id, name: variant } of deleted) {
    const message = english('errors.stored.store_variation_deleted', { name, variant });
    const event = { event: 'variation.deleted', entity: 'variation', local_id: id } as const;
    logOnce(run.ctx, run.connection.id, { ...event, message });
  }
}

const UNLIKE = 'variation.unlike';

/** Somebody gives them the same names one after the other. */
const wasUnlike = ({ ctx, connection }: StoreRun, { id }: LocalProduct) =>
  ctx.db
    .prepare('SELECT 1 FROM woo_events WHERE connection_id = ? AND event = ? AND local_id = ?')
    .get(connection.id, UNLIKE, id) !== undefined;

/**
 * When a product is paired, either side may have sizes that the other lacks, or has under other names, such as "Small" and "S".
 * Taken for others, these would be there twice, with their stock.
 */
function tellOfOtherNames(
  run: StoreRun,
  product: LocalProduct,
  parent: StoreProduct,
  variants: readonly LocalVariant[],
  variations: readonly StoreVariation[],
): void {
  const message = english('errors.stored.store_variations_unlike', {
    name: product.name,
    here: variants.map(({ name }) => name).join(', '),
    there: variations.map(nameOfVariation).join(', '),
  });
  const pair = { entity: 'product', local_id: product.id, remote_id: parent.id };
  logOnce(run.ctx, run.connection.id, { ...pair, level: 'warn', event: UNLIKE, message });
  tellOfProduct(run.ctx, run.connection.id, message);
}

function tellOfPacks(run: StoreRun, { id, name }: LocalProduct, parent: StoreProduct): void {
  const message = english('errors.stored.store_product_packs', { name });
  const pair = { entity: 'product', local_id: id, remote_id: parent.id };
  const event = { ...pair, level: 'warn', event: 'product.packs', message } as const;
  if (logOnce(run.ctx, run.connection.id, event)) tellOfProduct(run.ctx, run.connection.id, message);
}

function priceRule({ rules }: StoreRun) {
  const direction = rules.find(({ field }) => field === 'price')?.direction ?? 'off';
  return { field: 'price', remote: 'regular_price', direction } as const;
}

const mayCreate = (run: StoreRun) => run.connection.options.create_remote && pushes(priceRule(run).direction);

const sendsActive = ({ rules }: StoreRun) =>
  rules.some(({ field, direction }) => field === 'active' && pushes(direction));

/** Takes the store's price in, or returns what to send. A price of 0 means none here, and never travels. */
async function reconcileVariant(
  run: StoreRun,
  product: LocalProduct,
  variant: LocalVariant,
  partner: StoreVariation,
  isAlone = false,
): Promise<Change> {
  const { conflict_policy } = run.connection.options;
  const remote = { price: toMinor(partner.regular_price, run.decimals) };
  const atTill = (price: number) => toTillPrice(run, price, product);
  // Without its tax, a price may stand for two that differ by a cent with it.
  const isSame = atTill(remote.price) === atTill(variant.selling_price);
  const local = { price: isSame ? remote.price : variant.selling_price };
  const link = linkByLocal(run, 'variation', variant.id);
  const goods = { table: 'product_variants', id: variant.id } as const;
  const agreed: FieldSnapshot | null =
    ageOf(run, link, partner) === 'restored'
      ? { ...remote, active: partner.status !== 'private' }
      : agreedHereOrElsewhere(run, goods, link, partner, { local, remote });
  const { push, pull } = decide({
    local,
    remote,
    agreed,
    policy: conflict_policy === 'manual' ? 'core' : conflict_policy,
    rules: [
      remote.price > 0
        ? withoutTillValue(priceRule(run), local, agreedOf(link))
        : withoutStoreValue(priceRule(run), local, agreed),
    ],
    localTime: product.updated_at,
    remoteTime: normaliseGmt(partner.date_modified_gmt),
  });
  // Only a change travels: a variation that came without a price is switched off here by itself.
  const isOffered = (isActive: boolean) => isActive && (!isAlone || product.is_active);
  const isSwitched = agreed?.active !== undefined && agreed.active !== isOffered(variant.is_active);
  let { is_active } = variant;
  if (pull.length > 0) {
    const kept = pick(variant, ['sku', 'name', 'attributes']);
    // One that came without a price was not for sale until now.
    is_active ||= local.price === 0 && partner.status !== 'private';
    applyRemoteVariation(run.ctx, product.id, variant.id, {
      ...kept,
      is_active,
      selling_price: priceOfSize(run, product, remote.price),
    });
  }
  const { stock, change } = await stockStep(run, product, variant, partner, link);
  const body = {
    ...(push.length > 0 && local.price > 0 && { regular_price: decimalText(local.price, run.decimals) }),
    ...(isSwitched && sendsActive(run) && { status: isOffered(is_active) ? 'publish' : 'private' }),
    ...change,
  };
  return {
    variant: { ...variant, stock, is_active: isOffered(is_active) },
    body,
    price: pull.length > 0 ? remote.price : local.price,
  };
}

/** One that costs as much as its product has no price of its own, and follows it. */
const priceOfSize = (run: StoreRun, product: LocalProduct, price: number) =>
  price === product.selling_price ? 0 : toTillPrice(run, price, product);

function createVariant(
  run: StoreRun,
  product: LocalProduct,
  parent: StoreProduct,
  variation: StoreVariation,
  opening_stock: number | null,
): boolean {
  const holder = productBySku(run.ctx, variation, product.name);
  // A variant stays with its product: its stock and its sales are booked there.
  if (holder && holder.product_id !== product.id) return false;
  const attributes = entriesOf(variation.attributes).map(({ name, option }) =>
    [name, option].map(decodeEntities),
  );
  const price = toMinor(variation.regular_price, run.decimals);
  const is_active = variation.status !== 'private' && (price > 0 || product.selling_price > 0);
  const id = applyRemoteVariation(run.ctx, product.id, null, {
    sku: variantSkuFromStore(run.ctx, product, variation),
    name: nameOfVariation(variation),
    attributes: Object.fromEntries(attributes),
    selling_price: priceOfSize(run, product, price),
    is_active,
    opening_stock: opening_stock ?? 0,
  });
  saveVariationLink(
    run,
    { id, is_active },
    parent,
    variation,
    price || product.selling_price,
    opening_stock === null ? {} : { counted_at: variation.answered_at ?? null },
  );
  return true;
}

/** The store silently drops an attribute that the parent lacks, so the parent gets the new ones first. */
async function creates(
  run: StoreRun,
  product: LocalProduct,
  parent: StoreProduct,
  variants: LocalVariant[],
): Promise<Change[]> {
  const present = entriesOf(parent.attributes);
  const attributes = withAttributesOf(variants, present);
  if (JSON.stringify(attributes) !== JSON.stringify(present)) {
    await run.client.put(`products/${parent.id}`, { attributes });
  }
  const [clear, unclear] = [true, false].map((isClear) =>
    variants.filter((variant) => (attributesOf(variant, attributes) !== null) === isClear),
  ) as [LocalVariant[], LocalVariant[]];
  const chosen = attributes.filter(({ variation }) => variation);
  for (const { id, name: variant } of unclear) {
    const message = english('errors.stored.store_variation_unclear', {
      variant,
      name: product.name,
      attributes: chosen.map(({ name }) => decodeEntities(name)).join(' / '),
      example: chosen.map(({ options }) => decodeEntities(textOf(options[0]))).join(' / '),
    });
    const event = { level: 'warn', event: 'variation.unclear', entity: 'variation', local_id: id } as const;
    logOnce(run.ctx, run.connection.id, { ...event, message });
  }
  const changes: Change[] = [];
  const ids = clear.map(({ id }) => id);
  const known = await tellOthers(run, 'product_variants', ids);
  for (const variant of clear.filter(({ id }) => known.includes(id))) {
    const stock = await openingStock(run, product, variant);
    const body = { ...toWooVariation(variant, attributes, run.decimals), ...stock };
    changes.push({ variant, price: variant.selling_price, body });
  }
  return changes;
}

/** Without a parent, they are products of their own there. */
async function sendChanges(
  run: StoreRun,
  product: LocalProduct,
  parent: StoreProduct | null,
  changes: Change[],
) {
  const path = parent ? `products/${parent.id}/variations` : 'products';
  while (changes.length > 0) {
    const { create = [], update = [] } = Object.groupBy(changes.splice(0, PAGE_SIZE), ({ body }) =>
      body.id ? 'update' : 'create',
    );
    const answer = await run.client.batch<StoreVariation>(path, {
      create: create.map(({ body }) => body),
      update: update.map(({ body }) => body),
    });
    const answered = [
      ...create.map((change, index) => ({ ...change, stored: answer.create?.[index] })),
      ...update.map((change, index) => ({ ...change, stored: answer.update?.[index] })),
    ];
    // One that was made although its answer was lost has its own code there, and is paired by it next time.
    const isRefused = answered.some(({ stored }) => concernsSku(stored?.error));
    const present = isRefused && parent ? await storeVariations(run, parent) : [];
    const isThere = (sku: unknown) =>
      present.some((variation) => sameText(textOf(variation.sku), String(sku)));
    run.ctx.db.transaction(() => {
      for (const { variant, body, price, stored } of answered) {
        if (stored?.id && !stored.error) {
          const sent = sentStock(body, stored);
          saveVariationLink(run, variant, parent, stored, price, sent);
          continue;
        }
        if (body.sku && concernsSku(stored?.error) && !isThere(body.sku)) {
          // Something else has the code there. The variation does without: its attributes tell which one it is.
          changes.push({ variant, price, body: { ...body, sku: '' } });
          continue;
        }
        const message = `The website refused variation "${variant.name}": ${stored?.error?.message ?? 'no answer'}`;
        run.log({
          level: 'warn',
          event: 'variation.refused',
          entity: 'variation',
          local_id: variant.id,
          message,
        });
        enqueue(run.ctx, run.connection.id, {
          ...recordJob('push_product', product.id),
          delay_ms: REFUSAL_DELAY,
        });
      }
    });
  }
}

function saveVariationLink(
  run: StoreRun,
  { id, is_active }: Pick<LocalVariant, 'id' | 'is_active'>,
  parent: StoreProduct | null,
  stored: StoreVariation,
  price: number,
  stock: Partial<Pick<WooLink, 'stock_hash' | 'counted_at'>> = {},
) {
  saveLink(run, 'variation', id, stored.id, {
    ...stock,
    remote_parent_id: parent?.id ?? null,
    // While prices don't travel, nothing is agreed.
    agreed_json: JSON.stringify({ ...(priceRule(run).direction !== 'off' && { price }), active: is_active }),
    remote_modified_at: normaliseGmt(stored.date_modified_gmt),
    pushed_stock: stored.stock_quantity ?? null,
  });
}
