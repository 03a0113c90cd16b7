import type { PaperSpec } from '../../../shared/printing/paper.ts';
import type { SystemPrinter } from '../../platform/records.ts';
import type { PageSize } from './pageSize.ts';

type Order = {
  /** The system's name of the printer. Without one, its default printer takes the order. */
  printer: string | null;
  title: string;
  bytes: Uint8Array;
};

export type RawOrder = Order;
/** Without a page size the printer's own paper applies. */
export type PdfOrder = Order & { pageSize: PageSize | null; dpi: number | null };

/** The operating system's print queues. An order resolves once the queue has taken it, and fails with its reason. */
export interface Spooler {
  list(): Promise<SystemPrinter[]>;
  printPdf(order: PdfOrder): Promise<void>;
  /** The paper of a printer for sheets: it would cut off what is longer. Null for a roll, and where nothing is cut off. */
  sheets(printer: string | null): Promise<PaperSpec | null>;
  /**
   * The bytes reach the printer unchanged, past its driver. One for sheets is refused: a shop without a receipt printer
   * sells on its office printer, which would print a page of nonsense with every cash sale.
   */
  printRaw(order: RawOrder): Promise<void>;
  /** Whether the printer is off or not connected. Its queue keeps what it has taken, and prints it some day. */
  isAway(printer: string | null): Promise<boolean>;
}
