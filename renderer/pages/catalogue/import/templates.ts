/*
 * Builds the CSV templates for products and prices. Each is a function made once at load by
 * `sheet`; the text is written only when it is called with the decimal sign wanted.
 */
import { cellSeparator } from '../../../../shared/csvField.ts';

/** Files to start from, with a few rows that show what the columns take. They open in the spreadsheets of the business. */

const PRODUCT_COLUMNS =
  'name,sku,barcode,category,brand,unit,cost_price,selling_price,markup,margin,markup_amount,margin_amount,wholesale_price,minimum_price,tax_rate,opening_stock,location,reorder_level,supplier,description,track_stock,active';

/**
 * The header decides the cells and their order; a key in a sample row that is not named here is
 * dropped silently.
 */
const PRICE_COLUMNS =
  'sku,barcode,name,cost_price,selling_price,markup,margin,markup_amount,margin_amount,wholesale_price,minimum_price,change';

export const productTemplate = sheet(PRODUCT_COLUMNS, [
  {
    name: 'Orange juice 1 l',
    sku: 'SKU-001',
    barcode: '5000112637922',
    category: 'Drinks',
    brand: 'Sunny',
    unit: 'Bottle',
    cost_price: '10.00',
    selling_price: '15.00',
    wholesale_price: '14.00',
    tax_rate: '7.5%',
    opening_stock: '50',
    reorder_level: '10',
    track_stock: 'yes',
    active: 'yes',
  },
  {
    name: 'Apple juice 1 l',
    sku: 'SKU-002',
    category: 'Drinks',
    unit: 'Bottle',
    cost_price: '8.00',
    markup: '25%',
    opening_stock: '20',
    reorder_level: '5',
    track_stock: 'yes',
    active: 'yes',
  },
]);

export const priceTemplate = sheet(PRICE_COLUMNS, [
  { sku: 'SKU-001', cost_price: '10.00', selling_price: '15.00' },
  { sku: 'SKU-002', change: '+10%' },
  { sku: 'SKU-003', cost_price: '12.00', margin: '20%' },
]);

/**
 * Has to remain a function declaration: the templates above call it before this line is reached.
 */
function sheet(header: string, rows: readonly Record<string, string>[]) {
  const columns = header.split(',');
  return (decimalComma: boolean): string => {
    // Turns "10.00" into "10,00" and "7.5%" into "7,5%". Columns a row leaves out become empty
    // cells.
    const written = (cell = '') => (decimalComma ? cell.replace(/(?<=\d)\.(?=\d)/, ',') : cell);
    const lines = [columns, ...rows.map((row) => columns.map((column) => written(row[column])))];
    // Cells are joined without quotes, so no sample value may contain the separator.
    return `${lines.map((cells) => cells.join(cellSeparator(decimalComma))).join('\n')}\n`;
  };
}
