/*
 * Describes the settings of the till and gives a complete set of starting values. The allowed tile
 * sizes and layouts are constant arrays from which the types are derived, so one edit changes
 * both.
 */
import { type CustomerDisplaySettings, DEFAULT_CUSTOMER_DISPLAY } from '../sales/customerDisplay.ts';

export const TILE_SIZES = ['small', 'medium', 'large'] as const;
export const TILL_LAYOUTS = ['classic', 'counter', 'keypad'] as const;

export type TillSettings = Readonly<{
  show_tiles: boolean;
  tile_size: (typeof TILE_SIZES)[number];
  allow_negative_stock: boolean;
  require_customer: boolean;
  /**
   * Null stands for no default method, which is how a new set of settings begins.
   */
  default_payment_method_id: number | null;
  open_drawer_on_cash: boolean;
  /** Minor units. */
  quick_cash_amounts: readonly number[];
  /**
   * Null and an empty string are different values to the type; the default is null.
   */
  barcode_prefix: string | null;
  show_brands: boolean;
  price_embedded_barcodes: boolean;
  till_layout: (typeof TILL_LAYOUTS)[number];
  colour_by_category: boolean;
  colourful_buttons: boolean;
  customer_display: CustomerDisplaySettings;
}>;

export const DEFAULT_TILL_SETTINGS: TillSettings = {
  show_tiles: true,
  tile_size: 'medium',
  allow_negative_stock: false,
  require_customer: false,
  default_payment_method_id: null,
  open_drawer_on_cash: true,
  quick_cash_amounts: [500, 1000, 2000, 5000, 10000],
  barcode_prefix: null,
  show_brands: false,
  price_embedded_barcodes: false,
  till_layout: 'classic',
  colour_by_category: false,
  colourful_buttons: false,
  customer_display: DEFAULT_CUSTOMER_DISPLAY,
};
