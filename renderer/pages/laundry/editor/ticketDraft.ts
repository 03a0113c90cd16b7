/** What the ticket editor holds, and how that becomes a request. */

import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type {
  GarmentPrice,
  GarmentType,
  LaundryService,
  LaundryTicketItem,
  TicketDetail,
} from '../../../../main/services/laundry/records.ts';
import {
  type Finish,
  type LaundrySettings,
  type Starch,
  starchCharge,
} from '../../../../shared/laundry/pricing.ts';
import type { ChosenCustomer } from '../../../features/quickCreate/index.ts';
import { toIso, toLocal } from '../../../kit/dates/dateWords.ts';
import { minorUnits, type TypedAmount } from '../../../kit/numbers/readAmount.ts';

/**
 * What is needed to price a garment. A price for one garment type and service goes before the
 * general price of the service.
 */
export type PriceList = {
  services: LaundryService[];
  garments: GarmentType[];
  prices: GarmentPrice[];
  settings: LaundrySettings;
};

/** Its `unit_price` includes starch. Lines that are not saved yet have ids below 0. */
export type ItemLine = Omit<LaundryTicketItem, 'ticket_id' | 'tag_no' | 'line_total' | 'list_price'>;

/**
 * The blank garment box. `quantity` is text, as typed, and becomes a number in `lineOf`. The
 * object is shared by new drafts, so change a copy and not the object itself.
 */
export const NEW_ENTRY = {
  garment_type_id: null as number | null,
  garment_name: '',
  service_id: null as number | null,
  quantity: '1',
  starch: 'none' as Starch,
  finish: null as Finish | null,
  color: '',
  brand: '',
  stain_notes: '',
  damage_notes: '',
};
export type Entry = typeof NEW_ENTRY;

/**
 * Taken from `draftOf`, so a field added there is part of the type at once.
 */
export type TicketDraft = ReturnType<typeof draftOf>;

/**
 * Without a ticket this gives the blank draft. A pickup ticket with a stored fee of 0 gives 0,
 * while a drop-off ticket gives null, an empty box.
 */
export function draftOf(ticket?: TicketDetail) {
  // An empty fee means the usual one, so a fee that was waived shows its 0.
  const fee = (charged: boolean, amount?: number): TypedAmount => (charged ? (amount ?? null) : null);
  // `items` is the ticket's own array, so lines are added by building a new one. A discount of 0
  // becomes an empty box, unlike a fee of 0, because an empty discount has no second meaning.
  return {
    customer: null as ChosenCustomer | null,
    items: (ticket?.items ?? []) as ItemLine[],
    entry: NEW_ENTRY,
    intake: ticket?.intake ?? 'drop_off',
    pickup_address: ticket?.pickup_address ?? '',
    pickup_at: toLocal(ticket?.pickup_at),
    pickup_fee: fee(ticket?.intake === 'pickup', ticket?.pickup_fee),
    return_mode: ticket?.return_mode ?? 'collect',
    delivery_address: ticket?.delivery_address ?? '',
    delivery_at: toLocal(ticket?.delivery_at),
    delivery_fee: fee(ticket?.return_mode === 'delivery', ticket?.delivery_fee),
    contact_phone: ticket?.contact_phone ?? '',
    express: Boolean(ticket?.express),
    expected_at: toLocal(ticket?.expected_at),
    special_instructions: ticket?.special_instructions ?? '',
    discount: (ticket?.discount || null) as TypedAmount,
    deposit: null as TypedAmount,
  };
}

/** The entry as a line; none while it lacks a garment, a service or a quantity. */
export function lineOf(entry: Entry, list: PriceList, lines: readonly ItemLine[]): ItemLine | undefined {
  const service = list.services.find(({ id }) => id === entry.service_id);
  const garment = list.garments.find(({ id }) => id === entry.garment_type_id);
  const garment_name = garment?.name ?? entry.garment_name.trim();
  // An empty box gives 0 and unreadable text gives NaN. The negated test below refuses both, which
  // `quantity <= 0` would not do for NaN.
  const quantity = Number(entry.quantity);
  if (!service || !garment_name || !(quantity > 0)) return undefined;
  // A garment known just by a typed name has no id to match here, so it gets the price of the
  // service. A special price of 0 is kept, since `??` passes over null and undefined only.
  const own = list.prices.find((row) => row.garment_type_id === garment?.id && row.service_id === service.id);
  // The id goes one below the lowest so far: with ids 12 and 15 the new line gets -1, the next one
  // -2. Saved lines therefore stay above 0, and keys stay unique within the ticket.
  return {
    ...entry,
    id: Math.min(0, ...lines.map(({ id }) => id)) - 1,
    garment_type_id: garment?.id ?? null,
    garment_name,
    service_name: service.name,
    quantity,
    unit_price: (own?.price ?? service.price) + starchCharge(entry, list.settings),
  };
}

/** The service adds the starch price itself, and knows what the garments on the ticket cost. */
export function itemsPayload(
  lines: readonly ItemLine[],
  settings: LaundrySettings,
): ChannelInput<'laundry.create'>['items'] {
  // The sign of the id tells new lines from saved ones. A saved line sends its id and no price. A
  // new line sends null and its price without starch: with a service at 500 and starch at 50 it
  // shows 550 and sends 500. This needs the same settings that `lineOf` used.
  return lines.map((line) => ({
    id: line.id > 0 ? line.id : null,
    garment_type_id: line.garment_type_id,
    garment_name: line.garment_name,
    service_id: line.service_id,
    quantity: line.quantity,
    unit_price: line.id > 0 ? undefined : line.unit_price - starchCharge(line, settings),
    starch: line.starch,
    finish: line.finish,
    color: line.color || null,
    brand: line.brand || null,
    stain_notes: line.stain_notes || null,
    damage_notes: line.damage_notes || null,
  }));
}

/** Everything but the items, for a new ticket and for a changed one, whose times stay unless others are typed. */
export function termsPayload(draft: TicketDraft, ticket?: TicketDetail) {
  const { intake, return_mode, express } = draft;
  const [pickup, delivery] = [intake === 'pickup', return_mode === 'delivery'];
  // Tests for a number and not for truth, so a typed 0 goes out as a waived fee, while an empty
  // box goes out as null, the usual fee.
  const fee = (charged: boolean, typed: TypedAmount) => (charged && typeof typed === 'number' ? typed : null);
  // Details of a trip that is not chosen become null, even if the draft still holds them. The
  // stored times go to `toIso` with the typed ones, because a local time in the hour that repeats
  // does not say which instant was meant.
  return {
    intake,
    pickup_address: (pickup && draft.pickup_address) || null,
    pickup_at: (pickup && toIso(draft.pickup_at, ticket?.pickup_at)) || null,
    pickup_fee: fee(pickup, draft.pickup_fee),
    return_mode,
    delivery_address: (delivery && draft.delivery_address) || null,
    delivery_at: (delivery && toIso(draft.delivery_at, ticket?.delivery_at)) || null,
    delivery_fee: fee(delivery, draft.delivery_fee),
    contact_phone: draft.contact_phone || null,
    express,
    expected_at: toIso(draft.expected_at, ticket?.expected_at) ?? null,
    special_instructions: draft.special_instructions || null,
    discount: minorUnits(draft.discount),
  };
}
