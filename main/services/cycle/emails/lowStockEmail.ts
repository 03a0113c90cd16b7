/*
 * Lays out the e-mail about a product that has reached its reorder level, with its stock by
 * location and the other products that run low. Stock is read anew when the e-mail is written, not
 * taken from the event. The result is undefined if the product is gone or its total stock is above
 * the level, and the caller then sends the event's own words.
 */
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { EmailBlock } from '../../documents/email/content.ts';
import { JOIN_CATEGORY } from '../../inventory/goods.ts';
import { type EmailContent, type Formatting, knownFacts } from './formatting.ts';

/**
 * The query asks for one more than this, because the product of the e-mail itself may be on the
 * list.
 */
const OTHERS_SHOWN = 20;

type Product = { name: string; sku: string; reorder_level: number };
type Names = Record<'category' | 'supplier' | 'unit', string | null>;

export function lowStockEmail(ctx: ServiceContext, format: Formatting, id: number): EmailContent | undefined {
  const { t, num } = format;
  // The left joins keep a product that has no supplier or unit. An empty abbreviation counts as
  // missing, so the unit's full name takes its place.
  const product = ctx.db
    .prepare<Product & Names>(
      `SELECT p.name, p.sku, p.reorder_level, c.name AS category, s.name AS supplier,
         COALESCE(NULLIF(u.abbreviation, ''), u.name) AS unit
       FROM products p ${JOIN_CATEGORY} LEFT JOIN suppliers s ON s.id = p.supplier_id
       LEFT JOIN units u ON u.id = p.unit_id WHERE p.id = ?`,
    )
    .get(id);
  if (!product) return undefined;
  // One row for each warehouse that has a level of this product. Without any, the list is empty
  // and the sum below is 0.
  const places = ctx.db
    .prepare<{ name: string; stock: number }>(
      `SELECT w.name, SUM(l.quantity) AS stock FROM inventory_levels l JOIN warehouses w ON w.id = l.warehouse_id
       WHERE l.product_id = ? GROUP BY w.id ORDER BY w.name`,
    )
    .all(id);
  // Adding fractions can leave a tail, as 0.1 + 0.2 gives 0.30000000000000004, which would disturb
  // both the text and the comparison with the level.
  const stock = tidyQuantity(places.reduce((sum, place) => sum + place.stock, 0));
  // Only one branch has run out, as the notice says.
  if (stock > product.reorder_level) return undefined;
  // A product without a unit shows the bare number.
  const withUnit = (quantity: number) => (product.unit ? `${num(quantity)} ${product.unit}` : num(quantity));
  const count = withUnit(stock);
  const level = withUnit(product.reorder_level);
  const intro = t('notifications.email.stock.intro', { count, name: product.name, level });
  const facts = knownFacts(
    [t('notifications.email.stock.sku'), product.sku],
    [t('notifications.email.stock.in_stock'), count],
    [t('notifications.email.stock.reorder_level'), level],
    [t('notifications.email.stock.category'), product.category],
    [t('notifications.email.stock.supplier'), product.supplier],
  );
  const byLocation: EmailBlock = {
    title: t('notifications.email.stock.by_location'),
    facts: places.map((place) => [place.name, withUnit(place.stock)]),
  };
  // The split by location appears only from two places up, as with one it would repeat the total.
  return {
    headline: t('notifications.email.stock.headline', { name: product.name }),
    intro: [intro],
    preheader: intro,
    summary: {
      label: t('notifications.email.stock.in_stock'),
      value: count,
      caption: t('notifications.email.stock.caption', { level }),
    },
    blocks: [{ facts }, ...(places.length > 1 ? [byLocation] : []), ...alsoRunningLow(ctx, format, id)],
    closing: [t('notifications.email.stock.closing')],
  };
}

function alsoRunningLow(ctx: ServiceContext, { t, num }: Formatting, id: number): EmailBlock[] {
  // With 21 rows fetched, taking out the product itself leaves 20. If it isn't among them, the cut
  // drops the last row instead.
  const others = lowestProducts(ctx)
    .filter((product) => product.id !== id)
    .slice(0, OTHERS_SHOWN);
  if (others.length === 0) return [];
  return [
    {
      title: t('notifications.email.stock.others'),
      table: {
        columns: [
          { label: t('printing.receipt.item') },
          { label: t('notifications.email.stock.in_stock'), align: 'end' },
          { label: t('notifications.email.stock.reorder_level'), align: 'end' },
        ],
        rows: others.map(({ name, stock, reorder_level, sku }) => ({
          cells: [name, num(stock), num(reorder_level)],
          note: sku,
        })),
      },
    },
  ];
}

/** One more than an e-mail shows, so that all e-mails of a pass can share the list and leave their own product out. */
function lowestProducts({ db }: ServiceContext) {
  // `TOTAL` gives 0 where `SUM` would give null, so a product without any stock rows counts as
  // empty and is listed. The furthest below its level comes first: 1 of 5 is four short and goes
  // before 8 of 8.
  return db.remember(lowestProducts, () =>
    db
      .prepare<Product & { id: number; stock: number }>(
        `SELECT id, name, sku, reorder_level,
           (SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = p.id) AS stock
         FROM products p
         WHERE is_active = 1 AND deleted_at IS NULL AND track_stock = 1 AND reorder_level > 0 AND stock <= reorder_level
         ORDER BY stock - reorder_level, name LIMIT ?`,
      )
      .all(OTHERS_SHOWN + 1),
  );
}
