/** What the screens of the trades (laundry, repairs, the gym, the atelier) share. */

export { CancelWorkDialog } from './CancelWorkDialog.tsx';
export { negativeAmounts } from './negativeAmounts.ts';
export { SaleLink } from './SaleLink.tsx';
export { StageBadge, StageRoute } from './Stages.tsx';
export { useBookingEnd, useWorkAddress } from './useWorkAddress.ts';
export { useWorkPrint } from './useWorkPrint.tsx';
export { WorkCustomerField } from './WorkCustomerField.tsx';
export { WorkDeposits } from './WorkDeposits.tsx';
export { WorkHistory } from './WorkHistory.tsx';
