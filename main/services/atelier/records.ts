import type { AgeingBucket, DeliveryRisk } from '../../../shared/fashion/orders.ts';
import type { FashionStage } from '../../../shared/fashion/stages.ts';
import type { Tables } from '../../db/tables.ts';
import type { PaidBy } from '../sales/records.ts';

export interface AtelierAnswers {
  'atelier.orders': AtelierOrder[];
  'atelier.order': AtelierOrderDetail & { track_url: string | null };
  /** `open` is what the code may stand for: two computers may have printed it for an order each. */
  'atelier.lookup': (FoundCode & { open: ScanChoice[] }) | null;
  'atelier.createOrder': AtelierOrderDetail;
  'atelier.updateOrder': AtelierOrderDetail;
  'atelier.scan': AtelierOrderDetail & { moved: number };
  'atelier.issueMaterial': AtelierOrderDetail;
  'atelier.bookFitting': { id: number };
  'atelier.recordFitting': AtelierOrderDetail;
  'atelier.pay': AtelierOrderDetail;
  'atelier.prepareHandover': AtelierOrderDetail;
  'atelier.cancel': AtelierOrderDetail;
  'atelier.alteration': AtelierOrderDetail & { under_warranty: boolean };
  'atelier.groups': GroupRow[];
  'atelier.group': GroupSummary;
  'atelier.createGroup': { id: number };
  'atelier.updateGroup': GroupSummary;
  'atelier.addGroupMember': AtelierOrderDetail;
  'atelier.board': BoardColumn[];
  'atelier.debtors': Debtors;
  'atelier.staff': StaffMember[];
  'atelier.workOrder': { html: string };
  'atelier.orderSlip': { html: string };
  'atelier.measurementCard': { html: string };
  'atelier.sendSlip': { queued: boolean; recipient: string };
}

export type OrderWithNames = Tables['atelier_orders'] & {
  customer_name: string;
  customer_phone: string | null;
  sales_rep_name: string | null;
  designer_name: string | null;
};

export type AtelierOrder = OrderWithNames & { stage_label: string; risk: DeliveryRisk };

export type OrderLine = Tables['atelier_order_lines'];

export type OrderLineDetail = OrderLine & {
  fabric_name: string | null;
  member_name: string | null;
  stage_label: string;
};

export type HistoryEntry = Tables['order_status_history'] & {
  user_name: string | null;
  work_order_code: string | null;
  garment_type: string | null;
  to_label: string;
};

export type OrderPayment = Tables['atelier_payments'] & {
  method_name: string | null;
  user_name: string | null;
};

export type OrderMaterial = Tables['atelier_order_materials'] & { product_name: string | null };

export type Fitting = Tables['atelier_fittings'] & {
  appointment_no: string | null;
  staff_user_id: number | null;
  staff_name: string | null;
};

export type AtelierOrderDetail = {
  order: AtelierOrder;
  customer: Pick<
    Tables['customers'],
    'id' | 'code' | 'name' | 'phone' | 'whatsapp' | 'email' | 'address' | 'account_balance'
  >;
  lines: OrderLineDetail[];
  /** The version of the client's measurements that the order is cut from. */
  measurements: { id: number; version_no: number; label: string; template_name: string | null } | null;
  /** Newest first. */
  history: HistoryEntry[];
  payments: OrderPayment[];
  /** How the deposits of an open order were paid, for whoever gives them back. */
  deposit_payments: PaidBy[];
  materials: OrderMaterial[];
  fittings: Fitting[];
  /** The order that this alteration alters. */
  parent: Pick<AtelierOrder, 'id' | 'order_no'> | null;
  alterations: Pick<AtelierOrder, 'id' | 'order_no' | 'status' | 'stage'>[];
  stages: readonly FashionStage[];
  can_collect: boolean;
  /** What the handover sale has beside the order's total. */
  handover: { storage: number; delivery: number; discount: number; returned: number };
  /** The card that holds the store credit of a cancelled order, for whoever may see gift cards. */
  gift_card: string | null;
  /** Also when the fee is waived. */
  storage_fee_due: number;
};

/** What the workshop needs to know of an order, without its client and its prices. */
export type WorkshopOrder = {
  order_id: number;
  order_no: string;
  stage: string;
  stage_label: string;
  garments: Pick<
    OrderLineDetail,
    | 'id'
    | 'garment_type'
    | 'work_order_code'
    | 'stage'
    | 'stage_label'
    | 'fabric_product_id'
    | 'fabric_variant_id'
  >[];
  stages: readonly FashionStage[];
};

/** `line_id` is null for the code of a whole order. */
export type FoundCode = WorkshopOrder & {
  line_id: number | null;
  /** False when the order belongs to somebody else, and the finder sees only their own. */
  may_open: boolean;
};

/** One of the garments whose work orders were printed with the scanned code. */
export type ScanChoice = {
  order_id: number;
  line_id: number | null;
  code: string;
  /** As on the work order. */
  customer_name: string;
  /** Null for the code of a whole order. */
  garment_type: string | null;
};

export type GroupRow = Tables['atelier_groups'] & {
  leader_name: string;
  members: number;
  total: number;
  owing: number;
};

/** The fields of the order are null for a member who has none. */
export type GroupMember = Tables['atelier_group_members'] & {
  name: string;
  phone: string | null;
  order_no: string | null;
  stage: string | null;
  stage_label: string | null;
  status: string | null;
  total: number | null;
  paid: number | null;
  balance_due: number | null;
  measurement_version_id: number | null;
  measured: boolean;
};

export type GroupSummary = {
  group: Tables['atelier_groups'] & { leader_name: string; fabric_name: string | null };
  members: GroupMember[];
  /** Without the members whose order was cancelled. */
  totals: Record<
    'members' | 'measured' | 'paid_in_full' | 'ready' | 'fabric' | 'total' | 'paid' | 'owing',
    number
  >;
};

export type BoardColumn = FashionStage & {
  /** The garment lines at this stage. Their orders may wait at an earlier one. */
  garments: number;
  orders: AtelierOrder[];
  late: number;
  at_risk: number;
};

export type Debtor = Pick<
  AtelierOrder,
  | 'id'
  | 'order_no'
  | 'customer_id'
  | 'customer_name'
  | 'status'
  | 'order_date'
  | 'delivered_at'
  | 'total'
  | 'paid'
  | 'balance_due'
> & { phone: string | null; bucket: AgeingBucket };

export type Debtors = { rows: Debtor[]; buckets: Record<AgeingBucket, number>; total: number };

export type StaffMember = {
  id: number;
  full_name: string;
  role_name: string | null;
  role_code: string | null;
};
