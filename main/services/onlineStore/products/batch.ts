import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { pushes, type WooProductField } from '../../../../shared/onlineStore/onlineStore.ts';
import { findRow } from '../../../db/rows.ts';
import { invalid } from '../../../errors.ts';
import { logOnce } from '../activity.ts';
import { PAGE_SIZE } from '../api/client.ts';
import type { StoreBody, StoreError, StoreProduct } from '../api/types.ts';
import { linkByRemote } from '../links.ts';
import { enqueue, hasStoppedWith, recordJob } from '../queue.ts';
import { isolateRecord, type StoreRun } from '../run.ts';
import type { LocalProduct } from './local.ts';
import { asSizeOf } from './lookUp.ts';
import { sameText, sentStock } from './mapping.ts';
import {
  localSnapshot,
  only,
  type Pair,
  remoteSnapshot,
  rulesOf,
  type Settled,
  saveProductLink,
} from './pairState.ts';
import { agreedOf } from './takenOver.ts';

export const REFUSAL_DELAY = 60_000;

type Create = { product: LocalProduct; body: StoreBody };
type Update = Create & { remoteId: number; pair: Pair; pushed: readonly WooProductField[]; settled: Settled };

const NO_ANSWER = { code: 'no_answer', message: english('errors.stored.store_no_answer') };
/** The store's answer when a product in its trash holds the SKU. No list shows that product. */
const SKU_IN_TRASH = 'woocommerce_rest_product_not_created';

const STOCK = ['manage_stock', 'stock_quantity', 'stock_status'];

export const concernsSku = ({ code = '' }: StoreError = {}) => code.includes('sku') || code === SKU_IN_TRASH;

/** The store has given the product's SKU to something that is no partner for it, and would refuse it every time. */
export const skuIsTaken = ({ sku }: LocalProduct) =>
  invalid(msg('errors.woo.sku_taken_on_website', { sku: sku ?? '' }));

/** Collects the creates and updates of one job and sends them 100 at a time. Its owner flushes the rest. */
export class WooProductBatch {
  /** How many products have been sent. */
  sent = 0;
  readonly #run: StoreRun;
  readonly #refusedBefore: boolean;
  readonly #ofOneProduct: boolean;
  readonly #parentId: number | undefined;
  readonly #creates: Create[] = [];
  readonly #updates: Update[] = [];

  /**
   * The job of one product fails with it. A pass leaves it to such a job. What the store sells as sizes of one product, its
   * parent, has another address there.
   */
  constructor(
    run: StoreRun,
    {
      refusedBefore = false,
      ofOneProduct = false,
      parentId,
    }: { refusedBefore?: boolean; ofOneProduct?: boolean; parentId?: number } = {},
  ) {
    this.#run = run;
    this.#parentId = parentId;
    this.#ofOneProduct = ofOneProduct;
    this.#refusedBefore = refusedBefore;
  }

  async add(item: Create | Update): Promise<void> {
    if ('remoteId' in item) this.#updates.push(item);
    else this.#creates.push(item);
    if (this.#creates.length + this.#updates.length >= PAGE_SIZE) await this.flush();
  }

  /** Whether an update of this product's partner is still to be sent. */
  holds(productId: number): boolean {
    return this.#updates.some(({ product }) => product.id === productId);
  }

  async flush(): Promise<void> {
    const items = [...this.#creates.splice(0), ...this.#updates.splice(0)];
    if (items.length > 0) await this.#send(items);
  }

  /** Some stores refuse them all because of one, or take no request that long. Then each half goes by itself. */
  async #send(items: readonly (Create | Update)[]): Promise<void> {
    try {
      await this.#sendTogether(items);
      this.#run.failedInARow = 0;
    } catch (error) {
      const [first] = items;
      const rest = items.length === 1 && this.#withoutDetails(first!);
      if (rest && (await this.#run.client.stillAnswers(error))) await this.#send([rest]);
      if (items.length === 1 && !this.#ofOneProduct)
        await isolateRecord(this.#run, recordJob('push_product', first!.product.id), () => {
          throw error;
        });
      else if (items.length === 1 || !(await this.#run.client.stillAnswers(error))) throw error;
      else {
        const half = Math.ceil(items.length / 2);
        await this.#send(items.slice(0, half));
        await this.#send(items.slice(half));
      }
    }
  }

  /**
   * What the store sells a product by, where it refuses something else of it, such as a code that other goods have there. It
   * would go on selling what is gone.
   */
  #withoutDetails(item: Create | Update): Update | undefined {
    if (!('remoteId' in item)) return undefined;
    const pushed = item.pushed.filter((field) => field === 'price' || field === 'active');
    const names = [...STOCK, ...rulesOf(this.#run, pushed).map(({ remote }) => remote)];
    const kept = Object.entries(item.body).filter(([name]) => names.includes(name));
    if (kept.length === 0 || kept.length === Object.keys(item.body).length) return undefined;
    return { ...item, body: Object.fromEntries(kept), pushed, settled: pushed };
  }

  async #sendTogether(items: readonly (Create | Update)[]): Promise<void> {
    const creates = items.filter((item) => !('remoteId' in item));
    const updates = items.filter((item) => 'remoteId' in item);
    const path = this.#parentId ? `products/${this.#parentId}/variations` : 'products';
    const answer = await this.#run.client.batch<StoreProduct>(path, {
      create: creates.map(({ body }) => body),
      update: updates.map(({ body, remoteId }) => ({ ...body, id: remoteId })),
    });
    this.sent += creates.length + updates.length;
    const answered = [
      ...creates.map((item, index) => ({ item, stored: answer.create?.[index] })),
      ...updates.map((item, index) => ({ item, stored: answer.update?.[index] })),
    ].map(({ item, stored }) => ({
      item,
      stored: stored && this.#parentId ? asSizeOf(this.#parentId, stored) : stored,
    }));
    const inTheWay: number[] = [];
    const refused: (Create | Update)[] = [];
    // In quarters, so that the till gets its turn in between.
    while (answered.length > 0) {
      await this.#run.yieldToTill();
      this.#run.ctx.db.transaction(() => {
        for (const { item, stored } of answered.splice(0, PAGE_SIZE / 4)) {
          if (stored?.id && !stored.error) this.accepted(item, stored);
          else {
            const error = stored?.error ?? NO_ANSWER;
            const holder = 'remoteId' in item && formerHolder(this.#run, item.product, error);
            if (holder) inTheWay.push(holder);
            this.refused(item, error);
            refused.push(item);
          }
        }
      });
    }
    if (inTheWay.length > 0)
      await this.#run.client.batch('products', {
        create: [],
        update: inTheWay.map((id) => ({ id, sku: '' })),
      });
    const rest = refused.flatMap((item) => this.#withoutDetails(item) ?? []);
    if (rest.length > 0) await this.#send(rest);
  }

  accepted(item: Create | Update, stored: StoreProduct): void {
    const run = this.#run;
    const { id, name } = item.product;
    const remote = remoteSnapshot(run, stored);
    // A field that was not sent may have been edited on the store meanwhile, and must still count as changed.
    const pair =
      'pair' in item
        ? {
            ...item.pair,
            remote: { ...item.pair.remote, ...only(remote, item.pushed) },
            agreed: { ...item.pair.agreed, ...only(item.pair.local, item.pushed) },
          }
        : { local: localSnapshot(run, item.product), remote, agreed: null };
    saveProductLink(run, id, stored, pair, {
      settled: 'pair' in item ? item.settled : undefined,
      ...sentStock(item.body, stored),
    });
    const done = 'pair' in item ? 'store_product_updated' : 'store_product_created';
    const message = english(`errors.stored.${done}`, { name });
    run.log({ event: 'product.pushed', entity: 'product', local_id: id, remote_id: stored.id, message });
  }

  /** A taken SKU is looked up at once, which pairs the two products. Any other refusal, and a second one, waits. */
  refused(item: Create | Update, { code = '', message }: StoreError): void {
    const run = this.#run;
    const { id, name } = item.product;
    const job = recordJob('push_product', id);
    const sku = code.includes('sku');
    let text = `The website refused "${name}": ${message} (${code})`;
    if (code === SKU_IN_TRASH) {
      text +=
        ". If a product with its SKU is in the website's trash, restore it or delete it for good, then run a full sync.";
    } else if (!sku || !hasStoppedWith(run.ctx, run.connection.id, job, skuIsTaken(item.product).message)) {
      const delay_ms = sku && !this.#refusedBefore ? 0 : REFUSAL_DELAY;
      enqueue(run.ctx, run.connection.id, { ...job, payload: { refused: true }, delay_ms });
    }
    const remote_id = 'remoteId' in item ? item.remoteId : null;
    const about = { entity: 'product', local_id: id, remote_id };
    const refusal = { ...about, level: 'warn', event: 'product.refused', message: text } as const;
    // Every full pass meets such a product again.
    if (code === SKU_IN_TRASH) logOnce(run.ctx, run.connection.id, refusal);
    else run.log(refusal);
  }
}

/**
 * The store's product that still has this SKU there, and another one here by now, as where the SKUs of two were swapped. It
 * goes without until it is sent itself, which its own change has asked for.
 */
function formerHolder(run: StoreRun, { sku }: LocalProduct, { code, data }: StoreError): number | undefined {
  const link = code?.includes('sku') && data?.resource_id && linkByRemote(run, 'product', data.resource_id);
  const isSent = run.rules.some(({ field, direction }) => field === 'sku' && pushes(direction));
  if (!link || !isSent || agreedOf(link)?.sku !== sku) return undefined;
  const current = findRow(run.ctx, 'products', link.local_id)?.sku;
  return current && !sameText(current, sku ?? '') ? link.remote_id : undefined;
}
