import { english } from '../../../../shared/i18n/english.ts';
import { pulls, type WooProductField } from '../../../../shared/onlineStore/onlineStore.ts';
import { findRow, updateRow } from '../../../db/rows.ts';
import { AppError } from '../../../errors.ts';
import {
  deletedProductWithSku,
  isNumberedSku,
  isSkuFree,
  takeSkuFromDeleted,
} from '../../catalogue/codes.ts';
import { logOnce, tellOfMissingCost, tellOfProduct } from '../activity.ts';
import { nullOn } from '../api/errors.ts';
import type { StoreProduct, StoreVariation } from '../api/types.ts';
import { decodeEntities, normaliseGmt, textOf } from '../api/values.ts';
import { hasOpenConflict, hasPendingDecision, openConflict } from '../conflicts.ts';
import { deleteLink, linkByLocal, linkByRemote, linkOfGoods, takeInOnce, type WooLink } from '../links.ts';
import { openingCount } from '../orders/openOrders.ts';
import { hearFromOthers } from '../otherComputers.ts';
import type { KeptSide } from '../records.ts';
import { ageOf, isOtherProduct, unlinkFromOthers } from '../restoredStore.ts';
import type { StoreRun } from '../run.ts';
import { uuidFromStore } from '../tillMark.ts';
import { WooProductBatch } from './batch.ts';
import { categoriesWith, remoteCategory, takeCategoryName } from './categories.ts';
import {
  createFromStore,
  deletedPartner,
  type LocalProduct,
  loadLocalProduct,
  mayGoByName,
  mayPairWith,
  productBySku,
  productWithUuid,
  sharePriceOfSizes,
  skuFromStore,
  unlinkedProductNamed,
  unlinkedProductOfSize,
  unlinkedProductsNamed,
  updateFromStore,
  type VariantHolder,
  variantNamed,
} from './local.ts';
import { asSizeOf, storeProductsWithSku } from './lookUp.ts';
import { fromWooProduct, losesFormat, sameText, toWooProduct } from './mapping.ts';
import {
  decidePair,
  localSnapshot,
  only,
  type Pair,
  remoteSnapshot,
  rulesOf,
  saveProductLink,
  storeCopyIsSettled,
} from './pairState.ts';
import { differingRates, learnPriceTax, storePricesIncludeTax, taxAtTill, toTillPrice } from './priceTax.ts';
import { stockStep } from './stock.ts';
import { agreedOf } from './takenOver.ts';
import { noteUnclearSizes, unclearSizes } from './unclearSizes.ts';
import {
  arePacksOf,
  isCountedBySize,
  nameOfVariation,
  soldBySize,
  storeVariations,
  syncSizeAlone,
  syncVariations,
  takesVariations,
} from './variations.ts';

/** Grouped and external products, and variations, have no partner at the till. */
export const isSynced = ({ type }: StoreProduct) => type === 'simple' || type === 'variable';

/**
 * Most new goods of a website begin as a copy of others, with their stock. That of a draft is nobody's until it is published, unless
 * a till has made it.
 */
export const isInTheMaking = (stored: StoreProduct) =>
  ['draft', 'pending'].includes(stored.status ?? '') &&
  !uuidFromStore(stored, decodeEntities(textOf(stored.name)));

/** Finds or creates the till's partner of a store product and brings the two in step. Returns the partner's id. */
export async function reconcileRemote(
  run: StoreRun,
  stored: StoreProduct,
  batch: WooProductBatch,
): Promise<number | null> {
  if (!isSynced(stored)) return null;
  const link = linkByRemote(run, 'product', stored.id);
  // It must not undo newer work.
  if (link && ageOf(run, link, stored) === 'outdated') return link.local_id;

  const variant = link ? undefined : variantSoldAlone(run, stored);
  if (variant) {
    const product = loadLocalProduct(run, variant.product_id);
    if (product) await syncSizeAlone(run, product, variant.variant_id, stored);
    // Its other sizes are still to be sent.
    return null;
  }

  if (await hasUnclearSizes(run, stored, link)) return null;
  let id = link?.local_id ?? (await unlinkedPartner(run, stored, batch));
  let variations: StoreVariation[] = [];
  if (!id && (isInTheMaking(stored) || isCopy(run, stored))) return null;
  if (!id) {
    const { sizes, apart } = await sizesOf(run, stored);
    if (!takesNewProducts(run)) return null;
    if (apart > 0) {
      await createSizesAlone(run, stored, sizes);
      return null;
    }
    variations = sizes;
    if (!(await hearFromOthers(run, stored))) return null;
    id = await unlinkedPartner(run, stored, batch);
  }
  if (!id) return createLocal(run, stored, variations);
  const product = loadLocalProduct(run, id);
  if (!product) return null;
  await reconcilePair(run, product, stored, link, batch);
  return id;
}

/**
 * A website in several languages has each product once in each, with the same SKU. The till has the first one it met for its partner,
 * and the orders of all take its goods.
 */
const isCopy = ({ ctx }: StoreRun, { sku }: StoreProduct) =>
  !isNumberedSku(sku) && !isSkuFree(ctx, textOf(sku)) && !deletedProductWithSku(ctx, textOf(sku));

const takesNewProducts = ({ connection: { options } }: StoreRun) =>
  options.create_local && pulls(options.products);

/** What waits in the batch has found its partner, which is linked once the store has answered. */
async function unlinkedPartner(
  run: StoreRun,
  stored: StoreProduct,
  batch: WooProductBatch,
): Promise<number | null> {
  const id = await findPartner(run, stored);
  if (!id || !batch.holds(id)) return id;
  await batch.flush();
  return findPartner(run, stored);
}

/** By the uuid that it has got at a till, by its SKU, or by its name where one of the two has no SKU that somebody gave it. */
async function findPartner(
  run: StoreRun,
  stored: StoreProduct,
  isKnown = isKnownBySku,
): Promise<number | null> {
  const { name } = stored;
  const known = productWithUuid(run.ctx, uuidFromStore(stored, decodeEntities(textOf(stored.name))));
  if (known && !known.deleted_at && !linkByLocal(run, 'product', known.id)) return known.id;
  const holder = productBySku(run.ctx, stored, name);
  if (!holder) {
    const named = unlinkedProductNamed(run, stored);
    return named && !(await isKnown(run, named)) ? named.id : deletedPartner(run, stored);
  }
  if (holder.variant_id) return null;
  const link = linkByLocal(run, 'product', holder.product_id);
  if (link) {
    const partner = await run.client.get<StoreProduct>(`products/${link.remote_id}`).catch(nullOn(404));
    if (partner && partner.status !== 'trash' && !isOtherProduct(run, link, partner)) return null;
    // It was deleted there and made anew.
    deleteLink(run, link);
  }
  return holder.product_id;
}

/**
 * The till's products that one of the store's would be paired with, itself or in sizes. Changes nothing. `held` is what the
 * store has of the till's SKUs: whoever waits for an answer can't wait for a request for each product.
 */
export async function partnersOf(
  run: StoreRun,
  stored: StoreProduct,
  { held, isBegun }: { held: readonly StoreProduct[]; isBegun: boolean },
): Promise<number[]> {
  const isKnown: typeof isKnownBySku = async (_, { sku }) =>
    held.some((one) => sameText(textOf(one.sku), sku ?? ''));
  const variant = variantSoldAlone(run, stored);
  const partner = variant?.product_id ?? (await findPartner(run, stored, isKnown));
  const mayBeInSizes = isBegun || held.some(({ parent_id }) => parent_id === stored.id);
  const sizes = stored.type === 'variable' && mayBeInSizes ? await storeVariations(run, stored) : [];
  return [partner, ...sizes.map((size) => productSoldAsSize(run, stored, size)?.id)].filter(
    (id) => id != null,
  );
}

/**
 * The variant that the store sells as a product of its own: by its link, by a SKU that somebody gave it, or by its name, such as
 * "Shirt - M".
 */
function variantSoldAlone(run: StoreRun, stored: StoreProduct): VariantHolder | undefined {
  if (stored.type !== 'simple') return undefined;
  const link = linkByRemote(run, 'variation', stored.id);
  const variant = link && findRow(run.ctx, 'product_variants', link.local_id);
  if (variant) return { product_id: variant.product_id, variant_id: variant.id };
  const named = () => (unlinkedProductNamed(run, stored) ? undefined : variantNamed(run.ctx, stored));
  const holder = productBySku(run.ctx, stored, stored.name) ?? named();
  if (!holder?.variant_id || linkByLocal(run, 'product', holder.product_id)) return undefined;
  return { ...holder, variant_id: holder.variant_id };
}

/** Whether a size that the store sells of another product is this one, by its barcode or a SKU that somebody gave it. */
export const isSizeOfOther = (run: StoreRun, product: LocalProduct, stored: StoreProduct) =>
  stored.type === 'variation' &&
  product.variants.length === 0 &&
  !linkOfGoods(run, stored.id) &&
  mayPairWith(product, stored);

/** The product that is this size in the store: by its link, by a SKU that somebody gave it, or by its name. */
function productSoldAsSize(
  run: StoreRun,
  parent: StoreProduct,
  size: StoreVariation,
): LocalProduct | undefined {
  const link = linkOfGoods(run, size.id);
  if (link) return link.entity === 'product' ? loadLocalProduct(run, link.local_id) : undefined;
  const holder = productBySku(run.ctx, size, undefined);
  const found = holder ? !holder.variant_id && holder.product_id : unlinkedProductOfSize(run, parent, size);
  const product = found && !linkByLocal(run, 'product', found) ? loadLocalProduct(run, found) : undefined;
  return product?.variants.length === 0 ? product : undefined;
}

/**
 * Keeps a product in step that the store sells as one size of another. Its name, code, texts and category are its own there
 * or that one's.
 */
export async function reconcileSize(
  run: StoreRun,
  product: LocalProduct,
  size: StoreProduct,
  link: WooLink | undefined,
): Promise<void> {
  const { connection } = run;
  const { options } = connection;
  const conflict_policy = options.conflict_policy === 'manual' ? 'core' : options.conflict_policy;
  const ofSize = {
    ...run,
    rules: run.rules.filter(({ field }) => field === 'price' || field === 'active'),
    connection: { ...connection, options: { ...options, conflict_policy } },
  };
  const batch = new WooProductBatch(ofSize, { ofOneProduct: true, parentId: size.parent_id! });
  await reconcilePair(ofSize, product, size, link, batch);
  await batch.flush();
}

type Sizes = {
  sizes: StoreVariation[];
  /** How many others are products of their own here. */
  apart: number;
};

/** The sizes of a store product. Those that are products of their own here are brought in step, and left out. */
async function sizesOf(run: StoreRun, parent: StoreProduct): Promise<Sizes> {
  const sizes: StoreVariation[] = [];
  let apart = 0;
  if (parent.type !== 'variable') return { sizes, apart };
  for (const size of await storeVariations(run, parent)) {
    const product = productSoldAsSize(run, parent, size);
    if (product) {
      apart++;
      const { attributes: _, ...sold } = size;
      await reconcileSize(run, product, asSizeOf(parent.id, sold), linkByRemote(run, 'product', size.id));
    } else sizes.push(size);
  }
  return { sizes, apart };
}

/** Where others are products of their own here, and there is none over them, new sizes become such products too. */
async function createSizesAlone(
  run: StoreRun,
  parent: StoreProduct,
  sizes: readonly StoreVariation[],
): Promise<void> {
  for (const size of sizes) {
    const isKnown = () =>
      linkOfGoods(run, size.id) ||
      productBySku(run.ctx, size, undefined) ||
      productSoldAsSize(run, parent, size);
    // Another computer may have made it meanwhile.
    if (isKnown() || !(await hearFromOthers(run, size)) || isKnown()) continue;
    const { attributes: _, ...sold } = size;
    const name = `${textOf(parent.name)} - ${nameOfVariation(size)}`;
    await createLocal(run, { ...asSizeOf(parent.id, sold), name, categories: parent.categories }, []);
  }
}

/**
 * Whether sizes of a store product may be any of several products of its name here. Once somebody gives these other names, the
 * last one is a size too.
 */
async function hasUnclearSizes(
  run: StoreRun,
  stored: StoreProduct,
  link: WooLink | undefined,
): Promise<boolean> {
  const fewest = unclearSizes(run)[stored.id] === undefined ? 2 : 1;
  const named = () => {
    const found = unlinkedProductsNamed(run, stored).filter(({ has_variants }) => !has_variants);
    return found.length >= fewest ? found : [];
  };
  const isKnown =
    link ??
    uuidFromStore(stored, decodeEntities(textOf(stored.name))) ??
    productBySku(run.ctx, stored, stored.name);
  const mayHave = !isKnown && stored.type === 'variable';
  const sizes = mayHave && named().length > 0 ? (await sizesOf(run, stored)).sizes : [];
  const left = sizes.length > 0 ? named() : [];
  const unclear = sizes.filter(({ sku }) => left.some((product) => mayGoByName(product, sku)));
  noteUnclearSizes(run, stored, unclear);
  return unclear.length > 0;
}

/** Whether the store has something else with the code that somebody gave this product: that is its partner. */
const isKnownBySku = async (run: StoreRun, { sku }: { sku: string | null }) =>
  sku !== null && !isNumberedSku(sku) && (await storeProductsWithSku(run, sku)).length > 0;

/** The product, its opening stock and its link are one transaction, so that a crash cannot create it twice. */
async function createLocal(
  run: StoreRun,
  stored: StoreProduct,
  variations: readonly StoreVariation[],
): Promise<number | null> {
  const { ctx, connection } = run;
  await learnPriceTax(run);
  const variable = stored.type === 'variable';
  const counted = !variable && stored.manage_stock === true;
  // Sizes that nobody counts would never be for sale at a till that counts them.
  const managed = counted || (variable && (variations.length === 0 || isCountedBySize(variations)));
  // A new product takes its name and price along even where they don't travel, since it has none here.
  const ownRules = connection.options.field_rules.filter(
    ({ field }) => field === 'name' || field === 'price',
  );
  const fields = fromWooProduct(stored, [...ownRules, ...run.rules], run.decimals);
  await takeCategoryName(run, fields.category, stored);
  const sku = skuFromStore(ctx, fields.sku, stored.id);
  const lacksPrice = !variable && !fields.selling_price;
  const quantity = counted ? await openingCount(run, stored) : 0;
  const tax_inclusive = storePricesIncludeTax(run) ?? undefined;
  const taken = { ...fields, sku, tax_inclusive, ...(lacksPrice && { is_active: false }) };
  const product = ctx.db.transaction(() => {
    const given = uuidFromStore(stored, decodeEntities(textOf(stored.name)));
    const uuid = productWithUuid(ctx, given) ? null : given;
    const tax_rate_id = taxAtTill(run, stored);
    const create = () => createFromStore(run, { ...taken, tax_rate_id }, stored, { managed, quantity }, uuid);
    takeSkuFromDeleted(ctx, sku);
    // One with a code of its own is known by that, also where another computer has made it and sent it to the store.
    const id =
      uuid || (textOf(stored.sku) && !isNumberedSku(sku))
        ? create()
        : takeInOnce(run, 'product', stored.id, create);
    const created = loadLocalProduct(run, id)!;
    const pair = { local: localSnapshot(run, created), remote: remoteSnapshot(run, stored), agreed: null };
    saveProductLink(run, id, stored, pair, counted ? { counted_at: stored.answered_at ?? null } : {});
    run.log({
      ...about(id, stored),
      event: 'product.pulled',
      message: english(`errors.stored.store_product_${lacksPrice ? 'unpriced' : 'taken'}`, {
        name: created.name,
      }),
    });
    // The computer that made it in the store knows its cost.
    if (!uuid && created.cost_price === 0) tellOfMissingCost(ctx, connection.id);
    if (variable && !managed && stored.manage_stock === true) {
      const message = english('errors.stored.store_product_counted_whole', { name: created.name });
      run.log({ ...about(id, stored), level: 'warn', event: 'product.uncounted', message });
    }
    return created;
  });
  await syncVariations(run, product, stored, variations);
  sharePriceOfSizes(run, product, stored);
  return product.id;
}

const about = (productId: number, stored: StoreProduct) => ({
  entity: 'product',
  local_id: productId,
  remote_id: stored.id,
});

/**
 * Takes the store's changes in and adds the till's to the batch. A pair without a link was matched by its SKU or name.
 * Only the fields wait for a person's decision, or for a value that the till takes: stock and variations go on.
 */
export async function reconcilePair(
  run: StoreRun,
  loaded: LocalProduct,
  found: StoreProduct,
  link: WooLink | undefined,
  batch: WooProductBatch,
): Promise<void> {
  const stored = await soldBySize(run, loaded, found);
  if (!link) tellOfTax(run, loaded, stored);
  const { push, pull, clashes, ...pair } = decidePair(run, loaded, stored, link);
  const isOpen = hasOpenConflict(run.ctx, run.connection.id, loaded.id);
  const inConflict = isOpen || clashes.length > 0;
  let product = loaded;
  let refusal: AppError | undefined;
  if (inConflict) {
    if (!isOpen && !hasPendingDecision(run.ctx, run.connection.id, product.id))
      reportConflict(run, product, stored, pair, clashes);
  } else if (pull.length > 0) {
    try {
      product = await takeFields(run, product, stored, pull);
      pair.local = { ...pair.local, ...only(localSnapshot(run, product), pull) };
      // Also where the store refuses what is sent now.
      if (link) saveProductLink(run, product.id, stored, pair, { settled: pull });
    } catch (error) {
      if (!(error instanceof AppError)) throw error;
      refusal = error;
    }
  }

  const { sizes: variations, apart } = await sizesOf(run, stored);
  if (product.is_deleted && apart > 0 && takesNewProducts(run))
    await createSizesAlone(run, stored, variations);
  // Its sizes stay for sale where they are products of their own here, also when nobody needs the one over them.
  const isSoldApart = (field: WooProductField) => field === 'active' && apart > 0;
  // Without a link, a person has chosen the till's.
  const isPage = (field: WooProductField) =>
    link !== undefined && rulesOf(run, [field]).some((rule) => losesFormat(product, stored, rule));
  const pushed = inConflict ? [] : push.filter((field) => !isSoldApart(field) && !isPage(field));
  if (!inConflict && push.some(isPage)) tellOfPage(run, product, stored);
  const categoryId = pushed.includes('category') ? await remoteCategory(run, product.category) : null;
  if (categoryId === undefined) pair.local = { ...pair.local, category: null };
  const variable = stored.type === 'variable';
  const isOfSizes =
    variable &&
    (apart > 0 ||
      product.variants.length > 0 ||
      arePacksOf(run, product, variations) ||
      takesVariations(run, product, variations));
  // A store that knows no sizes sells from the count of them all.
  const whole = product.variants.reduce((sum, variant) => sum + variant.stock, product.stock);
  const { stock, change } = isOfSizes
    ? { stock: product.stock, change: {} }
    : await stockStep(run, { ...product, stock: whole }, null, stored, link);
  product = { ...product, stock };
  const body = {
    ...toWooProduct(product, rulesOf(run, pushed), { decimals: run.decimals, categoryId }),
    ...(categoryId && { categories: categoriesWith(categoryId, stored, pair.agreed?.category) }),
    ...change,
  };
  const settled = inConflict || refusal ? pushed : undefined;
  if (Object.keys(body).length > 0) {
    await batch.add({ product, body, remoteId: stored.id, pair, pushed, settled });
  } else saveProductLink(run, product.id, stored, pair, { settled });
  await syncVariations(run, product, stored, variations);
  if (variable) sharePriceOfSizes(run, product, stored);
  if (refusal) throw refusal;
}

/** What was typed here would replace the page that the website's customers read, with its pictures. */
function tellOfPage(run: StoreRun, { id, name }: LocalProduct, stored: StoreProduct): void {
  const message = english('errors.stored.store_description_kept', { name });
  const event = { ...about(id, stored), level: 'warn', event: 'product.description_kept', message } as const;
  if (logOnce(run.ctx, run.connection.id, event)) tellOfProduct(run.ctx, run.connection.id, message);
}

function tellOfTax(run: StoreRun, product: LocalProduct, stored: StoreProduct): void {
  const rates = differingRates(run, product, stored);
  if (!rates) return;
  const [here, there] = [String(rates.here), String(rates.there)];
  const message = english('errors.stored.store_product_taxed_apart', { name: product.name, here, there });
  const event = {
    ...about(product.id, stored),
    level: 'warn',
    event: 'product.taxed_apart',
    message,
  } as const;
  if (logOnce(run.ctx, run.connection.id, event)) tellOfProduct(run.ctx, run.connection.id, message);
}

function reportConflict(
  run: StoreRun,
  product: LocalProduct,
  stored: StoreProduct,
  pair: Pair,
  clashes: WooProductField[],
) {
  const { id, name } = product;
  const fields = clashes.map((field) => ({
    field,
    local: pair.local[field] ?? null,
    remote: pair.remote[field] ?? null,
  }));
  run.ctx.db.transaction(() => {
    openConflict(run.ctx, run.connection.id, {
      local_id: id,
      remote_id: stored.id,
      label: name,
      fields,
      remote: stored,
    });
    const message = english('errors.stored.store_product_conflict', { name, fields: clashes.join(', ') });
    run.log({ ...about(id, stored), level: 'warn', event: 'product.conflict', message });
    tellOfProduct(run.ctx, run.connection.id, message);
  });
}

async function takeFields(
  run: StoreRun,
  product: LocalProduct,
  stored: StoreProduct,
  fields: WooProductField[],
): Promise<LocalProduct> {
  const pulled = fromWooProduct(stored, rulesOf(run, fields), run.decimals);
  if (Object.keys(pulled).length === 0) return product;
  // It came without a price, and was kept from being sold for nothing.
  if (pulled.selling_price && product.selling_price === 0 && !product.is_active)
    pulled.is_active = !['private', 'trash'].includes(stored.status ?? '');
  if (pulled.selling_price) pulled.selling_price = toTillPrice(run, pulled.selling_price, product);
  await takeCategoryName(run, pulled.category, stored);
  const givesWay = pulled.sku ? await formerHolder(run, pulled.sku, product) : undefined;
  return run.ctx.db.transaction(() => {
    if (givesWay) updateRow(run.ctx, 'products', givesWay.local_id, { sku: null });
    updateFromStore(run, product.id, pulled, stored);
    if (givesWay) {
      updateFromStore(run, givesWay.local_id, { sku: product.sku }, stored);
      const agreed_json = JSON.stringify({ ...agreedOf(givesWay), sku: product.sku });
      updateRow(run.ctx, 'woo_links', givesWay.id, { agreed_json }, false);
    }
    const message = `Took ${fields.join(', ')} for "${product.name}" from the website`;
    run.log({ ...about(product.id, stored), event: 'product.pulled', message });
    return loadLocalProduct(run, product.id)!;
  });
}

/**
 * The product that still has this SKU here, and another one in the store by now, as where the SKUs of two were swapped. Until
 * its own turn comes, it has the one that gets free.
 */
async function formerHolder(run: StoreRun, sku: string, { id }: LocalProduct): Promise<WooLink | undefined> {
  const holder = run.ctx.db
    .prepare<{ id: number }>('SELECT id FROM products WHERE sku = ? AND id <> ?')
    .get(sku, id);
  const link = holder && linkByLocal(run, 'product', holder.id);
  if (!link || agreedOf(link)?.sku !== sku) return undefined;
  const partner = await run.client.get<StoreProduct>(`products/${link.remote_id}`).catch(nullOn(404));
  return partner && !sameText(textOf(partner.sku), sku) ? link : undefined;
}

/** Carries out a person's choice. With nothing agreed, every differing field that travels both ways goes their way. */
export async function settleProduct(
  run: StoreRun,
  productId: number,
  remoteId: number,
  keep: KeptSide,
): Promise<void> {
  const stored = await run.client.get<StoreProduct>(`products/${remoteId}`);
  const product = loadLocalProduct(run, productId);
  if (!product) return;
  const { connection } = run;
  const deciding = {
    ...run,
    connection: { ...connection, options: { ...connection.options, conflict_policy: keep } },
  };
  const batch = new WooProductBatch(deciding, { ofOneProduct: true });
  await reconcilePair(deciding, product, stored, undefined, batch);
  await batch.flush();
  const message = `"${product.name}" settled in favour of ${keep === 'core' ? 'the till' : 'the website'}`;
  run.log({ ...about(productId, stored), event: 'conflict.settled', message });
}

/** Takes in one store product, from the body of its webhook where that is certain to be current. */
export async function pullProduct(run: StoreRun, remoteId: number, delivered?: StoreProduct): Promise<void> {
  const fetchProduct = (id: number) => run.client.get<StoreProduct>(`products/${id}`);
  let stored = delivered?.type && !mayBeStale(run, delivered) ? delivered : await fetchProduct(remoteId);
  if (stored.type === 'variation' && stored.parent_id) stored = await fetchProduct(stored.parent_id);
  const batch = new WooProductBatch(run, { ofOneProduct: true });
  unlinkFromOthers(run, [stored]);
  await reconcileRemote(run, stored, batch);
  await batch.flush();
}

/**
 * The store's times are whole seconds: a differing copy from the second of the last sync may be the older one. A new
 * product opens with the store's count, which may have moved since.
 */
function mayBeStale(run: StoreRun, delivered: StoreProduct): boolean {
  const link = linkByRemote(run, 'product', delivered.id);
  if (!link) return true;
  if (link.remote_modified_at !== normaliseGmt(delivered.date_modified_gmt)) return false;
  return !storeCopyIsSettled(run, link, delivered);
}
