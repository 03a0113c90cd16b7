import { z } from 'zod';
import { priceShown } from '../../../../shared/catalogue/goods.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { subtotalOf } from '../../../../shared/restaurant/tableOrder.ts';
import { validateQuantity } from '../../../../shared/sales/lineProblems.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { platform } from '../../../platform/platform.ts';
import { readProduct } from '../../catalogue/productRows.ts';
import { notify } from '../../notifications/notifications.ts';
import { getSettings } from '../../settings/settings.ts';
import { qrOrderArrived } from '../../waiters/tableEvents.ts';
import { joinNote } from '../orderRules.ts';
import type { QrOrderLine } from '../records.ts';
import { billOfGuest } from './billOfGuest.ts';
import { COUNTER_NAME, orderedProductId } from './codes.ts';
import { acceptQrOrder } from './qrOrders.ts';
import { scannedCode } from './tokens.ts';

/** Anybody with a phone can send these, so nothing in them is trusted. A text that is too long is cut. */
const guestText = (longest: number) =>
  z
    .string()
    .transform((text) => text.trim().slice(0, longest) || null)
    .catch(null);

const guestLine = z.object({
  product_id: z.int(),
  quantity: z.number().positive().max(999),
  note: guestText(300),
});

const guestOrder = z.object({
  remote_id: z.union([z.string().min(1), z.number()]).transform(String),
  token: z.string().catch(''),
  customer_name: guestText(100),
  phone: guestText(40),
  note: guestText(300),
  placed_at: guestText(40).transform((time) => (time && !Number.isNaN(Date.parse(time)) ? time : null)),
  items: z.array(z.unknown()).catch([]),
});

type GuestOrder = z.output<typeof guestOrder>;

/** Stores the orders that are new to this till, and then accepts them where the shop wants that. */
export function receiveQrOrders(ctx: ServiceContext, orders: readonly unknown[]): { added: number } {
  const readable = orders.flatMap((order) => guestOrder.safeParse(order).data ?? []);
  const ids = ctx.db.transaction(() => readable.flatMap((order) => storeOrder(ctx, order) ?? []));
  if (getSettings(ctx.db).qr_ordering.auto_accept) for (const id of ids) acceptIfPossible(ctx, id);
  return { added: ids.length };
}

/** An order that is refused (a dish needs an option, nobody is signed in) waits for a person, and holds up no other. */
function acceptIfPossible(ctx: ServiceContext, id: number): void {
  try {
    acceptQrOrder(ctx, { id });
  } catch (error) {
    platform().log.info('QR ordering: an order was left for a person to accept', error);
  }
}

function storeOrder(ctx: ServiceContext, order: GuestOrder): number | undefined {
  const { remote_id, token, customer_name, phone } = order;
  if (ctx.db.prepare('SELECT 1 FROM qr_orders WHERE remote_id = ?').get(remote_id)) return undefined;
  const lines = order.items.flatMap((item) => lineOnMenu(ctx, item) ?? []);
  const dropped = order.items.length - lines.length;
  const offMenu = dropped > 0 ? english('notifications.notice.off_menu', { count: String(dropped) }) : null;
  const code = scannedCode(ctx, token);
  if (lines.length === 0) {
    // There is nothing to accept. But its guests wait for a dish that is sold out, and somebody has to tell them.
    if (offMenu && (code.counter || code.table)) announce(ctx, order, code, offMenu);
    return undefined;
  }

  const { counter, table } = code;
  const times = { placed_at: order.placed_at ?? now(), created_at: now() };
  const row = {
    remote_id,
    channel: counter ? 'counter' : 'table',
    table_id: table?.id,
    table_name: counter ? COUNTER_NAME : table?.name,
    restaurant_order_id: table && billOfGuest(ctx, table, phone, times),
    customer_name,
    phone,
    note: joinNote(order.note, offMenu),
    items_json: JSON.stringify(lines),
    total: subtotalOf(lines),
    status: 'new',
    ...times,
  };
  const id = insertRow(ctx, 'qr_orders', row, false);
  const dishes = lines.map((line) => `${line.quantity} × ${line.name}`).join(', ');
  announce(ctx, order, code, joinNote(dishes, offMenu)!, id);
  return id;
}

function announce(
  ctx: ServiceContext,
  { remote_id, customer_name }: GuestOrder,
  { counter, table }: ReturnType<typeof scannedCode>,
  body: string,
  id?: number,
): void {
  notify(ctx, {
    kind: 'qr.order',
    level: 'info',
    title: counter
      ? english('notifications.notice.order_ahead', {
          name: customer_name ?? english('notifications.notice.a_customer'),
        })
      : english('notifications.notice.table_order', {
          table: table?.name ?? english('notifications.notice.a_qr_code'),
        }),
    body,
    entity: 'qr_order',
    entity_id: id,
    dedupe_key: `qr.order:${remote_id}`,
    route: counter ? '/order-ahead' : undefined,
  });
  if (!counter) qrOrderArrived(ctx, remote_id, table?.id ?? null, body);
}

/** A part of something that is sold whole is dropped too: the till would refuse the table's whole bill for it. */
function lineOnMenu(ctx: ServiceContext, item: unknown): QrOrderLine | undefined {
  const sent = guestLine.safeParse(item).data;
  const id = sent && orderedProductId(ctx, sent.product_id);
  const product = id === undefined ? undefined : readProduct(ctx, id);
  if (!sent || !product?.is_active || product.deleted_at) return undefined;
  const quantity = tidyQuantity(sent.quantity);
  if (quantity <= 0 || validateQuantity(quantity, product)) return undefined;
  return {
    product_id: product.id,
    name: product.name,
    quantity,
    unit_price: priceShown(product),
    unit_allow_decimal: product.unit_allow_decimal,
    note: sent.note,
  };
}
