import type { CustomFieldValues } from '../../../shared/customFields/definition.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { CartLine } from '../../../shared/sales/cart.ts';
import type { DeliveryStatus } from '../../../shared/sales/deliveries.ts';
import type { PaperSize, ReceiptSettings } from '../../../shared/settings/receipt.ts';
import type { TradeWorkKind, TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import type { Tables } from '../../db/tables.ts';
import type { SavedCsv } from '../../platform/records.ts';
import type { CustomerRow } from '../customers/records.ts';
import type { SoldSerial } from '../inventory/records.ts';
import type { PrintResult } from '../printing/records.ts';

/** What the sales channels answer. Amounts are in minor units. */
export interface SalesAnswers {
  'sales.checkout': TillCheckoutResult;
  /**
   * `paid` is what the cart has become already, when the till has lost that answer. `given_up`: it is never sold under its
   * key any more. Older versions don't say.
   */
  'sales.tryCheckout': { paid: TillCheckoutResult | null; given_up?: true };
  'sales.list': PageResult<SaleListRow>;
  'sales.summary': SalesSummary;
  'sales.get': SaleDetail;
  'sales.open': { ok: true };
  'sales.recent': SaleWithNames[];
  /** `others` may have been printed with the same number. */
  'sales.byReceiptNo':
    | (Pick<Sale, 'id' | 'receipt_no' | 'status'> & { others: { id: number; number: string }[] })
    | null;
  'sales.void': SaleWithNames;
  'sales.refund': RefundResult;
  'sales.saveCustomFields': { ok: true };
  'sales.setDueDate': SaleWithNames;
  'sales.exportCsv': SavedCsv;

  'sales.discardCart': { ok: true };
  'sales.hold': HeldSale;
  'sales.heldList': HeldSaleRow[];
  'sales.resumeHeld': ResumedSale;
  'sales.deleteHeld': HeldSaleRow[];
  'layby.create': HeldSale & { paid: number };
  'layby.pay': { paid: number; remaining: number };
  'layby.payments': LaybyInstalment[];
  'layby.voidPayment': { paid: number; remaining: number };
  /** The money to give back, by the methods that it was taken with. */
  'layby.cancel': { refunded: number; payments: { name: string; amount: number }[] };

  'sales.receiptHtml': { html: string };
  'sales.receiptContact': ReceiptContact;
  /** `queued` is false when this receipt went to that recipient before. */
  'sales.sendReceipt': { queued: boolean; recipient: string };
  'sales.print': PrintResult;

  'deposits.get': DepositReceipt;
  'deposits.forWork': DepositOfWork[];
  'deposits.void': DepositReceipt;
  'deposits.receiptHtml': { html: string; text: string };

  'deliveries.list': PageResult<DeliveryRow>;
  /** The new delivery's id. */
  'deliveries.create': number;
  'deliveries.saveDetails': { ok: true };
  'deliveries.setStatus': { ok: true };

  'session.training': { training: boolean };
}

export type SaleStatus = 'completed' | 'partially_refunded' | 'refunded' | 'voided';
export type Sale = Omit<Tables['sales'], 'status'> & { status: SaleStatus };
export type SaleWithNames = Sale & { customer_name: string | null; cashier_name: string | null };
export type SaleListRow = SaleWithNames & { item_count: number };
export type SaleItem = Tables['sale_items'];
/** A cash payment is stored net of the change that it gave. */
export type SalePayment = Tables['sale_payments'] & {
  method_name: string;
  method_code: string;
  method_kind: string;
};
export type SaleReturn = Tables['sale_returns'] & { user_name: string | null };

/** A later payment on account. `amount` is the part of it that went to this sale. */
export type SaleAccountPayment = {
  id: number;
  receipt_no: string | null;
  created_at: string;
  amount: number;
  payment_method_id: number | null;
  method_name: string | null;
  reference: string | null;
};

export type SaleDetail = {
  sale: SaleWithNames;
  items: SaleItem[];
  /** What tells the lines apart that pay for several pieces of work. */
  works: { sale_item_id: number; ref: string | null; customer_name: string | null }[];
  payments: SalePayment[];
  returns: SaleReturn[];
  /** The lines of those returns, oldest first. `returnedShare` needs their quantities. */
  returned_items: Tables['sale_return_items'][];
  account_payments: SaleAccountPayment[];
  /** How the money came that was paid before the sale: as deposits, or on a lay-by. */
  paid_ahead: Pick<SalePayment, 'payment_method_id' | 'method_name' | 'method_code' | 'amount'>[];
  /** The numbered units that have not come back. */
  serials: SoldSerial[];
  /** The variants that goods of the lines have by now which had none when they were sold. */
  variants_since: { sale_item_id: number; id: number; name: string }[];
  /** The lines whose food the kitchen has yet to begin. */
  to_make: number[];
  /** The last delivery that takes it to the customer, once nothing is left for another. */
  delivery_no: string | null;
  /** The goods that no delivery takes yet. */
  to_deliver: GoodsToDeliver[];
  /** The goods of which some have left and others haven't. */
  partly_delivered: Pick<GoodsToDeliver, 'product_id' | 'variant_id'>[];
  last_sent_to: { name: string; phone: string | null; address: string } | null;
};

export type CheckoutResult = Pick<SaleDetail, 'sale' | 'items' | 'payments'> & {
  receipt_no: string;
  change_due: number;
  /** A practice sale: nothing was stored, and its ids name nothing. */
  training?: true;
};

export type TillCheckoutResult =
  | (CheckoutResult & { kind: 'sale' })
  | { kind: 'deposit'; deposit: DepositReceipt; receipt_no: string; change_due: number };

export type RefundResult = { return_id: number; return_no: string; refund_total: number };

/** Voided sales count nowhere. `value` adds up totals, `owed` balances. */
export type SalesSummary = {
  total: { count: number; value: number };
  paid: { count: number; value: number };
  part_paid: { count: number; value: number; owed: number };
  due: { count: number; owed: number; overdue: number };
  /** Null without the right to see profit. */
  profit: number | null;
};

export type HeldSale = Tables['held_sales'];

/** `paid` is the money standing on a lay-by; 0 for a plain hold. */
export type HeldSaleRow = HeldSale & { customer_name: string | null; user_name: string | null; paid: number };

/** Money that stands on a lay-by. */
export type LaybyInstalment = Pick<Tables['layby_payments'], 'id' | 'amount' | 'created_at'> & {
  method_name: string;
  method_kind: string;
};

export type ResumedSale = HeldSale & {
  lines: CartLine[];
  customer: CustomerRow | null;
  paid: number;
  custom_fields: CustomFieldValues;
};

export type DepositLine = Tables['deposit_receipt_lines'];
export type DepositPayment = Tables['deposit_receipt_payments'] & {
  method_name: string;
  method_kind: string;
};
export type PaidBy = Pick<DepositPayment, 'payment_method_id' | 'method_name' | 'amount'>;

export type DepositReceipt = Omit<Tables['deposit_receipts'], 'status'> & {
  status: 'completed' | 'voided';
  customer_name: string | null;
  cashier_name: string | null;
  lines: DepositLine[];
  payments: DepositPayment[];
};

/** `left_over`: the work has ended without counting it, and it can still be voided. */
export type DepositOfWork = DepositReceipt & { left_over: boolean };

export type GoodsToDeliver = {
  product_id: number;
  variant_id: number | null;
  name: string;
  quantity: number;
};

export type Delivery = Omit<Tables['deliveries'], 'status'> & { status: DeliveryStatus };
/** With the receipt number and total of its sale, when it has one. */
export type DeliveryRow = Delivery & {
  receipt_no: string | null;
  total: number | null;
  /** What the rider still has to collect. */
  balance_due: number | null;
  sale_status: string | null;
  /** What it takes, where the rest of the sale goes another day. */
  goods: Pick<GoodsToDeliver, 'name' | 'quantity'>[] | null;
};

export type ReceiptContact = {
  receipt_no: string;
  /** The receipt as plain text. */
  text: string;
  customer_name: string | null;
  phone: string | null;
  email: string | null;
  /** Digits only. */
  calling_code: string | null;
};

export type ReceiptCurrency = { symbol: string; decimals: number; locale?: string; timeZone?: string };

export type ReceiptOrganization = Pick<Tables['organizations'], 'name'> &
  Partial<
    Pick<Tables['organizations'], 'address' | 'phone' | 'email' | 'country' | 'tax_id' | 'logo_path'>
  > & {
    branch_line?: string | null;
  };

export type ReceiptItem = SaleItem & {
  /** Every serial number of the item's product on this sale. */
  serials: string[];
  unit: string | null;
};

/** A piece of trade work that the sale pays for. Its lines have the same `source_kind`, `source_id` and `source_part`. */
export type ReceiptWork = {
  kind: TradeWorkKind;
  id: number;
  part: TradeWorkPart;
  ref: string;
  /** What the sale counted of them. They are not among the receipt's payments. */
  deposits_paid: number;
};

/** A payment of the sale, or what a later payment on account paid of it. */
export type ReceiptPayment = Pick<SaleAccountPayment, 'amount' | 'method_name' | 'reference'> &
  Partial<Pick<SalePayment, 'method_code' | 'currency' | 'foreign_amount' | 'exchange_rate'>>;

/** Everything that a sale's receipt prints. Logos are data URLs, and `t` speaks the shop's document language. */
export type ReceiptContext = {
  t: Translator;
  sale: SaleWithNames;
  items: ReceiptItem[];
  payments: ReceiptPayment[];
  returns: Pick<SaleReturn, 'return_no' | 'refund_total'>[];
  work: ReceiptWork[];
  organization: ReceiptOrganization;
  settings: ReceiptSettings;
  branding: { logo_path: string | null; show_on_receipt: boolean };
  currency: ReceiptCurrency;
  cashier: string;
  /** Null for the walk-in customer. */
  customer: { name: string; phone: string | null; loyalty_points: number } | null;
  branch: string | null;
  copyLabel: string | null;
};

/** The same for a deposit. The logo, address and phone are already chosen. */
export type DepositReceiptContext = {
  t: Translator;
  deposit: DepositReceipt;
  organization: ReceiptOrganization;
  paper: PaperSize;
  header: string | null;
  footer: string | null;
  logo: string | null;
  currency: ReceiptCurrency;
  customer: { name: string; phone: string | null } | null;
  copyLabel: string | null;
};
