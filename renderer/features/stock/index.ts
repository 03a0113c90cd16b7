/** Stock on every screen: where it lands, and quantities in the units of their product. */

export { BatchChoice } from './BatchChoice.tsx';
export { goodsThatAre, OffTheShelfNotices } from './OffTheShelf.tsx';
export { OriginField } from './OriginField.tsx';
export { ProductUnitsEditor } from './ProductUnitsEditor.tsx';
export { defaultUnit, type UnitPurpose, unitLabel, unitName, useProductUnits } from './productUnits.ts';
export { Quantity, type QuantityProps } from './Quantity.tsx';
export { SerialChoice, SerialPick } from './SerialPick.tsx';
export { StockPlaceField, type StockPlaceFieldProps } from './StockPlaceField.tsx';
export { StockQuantitiesDialog } from './StockQuantitiesDialog.tsx';
export { type StockReason, StockReasonField } from './StockReasonField.tsx';
export { type HeldStock, stockKey, useStockAt, useTypedOver } from './stockAt.ts';
export { isAdjustable } from './stockCells.ts';
export {
  ownPlacesFirst,
  placeName,
  preferredPlace,
  useStockPlaces,
  useStockToCorrect,
  useWarehouses,
} from './stockPlaces.ts';
export { UnitQuantity, type UnitQuantityProps } from './UnitQuantity.tsx';
export { rowsFrom, saveProductUnits, type UnitRow } from './unitRows.ts';
export { useBeforeCount } from './useBeforeCount.tsx';
export { useOpeningCount } from './useOpeningCount.tsx';
export { useStockHistory } from './useStockHistory.ts';
export { warehouseFilter } from './warehouseFilter.ts';
