import type { PageResult } from '../../../../shared/paging.ts';
import type { Tables } from '../../../db/tables.ts';

export interface BinAnswers {
  'warehouse.binStock': PageResult<BinStockRow>;
  'warehouse.putaway': { moved: number; to_bin: string | null };
  'warehouse.picks': PageResult<PickRow>;
  'warehouse.getPick': PickList;
  'warehouse.savePick': PickList;
  'warehouse.pickItem': PickList;
  'warehouse.setPickStatus': PickList;
}

export type BinHolding = { bin_id: number; code: string; zone: string | null; quantity: number };

export type BinStockRow = {
  product_id: number;
  variant_id: number | null;
  name: string;
  variant_name: string | null;
  sku: string | null;
  warehouse_quantity: number;
  binned_quantity: number;
  /** On hand, but in no bin. Below zero where binned stock was sold. */
  unassigned_quantity: number;
  bins: BinHolding[];
};

export type PickStatus = 'open' | 'picking' | 'picked' | 'packed' | 'dispatched' | 'cancelled';

export type PickRow = Omit<Tables['pick_lists'], 'status'> & {
  status: PickStatus;
  warehouse_name: string;
  user_name: string | null;
  item_count: number;
};

export type PickLine = Tables['pick_list_items'] & {
  bin_code: string | null;
  zone: string | null;
  track_serials: number;
  /** The uuid of the sale that took it out of this warehouse, by which other computers know it. */
  sold_with: string | null;
  /** The bins that hold it now, the fullest first. */
  bins: Pick<BinHolding, 'bin_id' | 'quantity'>[];
};

export type PickList = PickRow & {
  /** The quotes, pre-orders and parked carts that it names. */
  sent_for: string | null;
  items: PickLine[];
};
