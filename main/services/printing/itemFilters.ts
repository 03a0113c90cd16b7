/** A printer that is limited to some categories gets a slip of its own items in place of the whole document. */

import type { ServiceContext } from '../../context.ts';
import { documentDates } from '../documents/letterhead.ts';
import {
  type KitchenTicketHead,
  renderItemSlip,
  renderKitchenTicket,
  type SlipItem,
  type SlipSale,
} from '../documents/slips/kitchen.ts';
import { soldDishes, ticketDishes } from '../documents/slips/ticketDishes.ts';
import { documentTranslator } from '../i18n/translatorFor.ts';
import type { PrinterProfile } from '../settings/records.ts';
import { documentPaper } from './documentPaper.ts';
import { mayBeOnPaper, printersWithPaper } from './jobs.ts';
import { printerCategoryIds } from './targets.ts';

/**
 * Holds the items of one ticket or sale, read when `itemFilterFor` builds it. The categories come
 * in with each call.
 */
export type ItemFilter = {
  /** Null when no item is in the categories. */
  copyFor(categoryIds: readonly number[], printer: PrinterProfile): string | null;
  /**
   * Each name comes once, in item order. Items without a category always count as outside.
   */
  namesOutside(categoryIds: readonly number[]): string[];
};

type Categorised = { category_id: number | null };

/**
 * Undefined means that the printout can't be split by items: it has no source id (null or 0), its
 * source is neither a kitchen ticket nor a sale, or the record isn't found.
 */
export function itemFilterFor(
  ctx: ServiceContext,
  source: string | null | undefined,
  sourceId: number | null | undefined,
): ItemFilter | undefined {
  if (!sourceId) return undefined;
  if (source === 'kitchen_ticket') return kitchenTicketFilter(ctx, sourceId);
  return source === 'sale' ? saleFilter(ctx, sourceId) : undefined;
}

function kitchenTicketFilter(ctx: ServiceContext, id: number): ItemFilter | undefined {
  const ticket = ctx.db
    .prepare<KitchenTicketHead>(
      `SELECT k.*, o.order_no, u.full_name AS waiter_name, t.name AS table_name
       FROM kitchen_tickets k JOIN restaurant_orders o ON o.id = k.order_id
       LEFT JOIN users u ON u.id = o.waiter_id LEFT JOIN restaurant_tables t ON t.id = o.table_id
       WHERE k.id = ?`,
    )
    .get(id);
  if (!ticket) return undefined;
  // The dishes are marked once, when the filter is made, so its copies don't reflect printouts
  // logged after that. `saleFilter` asks the log again for each copy.
  return filterOf(markPrinted(ctx, id, ticketDishes(ctx, [id])(id)), (own, printer) =>
    renderKitchenTicket(ticket, own, ...slipSettings(ctx, printer)),
  );
}

/** Says of a ticket's dishes which are on some printer's paper, and which may be and so are reprints. */
export function markPrinted<Dish extends Categorised>(
  ctx: ServiceContext,
  ticketId: number,
  dishes: readonly Dish[],
): (Dish & { isPrinted: boolean; reprint: boolean })[] {
  // The limits come from the printer profiles as they are now. An empty limit stands for a printer
  // that gets every dish.
  const printers = printersWithPaper(ctx, 'kitchen_ticket', ticketId).map(({ category_ids, is_sure }) => ({
    limit: printerCategoryIds(ctx, category_ids),
    is_sure,
  }));
  return dishes.map((dish) => {
    // A dish without a category is looked up as 0, so a limited printer counts for it only if its
    // list holds 0.
    const had = printers.filter(({ limit }) => limit.length === 0 || limit.includes(dish.category_id ?? 0));
    // If the only printer found is `unconfirmed`, a dish gets `isPrinted` false and `reprint`
    // true. One that is `sent` makes both true.
    return { ...dish, isPrinted: had.some(({ is_sure }) => is_sure), reprint: had.length > 0 };
  });
}

function saleFilter(ctx: ServiceContext, id: number): ItemFilter | undefined {
  const sale = ctx.db
    .prepare<SlipSale>(
      `SELECT s.receipt_no, s.created_at, s.note, u.full_name AS cashier, c.name AS customer
       FROM sales s LEFT JOIN users u ON u.id = s.user_id LEFT JOIN customers c ON c.id = s.customer_id
       WHERE s.id = ?`,
    )
    .get(id);
  if (!sale) return undefined;
  // The left join keeps lines without a matching product. They have no category, so no copy takes
  // them and `namesOutside` lists them.
  const items = ctx.db
    .prepare<SlipItem & Categorised & { id: number }>(
      `SELECT i.id, i.name, i.quantity, i.note, i.modifiers_json, p.category_id
       FROM sale_items i LEFT JOIN products p ON p.id = i.product_id WHERE i.sale_id = ? ORDER BY i.id`,
    )
    .all(id);
  return filterOf(items, (own, printer) => {
    const made = new Set(madeFromTickets(ctx, id, printer.id));
    const asked = own.filter((item) => !made.has(item.id));
    if (asked.length === 0) return null;
    const reprint = mayBeOnPaper(ctx, 'sale', id, printer.id);
    return renderItemSlip({ ...sale, reprint }, asked, printer.name, ...slipSettings(ctx, printer));
  });
}

/** The lines of a table's bill that the printer has had as kitchen tickets: they are not to be made again. */
function madeFromTickets(ctx: ServiceContext, saleId: number, printerId: number): number[] {
  // A row without a ticket is passed over, so its line stays on the slip.
  return soldDishes(ctx, saleId)
    .filter(({ ticket }) => ticket && mayBeOnPaper(ctx, 'kitchen_ticket', ticket, printerId))
    .map(({ sale_item_id }) => sale_item_id);
}

function filterOf<Item extends Categorised & { name: string }>(
  items: readonly Item[],
  render: (own: Item[], printer: PrinterProfile) => string | null,
): ItemFilter {
  const isIn = (categoryIds: readonly number[], { category_id }: Item) =>
    category_id !== null && categoryIds.includes(category_id);
  return {
    copyFor(categoryIds, printer) {
      const own = items.filter((item) => isIn(categoryIds, item));
      // `render` doesn't get an empty list, but may still return null itself, as the one for sales
      // does.
      return own.length > 0 ? render(own, printer) : null;
    },
    namesOutside: (categoryIds) => [
      ...new Set(items.filter((item) => !isIn(categoryIds, item)).map(({ name }) => name)),
    ],
  };
}

function slipSettings(ctx: ServiceContext, printer: PrinterProfile) {
  // The paper depends on the printer, so this runs for each copy. The tuple is spread into the
  // last three arguments of both slip renderers, so its order matters.
  const paper = documentPaper(ctx, 'kitchen', { printer });
  return [paper, documentTranslator(ctx.db), documentDates(ctx.db)] as const;
}
