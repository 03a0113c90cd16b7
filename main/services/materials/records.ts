import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';

export type Material = Pick<
  Tables['products'],
  | 'id'
  | 'name'
  | 'sku'
  | 'barcode'
  | 'colour'
  | 'fabric_width'
  | 'unit_id'
  | 'cost_price'
  | 'reorder_level'
  | 'track_batches'
  | 'supplier_id'
> & {
  material_kind: string;
  unit_name: string | null;
  supplier_name: string | null;
  /** Over every warehouse and variant. */
  on_hand: number;
  /** How many rolls have length left. */
  rolls: number;
  value: number;
  low: boolean;
};

/** `quantity` is the length left, and `cost_price` the cost of one unit of length. */
export type MaterialRoll = Pick<
  Tables['product_batches'],
  'id' | 'quantity' | 'cost_price' | 'location' | 'created_at'
> & {
  roll_no: string;
  supplier_name: string | null;
};

export type FoundRoll = Pick<MaterialRoll, 'id' | 'roll_no' | 'quantity' | 'location'> & {
  product_id: number;
  product_name: string;
};

export type PricePaid = {
  date: string;
  supplier_name: string | null;
  unit_cost: number;
  quantity: number;
  /** The roll number, for a roll that came without a purchase order. */
  po_number: string;
};

export type PriceHistory = {
  rows: PricePaid[];
  summary: { lowest: number; highest: number; last: number; change_percent: number } | null;
};

/** Cloth that a client brought for a garment of an open order. `id` is the garment's. */
export type ClientFabric = {
  id: number;
  description: string | null;
  quantity: number | null;
  colour: string | null;
  photo: string | null;
  garment_type: string;
  stage: string;
  order_id: number;
  order_no: string;
  client_name: string;
  order_date: string;
};

export type CostComparison = {
  id: number;
  reference: string;
  name: string;
  revenue: number;
  estimated: number;
  actual: number;
  status: string;
  difference: number;
  difference_percent: number | null;
  margin_percent: number | null;
};

export type MaterialAnswers = {
  'materials.list': Material[];
  'materials.save': { id: number };
  'materials.receiveRoll': { id: number };
  'materials.rolls': MaterialRoll[];
  'materials.findRoll': FoundRoll | null;
  'materials.priceHistory': PriceHistory;
  'atelier.clientFabrics': ClientFabric[];
  'atelier.costs': PageResult<CostComparison>;
  'production.costs': PageResult<CostComparison>;
};
