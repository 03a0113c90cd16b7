/** The till's sheets. Each is drawn only while it is open, shows what it is given and hands every choice back. */

export { CustomerSheet, type NewCustomer } from './CustomerSheet.tsx';
export { DiscountSheet } from './DiscountSheet.tsx';
export { HeldSheet } from './HeldSheet.tsx';
export { type LaybyPayment, LaybySheet } from './LaybySheet.tsx';
export { LineSheet } from './LineSheet.tsx';
export { NoteSheet } from './NoteSheet.tsx';
export { OptionsSheet } from './OptionsSheet.tsx';
export type { WorkChoice } from './PartChooser.tsx';
export { PriceSheet } from './PriceSheet.tsx';
export { QuantitySheet } from './QuantitySheet.tsx';
export { RecentSheet } from './RecentSheet.tsx';
export { type RegisterMode, RegisterSheet } from './RegisterSheet.tsx';
export { SerialSheet } from './SerialSheet.tsx';
export { ShiftClosedSheet } from './ShiftClosedSheet.tsx';
export { type TableOnFloor, TableSheet } from './TableSheet.tsx';
export { WorkSheet } from './WorkSheet.tsx';
