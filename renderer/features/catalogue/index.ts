/** Finding a product and its variant, for every screen that puts one on a line. */

export { FileColumnField, FileColumns, fileColumnTitle } from './FileColumns.tsx';
export { PackCostField } from './PackCostField.tsx';
export { ProductChoice } from './ProductChoice.tsx';
export { ProductPicker, type ProductPickerProps } from './ProductPicker.tsx';
export { goodsOf, idsOf, looksLikeCode, type PickedProduct, productByCode } from './productByCode.ts';
export { type FileUse, haveSameHeadings, keepSaidOfFile, saidOfFile } from './saidOfFile.ts';
export { type PriceOf, useGroupPrices } from './useGroupPrices.ts';
export { useMenu } from './useMenu.ts';
export { useScannedGoods } from './useScannedGoods.ts';
export { useVariantChoice } from './useVariantChoice.tsx';
export { VariantChoice } from './VariantChoice.tsx';
