import { msg } from '../../../shared/i18n/descriptor.ts';
import { lineTotal, starchCharge, ticketTotals } from '../../../shared/laundry/pricing.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, findRow } from '../../db/rows.ts';
import { invalid, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { NO_GARMENT, NO_SERVICE, priceFor } from './priceList.ts';
import type { LaundryTicket, TicketDetail } from './records.ts';
import { laundrySettings } from './settings.ts';

export type TicketInput = Omit<ChannelData<'laundry.create'>, 'customer_id'>;

type PricedItem = {
  garment_type_id?: number | null;
  service_id?: number | null;
  unit_price: number;
  quantity: number;
  starch?: string | null;
};

export type TicketPricing = ReturnType<typeof priceTicket>;

const HOUR = 3_600_000;
const SHORTEST_TURNAROUND = 24;

/** The items and the ticket's own columns as they are to be stored. `stored` is the ticket that is being edited. */
export function priceTicket(ctx: ServiceContext, input: TicketInput, stored?: TicketDetail) {
  if (input.items.length === 0) throw invalid(msg('errors.laundry.add_least_one_garment'));
  const settings = laundrySettings(ctx);
  let turnaround = SHORTEST_TURNAROUND;
  const items = input.items.map((item) => {
    const service = item.service_id ? findRow(ctx, 'laundry_services', item.service_id) : undefined;
    // A garment keeps its service, which may be off by now or only on another computer's list, and its price.
    const kept = stored?.items.find(
      ({ id, service_id }) => id === item.id && service_id === (item.service_id || null),
    );
    if (!kept && !service?.is_active) throw notFound(NO_SERVICE);
    assertLink(ctx, 'garment_types', item.garment_type_id, null, NO_GARMENT);
    const quantity = tidyQuantity(item.quantity);
    if (quantity <= 0) throw invalid(msg('errors.restaurant.quantity_must_positive'));
    turnaround = Math.max(turnaround, service?.turnaround_hours ?? 0);
    const listed = () => (service ? priceFor(ctx, item.garment_type_id, service) : 0);
    const unit_price =
      kept && item.unit_price === undefined
        ? kept.unit_price
        : (item.unit_price ?? listed()) + starchCharge(item, settings);
    return {
      tag_no: kept?.tag_no,
      garment_type_id: item.garment_type_id,
      garment_name: item.garment_name,
      service_id: service?.id ?? null,
      service_name: kept?.service_name ?? service?.name,
      quantity,
      unit_price,
      line_total: lineTotal({ unit_price, quantity }),
      list_price: kept && item.unit_price === undefined ? kept.list_price : listPrice(ctx, item),
      stain_notes: item.stain_notes,
      color: item.color,
      brand: item.brand?.trim() || null,
      damage_notes: item.damage_notes?.trim() || null,
      starch: item.starch ?? 'none',
      finish: item.finish,
    };
  });

  const trips = tripsOf(input);
  const express = input.express === true;
  const expected_at =
    input.expected_at || hoursAfter(trips.pickup_at, express ? settings.express_hours : turnaround);
  const totals = ticketTotals(items, { ...input, ...trips, express }, settings, stored);
  if (totals.total + totals.discount > LARGEST_AMOUNT) throw invalid(msg('errors.sales.amount_too_large'));
  const piece_count = tidyQuantity(items.reduce((sum, { quantity }) => sum + quantity, 0));
  return { items, columns: { ...trips, ...totals, piece_count, express, expected_at } };
}

/** What the items and the discount leave of the price list, in minor units. */
export function givenAway(
  ctx: ServiceContext,
  { items, discount }: Pick<LaundryTicket, 'discount'> & { items: readonly PricedItem[] },
): number {
  return items.reduce((given, item) => {
    const listed = lineTotal({ ...item, unit_price: listPrice(ctx, item) });
    return given + Math.max(0, listed - lineTotal(item));
  }, discount);
}

/** What the price list asks for one piece, or 0 for a service that is not on it. */
export function listPrice(ctx: ServiceContext, item: Omit<PricedItem, 'unit_price' | 'quantity'>): number {
  const service = item.service_id && findRow(ctx, 'laundry_services', item.service_id);
  return service
    ? priceFor(ctx, item.garment_type_id, service) + starchCharge(item, laundrySettings(ctx))
    : 0;
}

/** How the garments come in and go back. An address and a time are kept only for a trip that is made. */
function tripsOf({ intake = 'drop_off', return_mode = 'collect', ...input }: TicketInput) {
  const [pickup, delivery] = [intake === 'pickup', return_mode === 'delivery'];
  const pickup_address = (pickup && input.pickup_address?.trim()) || null;
  const delivery_address = (delivery && input.delivery_address?.trim()) || null;
  if (pickup && !pickup_address) throw invalid(msg('errors.laundry.pickup_address_required'));
  if (delivery && !delivery_address) throw invalid(msg('errors.laundry.delivery_address_required'));
  return {
    intake,
    return_mode,
    pickup_address,
    pickup_at: (pickup && input.pickup_at) || null,
    delivery_address,
    delivery_at: (delivery && input.delivery_at) || null,
  };
}

/** Counts from now when there is no start, one that can't be read, or one that is past. */
function hoursAfter(start: string | null, hours: number): string {
  const from = Math.max(Date.now(), Date.parse(start ?? '') || 0);
  return new Date(from + hours * HOUR).toISOString();
}
