import type { PageResult } from '../../../shared/paging.ts';
import type { QueueMode } from '../../../shared/restaurant/statuses.ts';
import type { QrOrderingSettings } from '../../../shared/settings/settings.ts';
import type { Tables } from '../../db/tables.ts';

export interface RestaurantAnswers {
  'restaurant.floor': FloorView;
  'restaurant.saveTable': FloorView;
  'restaurant.saveSection': FloorView;
  'restaurant.sections': RestaurantSection[];
  'restaurant.openOrder': OrderDetail;
  'restaurant.saveOrderDetails': OrderDetail;
  'restaurant.getOrder': OrderDetail;
  'restaurant.orders': PageResult<OrderListRow>;
  'restaurant.addItems': OrderDetail;
  'restaurant.updateItem': ChangedOrder;
  'restaurant.sendToKitchen': SentOrder & { documents: KitchenDocument[] };
  'restaurant.transferTable': MovedOrder & { documents: KitchenDocument[] };
  'restaurant.mergeTables': OrderDetail & { documents: KitchenDocument[] };
  'restaurant.priceSplit': SplitPrice;
  'restaurant.splitOrder': SplitResult;
  'restaurant.setStatus': ChangedOrder;

  'waiter.order': OrderDetail;
  'waiter.createOrder': SentOrder & { documents: KitchenDocument[] };
  'waiter.addToOrder': SentOrder & { documents: KitchenDocument[] };
  'waiter.sendOrder': SentOrder & { documents: KitchenDocument[] };
  'waiter.setStep': OrderDetail;

  'kds.tickets': DisplayTicket[];
  'kds.acknowledge': KitchenTicket;
  'kds.setStatus': KitchenTicket;
  'kds.ticketHtml': { html: string; wanted: boolean };
  'kds.waitingSlips': KitchenDocument[];
  'kds.closeSlip': { ok: true };
  'kds.mine': KitchenWork;
  'kds.openWindow': { opened: boolean };

  'stations.list': Station[];
  'stations.summaries': StationSummary[];
  'stations.save': Station;
  'stations.deactivate': { ok: true };
  'stations.mappings': StationMappings;
  'stations.setMappings': StationMappings;
  'stations.sharing': { mode: StationsMode; sync_available: boolean };
  'stations.setSharing': { mode: StationsMode };
  'stations.queueMode': { mode: QueueMode };

  'qr.tables': { tables: TableCode[]; settings: QrOrderingSettings };
  'qr.tableCards': QrCards;
  'qr.orders': QrOrderList;
  'qr.accept': QrOrder;
  'qr.reject': QrOrder;
  'qr.sync': QrPass;
  'qrCatalogue.code': { token: string; url: string | null; settings: QrOrderingSettings };
  'qrCatalogue.card': QrCards;
  'qrCatalogue.orders': QrOrderList;
  'qrCatalogue.accept': QrOrder;
  'qrCatalogue.reject': QrOrder;
  'qrCatalogue.sync': QrPass;
}

// The floor

export type RestaurantSection = Tables['restaurant_sections'];
export type RestaurantTable = Tables['restaurant_tables'];

export type FloorTable = RestaurantTable & {
  section_name: string | null;
  /** These three are of the table's current order. */
  waiter_name: string | null;
  opened_at: string | null;
  guest_count: number | null;
  /** The live orders at the table, and the sum of their subtotals. */
  open_orders: number;
  order_total: number | null;
};

export type FloorView = { sections: RestaurantSection[]; tables: FloorTable[] };

// Orders

export type RestaurantOrder = Tables['restaurant_orders'];
export type RestaurantOrderItem = Tables['restaurant_order_items'];

/** With whether its unit allows parts. */
export type OrderedDish = RestaurantOrderItem & { unit_allow_decimal: number | null };

export type NamedOrder = RestaurantOrder & {
  table_name: string | null;
  waiter_name: string | null;
  customer_name: string | null;
};

export type OrderListRow = NamedOrder & { item_count: number };

export type SiblingOrder = Pick<
  NamedOrder,
  'id' | 'order_no' | 'subtotal' | 'status' | 'note' | 'customer_name'
>;

export type OrderDetail = NamedOrder & {
  /** Without the cancelled lines. */
  items: OrderedDish[];
  tickets: KitchenTicket[];
  /** The other live bills of the table. */
  siblings: SiblingOrder[];
  /** What the till charges: the lines with their tax and today's promotions, without the tip. */
  bill_total: number;
};

export type SentOrder = { tickets: KitchenTicket[]; order: OrderDetail };
/** `documents` are the slips of dishes that the kitchen is no longer to make. */
export type ChangedOrder = OrderDetail & { documents?: KitchenDocument[] };
export type MovedOrder = OrderDetail & { from_table: string | null; to_table: string };
/** `split` is the first of the new bills. */
export type SplitResult = { original: OrderDetail; bills: OrderDetail[]; split: OrderDetail };

/**
 * What the till will take for the bills of a split plan: that of the order itself, and then of the new ones. `lost_offers` is
 * what a promotion takes off undivided only.
 */
export type SplitPrice = { bills: number[]; total: number; lost_offers: number };

/** A slip to print. One that tells of a move or of cancelled dishes has no ticket: its `ticket_id` is 0. */
export type KitchenDocument = {
  ticket_id: number;
  ticket_no: string;
  station: string | null;
  station_id: number | null;
  html: string;
};

// The kitchen

export type KitchenTicket = Tables['kitchen_tickets'];

export type DisplayTicket = KitchenTicket &
  Pick<NamedOrder, 'order_no' | 'order_type' | 'table_id' | 'guest_count' | 'table_name' | 'waiter_name'> & {
    accepted_by_name: string | null;
    /** `moved_to` is the table of guests who left this one with a bill of their own: empty for the counter. */
    items: (RestaurantOrderItem & { moved_to?: string | null })[];
  };

export type TicketTiming = Pick<
  DisplayTicket,
  | 'id'
  | 'ticket_no'
  | 'station'
  | 'station_id'
  | 'order_no'
  | 'table_name'
  | 'status'
  | 'created_at'
  | 'accepted_at'
  | 'ready_at'
  | 'completed_at'
  | 'accepted_by'
  | 'accepted_via'
  | 'target_minutes'
  | 'accepted_by_name'
> & {
  ready_by_name: string | null;
  /** From sending to accepting, from accepting to ready, and from ready to completed. */
  wait_minutes: number | null;
  prep_minutes: number | null;
  pass_minutes: number | null;
  over_minutes: number | null;
  late: boolean;
  items: string;
};

export type KitchenWork = {
  tickets: TicketTiming[];
  summary: {
    tickets: number;
    done: number;
    in_progress: number;
    on_time: number;
    late: number;
    avg_prep_minutes: number | null;
    avg_wait_minutes: number | null;
  };
};

export type Station = Pick<
  Tables['stations'],
  | 'id'
  | 'name'
  | 'code'
  | 'sort_order'
  | 'ring_tone'
  | 'ring_volume'
  | 'ring_repeat_seconds'
  | 'target_minutes'
  | 'created_at'
  | 'updated_at'
> & {
  kind: 'kitchen' | 'bar';
  is_active: boolean;
  ring_enabled: boolean;
  ring_until_ack: boolean;
  /** Null follows the shop. */
  queue_mode: QueueMode | null;
  effective_queue_mode: QueueMode;
};

export type StationSummary = Station &
  Record<'waiting' | 'unacknowledged' | 'categories' | 'users' | 'printers' | 'waiters', number>;

export type StationMappings = Record<
  'category_ids' | 'user_ids' | 'printer_profile_ids' | 'waiter_user_ids',
  number[]
>;

export type StationsMode = 'local' | 'shared';

// Guests' orders

export type TableCode = {
  id: number;
  name: string;
  section: string | null;
  token: string;
  url: string | null;
};
export type QrCards = { html: string; cards: number };

export type QrOrderLine = {
  product_id: number;
  name: string;
  quantity: number;
  unit_price: number;
  /** 1 for what is weighed or measured. */
  unit_allow_decimal?: number | null;
  note: string | null;
};

/** With the sizes that the guest's page can't offer, while the order waits. */
export type QrOrder = Omit<Tables['qr_orders'], 'items_json'> & {
  items: (QrOrderLine & { variants: QrVariant[] })[];
  /** The bill of those who sat at the table before, where that has gone on to another one. */
  moved_bill: MovedBill | null;
  /** Those who sat at the table when it came have paid since, and it may be theirs. */
  guests_paid: boolean;
};
export type MovedBill = Pick<NamedOrder, 'id' | 'order_no' | 'order_type' | 'table_name'>;
export type QrVariant = Pick<Tables['product_variants'], 'id' | 'name' | 'sku' | 'selling_price'>;
export type QrOrderList = { rows: QrOrder[]; waiting: number };
export type QrPass = { added: number; published: boolean; error?: string };
