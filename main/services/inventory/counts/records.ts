import type { PageResult } from '../../../../shared/paging.ts';
import type { Tables } from '../../../db/tables.ts';
import type { ApprovalRequest } from '../../approvals/records.ts';

export interface CountAnswers {
  'inventory.counts': PageResult<CountRow>;
  'inventory.getCount': StockCount;
  'inventory.isFirstCount': FirstCount | null;
  'inventory.startCount': StockCount;
  'inventory.saveCountItems': StockCount & { overtaken: OvertakenLine[] };
  'inventory.runCount': CountRunState | AwaitingApproval;
  'inventory.completeCount': { adjusted: number; count: StockCount };
}

type CountHead = Tables['stock_counts'] & { warehouse_name: string };

export type CountRow = CountHead & { user_name: string | null; item_count: number };

/** How the shelf and the stock of some goods may differ, though nothing is missing. */
export type OffTheShelf = {
  /** Picked for a list that is still to be sent, or with a customer's name on it: in stock, wherever it lies. */
  kept: number;
  /** Sold, and still to be delivered. */
  sold: number;
};

export type CountLine = Tables['stock_count_items'] &
  OffTheShelf & {
    sku: string | null;
    barcode: string | null;
    /** Quantities are in this one, however the goods are packed. */
    unit: string | null;
    in_stock: number;
    /** How many pieces the text that was searched for stands for, if it is their whole code or that of a pack. */
    code_pieces?: number | null;
    /** What there should have been when they were counted, in a part of a count. */
    expected_then?: number;
    /** What has come, or gone below 0, since the moment that was asked for, each with its own, in a part of a count. */
    moves?: readonly (readonly [at: string, quantity: number])[];
    /** What other counts of the last days have found too much, or missing below 0; null where nobody had counted them. */
    found_lately?: number | null;
  };

/** One that somebody else has counted while a person typed. */
export type OvertakenLine = Pick<CountLine, 'id' | 'name' | 'counted_quantity'>;

/** `found` is the number of lines that a search matched, where a part of the count was asked for. */
export type StockCount = CountHead & { items: CountLine[]; found?: number; progress: CountProgress };

/** Numbers of lines. `adjusted` are the applied ones that changed a level. */
export type CountProgress = Record<'items' | 'counted' | 'applied' | 'remaining' | 'adjusted', number>;

export type CountRunState = CountProgress & {
  count_id: number;
  count_no: string;
  status: 'running' | 'completed' | 'failed';
  error?: string;
};

export type AwaitingApproval = { count_id: number; status: 'awaiting_approval'; approval: ApprovalRequest };

/** Of goods that are counted in a place for the first time: whether they most likely were there before their stock was kept. */
export type FirstCount = { were_there: boolean };
