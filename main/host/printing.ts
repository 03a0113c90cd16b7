/*
 * Answers each request to print with a failure that carries a message, rather than throwing; only
 * the list of the system's printers does real work.
 */
import type { PrintBackend } from './desktopPlatform.ts';
import { listPrinters } from './shell/printers.ts';

const refused = async () => ({ ok: false, message: 'This computer has no printing set up.' });

/** Refuses until there is something that prints. */
export const printing: PrintBackend = {
  print: refused,
  openCashDrawer: refused,
  sendRawToPrinter: refused,
  // A probe answers with more fields than a print; without a profile the address is null.
  probePrinter: async (profile) => ({
    ...(await refused()),
    code: 'not_networked',
    address: profile?.address ?? null,
  }),
  listSystemPrinters: listPrinters,
};
