/*
 * Keeps collections, the styles in them and the figures on how they sell. Saving checks the
 * markdown steps, writes them as JSON on the collection and hands them to applyMarkdowns in the
 * same transaction, so the record and the promotions made from it change together. Reading goes
 * the other way: the list parses the steps again, and the report builds on the list and adds sales
 * per style. Styles belong to a collection through a column on the product.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { applyMarkdowns, checkedMarkdowns, currentMarkdown } from './markdowns.ts';
import type { Collection, CollectionReport, CollectionStyle, StyleFigures } from './records.ts';

const MISSING = msg('errors.missing.collection');

/** The latest launch first. */
export function listCollections(ctx: ServiceContext, includeInactive = false): Collection[] {
  // TOTAL gives 0 where SUM would give null, and the left join keeps a collection without styles
  // in the list with 0 styles and 0 units. Units add up the stock of all warehouses.
  return ctx.db
    .prepare<Omit<Collection, 'markdowns'> & { markdowns: string | null }>(
      `SELECT c.*, COUNT(p.id) AS styles,
         ROUND(TOTAL((SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id)), 6) AS units
       FROM collections c LEFT JOIN products p ON p.collection_id = c.id AND p.deleted_at IS NULL
       WHERE c.deleted_at IS NULL AND (c.is_active = 1 OR ?)
       GROUP BY c.id ORDER BY c.launch_date DESC NULLS LAST, c.id DESC`,
    )
    .all(Number(includeInactive))
    .map((collection) => {
      const steps = parseJson(collection.markdowns);
      // Whatever parses to something other than an array becomes an empty list, so callers can
      // loop over the steps without a check.
      return { ...collection, markdowns: Array.isArray(steps) ? steps : [] };
    });
}

/** Counts completed sales over all time: one with a refund does not count. */
export function collectionReport(ctx: ServiceContext, id: number): CollectionReport {
  // Inactive collections are included, so an ended one can still be reported; a deleted one is not
  // found.
  const collection = listCollections(ctx, true).find((listed) => listed.id === id);
  if (!collection) throw notFound(MISSING);
  // The sale status is tested in the join and not in WHERE, so a style without a completed sale
  // keeps its row with 0 sold. Stock comes from a subquery because joining it would repeat it for
  // each sale item.
  const styles = ctx.db
    .prepare<Omit<CollectionStyle, 'sell_through'>>(
      `SELECT p.id, p.name, p.sku, p.style_code, p.selling_price,
         (SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = p.id) AS on_hand,
         ROUND(TOTAL(i.quantity), 6) AS sold,
         TOTAL(i.line_total) AS revenue
       FROM products p LEFT JOIN sale_items i
         ON i.product_id = p.id AND (SELECT status FROM sales WHERE id = i.sale_id) = 'completed'
       WHERE p.collection_id = ? AND p.deleted_at IS NULL GROUP BY p.id ORDER BY p.name COLLATE NOCASE, p.id`,
    )
    .all(id);
  // Tidied after each addition, so fractions such as 0.1 and 0.2 leave no stray decimals in the
  // sum.
  const total = (figure: 'sold' | 'on_hand') =>
    styles.reduce((sum, style) => tidyQuantity(sum + style[figure]), 0);
  return {
    collection: { ...collection, markdown_now: currentMarkdown(collection, today(ctx)) },
    styles: styles.map(withSellThrough),
    totals: withSellThrough({
      sold: total('sold'),
      on_hand: total('on_hand'),
      revenue: styles.reduce((sum, { revenue }) => sum + revenue, 0),
    }),
  };
}

/** Oversold stock counts as none, or more than all pieces would be sold. */
function withSellThrough<Figures extends Omit<StyleFigures, 'sell_through'>>(figures: Figures) {
  // With 3 sold and 1 on hand the result is 300 / 4 = 75. With 5 sold and -2 on hand it is 500 / 5
  // = 100, where counting the minus would give 167.
  const pieces = figures.sold + Math.max(0, figures.on_hand);
  return { ...figures, sell_through: pieces > 0 ? roundHalfUp((figures.sold * 100) / pieces) : 0 };
}

/** Writes the whole record: markdowns that are left out end. */
export function saveCollection(ctx: ServiceContext, input: ChannelData<'rtw.saveCollection'>): number {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.rtw.name_collection'));
  const launch_date = input.launch_date || null;
  // Checked before the transaction starts, so refused steps leave nothing written.
  const steps = checkedMarkdowns(input.markdowns ?? [], launch_date);
  // One set of fields serves insert, update and audit. A season or launch date that is left out is
  // therefore cleared on an update, and a collection is active unless false is sent.
  const fields = {
    name,
    season: input.season?.trim() || null,
    launch_date,
    markdowns: JSON.stringify(steps),
    is_active: input.is_active !== false,
  };
  return ctx.db.transaction(() => {
    // The row is required first, so an unknown id is refused instead of updating nothing.
    if (input.id) updateRow(ctx, 'collections', requireRow(ctx, 'collections', input.id, MISSING).id, fields);
    const id = input.id ?? insertRow(ctx, 'collections', fields);
    // Comes after the insert because the promotions need the id of the collection.
    applyMarkdowns(ctx, id, name, steps, fields.is_active);
    audit(ctx, input.id ? 'collection.updated' : 'collection.created', 'collection', id, null, fields);
    return id;
  });
}

/** A null collection takes the products out of theirs. Returns how many ids were given, known or not. */
export function assignStyles(ctx: ServiceContext, input: ChannelData<'rtw.assignStyles'>): number {
  requireUser(ctx);
  const { collection_id, product_ids, style_codes } = input;
  if (collection_id) requireRow(ctx, 'collections', collection_id, MISSING);
  ctx.db.transaction(() => {
    for (const id of product_ids) {
      // A missing code and an empty one differ: undefined leaves the column out of the update,
      // while blank text is trimmed to nothing and stored as null.
      const code = style_codes?.[id];
      updateRow(ctx, 'products', id, {
        collection_id,
        ...(code !== undefined && { style_code: code.trim() || null }),
      });
    }
    audit(ctx, 'collection.styles', 'collection', collection_id, null, { products: product_ids });
  });
  return product_ids.length;
}
