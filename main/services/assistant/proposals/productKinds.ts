/*
 * Builds three kinds of draft about goods: promotions, stock adjustments and price changes. Each
 * `build` resolves the given names to records, refuses input it can't use, and returns a payload
 * for the channel plus a `check` with the values the draft was based on. On approval `stale` reads
 * those values again, and any text it returns ends the draft as failed before the channel runs.
 * Amounts of money are handled in minor units and turned into text for the card or the import.
 */
import { wholeStock } from '../../../../shared/catalogue/goods.ts';
import { priceRuleOf } from '../../../../shared/catalogue/priceRules.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { decimalText, roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { Tables } from '../../../db/tables.ts';
import { choice, dayOf, numberOf, recordsOf, text, toMinor } from '../tools/input.ts';
import { findGoods, findPlace, findProduct, heldAt, placesInUse } from '../tools/lookups.ts';
import { field, inputSchema, type ToolContext, type ToolInput, ToolRefused } from '../tools/tool.ts';
import {
  cardMoney,
  linesOf,
  MOST_LINES,
  NOTE,
  PRODUCT,
  proposalKind,
  rationaleOf,
  VARIANT,
  WAREHOUSE,
  whyNotSold,
} from './kind.ts';

const LARGEST_PERCENT_OFF = 90;

/** The price that the card shows beside the offer. Drafts of older versions noted none. */
type OfferCheck = { price?: number };

export const promotion = proposalKind<'promotions.save', OfferCheck>('promotions.save', {
  kind: 'promotion',
  module: 'promotions',
  permission: 'promotion.manage',
  route: '/promotions',
  description:
    'Drafts a promotion (a percentage or an amount off a product or a category, between two dates) for a person to approve. Use to clear slow or near-expiry stock, and say why.',
  schema: inputSchema(
    {
      name: { ...field.text(), maxLength: 80 },
      kind: field.choice(['percentage', 'fixed']),
      value: field.number('Percent off, or the amount off each in the currency’s main unit.'),
      product: field.text('One product, by name or SKU.'),
      category: field.text('Or a whole category, by name.'),
      starts: field.text('YYYY-MM-DD. Today if not given.'),
      ends: field.text('YYYY-MM-DD.'),
      reason: NOTE,
    },
    'name',
    'kind',
    'value',
    'ends',
    'reason',
  ),
  async build(ctx, input) {
    const money = cardMoney(ctx);
    const kind = input.kind === 'fixed' ? 'fixed' : 'percentage';
    // The same field carries two units. With two decimals, a fixed 2.50 becomes 250 minor units,
    // while 15 percent stays 15. A value that can't be read becomes 0 and is refused below.
    const value =
      (kind === 'fixed' ? toMinor(input.value, ctx.settings.decimal_places) : numberOf(input.value)) ?? 0;
    if (value <= 0 || (kind === 'percentage' && value > LARGEST_PERCENT_OFF)) {
      throw new ToolRefused('bad_input', 'Give a discount above nothing (and at most 90 %).');
    }
    // A product wins when a category is given as well. With neither, `findCategory` refuses, so
    // exactly one of the two ids in the payload is set.
    const product = text(input.product) ? await findProduct(ctx, input.product) : undefined;
    const category = product ? undefined : await findCategory(ctx, text(input.category));
    const starts_at = dayOf(input.starts) ?? ctx.today;
    const ends_at = dayOf(input.ends);
    // Dates written as YYYY-MM-DD sort as text in calendar order. The same day for start and end
    // is allowed, for an offer of one day.
    if (!ends_at || ends_at < starts_at)
      throw new ToolRefused('bad_input', 'Give an end date on or after the start.');

    const name = text(input.name, 80);
    const off = kind === 'fixed' ? `${money(value)} off each` : `${value}% off`;
    const target = { product_id: product?.id ?? null, category_id: category?.id ?? null };
    return {
      title: english('ai.draft.title.promotion', { name }),
      payload: { name, kind, value, ...target, starts_at, ends_at, is_active: 1 },
      lines: [
        `${off} ${product?.name ?? `everything in ${category?.name}`}`,
        `From ${starts_at} to ${ends_at}`,
      ],
      rationale: rationaleOf(input),
      evidence: product
        ? [
            { label: 'Price now', value: money(product.selling_price) },
            { label: 'On hand', value: String(wholeStock(product)) },
          ]
        : [],
      check: { price: product?.selling_price },
    };
  },
  async stale(call, { price }, { product_id, ends_at }, today) {
    // An offer that ends today still passes. For a category this is the whole check, as there is
    // no single price to compare.
    if (ends_at && ends_at < today) return english('errors.stored.draft_over');
    if (!product_id) return;
    const product = await call('products.get', { id: product_id });
    const { name, selling_price } = product;
    const notSold = whyNotSold(product);
    if (notSold) return notSold;
    // A missing price means that nothing was noted, so there is nothing to compare; a noted price
    // must match exactly.
    if (price !== undefined && price !== selling_price)
      return english('errors.stored.draft_repriced', { name });
  },
  result: (_, { name }) => name,
});

/**
 * Matches the whole name, ignoring case; part of a name finds nothing. The refusal lists up to
 * `MOST_LINES` names, so that the next attempt can use one that exists.
 */
async function findCategory(ctx: ToolContext, given: string) {
  if (!given) throw new ToolRefused('missing_input', 'Say which product or category.');
  const categories = await ctx.call('categories.list');
  const category = categories.find(({ name }) => name.toLowerCase() === given.toLowerCase());
  if (category) return category;
  const names = categories.slice(0, MOST_LINES).map(({ name }) => name);
  throw new ToolRefused('not_found', `No category is called "${given}". There are: ${names.join(', ')}.`);
}

const REASONS = ['count', 'adjustment', 'damage', 'expiry'] as const;

export const stockAdjustment = proposalKind<
  'inventory.adjust',
  /** Drafts of older versions name no warehouse: they took one shop's count for that of all. */
  { product_id: number; variant_id?: number | null; warehouse_id?: number; on_hand: number }
>('inventory.adjust', {
  kind: 'stock_adjustment',
  module: 'inventory',
  permission: 'inventory.adjust',
  route: '/inventory',
  asksBeforeCount: true,
  description:
    'Drafts a stock adjustment for one product (set the count to what was found, or take out damaged or expired stock) for a person to approve. Needs a reason. If the stock moves before it is approved, the draft is not applied.',
  schema: inputSchema(
    {
      product: PRODUCT,
      variant: VARIANT,
      warehouse: WAREHOUSE,
      counted: field.number('Set the stock to this (a count).'),
      remove: field.number('Or take this many out (damage or expiry).'),
      reason: field.choice(REASONS),
      note: NOTE,
    },
    'product',
    'reason',
    'note',
  ),
  async build(ctx, input) {
    const { id: product_id, variant_id, name, ...product } = await findGoods(ctx, input);
    if (!product.track_stock) throw new ToolRefused('bad_input', `${name} is not kept in stock.`);
    const reason = choice(input.reason, REASONS) ?? 'adjustment';
    const note = text(input.note, 300);
    if (!note) throw new ToolRefused('missing_input', 'A stock adjustment needs a reason written down.');
    const counted = numberOf(input.counted);
    const remove = numberOf(input.remove) ?? 0;
    // A count takes precedence over `remove` when both are given. It may be 0, for an empty shelf,
    // whereas a removal must be above 0.
    if (counted === undefined ? remove <= 0 : counted < 0) {
      throw new ToolRefused('missing_input', 'Give the count found, or how many to take out.');
    }
    // Somebody counts one shelf. What the other shops hold is none of it.
    const places = await placesInUse(ctx);
    // The stock of every place is read before one is chosen, because the choice below depends on
    // which of them hold any.
    const held = new Map<number, number>();
    for (const { id } of places) held.set(id, await heldAt(ctx.call, { product_id, variant_id }, id));
    // With several warehouses, the last argument leaves out those that hold exactly none; one with
    // negative stock stays in. A single warehouse is passed even when it is empty, so that a count
    // can still be entered for it.
    const { id: warehouse_id, name: place } = findPlace(
      places,
      input.warehouse,
      `In which warehouse is this ${name}`,
      places.length > 1 ? places.filter(({ id }) => held.get(id) !== 0) : places,
    );
    // The `!` relies on `findPlace` returning one of `places`, each of which has an entry in the
    // map.
    const on_hand = held.get(warehouse_id)!;
    // Damage and expiry can lower the stock or confirm it, but a count above the records needs
    // another reason. A removal can't get here with a rise, so `counted` alone is tested.
    if (counted !== undefined && counted > on_hand && (reason === 'damage' || reason === 'expiry')) {
      throw new ToolRefused(
        'bad_input',
        `Damage or expiry cannot raise the stock of ${name} (${on_hand} now).`,
      );
    }

    // The signed change, whichever way it was asked for: with 10 on hand, a count of 7 and a
    // removal of 3 both give -3. It serves the two checks below and is the payload's quantity for
    // a removal.
    const quantity = tidyQuantity(counted === undefined ? -remove : counted - on_hand);
    if (quantity === 0) throw new ToolRefused('bad_input', `The records already say ${on_hand} ${name}.`);
    // Applies to a fall in stock, whether by removal or by a lower count. A rise passes, as does
    // any change while the serials module is off.
    if (quantity < 0 && product.track_serials && ctx.moduleOn('serials')) {
      throw new ToolRefused(
        'bad_input',
        `${name} is kept by serial number. Take it out on the Inventory page, where its numbers are chosen.`,
      );
    }
    const what = counted === undefined ? `Take ${remove} ${name} out` : `Set ${name} to ${counted}`;
    const where = places.length > 1 ? `${place}: ` : '';
    // A count is sent as the absolute figure with `set_to`, a removal as a signed change: 7
    // counted gives quantity 7, 3 removed gives -3. `check` repeats the goods, the warehouse and
    // the stock seen, so that `stale` can ask about the same shelf.
    return {
      title: english('ai.draft.title.stock_adjustment', { name }),
      payload: {
        product_id,
        variant_id,
        warehouse_id,
        ...(counted === undefined ? { quantity } : { quantity: counted, set_to: true }),
        reason,
        note: `${note} (drafted by the assistant)`,
      },
      lines: [`${where}${what} (now ${on_hand})`, `Reason: ${reason}`],
      rationale: note,
      evidence: [{ label: 'On hand when drafted', value: String(on_hand) }],
      check: { product_id, variant_id, warehouse_id, on_hand },
    };
  },
  async stale(call, { warehouse_id, on_hand, ...goods }) {
    // Without a warehouse the noted stock can't be compared with that of one shelf, so such a
    // draft counts as expired.
    if (!warehouse_id) return english('errors.ai.proposal_expired');
    const { name } = await call('products.get', { id: goods.product_id });
    // Uses the same lookup as `build`, for the same goods and warehouse, so the figures are
    // comparable. Stock that moved and came back to the same figure passes.
    const now = await heldAt(call, goods, warehouse_id);
    if (now !== on_hand)
      return english('errors.stored.draft_moved', { name, before: String(on_hand), now: String(now) });
  },
});

/** How a row of the price import names a product. */
function identifierOf({ sku, barcode, name }: Tables['products']): Record<string, string> {
  // Takes the first that is filled in, and an empty text counts as not filled in. `stale` depends
  // on this order too: a product that gains a SKU after being named by barcode no longer matches
  // its draft.
  return sku ? { sku } : barcode ? { barcode } : { name };
}

const MOST_IN_CATEGORY = 500;

/** The new price of each product of a category, as the model would give it. */
async function pricesInCategory(ctx: ToolContext, { category: given, percent: change }: ToolInput) {
  const percent = numberOf(change) ?? 0;
  // Zero would change nothing, and -100 or lower would leave prices at zero or below.
  if (percent === 0 || percent <= -100)
    throw new ToolRefused('bad_input', 'Say by how many percent the prices change, such as 5 or -10.');
  const category = await findCategory(ctx, text(given));
  // A single page is fetched, so it must hold the whole category. The total tells whether it did,
  // and a larger category is refused instead of being changed in part.
  const { rows, total } = await ctx.call('products.list', {
    categoryId: category.id,
    sort: 'name',
    pageSize: MOST_IN_CATEGORY,
  });
  if (total > MOST_IN_CATEGORY)
    throw new ToolRefused('bad_input', `${category.name} has too many products. Suggest a price import.`);
  // What has no price is an ingredient.
  return rows
    .filter(({ selling_price }) => selling_price > 0)
    .map(({ id, selling_price }) => ({
      product: `#${id}`,
      new_price: decimalText(
        roundMoney((selling_price * (100 + percent)) / 100),
        ctx.settings.decimal_places,
      ),
    }));
}

/**
 * Both records are keyed by product id. An identifier is kept as JSON text, so that a change of
 * its kind, such as from barcode to SKU, shows up in one comparison as well as a change of its
 * value.
 */
type PriceCheck = { prices: Record<string, number>; identifiers: Record<string, string> };

export const priceChange = proposalKind<'products.importPrices', PriceCheck>('products.importPrices', {
  kind: 'price_change',
  module: 'products',
  permission: 'product.edit',
  route: '/products',
  description:
    'Drafts a new selling price for one or more products, or for a whole category by percent, for a person to approve. If a price changes before it is approved, the draft is not applied. Never below cost without saying so.',
  schema: inputSchema(
    {
      changes: linesOf(
        inputSchema(
          { product: PRODUCT, new_price: field.number('In the currency’s main unit.') },
          'product',
          'new_price',
        ),
      ),
      category: field.text('In place of "changes": all products of this category, by name.'),
      percent: field.number('How much the prices of the category change, such as 5 or -10.'),
      reason: NOTE,
    },
    'reason',
  ),
  async build(ctx, input) {
    const money = cardMoney(ctx);
    const decimals = ctx.settings.decimal_places;
    const changes: {
      product: Awaited<ReturnType<typeof findProduct>>;
      price: number;
      priced: readonly { name: string }[];
    }[] = [];
    // Both ways give rows of a product and a new price, so the loop below treats them alike. With
    // two decimals, 2000 minor units raised by 5 percent become 2100, travel as decimal text and
    // are read back as 2100. A category takes precedence over `changes`.
    const asked = text(input.category)
      ? await pricesInCategory(ctx, input)
      : recordsOf(input.changes, MOST_LINES);
    const left: string[] = [];
    for (const change of asked) {
      const product = await findProduct(ctx, change.product);
      // -1 marks a price that couldn't be read, which keeps it apart from 0: a price of zero is
      // accepted.
      const price = toMinor(change.new_price, decimals) ?? -1;
      if (price < 0) throw new ToolRefused('bad_input', `Give a price for ${product.name}.`);
      // Compared by id, so that a product given once by name and once by SKU is still noticed.
      if (changes.some((other) => other.product.id === product.id))
        throw new ToolRefused('bad_input', `${product.name} is named twice. Give it one price.`);
      // The active variants with a price of their own, which a new product price does not reach.
      const priced = product.variants.filter(
        ({ is_active, selling_price }) => is_active && selling_price > 0,
      );
      // If two of three active variants have their own price, the change still matters for the
      // third and goes ahead. If all three do, it would reach none of them, so the product is left
      // out. The first condition keeps products without active variants from counting as such a
      // case, as 0 equals 0.
      if (
        priced.length > 0 &&
        priced.length === product.variants.filter(({ is_active }) => is_active).length
      ) {
        left.push(product.name);
        continue;
      }
      changes.push({ product, price, priced });
    }
    const ownPrices = `Each variant of ${left.join(', ')} has a price of its own. They are changed on the product page.`;
    const [first] = changes;
    // For a category, the products left out are merely mentioned on the card as long as another
    // one remains. When products were named one by one, a single one of these refuses the whole
    // draft. This stands before the check for no prices at all, so that the more telling reason is
    // given.
    if (left.length > 0 && !(first && text(input.category))) throw new ToolRefused('bad_input', ownPrices);
    if (!first) throw new ToolRefused('missing_input', 'Give at least one price.');
    const rows = changes.map(({ product, price }) => ({
      ...identifierOf(product),
      selling_price: decimalText(price, decimals),
    }));
    return {
      title:
        changes.length === 1
          ? english('ai.draft.title.price_change', { name: first.product.name })
          : english('ai.draft.title.price_changes', { count: String(changes.length) }),
      payload: { rows, preview: false },
      lines: [
        ...changes.map(({ product, price, priced }) => {
          const { name, selling_price, cost_price } = product;
          // A price below cost is pointed out to the approver but not refused.
          const warning = price < cost_price ? ` (below its cost of ${money(cost_price)})` : '';
          const kept =
            priced.length > 0 ? `; ${priced.map((one) => one.name).join(', ')} keep their own price` : '';
          const fixed = priceRuleOf(product) ? '; it no longer follows the cost' : '';
          return `${name}: ${money(selling_price)} → ${money(price)}${warning}${kept}${fixed}`;
        }),
        ...(left.length > 0 ? [ownPrices] : []),
      ],
      rationale: rationaleOf(input),
      evidence: [],
      check: {
        prices: Object.fromEntries(changes.map(({ product }) => [product.id, product.selling_price])),
        identifiers: Object.fromEntries(
          changes.map(({ product }) => [product.id, JSON.stringify(identifierOf(product))]),
        ),
      },
    };
  },
  async stale(call, { prices, identifiers }) {
    // Object keys are text, hence the `Number`. The first product that no longer fits turns down
    // the whole draft, and the rest are not looked up.
    for (const [id, price] of Object.entries(prices)) {
      const product = await call('products.get', { id: Number(id) });
      // The import skips its row and changes the others.
      const { name } = product;
      // Deleted or switched-off products come before a changed price, so that the approver reads
      // the weightier reason.
      const notSold = whyNotSold(product);
      if (notSold) return notSold;
      if (product.selling_price !== price) return english('errors.stored.draft_repriced', { name });
      // Its old code may be another product's by now, which would get the price.
      if (JSON.stringify(identifierOf(product)) !== identifiers[id]) {
        return english('errors.stored.draft_recoded', { name });
      }
    }
  },
  result({ changed, rows }) {
    // One failing row stops the whole import, but `changed` still counts the others.
    const failed = rows.find(({ status }) => status === 'error');
    // Thrown inside the `try` of `apply`, so the draft is recorded as failed with the row's own
    // message, or with "failed" if the row gives none.
    if (failed) throw new Error(failed.problem?.message);
    return `${changed} prices changed`;
  },
});
