/** Shows a document before it is printed, saved or sent. */

export { CopiesField } from './CopiesField.tsx';
export { DocumentFrame, PX_PER_MM, sheetWidthOf } from './DocumentFrame.tsx';
export { selectedTargets, sheetPrinterInstead } from './PrinterList.tsx';
export { PrintPreview, type PrintPreviewProps } from './PrintPreview.tsx';
export { connectionLabel, printerKindLabel } from './printerWords.ts';
export { printFailure, printOutcome } from './printOutcome.ts';
export { type PrintPreviewRequest, usePrintPreview } from './usePrintPreview.ts';
export { WhatsAppIcon } from './WhatsAppIcon.tsx';
export { whatsAppLink } from './whatsApp.ts';
