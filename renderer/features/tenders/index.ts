/** Payment lines for money that is taken away from the till. */

export { TenderEditor } from './TenderEditor.tsx';
export { cashTender, type TenderLine, tendersPayload } from './tenderLines.ts';
export { useMethodsToPayBack } from './useMethodsToPayBack.ts';
export { useAllMethods, useMethodsToPayBy } from './useMethodsToPayBy.ts';
