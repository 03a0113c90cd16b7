/** The shift dialogs and the breakdown of a shift, for the cash page, the till and the shell. */

export { CloseShiftDialog } from './CloseShiftDialog.tsx';
export { ColleaguesShift } from './ColleaguesShift.tsx';
export { ExpectedCash } from './ExpectedCash.tsx';
export { ForeignCash } from './ForeignCash.tsx';
export { MovementDialog } from './MovementDialog.tsx';
export { movedAmount } from './movedAmount.ts';
export { OpenShiftDialog } from './OpenShiftDialog.tsx';
export { BreakdownLine, BreakdownSection, ShiftBreakdown } from './ShiftBreakdown.tsx';
export { useCashPlace } from './useCashPlace.tsx';
export { useCloseShift } from './useCloseShift.ts';
export { useShiftReportPrint } from './useShiftReportPrint.tsx';
export { useWhichDrawer } from './useWhichDrawer.tsx';
