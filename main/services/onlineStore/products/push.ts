/*
 * Brings till products to the store. A product with a link is compared with its store partner; one
 * without is first matched against what the store already holds, and is created there only when
 * nothing matches. Unlinked ids pass through tellOthers beforehand, and just those it returns go
 * on. Simple products to be created gather in a WooProductBatch, which pushProduct flushes itself
 * and pushLocal leaves to its caller.
 */
import { PRINTED } from '../../../../shared/catalogue/barcodes.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { pushes } from '../../../../shared/onlineStore/onlineStore.ts';
import { findRow } from '../../../db/rows.ts';
import { isNumberedSku } from '../../catalogue/codes.ts';
import { isRestricted } from '../../inventory/goods.ts';
import { hasStatus, nullOn } from '../api/errors.ts';
import type { StoreProduct } from '../api/types.ts';
import { textOf } from '../api/values.ts';
import { deleteLink, linkByLocal, linkByRemote, noteDeletedThere, type WooLink } from '../links.ts';
import { tellOthers } from '../otherComputers.ts';
import { recordJob } from '../queue.ts';
import { isOtherProduct } from '../restoredStore.ts';
import { isolateRecord, type StoreRun } from '../run.ts';
import { skuIsTaken, WooProductBatch } from './batch.ts';
import { remoteCategory } from './categories.ts';
import { type LocalProduct, loadLocalProduct, mayPairWith } from './local.ts';
import { fetchPartners, storeProductMadeFrom, storeProductsWithSku } from './lookUp.ts';
import { sameText, toWooProduct } from './mapping.ts';
import { taxAtStore } from './priceTax.ts';
import { isSizeOfOther, isSynced, reconcilePair, reconcileRemote, reconcileSize } from './reconcile.ts';
import { openingStock } from './stock.ts';
import { noteUnclearSizes, unclearSizes } from './unclearSizes.ts';
import { syncSizeAlone, syncVariations } from './variations.ts';

/**
 * Sends up to 100 till products of a pass. `knownMissing` spares the look-up by SKU, after a full pass has walked
 * the whole store.
 */
export async function pushLocal(
  run: StoreRun,
  ids: readonly number[],
  batch: WooProductBatch,
  { knownMissing = false } = {},
): Promise<void> {
  // Ids without a link drop out here, since flatMap turns the missing link into an empty list.
  const links = new Map(
    ids.flatMap((id) => linkByLocal(run, 'product', id) ?? []).map((link) => [link.local_id, link]),
  );
  // One request serves all linked products. If it ends in null, each of them fetches its own
  // partner below, inside its own isolateRecord call.
  const partners = await fetchPartners(run, [...links.values()]).catch(run.client.nullUnlessDown);
  const unlinked = ids.filter((id) => !links.has(id));
  const known = new Set(await tellOthers(run, 'products', unlinked));
  for (const id of ids) {
    const link = links.get(id);
    // An unlinked id that tellOthers did not return is left alone in this pass.
    if (!link && !known.has(id)) continue;
    await isolateRecord(run, recordJob('push_product', id), async () =>
      link
        ? pushLinked(run, link, partners ?? (await fetchPartners(run, [link])), batch)
        : pushUnlinked(run, id, batch, knownMissing),
    );
  }
}

export async function pushProduct(run: StoreRun, id: number, refusedBefore: boolean): Promise<void> {
  const batch = new WooProductBatch(run, { refusedBefore, ofOneProduct: true });
  const link = linkByLocal(run, 'product', id);
  if (link) await pushLinked(run, link, await fetchPartners(run, [link]), batch);
  else
    for (const known of await tellOthers(run, 'products', [id])) await pushUnlinked(run, known, batch, false);
  await batch.flush();
}

/**
 * Compares a linked product with its partner, or gives the link up when the partner is gone or its
 * id now belongs to something else. A link with a remote_parent_id stands for one size of another
 * store product, so it takes the reconcileSize path.
 */
async function pushLinked(
  run: StoreRun,
  link: WooLink,
  partners: Map<number, StoreProduct>,
  batch: WooProductBatch,
) {
  const { local_id, remote_id } = link;
  const product = loadLocalProduct(run, local_id);
  if (!product) return;
  const stored = partners.get(remote_id);
  if (stored && !isOtherProduct(run, link, stored))
    return link.remote_parent_id
      ? reconcileSize(run, product, stored, link)
      : reconcilePair(run, product, stored, link, batch);
  // A store that was restored or built anew has only lost it, and may have given its id to another.
  const isLost = stored !== undefined || Boolean(run.connection.cursors.restored);
  // With the link gone, a later pass treats the product as unlinked, so it can be matched or
  // created again. A partner that is simply absent from a store that was not restored counts as
  // deleted there instead.
  if (isLost) deleteLink(run, link);
  else noteDeletedThere(run, link);
  const { name } = product;
  const message = english(`errors.stored.store_product_${isLost ? 'missing' : 'deleted'}`, { name });
  run.log({ level: 'warn', event: 'product.missing', entity: 'product', local_id, remote_id, message });
}

/**
 * The order matters: a product of its own in the store comes first, then a size of another, then
 * variants sold alone, and creation last. The settings checked further down stop only creation, so
 * existing goods are still paired when create_remote is off.
 */
async function pushUnlinked(run: StoreRun, id: number, batch: WooProductBatch, knownMissing: boolean) {
  // Materials and services match no row, so the empty object leaves sku undefined and the push
  // ends.
  const { sku, barcode } =
    run.ctx.db
      .prepare<Pick<LocalProduct, 'sku' | 'barcode'>>(
        `SELECT sku, barcode FROM products WHERE id = ? AND material_kind IS NULL AND product_type <> 'service'`,
      )
      .get(id) ?? {};
  if (!sku) return;
  const codes = PRINTED.test(barcode ?? '') ? [sku, barcode!] : [sku];
  // With knownMissing the list stays empty, so no partner, size or taken SKU can be found from it.
  const holders = knownMissing ? [] : await storeProductsWithSku(run, ...codes);
  // Loaded after the look-up, during which the till may have changed it.
  const product = loadLocalProduct(run, id);
  if (!product) return;
  // A store product that is already linked belongs to another till product and must not be paired
  // twice.
  const partner = holders.find(
    (stored) => isSynced(stored) && !linkByRemote(run, 'product', stored.id) && mayPairWith(product, stored),
  );
  if (partner) return reconcilePair(run, product, partner, undefined, batch);
  const size = holders.find((stored) => isSizeOfOther(run, product, stored));
  if (size) return reconcileSize(run, product, size, undefined);
  if (await pushSizesAlone(run, product)) return;
  const { products, create_remote } = run.connection.options;
  if (!pushes(products) || !create_remote || !product.is_active || wasDeletedThere(run, id)) return;
  if (await mayBeUnclearSize(run, product, batch)) return;
  // A website asks for no prescription. A shop that may send such medicines offers them there itself.
  if (isRestricted(run.ctx, findRow(run.ctx, 'products', id)!)) return;
  // Holders may also have been found by barcode. One whose SKU differs from this product's does
  // not make the SKU taken.
  const isTaken = holders.some((stored) => sameText(textOf(stored.sku), sku));
  // A SKU that somebody gave must not be dropped silently, so a clash is an error. A numbered one
  // may clash by chance: the product is then created with an empty SKU, unless the store already
  // has the one made from it.
  if (isTaken && !isNumberedSku(sku)) throw skuIsTaken(product);
  const made = isTaken ? await storeProductMadeFrom(run, product) : undefined;
  if (made) return reconcilePair(run, product, made, undefined, batch);
  await createRemote(run, product, batch, isTaken);
}

/**
 * A 'deleted' link bars creating the product again, but no longer counts once the restored cursor
 * is set.
 */
const wasDeletedThere = (run: StoreRun, id: number) =>
  !run.connection.cursors.restored && linkByLocal(run, 'deleted', id) !== undefined;

/** Whether the product is or may be a size of which the store has several. Its new name may tell by now which one it is. */
async function mayBeUnclearSize(run: StoreRun, { id, name }: LocalProduct, batch: WooProductBatch) {
  for (const [remoteId, named] of Object.entries(unclearSizes(run))) {
    // Sizes are named after their product: for a noted "Shirt", both "shirt" and "Shirt - M" go
    // on, "Blue shirt" does not.
    if (!name.toLowerCase().startsWith(named.toLowerCase())) continue;
    const stored = await run.client.get<StoreProduct>(`products/${remoteId}`).catch(nullOn(404));
    // An empty list goes in for a store product that is gone. Otherwise reconciling may link this
    // product as a size and still return null, hence the separate look at its link.
    if (!stored) noteUnclearSizes(run, { id: Number(remoteId) }, []);
    else if ((await reconcileRemote(run, stored, batch)) === id || linkByLocal(run, 'product', id))
      return true;
    // The notes are read afresh, as reconcileRemote may have changed them since the loop began.
    if (unclearSizes(run)[remoteId] && sameText(name, named)) return true;
  }
  return false;
}

/** Sends what the store sells of this product as products of their own. Returns whether there are any. */
async function pushSizesAlone(run: StoreRun, product: LocalProduct): Promise<boolean> {
  // A variation link without a parent id marks a variant that the store sells as a product of its
  // own.
  const links = product.variants
    .flatMap(({ id }) => linkByLocal(run, 'variation', id) ?? [])
    .filter((link) => !link.remote_parent_id);
  const partners = await fetchPartners(run, links);
  for (const link of links) {
    const stored = partners.get(link.remote_id);
    if (!stored) deleteLink(run, link);
    else await syncSizeAlone(run, product, link.local_id, stored);
  }
  // If one of three partners is gone, its link is dropped, two are synced and the answer is true.
  // If all are gone it is false, and the caller may create the whole product.
  return partners.size > 0;
}

/** A simple product joins the batch. A variable one is created at once, since its variations need its id. */
async function createRemote(
  run: StoreRun,
  given: LocalProduct,
  batch: WooProductBatch,
  withoutSku: boolean,
): Promise<void> {
  const { publish_status } = run.connection.options;
  const sendsCategory = run.rules.some(({ field, direction }) => field === 'category' && pushes(direction));
  // Null means that no category is sent, undefined that remoteCategory gave none. In the latter
  // case the product goes on without its category, so that the batch does not take it for sent.
  const categoryId = sendsCategory ? await remoteCategory(run, given.category) : null;
  const product = categoryId === undefined ? { ...given, category: null } : given;
  const settings = { decimals: run.decimals, categoryId, publishStatus: publish_status };
  // The empty SKU comes last so that it overrides the one from toWooProduct.
  const body = {
    ...toWooProduct(product, run.rules, settings),
    ...taxAtStore(run, product),
    ...(withoutSku && { sku: '' }),
  };
  if (product.variants.length === 0)
    return batch.add({ product, body: { ...body, ...(await openingStock(run, product, null)) } });
  let stored: StoreProduct;
  try {
    stored = await run.client.post<StoreProduct>('products', body);
  } catch (error) {
    // Only a 400 goes to the batch as a refusal of this product; other errors reach the caller.
    if (hasStatus(error, 400)) return batch.refused({ product, body }, error);
    throw error;
  }
  batch.accepted({ product, body }, stored);
  // The list is empty because a product just created has no variations in the store yet.
  await syncVariations(run, product, stored, []);
}
