/** How the numbers of one kind of document are written and counted. */
export type NumberingSeries = {
  readonly prefix: string;
  /** The counter has at least this many digits. */
  readonly padding: number;
  /** The counter starts again from 1 each calendar year, and the year stands in the number. */
  readonly yearly: boolean;
};

/** In the order of the numbering settings. */
export const DEFAULT_NUMBERING = {
  sale: { prefix: 'SALE', padding: 6, yearly: false },
  invoice: { prefix: 'INV', padding: 6, yearly: true },
  return: { prefix: 'RET', padding: 6, yearly: false },
  deposit: { prefix: 'DEP', padding: 6, yearly: false },
  dispense: { prefix: 'RX', padding: 6, yearly: false },
  purchase_order: { prefix: 'PO', padding: 6, yearly: false },
  goods_receipt: { prefix: 'GRN', padding: 6, yearly: false },
  expense: { prefix: 'EXP', padding: 6, yearly: false },
  requisition: { prefix: 'REQ', padding: 6, yearly: false },
  transfer: { prefix: 'TRF', padding: 6, yearly: false },
  stock_issue: { prefix: 'SIV', padding: 6, yearly: false },
  stock_count: { prefix: 'CNT', padding: 6, yearly: false },
  pick_list: { prefix: 'PICK', padding: 6, yearly: false },
  adjustment: { prefix: 'ADJ', padding: 6, yearly: false },
  repair_job: { prefix: 'JOB', padding: 6, yearly: false },
  laundry_ticket: { prefix: 'LDY', padding: 6, yearly: false },
  restaurant_order: { prefix: 'ORD', padding: 6, yearly: false },
  kitchen_ticket: { prefix: 'KT', padding: 5, yearly: false },
  project: { prefix: 'PRJ', padding: 4, yearly: true },
  lead: { prefix: 'LD', padding: 5, yearly: true },
  membership: { prefix: 'MEM', padding: 5, yearly: true },
  journal: { prefix: 'JE', padding: 6, yearly: true },
  customer: { prefix: 'CUS', padding: 5, yearly: false },
  customer_payment: { prefix: 'RCV', padding: 6, yearly: false },
  supplier: { prefix: 'SUP', padding: 5, yearly: false },
  shift: { prefix: 'SHF', padding: 6, yearly: false },
  held: { prefix: 'HOLD', padding: 4, yearly: false },
  support: { prefix: 'HELP', padding: 5, yearly: false },
  supplier_return: { prefix: 'SRN', padding: 6, yearly: false },
  delivery: { prefix: 'DEL', padding: 6, yearly: false },
  appointment: { prefix: 'APT', padding: 6, yearly: false },
  atelier_order: { prefix: 'ATL', padding: 6, yearly: false },
  atelier_group: { prefix: 'GRP', padding: 5, yearly: false },
  production_batch: { prefix: 'PB', padding: 5, yearly: false },
  payroll_run: { prefix: 'PAY', padding: 5, yearly: false },
  asset_repair: { prefix: 'ARP', padding: 5, yearly: false },
  consignment: { prefix: 'CSG', padding: 5, yearly: false },
  preorder: { prefix: 'PRE', padding: 5, yearly: false },
} as const satisfies Record<string, NumberingSeries>;

export type DocumentKind = keyof typeof DEFAULT_NUMBERING;

/**
 * Whether paper with this number may belong to the document. Computers that work apart give out the same numbers, and the
 * document that was made later has a suffix since (`freeValue`).
 */
export function mayBePrintedAs(documentNo: string, printed: string): boolean {
  const [own, code] = [documentNo.toUpperCase(), printed.trim().toUpperCase()];
  const isSuffix = /^[0-9A-F]{4,}$/.test(own.slice(code.length + 1));
  return own === code || (own.startsWith(`${code}-`) && isSuffix && /\d/.test(code));
}

/** SQL for the number that a document may be printed with, if it has a suffix since. */
export const printedNumber = (column: string) => `RTRIM(RTRIM(UPPER(${column}), '0123456789ABCDEF'), '-')`;

/** "INV-2026-000007": a counter with more digits than the padding is written whole. */
export function formatDocumentNumber(
  prefix: string,
  value: number,
  padding: number,
  yearly: boolean,
  year: number,
): string {
  const start = prefix === '' || prefix.endsWith('-') ? prefix : `${prefix}-`;
  return `${start}${yearly ? `${year}-` : ''}${String(value).padStart(padding, '0')}`;
}
