/** An order as it is being typed, what it comes to, and the request that it becomes. */

import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import {
  type OrderPriority,
  type OrderType,
  prioritySurcharge,
  suggestedDeposit,
} from '../../../../shared/fashion/orders.ts';
import type { FashionSettings } from '../../../../shared/fashion/settings.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { todayInZone } from '../../../core/formatting.ts';
import type { Client } from '../../../features/quickCreate/index.ts';
import { minorUnits, type TypedAmount, toIso } from '../../../kit/index.ts';
import { daysAhead } from '../dueDates.ts';
import type { Fabric } from '../FabricPicker.tsx';

/**
 * The quantities are kept as typed text, so that a half-typed number survives; they are read as
 * numbers only for the sums and the request.
 */
export type DraftLine = Record<
  | 'garment_type'
  | 'style_description'
  | 'fabric_qty'
  | 'customer_fabric_desc'
  | 'customer_fabric_colour'
  | 'lining'
  | 'trims'
  | 'embellishments'
  | 'quantity',
  string
> & {
  /**
   * Identifies the line on screen while lines are added and removed; it is not sent with the
   * order.
   */
  key: number;
  fabric_source: 'in_house' | 'customer';
  fabric: Fabric | null;
  unit_price: TypedAmount;
  sketch_path: string | null;
};

export type Draft = Record<
  'occasion' | 'event_date' | 'measurement_date' | 'fabric_ready_date' | 'expected_at' | 'notes',
  string
> & {
  client: Client | null;
  measurement_version_id: number | null;
  order_type: OrderType;
  priority: OrderPriority;
  designer_id: number | null;
  fittings: string[];
  terms_signature: string | null;
  lines: DraftLine[];
  discount: TypedAmount;
  /**
   * Null means that nothing was typed, in which case the suggested deposit applies.
   */
  deposit: TypedAmount;
};

export function blankLine(key: number): DraftLine {
  return {
    key,
    garment_type: '',
    style_description: '',
    fabric_source: 'in_house',
    fabric: null,
    fabric_qty: '',
    customer_fabric_desc: '',
    customer_fabric_colour: '',
    lining: '',
    trims: '',
    embellishments: '',
    quantity: '1',
    unit_price: null,
    sketch_path: null,
  };
}

/**
 * Starts with one empty garment, measuring today and the order expected in 14 days at 17:00.
 */
export function blankDraft(order_type: OrderType): Draft {
  return {
    client: null,
    measurement_version_id: null,
    order_type,
    occasion: '',
    event_date: '',
    priority: 'normal',
    designer_id: null,
    measurement_date: todayInZone(),
    fabric_ready_date: '',
    expected_at: daysAhead(14, '17:00'),
    fittings: [],
    notes: '',
    terms_signature: null,
    lines: [blankLine(1)],
    discount: null,
    deposit: null,
  };
}

/** An alteration asks no deposit unless one is typed. */
export function draftMoney(draft: Draft, settings: FashionSettings) {
  // Adds up in minor units. A price of 5000 with a quantity of 2 gives 10000, and a quantity that
  // cannot be read adds nothing.
  const garments = draft.lines.reduce(
    (sum, line) => sum + minorUnits(line.unit_price) * (readNumber(line.quantity) ?? 0),
    0,
  );
  const surcharge = prioritySurcharge(garments, draft.priority, settings);
  // The discount comes off after the surcharge and cannot push the total below zero: 10000 plus
  // 1000 less 500 is 10500, while a discount of 12000 gives 0.
  const total = Math.max(0, garments + surcharge - minorUnits(draft.discount));
  const suggested = draft.order_type === 'alteration' ? 0 : suggestedDeposit(total, settings.deposit_percent);
  // A typed deposit replaces the suggestion, and neither may exceed the total: 20000 typed against
  // a total of 10500 becomes 10500.
  const deposit = Math.min(draft.deposit === null ? suggested : minorUnits(draft.deposit), total);
  return { garments, surcharge, total, suggested, deposit };
}

/**
 * The part of a line that new orders and alterations have in common.
 */
function garmentOf({ garment_type, style_description, unit_price, quantity }: DraftLine) {
  return {
    garment_type,
    style_description,
    unit_price: minorUnits(unit_price),
    quantity: readNumber(quantity) || 1,
  };
}

/** What was typed for the other source of fabric stays in the form and is not sent. */
function fabricOf({
  fabric_source,
  fabric,
  fabric_qty,
  customer_fabric_desc,
  customer_fabric_colour,
}: DraftLine) {
  if (fabric_source === 'customer') return { fabric_source, customer_fabric_desc, customer_fabric_colour };
  // In-house fabric may still be undecided; then just the source is sent, without a product or a
  // quantity.
  if (!fabric) return { fabric_source };
  return {
    fabric_source,
    fabric_product_id: fabric.product_id,
    fabric_variant_id: fabric.variant_id,
    fabric_qty: readNumber(fabric_qty) ?? 0,
  };
}

/**
 * Takes the deposit as an argument because the draft holds only what was typed, not the suggestion
 * or the cap. The assertion on `client` requires the caller to have checked that one is chosen.
 */
export function orderRequest(
  { client, ...draft }: Draft,
  deposit: number,
): ChannelInput<'atelier.createOrder'> {
  // The draft is spread first, so that the converted values below replace the typed ones of the
  // same name. Fittings whose moment cannot be converted are dropped.
  return {
    ...draft,
    customer_id: client!.id,
    expected_at: toIso(draft.expected_at),
    fittings: draft.fittings.flatMap((moment) => toIso(moment) ?? []),
    discount: minorUnits(draft.discount),
    deposit,
    lines: draft.lines.map((line) => {
      const { sketch_path, lining, trims, embellishments } = line;
      return { ...garmentOf(line), ...fabricOf(line), sketch_path, lining, trims, embellishments };
    }),
  };
}

/**
 * Picks its fields one by one instead of spreading the draft, so the discount, deposit and fabric
 * details stay out of the request.
 */
export function alterationRequest(draft: Draft, parent_order_id: number): ChannelInput<'atelier.alteration'> {
  return {
    parent_order_id,
    expected_at: toIso(draft.expected_at),
    notes: draft.notes,
    lines: draft.lines.map(garmentOf),
  };
}
