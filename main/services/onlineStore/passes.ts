import { english } from '../../../shared/i18n/english.ts';
import { pulls, pushes, UNDOING_STATUSES } from '../../../shared/onlineStore/onlineStore.ts';
import { now } from '../../db/time.ts';
import { beginningOf } from '../settings/clock.ts';
import { latest, OVERLAP_SECONDS, walkChanges } from './api/changes.ts';
import { WooHttpError } from './api/errors.ts';
import type { StoreCustomer, StoreOrder, StoreProduct } from './api/types.ts';
import { secondsBefore, storeTime } from './api/values.ts';
import { type CursorName, getConnection, markRun, pushesStock, setCursor } from './connections.ts';
import { heardUntil, noteInStep, type Reached } from './inStep.ts';
import { linkByLocal, linkOfAnySize, linkOfGoods } from './links.ts';
import { customersChangedSince, pushCustomer, upsertCustomer } from './orders/customers.ts';
import { ordersBookedTwice } from './orders/importOrder.ts';
import { itemsOf } from './orders/mapping.ts';
import { holdsGoods, partsHeld, productsHeld, rememberOpenOrder } from './orders/openOrders.ts';
import { handleOrder, pullOrder } from './orders/orders.ts';
import { tellOtherStores } from './orders/otherStores.ts';
import { WooProductBatch } from './products/batch.ts';
import { sendCategoryNames } from './products/categories.ts';
import { allLocalProductIds, lastMovementId, localChangesSince } from './products/local.ts';
import { knowPriceTax } from './products/priceTax.ts';
import { pushLocal } from './products/push.ts';
import { reconcileRemote } from './products/reconcile.ts';
import { isRestored } from './products/sameStore.ts';
import { recordJob, waitingJob } from './queue.ts';
import { hasOlderOrders, unlinkFromOthers } from './restoredStore.ts';
import { endParts, inPart, isolateRecord, type StoreRun } from './run.ts';
import { isBehindStore } from './soldSinceBackup.ts';
import { reviveWebhooks } from './webhooks/registration.ts';

/**
 * The two passes. A failed one undoes nothing: its retry finds the settled records at rest. Each hears first what the other
 * computers have changed, or a computer that knows less, such as one on a restored backup, would undo it.
 */

const BY_ID = { orderby: 'id', order: 'asc' };

/** Looks, both ways, at what changed since the last pass. */
export async function incremental(run: StoreRun): Promise<void> {
  const { ctx, client, connection } = run;
  const { options, cursors } = connection;
  await run.exchange();
  await noteRestored(run);
  if (cursors.restored || isBehindStore(run)) return fullSync(run);
  goBackToArrivals(run);
  const began = now();
  const heard = heardUntil(ctx);
  const movement = lastMovementId(ctx);
  const batch = new WooProductBatch(run);
  const handled = new Set<number>();

  const knowsPrices = await inPart(run, () => knowPriceTax(run));
  await inPart(run, () => sendCategoryNames(run));
  let takenUntil = '';
  if (knowsPrices && pulls(options.products)) {
    await inPart(run, async () => {
      const onPage = (products: StoreProduct[]) => takeProducts(run, products, batch, handled);
      const next = await walkChanges(client, { path: 'products', cursor: cursors.products_remote, onPage });
      takenUntil = secondsBefore(client.answeredAt, OVERLAP_SECONDS);
      if (!hasLeftOut(run)) moveCursor(run, 'products_remote', next);
    });
  }
  const hasOrders = await inPart(run, async () => {
    await takeChangedOrders(run);
    // They were sent before these orders were known.
    for (const id of run.heldAnew) handled.delete(id);
    await tellOtherStores(run);
  });
  // The first full pass sends the whole catalogue in batches; here each product would be looked up by itself.
  const leftToFullPass = !cursors.local && waitingJob(ctx, connection.id, 'full') !== undefined;
  const sendsProducts = !leftToFullPass && (pushes(options.products) || options.stock === 'push');
  // The till's counts would offer again what orders have taken that are not in.
  if (sendsProducts && knowsPrices && hasOrders) {
    await inPart(run, async () => {
      const changes = cursors.local
        ? localChangesSince(ctx, cursors.local, Number(cursors.local_movement ?? 0), [...run.heldAnew])
        : allLocalProductIds(ctx);
      for (const ids of changes) {
        await run.yieldToTill();
        await pushLocal(
          run,
          ids.filter((id) => !handled.has(id)),
          batch,
        );
      }
      await batch.flush();
    });
  }
  if (pushes(options.customers)) {
    await inPart(run, async () => {
      for (const id of customersChangedSince(ctx, cursors.customers_local ?? connection.created_at)) {
        await isolateRecord(run, recordJob('push_customer', id), () => pushCustomer(run, id));
      }
      if (!hasLeftOut(run)) moveCursor(run, 'customers_local', began);
    });
  }
  await reviveWebhooks(run).catch((error) => {
    // Passes bring everything too, only later.
    if (!(error instanceof WooHttpError)) throw error;
  });
  endParts(run);
  ctx.db.transaction(() => {
    if (!leftToFullPass && !hasLeftOut(run)) {
      moveCursor(run, 'local', began);
      moveCursor(run, 'local_movement', String(movement));
      moveCursor(
        run,
        'held_anew',
        JSON.stringify(run.openOrders ? partsHeld(run, run.openOrders) : [...run.heldAnew]),
      );
      isInStep(run, { till: began, store: takenUntil, heard });
    }
    markRun(ctx, connection.id, 'incremental', began);
    run.log({ event: 'sync.done', message: english('errors.stored.store_synced') });
  });
}

/** What a restored store has lost is sent again by a full pass, from its first page on. */
async function noteRestored(run: StoreRun): Promise<void> {
  if (run.connection.cursors.restored) return;
  // Each looks at all of its records, as these tell it only once.
  const found = [await isRestored(run), await hasOlderOrders(run)];
  if (!found.includes(true)) return;
  run.ctx.db.transaction(() => {
    moveCursor(run, 'restored', now());
    moveCursor(run, 'full_products_page', '1');
    run.log({ level: 'warn', event: 'store.restored', message: english('errors.stored.store_restored') });
  });
}

/** What is new may have waited for the other computers. The next pass meets it again. */
const hasLeftOut = ({ heard }: StoreRun) => heard?.all === false;

/** The next pass sends what arrived from other computers, whenever they changed it. */
function goBackToArrivals(run: StoreRun): void {
  const { ctx, connection } = run;
  const { arrived } = getConnection(ctx, connection.id).cursors;
  if (!arrived) return;
  ctx.db.transaction(() => {
    const { local, customers_local } = connection.cursors;
    if (local && arrived < local) moveCursor(run, 'local', arrived);
    // Customers from before the connection stay out of the store.
    const changed = latest(arrived, connection.created_at);
    if (customers_local && changed < customers_local) moveCursor(run, 'customers_local', changed);
    moveCursor(run, 'arrived', '');
  });
}

/** Walks the whole store and creates there what it lacks. One that was cut short resumes at its next page. */
export async function fullSync(run: StoreRun): Promise<void> {
  const { ctx, client, connection } = run;
  const { options, cursors } = connection;
  await run.exchange();
  if (!cursors.full_started) await noteRestored(run);
  const began = cursors.full_started || now();
  // A pass that was cut short has read its first pages before.
  const takenUntil = cursors.full_started ? '' : client.answeredAt;
  const heard = heardUntil(ctx);
  const movement = lastMovementId(ctx);
  const sentStock = String(pushesStock(ctx, connection));
  moveCursor(run, 'full_started', began);

  if (options.products !== 'off' || options.stock === 'push') await inPart(run, () => syncAllProducts(run));
  if (pulls(options.customers)) await inPart(run, () => takeAllCustomers(run));
  await inPart(run, async () => {
    if (options.orders === 'pull' && options.import_orders_from) {
      const query = { ...BY_ID, ...fromImportDay(run) };
      for await (const { items } of client.eachPage<StoreOrder>('orders', query)) {
        await takeOrders(run, items);
        await letOthersGo(run);
      }
    }
    await tellOtherStores(run);
  });
  endParts(run);
  ctx.db.transaction(() => {
    moveCursor(run, 'full_products_page', '1');
    moveCursor(run, 'full_started', '');
    moveCursor(run, 'restored', '');
    moveCursor(run, 'sent_stock', sentStock);
    if (!hasLeftOut(run)) {
      moveCursor(run, 'local', began);
      isInStep(run, { till: began, store: takenUntil, heard });
    }
    moveCursor(run, 'local_movement', cursors.local_movement ?? String(movement));
    markRun(ctx, connection.id, 'full', began);
    markRun(ctx, connection.id, 'incremental', began);
    run.log({ event: 'sync.done', message: english('errors.stored.store_synced_fully') });
  });
}

/**
 * Thousands of sizes and orders take the store many minutes, every day. What a till sells meanwhile is no longer offered there, and
 * what is ordered comes in. Any other pass would read the whole store too before the first one is done.
 */
async function letOthersGo(run: StoreRun): Promise<void> {
  const { last_full_at, cursors } = run.connection;
  if (!last_full_at || cursors.restored || isBehindStore(run)) return;
  if (await run.runWaitingJobs()) run.openOrders = undefined;
}

async function takeAllCustomers(run: StoreRun): Promise<void> {
  for await (const { items } of run.client.eachPage<StoreCustomer>('customers', { ...BY_ID, role: 'all' })) {
    for (const customer of items) {
      await isolateRecord(run, recordJob('pull_customer', customer.id), () => upsertCustomer(run, customer));
    }
    await letOthersGo(run);
  }
}

async function syncAllProducts(run: StoreRun): Promise<void> {
  const { options, cursors } = run.connection;
  await knowPriceTax(run, { anew: true });
  await inPart(run, () => sendCategoryNames(run));
  const batch = new WooProductBatch(run);
  const seen = new Set<number>();
  const firstPage = Number(cursors.full_products_page) || 1;
  for await (const { items, page } of run.client.eachPage<StoreProduct>('products', BY_ID, firstPage)) {
    await takeProducts(run, items, batch, seen);
    moveCursor(run, 'full_products_page', String(page + 1));
    await letOthersGo(run);
  }
  if (!options.create_remote || !pushes(options.products)) return;
  for (const ids of allLocalProductIds(run.ctx)) {
    await run.yieldToTill();
    const unseen = ids.filter((id) => !seen.has(id));
    const isLinked = (id: number) => linkByLocal(run, 'product', id) !== undefined;
    // This unlinks what a restored store has lost.
    if (cursors.restored) await pushLocal(run, unseen.filter(isLinked), batch);
    const missing = unseen.filter((id) => !isLinked(id));
    await pushLocal(run, missing, batch, { knownMissing: true });
  }
  await batch.flush();
}

async function takeChangedOrders(run: StoreRun): Promise<void> {
  const { ctx, connection } = run;
  const { options, cursors } = connection;
  if (options.orders !== 'pull') return;
  const onPage = (orders: StoreOrder[]) => takeOrders(run, orders).then(() => false);
  const walk = { path: 'orders', query: fromImportDay(run), onPage };
  const next = await walkChanges(run.client, { ...walk, cursor: cursors.orders_remote });
  const trashed = await walkChanges(run.client, {
    ...{ ...walk, status: 'trash' },
    cursor: cursors.orders_trashed,
  }).catch(run.client.nullUnlessDown);
  ctx.db.transaction(() => {
    moveCursor(run, 'orders_remote', next);
    moveCursor(run, 'orders_trashed', trashed ?? undefined);
    // If this pass fails before it has sent them, no later one meets these orders.
    moveCursor(run, 'held_anew', JSON.stringify([...run.heldAnew]));
  });
  for (const id of ordersBookedTwice(run)) {
    await isolateRecord(run, recordJob('pull_order', id), () => pullOrder(run, id));
  }
}

/**
 * Where the store counts less of a product than when it was last synced, an order has taken the rest. It comes in
 * first, or the till's count would offer the sold goods again. Variations keep their own counts.
 */
export async function takeOrdersBehind(
  run: StoreRun,
  products: readonly Pick<StoreProduct, 'id' | 'type' | 'stock_quantity'>[],
): Promise<void> {
  if (run.connection.options.stock !== 'push') return;
  const someSold = products.some(({ id, type, stock_quantity }) => {
    const link = linkOfGoods(run, id);
    if (type !== 'simple') return link ?? linkOfAnySize(run, id);
    return link && Number(stock_quantity) < Number(link.pushed_stock);
  });
  if (!someSold) return;
  run.openOrders = undefined;
  await takeChangedOrders(run);
}

/** Adds the till's partners to `handled`, and returns whether anything was sent to the store. */
async function takeProducts(
  run: StoreRun,
  products: StoreProduct[],
  batch: WooProductBatch,
  handled: Set<number>,
) {
  unlinkFromOthers(run, products);
  await takeOrdersBehind(run, products);
  const sentBefore = batch.sent;
  for (const stored of products) {
    const id = await isolateRecord(run, recordJob('pull_product', stored.id), () =>
      reconcileRemote(run, stored, batch),
    );
    if (id) handled.add(id);
  }
  await batch.flush();
  // Variations go by themselves, and move their product's time too.
  return batch.sent > sentBefore || products.some(({ type }) => type === 'variable');
}

async function takeOrders(run: StoreRun, orders: StoreOrder[]): Promise<void> {
  for (const order of orders) {
    await isolateRecord(run, recordJob('pull_order', order.id), () => handleOrder(run, order));
    rememberOpenOrder(run, order);
    // The store counts all goods of an undone order as back, whatever came back here.
    if (!holdsGoods(run, order) && !UNDOING_STATUSES.includes(order.status)) continue;
    const held = itemsOf(order).flatMap((line) => productsHeld(run, line));
    for (const { id } of held) run.heldAnew.add(id);
  }
  if (orders.length > 0) run.openOrders = undefined;
}

/** The store's "after" leaves out the second that it names. */
function fromImportDay({ ctx, connection }: StoreRun) {
  const day = connection.options.import_orders_from;
  return { after: day && storeTime(secondsBefore(beginningOf(ctx, day), 1)), dates_are_gmt: true };
}

function isInStep(run: StoreRun, reached: Reached): void {
  moveCursor(run, 'in_step', JSON.stringify(reached));
  noteInStep(run, reached);
}

function moveCursor({ ctx, connection }: StoreRun, name: CursorName, value: string | undefined): void {
  if (value === undefined) return;
  setCursor(ctx, connection.id, name, value);
  connection.cursors[name] = value;
}
