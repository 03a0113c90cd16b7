/** Finding the one record that the model means, by its name or its number. */

import { goodsCost, goodsName } from '../../../../shared/catalogue/goods.ts';
import { type CallChannel, ChannelRefused } from '../callChannel.ts';
import { idOf, text } from './input.ts';
import { type ToolContext, ToolRefused } from './tool.ts';

/**
 * The little that `findOne` needs to compare and list matches. `code` is whatever short code the
 * record goes by; for products it is the SKU.
 */
type Candidate = { id: number; name: string; code?: string | null };
/**
 * `search` gives a short list to choose from, and `read` fetches the full record once one is
 * chosen.
 */
type Lookup<Found extends Candidate> = {
  search(words: string): Promise<Candidate[]>;
  read(id: number): Promise<Found>;
};

const CANDIDATES = 10;

/**
 * Settles on one record or refuses; it does not pick between several. A number is tried first,
 * then an exact name, an exact code and lastly a search with a single result. Refusals list the
 * matches with their numbers, so that the next call can pass one.
 */
async function findOne<Found extends Candidate>(
  what: 'customer' | 'supplier' | 'product',
  given: unknown,
  { search, read }: Lookup<Found>,
): Promise<Found> {
  const words = text(given);
  if (!words) throw new ToolRefused('missing_input', `Say which ${what}: a name or a number.`);
  const noMatch = new ToolRefused('not_found', `No ${what} matches "${words}".`);
  const id = idOf(given);
  // "#42" can only be a number, so the search is skipped. A plain "42" may also be somebody's
  // code, and the search is needed to find that out.
  const candidates = id && words.startsWith('#') ? [] : await search(words);
  const exactly = (key: 'name' | 'code') =>
    candidates.filter((candidate) => candidate[key]?.toLowerCase() === words.toLowerCase());
  if (id) {
    // Only "not found" is swallowed and leaves `numbered` undefined. Other errors, such as a
    // refused permission, go on to the caller instead of looking like a missing record.
    const numbered = await read(id).catch((error) => {
      if (!(error instanceof ChannelRefused && error.code === 'not_found')) throw error;
    });
    // A record whose own number and code are the same is no clash, hence the test on the id.
    const coded = exactly('code').find((candidate) => candidate.id !== id);
    if (numbered && coded) {
      throw new ToolRefused(
        'ambiguous',
        `"${words}" is the number of ${numbered.name} and the code of ${coded.name}. Pass "#${id}" for the first or "#${coded.id}" for the second.`,
        what === 'product' ? [] : [numbered, coded].map(({ name }) => ({ name, kind: what })),
      );
    }
    if (numbered) return numbered;
    // The digits were no record's number, but they are a code. Without that too the search ends
    // here: results that merely contain the digits are not offered.
    if (coded) return read(coded.id);
    throw noMatch;
  }

  // Each step counts only if it leaves exactly one. With "Tea" and "Tea Pot" found for "tea", the
  // exact name decides for the first; two customers of the same name fall through to the list
  // below.
  const only = [exactly('name'), exactly('code'), candidates].find((found) => found.length === 1)?.[0];
  if (only) return read(only.id);
  if (candidates.length === 0) throw noMatch;

  const listed = candidates.slice(0, 8);
  const list = listed
    .map(({ id, name, code }) => `${name} (number ${id}${code ? `, ${code}` : ''})`)
    .join('; ');
  throw new ToolRefused(
    'ambiguous',
    `Several ${what}s match "${words}": ${list}. Ask which one, then pass its number.`,
    what === 'product' ? [] : listed.map(({ name }) => ({ name, kind: what })),
  );
}

/**
 * Handing the SKU on as `code` lets `findOne` match it exactly and notice when it equals another
 * product's number.
 */
export const findProduct = ({ call }: ToolContext, given: unknown) =>
  findOne('product', given, {
    search: async (q) =>
      (await call('products.search', { q, limit: CANDIDATES })).map(({ id, name, sku }) => ({
        id,
        name,
        code: sku,
      })),
    read: (id) => call('products.get', { id }),
  });

export const findCustomer = ({ call }: ToolContext, given: unknown) =>
  findOne('customer', given, {
    search: (q) => call('customers.search', { q, limit: CANDIDATES }),
    read: (id) => call('customers.get', { id }),
  });

export const findSupplier = ({ call }: ToolContext, given: unknown) =>
  findOne('supplier', given, {
    search: async (search) => (await call('suppliers.list', { search, pageSize: CANDIDATES })).rows,
    read: (id) => call('suppliers.get', { id }),
  });

/**
 * `variant_id` is null when the stock is kept on the product itself. `on_hand` belongs to
 * whichever of the two was found.
 */
export type FoundGoods = Awaited<ReturnType<typeof findProduct>> & {
  variant_id: number | null;
  on_hand: number;
};

/** One product, or one of its variants where stock is kept for each of them. */
export async function findGoods(
  ctx: ToolContext,
  { product: given, variant }: { product?: unknown; variant?: unknown },
): Promise<FoundGoods> {
  const product = await findProduct(ctx, given);
  const all = await ctx.call('products.variants', { product_id: product.id });
  // A product whose variants are all inactive is treated as one without variants.
  const variants = all.filter(({ is_active }) => is_active);
  if (variants.length === 0) return { ...product, variant_id: null, on_hand: product.stock_on_hand };
  const words = text(variant).toLowerCase();
  // The whole name or SKU has to match, apart from capitals. Part of a name leads to the refusal,
  // which lists what there is to choose from.
  const found = variants.find(({ name, sku }) => [name, sku].some((one) => one?.toLowerCase() === words));
  if (!found) {
    const names = variants.map(({ name }) => name).join(', ');
    throw new ToolRefused(
      'ambiguous',
      `${product.name} comes in ${names}. Ask which one, then pass it as "variant".`,
    );
  }
  // The product is spread first so that the name and cost worked out for the variant replace its
  // own.
  return {
    ...product,
    name: goodsName(product, found),
    cost_price: goodsCost(product, found),
    variant_id: found.id,
    on_hand: found.stock_on_hand,
  };
}

/**
 * Only a full name or code is accepted, and the refusal names all the branches that exist.
 */
export async function findBranch({ call }: ToolContext, given: unknown) {
  const words = text(given);
  const branches = await call('branches.list');
  const found = branches.find(({ name, code }) =>
    [name, code].some((one) => one.toLowerCase() === words.toLowerCase()),
  );
  if (found) return found;
  const names = branches.map(({ name }) => name).join(', ');
  throw new ToolRefused('not_found', `No branch is called "${words}". There are: ${names}.`);
}

type Place = { id: number; name: string; code: string };

export const placesInUse = async ({ call }: Pick<ToolContext, 'call'>): Promise<Place[]> =>
  (await call('inventory.warehouses')).filter(({ is_active }) => is_active);

/** The warehouse that is meant. Nobody has to name the only one that it can be. */
export function findPlace(
  places: readonly Place[],
  given: unknown,
  question: string,
  possible: readonly Place[] = places,
): Place {
  // A name is looked up among all the places, even those outside `possible`. `possible` counts
  // only when nothing was given: with two warehouses of which one can be meant, that one is taken
  // without asking.
  const words = text(given).toLowerCase();
  const found = words
    ? places.find(({ name, code }) => [name, code].some((one) => one.toLowerCase() === words))
    : possible.length === 1 && possible[0];
  if (found) return found;
  const names = places.map(({ name }) => name).join(', ');
  throw new ToolRefused('ambiguous', `${question} (${names})? Ask, then pass it as "warehouse".`);
}

/** What one warehouse holds of a product, or of one of its variants. */
export async function heldAt(
  call: CallChannel,
  { product_id, variant_id }: { product_id: number; variant_id?: number | null },
  warehouse_id: number,
): Promise<number> {
  // A variant is asked for by its own id with an empty list of products; without one, the
  // product's id is used.
  const goods = variant_id ? { product_ids: [], variant_ids: [variant_id] } : { product_ids: [product_id] };
  const [held] = await call('inventory.stockAt', { ...goods, warehouse_ids: [warehouse_id] });
  // No row for this warehouse reads as none held.
  return held?.quantity ?? 0;
}
