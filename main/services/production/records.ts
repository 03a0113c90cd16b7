import type { CostingSheet } from '../../../shared/fashion/costing.ts';
import type { BatchStatus } from '../../../shared/fashion/production.ts';
import type { Tables } from '../../db/tables.ts';
import type { StaffMember } from '../atelier/records.ts';

/** What the production channels answer. Amounts are in minor units, material in its stock unit. */
export interface ProductionAnswers {
  'production.boms': CostedBom[];
  'production.bom': BomDetail;
  'production.saveBom': { id: number };

  'production.batches': ProductionBatch[];
  'production.batch': BatchDetail;
  'production.createBatch': BatchDetail;
  'production.saveDetails': BatchDetail;
  'production.advance': BatchDetail;
  'production.complete': BatchDetail;
  'production.cancel': BatchDetail;
  'production.openAgain': BatchDetail;

  'production.material': BatchDetail;
  'production.qc': BatchDetail;
  'production.rework': { id: number };
  'production.resolveRework': { ok: true };

  'production.board': WipBoard;
  'production.variance': VarianceRow[];
  'production.suggestions': RestockSuggestion[];
  'production.orderedAhead': OrderedAhead[];
  'production.staff': StaffMember[];
}

/** A bill of materials, with the name and price of the style that it makes. */
export type StyleBom = Tables['style_boms'] & {
  product_name: string;
  selling_price: number;
  /** The style has a newer bill, from which its batches are planned. */
  is_replaced: number;
};
/** `stages` are those that its labour names. */
export type CostedBom = StyleBom & { cost: CostingSheet; stages: string[] };

export type BomItem = Omit<Tables['bom_items'], 'size_factors'> & {
  component_name: string;
  material_kind: string | null;
  variant_name: string | null;
  size_factors: Record<string, number>;
  unit_cost: number;
  line_cost: number;
  /** The component has a bill of its own. */
  composite: boolean;
};

export type BomLabour = Pick<Tables['bom_labour'], 'stage' | 'rate'>;
export type BomDetail = { bom: StyleBom; items: BomItem[]; labour: BomLabour[]; cost: CostingSheet };

export type ProductionBatch = Omit<Tables['production_batches'], 'status'> & {
  status: BatchStatus;
  status_label: string;
  product_name: string;
  /** 1 if its pieces have an expiry date. */
  track_expiry: number;
  late: boolean;
  /** The pieces that are still being made, or to be made. */
  left: number;
};

export type BatchOutput = Tables['batch_outputs'] & { variant_name: string | null };

export type BatchMaterial = Tables['batch_materials'] & {
  product_name: string;
  variant_name: string | null;
  material_kind: string | null;
  worker_name: string | null;
  /** Issued less returned. Waste is part of it. */
  used: number;
  variance_percent: number;
};

export type ReworkEntry = Tables['rework_log'] & { responsible_name: string | null };

export type QcItem = { label: string; ok: boolean };
export type QcRun = Pick<Tables['checklist_runs'], 'id' | 'items_json' | 'passed' | 'created_at'> & {
  items: QcItem[];
  user_name: string | null;
};

export type BatchDetail = {
  batch: ProductionBatch;
  outputs: BatchOutput[];
  materials: BatchMaterial[];
  rework: ReworkEntry[];
  qc: QcRun[];
  /** Given to people and not finished. */
  open_tasks: { id: number; stage: string; full_name: string }[];
  next: BatchStatus | null;
};

export type BoardColumn = {
  status: BatchStatus;
  label: string;
  batches: ProductionBatch[];
  pieces: number;
  late: number;
};

/** What clients have ordered ahead of one product for one day. */
export type OrderedAhead = {
  /** Its place in the list. */
  id: number;
  due_date: string | null;
  product_id: number;
  name: string;
  variant_name: string | null;
  /** 0 where nobody counts the product's stock, so that no batch of it can be planned. */
  track_stock: number;
  ordered: number;
  /** Neither in stock nor being made. */
  missing: number;
};

/** The bottleneck is the status that holds the most pieces. */
export type WipBoard = { columns: BoardColumn[]; bottleneck: BatchStatus | null };

export type VarianceRow = {
  name: string;
  planned: number;
  used: number;
  wasted: number;
  /** Below 0 when less was used than planned. */
  cost_over: number;
  variance_percent: number;
  waste_percent: number;
};

export type RestockSuggestion = {
  id: number;
  name: string;
  reorder_level: number;
  bom_id: number;
  on_hand: number;
  in_production: number;
  /** What pre-orders get of both. */
  promised: number;
  suggested: number;
};
