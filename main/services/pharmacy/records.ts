import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';

export interface PharmacyAnswers {
  'pharmacy.alerts': PharmacyAlerts;
  'pharmacy.fefoPlan': BatchPlan[];
  'pharmacy.prepare': DispenseOrder;
  'pharmacy.orders': PageResult<DispenseOrder>;
  'pharmacy.cancelOrder': DispenseOrder;
  'pharmacy.register': PageResult<RegisterLine>;
}

/** Which batches one line would be taken from now. */
export type BatchPlan = {
  product_id: number;
  variant_id: number | null;
  name: string;
  quantity: number;
  is_restricted: boolean;
  requires_prescription: boolean;
  track_batches: boolean;
  allocations: { batch_id: number; batch_no: string; expiry_date: string | null; quantity: number }[];
  /** What the batches cannot cover; 0 for a product without batches. */
  shortfall: number;
  earliest_expiry_in_days: number | null;
};

export type OrderItem = {
  product_id: number;
  variant_id: number | null;
  /** Items sync as text, and the ids mean something else on another computer. */
  product_uuid?: string;
  variant_uuid?: string | null;
  quantity: number;
  name: string;
  unit_price: number;
  /** The item came with its own price, which then holds whatever the catalogue says. */
  price_override?: true;
};

export type DispenseOrder = Omit<Tables['dispense_orders'], 'items_json'> & {
  items: OrderItem[];
  customer_name: string | null;
  customer_phone: string | null;
  receipt_no: string | null;
  user_name: string | null;
};

export type RegisterLine = Tables['dispense_records'] & {
  product_name: string;
  batch_no: string | null;
  receipt_no: string | null;
  user_name: string | null;
  customer_name: string | null;
};

export type DatedBatch = Pick<
  Tables['product_batches'],
  'id' | 'batch_no' | 'quantity' | 'created_at' | 'product_id'
> & {
  expiry_date: string;
  product_name: string;
  /** Null once the batch has expired. */
  days_left: number | null;
};

export type LowMedicine = { id: number; name: string; reorder_level: number; quantity: number };

export type PharmacyAlerts = {
  horizon_days: number;
  today: string;
  expired: DatedBatch[];
  expiring: DatedBatch[];
  restricted_low: LowMedicine[];
};
