/** Finding a product, for every screen that puts one on a line. */

export { ProductChoice } from './ProductChoice.tsx';
export { ProductPicker, type ProductPickerProps } from './ProductPicker.tsx';
export type { PickedProduct } from './productByCode.ts';
