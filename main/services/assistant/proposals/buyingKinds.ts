/*
 * Prepares two kinds of purchase draft for approval: an order to one supplier from given lines,
 * and a batch made from the reorder suggestions. In both, `build` turns the input into a payload
 * for a purchasing channel, the text of the card and a check that notes the orders and needs of
 * that moment. `stale` later hands this check to `whyNotOrdered`, which compares it with fresh
 * figures and returns a reason if the draft should no longer go ahead. `keyOf` is what ties lines,
 * latest orders and suggestions together.
 */
import { english } from '../../../../shared/i18n/english.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { lineAmounts, sumAmounts } from '../../../../shared/purchasing/costs.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { CallChannel } from '../callChannel.ts';
import type { Person } from '../personalData.ts';
import { COVER_DAYS, readReorders, suggestReorders } from '../tools/businessFigures.ts';
import { numberOf, recordsOf, text, toMinor } from '../tools/input.ts';
import { findGoods, findPlace, findSupplier, placesInUse } from '../tools/lookups.ts';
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

const BUYING = { module: 'purchasing', permission: 'purchase.create', route: '/purchases' } as const;
/**
 * Limits only what the card lists. With 25 products it shows 20, while the payload, the product
 * count and the total still cover all 25.
 */
const LINES_ON_CARD = 20;

/**
 * Quantity and cost must count the same unit: 2 packs go with the cost of a pack, not of a piece.
 */
const totalOf = (items: { quantity: number; unit_cost: number; tax_rate: number }[]) =>
  sumAmounts(items.map((item) => lineAmounts(item.quantity, item.unit_cost, item.tax_rate))).total;

type Goods = { product_id: number; variant_id?: number | null };
/**
 * A null and an absent variant give the same key. The space keeps product 1 with variant 25 ("1
 * 25") apart from product 12 with variant 5 ("12 5"). These keys are stored in a draft's check, so
 * a new format would no longer match drafts that are waiting.
 */
const keyOf = ({ product_id, variant_id }: Goods) => `${product_id} ${variant_id ?? ''}`;

/** The latest order of each of the goods when the draft was made, and which of them needed reordering. */
type OrderCheck = { cover_days: number; needed: string[]; last_orders: Record<string, number> };

/**
 * `needed` may be a part of `lines`: goods that somebody orders without a suggestion are watched
 * for newer orders, but not for whether they are still needed.
 */
async function orderCheck(
  call: CallChannel,
  cover_days: number,
  needed: readonly Goods[],
  lines: readonly Goods[],
): Promise<OrderCheck> {
  return { cover_days, needed: needed.map(keyOf), last_orders: await lastOrders(call, lines) };
}

/**
 * Goods for which no row comes back get no entry, and `whyNotOrdered` counts them as order 0.
 */
async function lastOrders(call: CallChannel, lines: readonly Goods[]): Promise<Record<string, number>> {
  const product_ids = [...new Set(lines.map((line) => line.product_id))];
  const rows = await call('purchasing.lastOrders', { product_ids });
  return Object.fromEntries(rows.map((row) => [keyOf(row), row.order_id]));
}

/** Somebody may have ordered the goods while the draft waited, or they have come in. */
async function whyNotOrdered(
  call: CallChannel,
  // Drafts of older versions noted less.
  { cover_days, needed = [], last_orders }: OrderCheck,
  lines: readonly Goods[],
): Promise<string | undefined> {
  const nameOf = async ({ product_id: id }: Goods) => (await call('products.get', { id })).name;
  for (const id of new Set(lines.map((line) => line.product_id))) {
    const notSold = whyNotSold(await call('products.get', { id }));
    if (notSold) return notSold;
  }
  const latest = last_orders ? await lastOrders(call, lines) : {};
  // Relies on order ids that rise with time. If the check noted order 41 and the latest is now 44,
  // the draft is stopped; if it is still 41, it goes on. Goods without an earlier order are
  // stopped by any order, as 7 is above 0.
  const ordered = lines.find((line) => (latest[keyOf(line)] ?? 0) > (last_orders[keyOf(line)] ?? 0));
  if (ordered) return english('errors.stored.draft_ordered', { name: await nameOf(ordered) });
  // Nothing was suggested when the draft was made, so there is no need that could have passed.
  if (needed.length === 0) return;
  // Read for the same number of days as the draft, since another period could suggest other goods
  // and make the comparison meaningless.
  const still = new Set((await readReorders(call, cover_days)).map(keyOf));
  const over = lines.find((line) => needed.includes(keyOf(line)) && !still.has(keyOf(line)));
  if (over) return english('errors.stored.draft_not_needed', { name: await nameOf(over) });
}

/**
 * Where the goods go: the approver may work in another shop. Whoever may order but not see the warehouses orders for
 * the approver's.
 */
async function deliveryPlace(ctx: ToolContext, input: ToolInput) {
  const places = await placesInUse(ctx).catch(() => []);
  // A single place is taken without asking and gets no line on the card. With no place at all the
  // id stays undefined.
  if (places.length < 2) return { warehouse_id: places[0]?.id, lines: [] };
  const { id, name } = findPlace(places, input.warehouse, 'Where is this delivered');
  return { warehouse_id: id, lines: [`Delivered to ${name}`] };
}

export const purchaseOrder = proposalKind<'purchasing.save', OrderCheck>('purchasing.save', {
  kind: 'purchase_order',
  ...BUYING,
  description:
    'Drafts a purchase order to one supplier for a person to approve. Nothing is ordered until they approve it, and it then waits for the business’s own purchase order approval. Use after looking at stock or reorder suggestions, and say why.',
  schema: inputSchema(
    {
      supplier: field.text('The supplier’s name, stand-in or number.'),
      lines: linesOf(
        inputSchema(
          {
            product: PRODUCT,
            variant: VARIANT,
            quantity: field.number('How many, in the product’s own unit.'),
            unit_cost: field.number(
              'Cost each, in the currency’s main unit. What the supplier charged last if not given.',
            ),
          },
          'product',
          'quantity',
        ),
      ),
      warehouse: WAREHOUSE,
      reason: NOTE,
    },
    'supplier',
    'lines',
    'reason',
  ),
  async build(ctx, input) {
    const money = cardMoney(ctx);
    const supplier = await findSupplier(ctx, input.supplier);
    const wanted = recordsOf(input.lines, MOST_LINES);
    if (wanted.length === 0) throw new ToolRefused('missing_input', 'Give at least one line.');
    const items = [];
    const lines = [];
    for (const line of wanted) {
      const product = await findGoods(ctx, line);
      // A quantity that can't be read counts as 0, so it is refused just like a zero or a negative
      // one.
      const quantity = numberOf(line.quantity) ?? 0;
      if (quantity <= 0)
        throw new ToolRefused('bad_input', `Give a quantity above nothing for ${product.name}.`);
      const { id: product_id, variant_id } = product;
      const from = { product_ids: [product_id], supplier_id: supplier.id };
      const orders = await ctx.call('purchasing.lastOrders', from);
      // The rows are for the product, so the key picks out the very variant. Asking for this
      // supplier alone keeps another supplier's price from being used.
      const last = orders.find((order) => keyOf(order) === keyOf({ product_id, variant_id }));
      // The given cost comes first, then this supplier's last one, then the product's own cost
      // price. `??` moves on only from null or undefined, so a cost of 0 stands.
      const cost =
        toMinor(line.unit_cost, ctx.settings.decimal_places) ?? last?.unit_cost ?? product.cost_price;
      // Whole packs are ordered as such: one screw may cost less than a cent.
      const units = (await ctx.call('productUnits.for', { product_ids: [product_id] }))[product_id] ?? [];
      // A pack is used only if the quantity fills whole ones. With packs of 12, 24 pieces become 2
      // packs, but 30 would be 2.5 and stay 30 pieces.
      const pack = units.find(
        ({ is_purchase_default, is_stock, factor }) =>
          is_purchase_default && !is_stock && Number.isInteger(tidyQuantity(quantity / factor)),
      );
      const { unit_id, factor } = pack ?? { unit_id: null, factor: 1 };
      const count = tidyQuantity(quantity / factor);
      // Rounded once, after multiplying: 0.4 of a cent × 100 is 40 cents, which rounding the
      // single cost first would lose.
      const unit_cost = roundMoney(cost * factor);
      if (unit_cost < 0) throw new ToolRefused('bad_input', `Give a cost for ${product.name}.`);
      items.push({
        product_id,
        variant_id,
        unit_id,
        quantity: count,
        unit_cost,
        tax_rate: last?.tax_rate ?? 0,
      });
      lines.push(
        `${count} × ${product.name}${pack ? ` (${pack.name} of ${factor})` : ''} at ${money(unit_cost)}`,
      );
    }
    const place = await deliveryPlace(ctx, input);
    // Picks out the suggestions that this order covers. If they can't be read, the list is empty,
    // nothing is noted as needed, and `whyNotOrdered` later leaves out that comparison.
    const ordered = new Set(items.map(keyOf));
    // Whoever may order but not see purchases still gets the draft.
    const { coverDays, rows } = await suggestReorders(ctx, {}).catch(() => ({ coverDays: 0, rows: [] }));
    return {
      title: english('ai.draft.title.purchase_order', { name: supplier.name }),
      payload: {
        supplier_id: supplier.id,
        warehouse_id: place.warehouse_id,
        items,
        note: text(input.reason, 300) || null,
      },
      lines: [...lines, `Total ${money(totalOf(items))}`, ...place.lines],
      rationale: rationaleOf(input),
      evidence: [{ label: 'Lines', value: String(items.length) }],
      people: [{ name: supplier.name, kind: 'supplier' }],
      check: await orderCheck(
        ctx.call,
        coverDays,
        rows.filter((row) => ordered.has(keyOf(row))),
        items,
      ),
    };
  },
  stale: (call, check, { items }) => whyNotOrdered(call, check, items),
  result: (order) => order.po_number,
});

/**
 * Goods, quantities and costs come from the suggestions here. The input can only set the period,
 * narrow the products and choose the place.
 */
export const reorderBatch = proposalKind<'purchasing.draftReorders', OrderCheck>('purchasing.draftReorders', {
  kind: 'reorder_batch',
  ...BUYING,
  description:
    'Drafts purchase orders for everything the reorder suggestions say is needed (one order per supplier), for a person to approve. Optionally only some products. Nothing is ordered until approved.',
  schema: inputSchema(
    {
      cover_days: COVER_DAYS,
      only: {
        type: 'array',
        maxItems: 100,
        items: field.text(),
        description: 'Only these products, by name or SKU.',
      },
      warehouse: WAREHOUSE,
      reason: NOTE,
    },
    'reason',
  ),
  async build(ctx, input) {
    const money = cardMoney(ctx);
    const { coverDays, rows } = await suggestReorders(ctx, input);
    // Stays false if no list is given, and then all products pass. An empty list matches none and
    // ends in the refusal below. Names and SKUs must match whole, in any case: "rice" finds "Rice"
    // but not "Rice 5 kg".
    const only = Array.isArray(input.only) && new Set(input.only.map((entry) => text(entry).toLowerCase()));
    const needed = rows.filter(
      ({ suggested, supplier_id, name, sku }) =>
        suggested > 0 &&
        supplier_id &&
        (!only || only.has(name.toLowerCase()) || (sku && only.has(sku.toLowerCase()))),
    );
    if (needed.length === 0)
      throw new ToolRefused('nothing_to_order', 'Nothing needs reordering from a known supplier.');
    const place = await deliveryPlace(ctx, input);
    // The filter above has dropped rows without a supplier, which is what lets `supplier_id!`
    // hold. `unit_id` is left out of a line altogether when the row has none.
    const lines = needed.map(({ product_id, variant_id, unit_cost, tax_rate, unit_id, ...row }) => ({
      ...{ product_id, variant_id, unit_cost, tax_rate },
      supplier_id: row.supplier_id!,
      quantity: row.suggested,
      ...(unit_id && { unit_id }),
    }));
    const shown = needed.slice(0, LINES_ON_CARD);
    // Every line began as a suggestion, so `needed` serves as both lists of the check, and a
    // single product that is no longer suggested is enough to make the whole batch stale.
    return {
      title: english('ai.draft.title.reorder_batch', {
        count: String(needed.length),
        days: String(coverDays),
      }),
      payload: { lines, warehouse_id: place.warehouse_id },
      lines: [
        ...shown.map(
          (row) =>
            `${row.suggested} × ${row.name}${row.unit_id ? ` (${row.unit})` : ''} from ${row.supplier_name ?? '—'} at ${money(row.unit_cost)}${row.on_order > 0 ? ` (${row.on_order} on order already)` : ''}`,
        ),
        ...place.lines,
      ],
      rationale: rationaleOf(input),
      evidence: [
        { label: 'Cover', value: `${coverDays} days` },
        { label: 'Products', value: String(needed.length) },
        { label: 'Total', value: money(totalOf(lines)) },
      ],
      people: shown.map((row): Person => ({ name: row.supplier_name ?? '', kind: 'supplier' })),
      check: await orderCheck(ctx.call, coverDays, needed, needed),
    };
  },
  stale: (call, check, { lines }) => whyNotOrdered(call, check, lines),
  // One approval can create several orders, so all their numbers are given.
  result: ({ orders }) => orders.map((order) => order.po_number).join(', '),
});
