import { fallbackOf, isOtherTax, isPackSize, saysTaxed, withoutTax } from '../catalogue/importColumns.ts';
import { headingName, labelFinder } from '../i18n/labelFinder.ts';

/** The headings that suppliers use for each column, in the order in which they are tried. */
export const HEADINGS = {
  code: ['sku', 'code', 'barcode', 'itemcode', 'productcode', 'stockcode', '编号', 'الكود', 'كودالصنف'],
  /** Comes before the code, which may be the supplier's own. */
  barcode: ['barcode', 'ean', 'ean13', 'upc', 'gtin', 'isbn', 'isbn13', 'codebarre', '条形码', 'باركود'],
  name: [
    ...['name', 'description', 'item', 'product', 'designation', 'itemname', 'productname', 'title'],
    ...['itemdescription', 'productdescription', 'goods', 'particulars', 'libelle', 'produit', 'producto'],
    ...['partdescription', 'articledescription'],
    ...['produto', 'descriptionofgoods', '商品名称', '品名', 'المنتج', 'اسمالصنف', 'البيان'],
  ],
  description: ['description'],
  quantity: [
    ...['quantity', 'qty', 'units', 'qte', 'totalpcs', 'totalqty', 'pcs', 'pieces'],
    ...['cant', 'uds', 'unidades', 'qtd', 'qtde', 'quant', 'العدد'],
    ...[
      'qtysupplied',
      'supplied',
      'qtyshipped',
      'shipped',
      'qtydelivered',
      'delivered',
      'qtyinvoiced',
      'invoiced',
      'qtyordered',
      'orderqty',
      'ordered',
      'toorder',
      'qtytoorder',
    ],
  ],
  unit: ['unit', 'uom'],
  packSize: ['packsize'],
  cost: [
    'priceinpacks',
    ...['unitcost', 'netprice', 'netunitprice', 'prixnet', 'precioneto'],
    ...['cost', 'price', 'unitprice', 'rate', 'priceeach', 'tradeprice', 'wholesale', 'wholesaleprice'],
    ...['costeach', 'supplierprice', 'suppliercost', 'invoiceprice', 'buyprice'],
    ...['purchaseprice', 'buyingprice', 'prixunitaire', 'puht', 'pu', 'cout'],
    ...['preciounitario', 'preciounit', 'punitario', 'coste', 'precounitario', 'precounit', 'valorunitario'],
    ...['unitamount', 'itemprice', 'vlunit', 'vlunitario', 'vrunit', '单价', '价格', 'سعرالوحدة'],
    // Before the discount.
    ...['listprice', 'grossprice', 'grossunitprice'],
  ],
  /** Counts where the sheet has no cost without the tax. */
  taxedCost: ['taxedcost'],
  price: ['price'],
  discount: ['discount', 'disc', 'rebate', 'dto'],
  discountRate: ['discountrate'],
  total: [
    ...['amount', 'linetotal', 'netamount', 'montantht', 'totalht', 'total', 'subtotal'],
    ...[
      'extendedprice',
      'extprice',
      'extended',
      'lineamount',
      'itemsubtotal',
      'valortotal',
      'vltotal',
      '总价',
      'taxedtotal',
    ],
  ],
  tax: ['tax', 'vat', 'gst', 'tva', 'iva'],
  taxRate: ['taxrate', 'vatrate', 'gstrate', 'tauxtva', '税率'],
  taxAmount: ['taxamount', 'vatamount', 'gstamount'],
  batch: ['batchno', 'batch', 'lot'],
  expiry: ['expirydate', 'expiry', 'expires', 'bestbefore'],
};

export const KNOWN_HEADINGS: ReadonlySet<string> = new Set(Object.values(HEADINGS).flat());

/** An invoice may have several of them, with and without the tax. */
export const REPEATED = [...HEADINGS.discount, ...HEADINGS.total];

/** The program's own labels of each column, which name it in every language. */
export const PURCHASE_LABELS = {
  code: ['products.form.sku', 'products.table.sku_barcode'],
  barcode: ['products.form.barcode'],
  name: ['products.form.name', 'products.labels.field.name', 'purchasing.col.item'],
  description: ['products.form.description'],
  quantity: ['purchasing.col.quantity'],
  unit: ['products.form.unit'],
  cost: ['purchasing.col.unit_cost', 'products.form.cost_price', 'products.table.cost'],
  price: ['products.table.price'],
  discount: ['sales.invoices.col.discount'],
  total: ['purchasing.col.line_total', 'sales.invoices.col.amount', 'sales.invoices.col.total'],
  tax: ['products.form.tax_rate'],
  batch: ['inventory.batches.field.batch_no', 'purchasing.col.batch'],
  expiry: ['inventory.batches.field.expiry', 'purchasing.receive.expiry'],
} as const;

const labelled = labelFinder(PURCHASE_LABELS);

/** "Unit Cost", "unit_cost" and "UNIT COST." are one heading, and "Coût unitaire" is the same. */
export function headingOf(written: string): string {
  if (isPackSize(written)) return HEADINGS.packSize[0]!;
  const whole = headingName(written);
  const plain = withoutTax(whole);
  const isUntaxed = saysTaxed(written) === false;
  const untaxed = () => (isUntaxed ? plain : whole).replaceAll('_', '');
  const joined = whole.replaceAll('_', '');
  const name = !KNOWN_HEADINGS.has(joined) && KNOWN_HEADINGS.has(untaxed()) ? untaxed() : joined;
  const column = KNOWN_HEADINGS.has(name)
    ? undefined
    : (labelled(written) ?? (isUntaxed ? labelled(plain) : undefined));
  const heading = column ? HEADINGS[column][0]! : name;
  if (!KNOWN_HEADINGS.has(heading) && saysTaxed(written) && plain !== whole) {
    const untaxedHeading = headingOf(plain);
    if (HEADINGS.cost.includes(untaxedHeading)) return 'taxedcost';
    if (HEADINGS.total.includes(untaxedHeading)) return 'taxedtotal';
  }
  // "VAT" may stand beside "VAT %", and is an amount then.
  if (written.includes('%') && HEADINGS.tax.includes(heading)) return 'taxrate';
  return written.includes('%') && HEADINGS.discount.includes(heading) ? 'discountrate' : heading;
}

const PACK =
  /^(packs?|cases?|cartons?|ctns?|box(es)?|outers?|crates?|colis|caisses?|cajas?|bultos?|caixas?|fardos?)$/;
const LINKING = ['of', 'in', 'per', 'no', 'number', 'total', 'nb', 'nombre', 'de', 'par', 'por'];

/** What "Ctns", "Qty (Ctn)" and "Price/Ctn" give in cartons, and how they call those. */
function packColumnOf(written: string): { column: 'quantity' | 'cost'; unit: string } | undefined {
  const words = headingName(written).split('_');
  const unit = words.find((word) => PACK.test(word));
  if (!unit || isPackSize(written)) return undefined;
  const heading = headingOf(words.filter((word) => word !== unit && !LINKING.includes(word)).join(' '));
  const isCount = heading ? HEADINGS.quantity.includes(heading) : unit.endsWith('s');
  if (isCount) return { column: 'quantity', unit };
  return HEADINGS.cost.includes(heading) ? { column: 'cost', unit } : undefined;
}

type Row = Readonly<Record<string, string | number | null | undefined>>;

export type Sheet = {
  rows: readonly Row[];
  /** What the supplier calls the columns that have got another heading here. */
  written: Readonly<Record<string, string>>;
};

/** The columns of a sheet that people see and can correct, each with the kinds of headings that it may have. */
const SHOWN_COLUMNS = {
  barcode: ['barcode'],
  code: ['code'],
  name: ['name'],
  quantity: ['quantity'],
  packSize: ['packSize'],
  cost: ['cost', 'taxedCost'],
  discount: ['discount', 'discountRate'],
  tax: ['taxRate', 'tax', 'taxAmount'],
  total: ['total'],
} as const satisfies Partial<Record<keyof typeof HEADINGS, readonly (keyof typeof HEADINGS)[]>>;

export type ShownColumn = keyof typeof SHOWN_COLUMNS;
/** The heading of each column; an empty one where the person says that the sheet lacks it. */
export type SheetColumns = { readonly [Column in ShownColumn]?: string };

export const SHEET_COLUMNS = Object.keys(SHOWN_COLUMNS) as ShownColumn[];

/** The headings by which a column is known, in the order in which they are tried. */
const namesOf = (column: ShownColumn): readonly string[] =>
  SHOWN_COLUMNS[column]
    .flatMap((kind) => HEADINGS[kind])
    .filter((name) => column !== 'code' || !HEADINGS.barcode.includes(name));

/** Which heading each column of a sheet is read from. */
export function columnsOf({ rows, written }: Sheet): SheetColumns {
  const headings = new Map(
    Object.keys(rows[0] ?? {})
      .reverse()
      .map((heading) => [headingOf(heading), heading]),
  );
  const found = SHEET_COLUMNS.flatMap((column) => {
    const heading = headings.get(namesOf(column).find((name) => headings.has(name)) ?? '');
    return heading === undefined ? [] : [[column, written[heading] ?? heading]];
  });
  return Object.fromEntries(found);
}

/** Whether a heading would be read as this column, if nobody said otherwise. */
const isReadAs = (heading: string, column: ShownColumn): boolean =>
  namesOf(column).includes(headingOf(heading)) ||
  packColumnOf(heading)?.column === column ||
  (column === 'tax' && isOtherTax(heading)) ||
  ((column === 'code' || column === 'barcode') && isNamedCode(heading, column));

/** The sheet with the columns that the person has chosen, and without those that would be read in their place. */
export function withColumnsChosen({ rows, written }: Sheet, chosen: SheetColumns): Sheet {
  const columns = SHEET_COLUMNS.filter((column) => chosen[column] !== undefined);
  if (columns.length === 0) return { rows, written };
  const names = new Map(Object.entries(written).map(([heading, name]) => [name, heading]));
  const picked = columns.flatMap((column) => {
    const heading = names.get(chosen[column]!) ?? chosen[column]!;
    const usual = column === 'cost' && saysTaxed(heading) ? 'taxedCost' : SHOWN_COLUMNS[column][0];
    return heading ? [{ heading, name: isReadAs(heading, column) ? heading : HEADINGS[usual][0]! }] : [];
  });
  const others = Object.keys(rows[0] ?? {})
    .filter((heading) => !picked.some((one) => one.heading === heading))
    .filter((heading) => !columns.some((column) => isReadAs(heading, column)))
    .map((heading) => ({ heading, name: heading }));
  return {
    rows: rows.map((row) =>
      Object.fromEntries([...others, ...picked].map(({ heading, name }) => [name, row[heading]])),
    ),
    written: {
      ...written,
      ...Object.fromEntries(picked.map(({ heading, name }) => [name, written[heading] ?? heading])),
    },
  };
}

/** The sheet where it counts or prices nothing but whole packs: the 2 in "Ctns" is a quantity of "2 ctns". */
export function withPacksCounted({ rows, written }: Sheet): Sheet {
  const headings = Object.keys(rows[0] ?? {});
  const packed = headings.map((heading) => ({ heading, ...packColumnOf(heading) }));
  const hasOwn = (column: 'quantity' | 'cost') =>
    headings.some((heading) => HEADINGS[column].includes(headingOf(heading)));
  const count = hasOwn('quantity') ? undefined : packed.find(({ column }) => column === 'quantity');
  const price = count || !hasOwn('cost') ? packed.find(({ column }) => column === 'cost') : undefined;
  const renamed = (column: typeof count, name: string) =>
    column && { [name]: written[column.heading] ?? column.heading };
  return {
    rows: rows.map((row) => {
      const { [count?.heading ?? '']: packs, [price?.heading ?? '']: priceinpacks, ...others } = row;
      const priced = price ? { ...others, priceinpacks } : others;
      if (count) return { ...priced, quantity: packs && `${packs} ${count.unit}` };
      return price ? { unit: price.unit, ...priced } : row;
    }),
    written: { ...written, ...renamed(count, 'quantity'), ...renamed(price, 'priceinpacks') },
  };
}

/** "S", "T1" and 2 are codes of the supplier. */
const TAX_CODE = /(?<![^_])(code|group|class|type|category|id|no|number)(?![^_])/;
/** What India levies for the state and for the country. */
const PART_OF_GST = /(?<![^_])[csi]gst(?![^_])/;

/** The sheet where its tax stands under another name, as in the import of products: "USt", "VAT per unit", "CGST" and "SGST". */
export function withTaxNamed({ rows, written }: Sheet): Sheet {
  const known = [...HEADINGS.tax, ...HEADINGS.taxRate, ...HEADINGS.taxAmount];
  const headings = Object.keys(rows[0] ?? {});
  const others = headings.filter(
    (heading) =>
      isOtherTax(heading) && !TAX_CODE.test(headingName(heading)) && !known.includes(headingOf(heading)),
  );
  const rates = others.filter((heading) => /%|rate/.test(heading));
  const taxes = rates.length > 0 ? rates : others;
  const isOne = taxes.length === 1 || taxes.every((heading) => PART_OF_GST.test(headingName(heading)));
  const hasOwn = headings.some((heading) => known.includes(headingOf(heading)));
  if (hasOwn || taxes.length === 0 || !isOne) return { rows, written };
  const name = rates.length > 0 ? 'vat %' : 'vat';
  const figureIn = (cell: unknown) => Number(String(cell ?? '').replace(/[^\d.]/g, '')) || 0;
  return {
    rows: rows.map((row) => {
      const cells = taxes.map((heading) => row[heading]);
      const tax = cells.length > 1 ? cells.reduce<number>((sum, cell) => sum + figureIn(cell), 0) : cells[0];
      const kept = Object.entries(row).filter(([heading]) => !others.includes(heading));
      return { ...Object.fromEntries(kept), [name]: tax };
    }),
    written: { ...written, [name]: written[taxes[0]!] ?? taxes[0]! },
  };
}

const isNamedCode = (heading: string, column: 'code' | 'barcode'): boolean =>
  fallbackOf(heading) === (column === 'code' ? 'sku' : 'barcode');

/** The sheet where its codes stand under another name, as in the import of products: "Item #", "Part no." and "EAN code". */
export const withCodesNamed = (sheet: Sheet): Sheet => withCodeNamed(withCodeNamed(sheet, 'code'), 'barcode');

function withCodeNamed({ rows, written }: Sheet, column: 'code' | 'barcode'): Sheet {
  const headings = Object.keys(rows[0] ?? {});
  const areLineNumbers = (heading: string) =>
    rows.slice(0, 3).every((row, at) => Number(row[heading]) === at + 1);
  const other = headings.find((heading) => isNamedCode(heading, column) && !areLineNumbers(heading));
  if (!other || headings.some((heading) => HEADINGS[column].includes(headingOf(heading))))
    return { rows, written };
  return {
    rows: rows.map(({ [other]: code, ...others }) => ({ [column]: code, ...others })),
    written: { ...written, [column]: written[other] ?? other },
  };
}

/** Whether a line of a supplier's sheet names its columns. What stands above it is the letterhead. */
export const isSheetHeadings = (line: readonly string[]): boolean =>
  line.filter((cell) => KNOWN_HEADINGS.has(headingOf(cell)) || packColumnOf(cell)).length > 1;
