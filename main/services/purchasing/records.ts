import type { PriceRule } from '../../../shared/catalogue/priceRules.ts';
import type { MessageParams } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { SheetColumns } from '../../../shared/purchasing/sheetHeadings.ts';
import type { PurchaseStatus } from '../../../shared/purchasing/statuses.ts';
import type { Tables } from '../../db/tables.ts';
import type { RowImport, SavedCsv, SavedFileResult } from '../../platform/records.ts';
import type { ApprovalRequest } from '../approvals/records.ts';

/** What the channels of suppliers and purchasing answer. */
export interface PurchasingAnswers {
  'suppliers.list': PageResult<Supplier>;
  'suppliers.get': SupplierHistory;
  'suppliers.save': SupplierAccount;
  'suppliers.delete': { ok: true };
  'suppliers.pay': SupplierAccount;
  'suppliers.voidPayment': SupplierAccount;
  'suppliers.exportCsv': SavedCsv;
  'suppliers.import': RowImport;

  'purchasing.list': PageResult<PurchaseOrderRow>;
  'purchasing.get': PurchaseOrderDetail;
  'purchasing.save': PurchaseOrderDetail;
  'purchasing.setStatus': PurchaseOrderDetail & { approval: ApprovalRequest | null };
  'purchasing.receive': BookedReceipt & { order: PurchaseOrderDetail };
  'purchasing.markRepeated': PurchaseOrderDetail;
  'purchasing.saveInvoiceNo': PurchaseOrderDetail;
  'purchasing.pay': PurchaseOrderDetail | { ok: true };

  'purchasing.returnToSupplier': BookedCorrection & { detail: SupplierReturnDetail };
  'purchasing.changeSupplier': PurchaseOrderDetail;
  'purchasing.correctPrices': BookedCorrection & { order: PurchaseOrderDetail };
  'purchasing.addCosts': BookedReturn & { order: PurchaseOrderDetail };
  'purchasing.supplierReturns': PageResult<SupplierReturnRow>;
  'purchasing.getSupplierReturn': SupplierReturnDetail;

  'purchasing.reorderSuggestions': ReorderSuggestion[];
  'purchasing.draftReorders': { orders: DraftedOrder[] };
  'purchasing.lastOrders': LastOrder[];

  'purchasing.importLines': PurchaseLineImport;
  'purchasing.exportCsv': SavedFileResult & { lines: number };
}

export type Supplier = Tables['suppliers'];
export type SupplierPayment = Tables['supplier_payments'];
export type PurchaseOrder = Omit<Tables['purchase_orders'], 'status'> & { status: PurchaseStatus };
export type PurchaseOrderLine = Tables['purchase_order_items'];
export type GoodsReceipt = Tables['goods_receipts'];
export type SupplierReturn = Tables['supplier_returns'];

/** The lists hold the newest 50 records. */
export type SupplierAccount = Supplier & {
  most_refund: number;
  orders: PurchaseOrder[];
  /** `state` tells what can't be voided: what was or takes another one back, and cheques, which bounce or are cancelled. */
  payments: (SupplierPayment & { state: 'voided' | 'cheque' | null })[];
  returns: (Pick<SupplierReturn, 'id' | 'return_no' | 'reason' | 'total' | 'created_at'> & {
    po_number: string | null;
  })[];
  summary: {
    orders: number;
    open_orders: number;
    ordered_value: number;
    received_value: number;
    paid: number;
    returned: number;
    first_order: string | null;
    last_order: string | null;
  };
};

/** With the 200 products that most was spent on. */
export type SupplierHistory = SupplierAccount & { items: SuppliedItem[] };

/** Quantities are in stock units. `last_unit_cost` is for the unit of the latest order that was paid for. */
export type SuppliedItem = {
  product_id: number;
  name: string;
  sku: string | null;
  orders: number;
  ordered: number;
  received: number;
  spent: number;
  last_ordered: string;
  last_unit_cost: number;
  /** None for the stock unit. */
  last_unit: string | null;
};

type PaidOrder = PurchaseOrder & {
  /** Also by payments on account, which name no order. */
  paid: number;
  /** What is still to be paid for its deliveries. */
  owed: number;
  supplier_name: string;
  warehouse_name: string;
};

export type PurchaseOrderRow = PaidOrder & { item_count: number };

export type PurchaseOrderDetail = PaidOrder & {
  user_name: string | null;
  items: PurchaseOrderItem[];
  /** `may_repeat` is the number of another computer's receipt that may have brought the same goods. */
  receipts: (GoodsReceipt & { user_name: string | null; may_repeat: string | undefined })[];
  delivered: DeliveredLine[];
  payments: SupplierPayment[];
  returns: (SupplierReturn & { user_name: string | null })[];
};

/** The figures that end in `_in_unit` are in the unit that was ordered, all others in stock units. */
export type PurchaseOrderItem = PurchaseOrderLine &
  Pick<Tables['products'], 'sku' | 'track_stock' | 'track_batches' | 'track_expiry' | 'track_serials'> & {
    unit: string | null;
    stock_unit: string | null;
    /** Whether the stock unit is sold in parts. */
    unit_allow_decimal: number | null;
    /** Whether it has variants by now, and had none when it was ordered. */
    lacks_variant: number;
    returned_quantity: number;
    /** Whether some were written off since they were ordered, and may go back to the supplier all the same. */
    written_off: number;
    quantity_in_unit: number;
    received_in_unit: number;
    returned_in_unit: number;
    unit_cost_in_unit: number;
    /**
     * What its deliveries cost before tax and freight, unrounded, with corrected prices; the order's price until something
     * has arrived.
     */
    billed_in_unit: number;
    /** What the next delivery costs, and its tax: those of the order, until somebody has corrected them. */
    next_in_unit: number;
    next_tax_rate: number;
  };

/** What one delivery brought of an order line, what of it went back, and what it was billed at. */
export type DeliveredLine = Pick<
  PurchaseOrderItem,
  'received_quantity' | 'returned_quantity' | 'billed_in_unit' | 'tax_rate'
> & { goods_receipt_id: number; item_id: number };

/** A product whose selling price a delivery changed. */
export type Repriced = { name: string; selling_price: number };
export type BookedReceipt = { grn_id: number; grn_number: string; repriced: Repriced[] };
export type BookedReturn = { return_id: number; return_no: string; total: number };
export type BookedCorrection = BookedReturn & { repriced: Repriced[] };

export type SupplierReturnRow = SupplierReturn & {
  supplier_name: string;
  po_number: string | null;
  user_name: string | null;
  item_count: number;
};

export type SupplierReturnDetail = SupplierReturn & {
  supplier_name: string;
  po_number: string | null;
  items: Tables['supplier_return_items'][];
};

/** The latest order of a product, or of one of its variants. */
export type LastOrder = {
  product_id: number;
  variant_id: number | null;
  order_id: number;
  /** What the supplier charged for a stock unit, unrounded; null where somebody has typed another cost since. */
  unit_cost: number | null;
  tax_rate: number;
};

export type ReorderSuggestion = {
  product_id: number;
  variant_id: number | null;
  name: string;
  sku: string | null;
  on_hand: number;
  /** What open orders, drafts and transfers still bring, in stock units. `suggested` leaves that out of account. */
  on_order: number;
  reorder_level: number;
  sold: number;
  per_day: number;
  /** Null when nothing was sold. */
  days_left: number | null;
  /** In the buying unit, which `unit_cost` is the price of. */
  suggested: number;
  suggested_in_stock: number;
  /** Null for the stock unit. */
  unit_id: number | null;
  unit_factor: number;
  unit: string | null;
  /** The supplier of the latest order, or the product's own if there is none. One that was deleted has no name. */
  supplier_id: number | null;
  supplier_name: string | null;
  unit_cost: number;
  tax_rate: number;
  reason: string;
  reason_key: string;
  reason_params: MessageParams | undefined;
};

export type DraftedOrder = { id: number; po_number: string; supplier_name: string; lines: number };

export type PurchaseLineImport = {
  lines: ImportedPurchaseLine[];
  matched: number;
  problems: number;
  /** How many lines call the goods something quite different than the shop does. */
  other_names: number;
  /** How many lines have a cost that is far from the product's own, like that of the whole line. */
  big_changes: number;
  /** The first amount in another currency. */
  other_currency?: string;
  /** Whether quantities and costs count whole packs. Only there for a sheet that has pack sizes and leaves it open. */
  in_packs?: boolean;
  /** The heading that each column is read from. */
  columns: SheetColumns;
  /** Whether the codes may be the supplier's own. Until the person has said so, they find no goods. */
  is_code_unclear: boolean;
  /** Whether the costs may stand in a column that the import doesn't know. */
  is_cost_unclear: boolean;
  /** Columns of the sheet that the import doesn't know. */
  ignored_columns: string[];
};

export type ImportedPurchaseLine = {
  /** Counts the data rows from 1. */
  row: number;
  product_id: number | null;
  variant_id: number | null;
  sku: string;
  name: string;
  /** What the sheet calls the goods, where that is another name. Its code may be the supplier's own. */
  listed_as?: string;
  /** With the cost, in the product's packing unit that the sheet names, otherwise in stock units. */
  quantity: number;
  unit_cost: number;
  /** Whether the sheet has costs. Without them, this is what the goods cost so far. */
  has_cost: boolean;
  unit_id: number | null;
  unit: string | null;
  /** How many stock units it holds. */
  factor: number;
  tax_rate: number;
  /** Whether the sheet tells the tax, which a supplier's own code doesn't. */
  has_tax: boolean;
  /** The product's own. */
  price_rule: PriceRule | null;
  batch_no: string | null;
  expiry_date: string | null;
  /** In English; null for a row that can be used. */
  problem: string | null;
};
