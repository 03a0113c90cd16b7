import { headingName, labelFinder } from '../i18n/labelFinder.ts';

/** The columns that the import of products reads. */
export const PRODUCT_COLUMNS: ReadonlySet<string> = new Set([
  'name',
  'sku',
  'barcode',
  'category',
  'brand',
  'unit',
  'cost_price',
  'selling_price',
  'markup',
  'margin',
  'markup_amount',
  'margin_amount',
  'wholesale_price',
  'minimum_price',
  'tax_rate',
  'opening_stock',
  'location',
  'reorder_level',
  'supplier',
  'description',
  'generic_name',
  'manufacturer',
  'track_stock',
  'active',
]);

/** Some programs write "CostPrice". */
const joined = (name: string) => name.replaceAll('_', '');

const isOneOf = (names: readonly string[]) => {
  const known = new Set(names.map(joined));
  return (heading: string) => known.has(joined(headingName(heading)));
};

const OWN_NAMES = new Map([...PRODUCT_COLUMNS].map((column) => [joined(column), column]));

/** What somebody has counted, beside the stock that a list had. */
const COUNTED = [
  ...['counted', 'physical_count', 'physical_stock', 'stock_compte', 'stock_reel', 'stock_physique'],
  ...['stock_contado', 'stock_real', 'stock_fisico', 'estoque_contado', 'estoque_real', 'estoque_fisico'],
];

const ALIASES = namesOf({
  name: ['product', 'product_name', 'item', 'item_name', 'title', 'designation', 'libelle', 'designacao'],
  sku: ['code', 'item_code', 'product_code'],
  barcode: ['upc', 'ean', 'gtin', 'code_barre'],
  selling_price: [
    'price',
    'sale_price',
    'sell_price',
    'retail_price',
    'unit_price',
    'sales_price',
    'regular_price',
    'default_price',
    'prix_unitaire',
    'pu',
    'precio_unitario',
    'preco_unitario',
  ],
  cost_price: ['cost', 'buying_price', 'purchase_price', 'precio_de_compra', 'preco_de_compra'],
  wholesale_price: ['wholesale'],
  minimum_price: ['min_price', 'minimum', 'floor_price'],
  tax_rate: ['tax', 'vat', 'tax_percent'],
  opening_stock: [
    'qty',
    'quantity',
    'stock',
    'on_hand',
    'quantity_on_hand',
    'qty_on_hand',
    'stock_on_hand',
    'closing_stock',
    'closing_balance',
    'current_stock',
    ...COUNTED,
    'qte',
    'quantite_en_stock',
    'estoque',
  ],
  location: ['warehouse', 'store', 'stock_location', 'store_location', 'current_location', 'branch_store'],
  reorder_level: ['reorder', 'reorder_point', 'low_stock'],
  description: [
    ...['item_description', 'product_description', 'part_description', 'article_description'],
    ...['goods_description', 'description_of_goods', 'stock_description', 'desc', 'item_desc', 'part_desc'],
  ],
  active: ['status', 'is_active'],
  unit: ['uom'],
  change: ['percent_change', 'adjust', 'adjustment'],
  markup: ['markup_percent', 'markup_pct'],
  margin: ['margin_percent', 'margin_pct', 'profit_margin', 'gross_margin'],
  markup_amount: ['markup_flat', 'markup_value', 'profit_amount'],
  margin_amount: ['margin_flat', 'margin_value'],
});

function namesOf(columns: Record<string, readonly string[]>): ReadonlyMap<string, string> {
  return new Map(
    Object.entries(columns).flatMap(([column, names]) => names.map((name) => [joined(name), column])),
  );
}

/** The labels of each column in forms and lists, by which a shop's own spreadsheet names it in its language. */
export const PRODUCT_LABELS = {
  name: ['products.form.name', 'products.labels.field.name', 'purchasing.col.item'],
  sku: ['products.form.sku', 'products.table.sku_barcode'],
  barcode: ['products.form.barcode'],
  category: ['products.form.category'],
  brand: ['products.form.brand'],
  unit: ['products.form.unit'],
  cost_price: ['products.form.cost_price', 'products.table.cost', 'purchasing.col.unit_cost'],
  selling_price: ['products.form.selling_price', 'products.table.price'],
  wholesale_price: ['products.form.wholesale_price'],
  minimum_price: ['products.form.minimum_price'],
  tax_rate: ['products.form.tax_rate'],
  opening_stock: [
    'products.form.opening_stock',
    'products.form.stock',
    'products.table.stock',
    'purchasing.col.quantity',
    'inventory.counts.sheet.column.counted',
  ],
  location: ['products.form.location'],
  reorder_level: ['products.form.reorder_level'],
  supplier: ['products.form.supplier'],
  description: ['products.form.description'],
  generic_name: ['products.form.generic_name'],
  manufacturer: ['products.form.manufacturer'],
  track_stock: ['products.form.track_stock'],
  active: ['products.form.is_active'],
} as const;

const labelled = labelFinder(PRODUCT_LABELS);

/** What a heading such as "Active?" may ask. Online stores answer "In stock?" with 1, which is no quantity. */
const ANSWERED = ['active', 'track_stock'];

/** "PVTTC" as "pv_ttc". */
const spacedName = (heading: string) =>
  headingName(heading.replace(/(?<!\p{L})(p[auv]|prix)(ht|ttc)(?!\p{L})/iu, '$1 $2'));

/** What a price's heading says about the tax, in the languages of the program. */
const TAX =
  '(vat|tax|taxes|gst|hst|pst|sales_tax|tva|iva|igv|itbis|itbms|icms|impuestos?|impostos?|mwst|ust|steuer|steuersatz|btw|moms|kdv|ppn|haraji|kodi)';
const ARABIC_TAX = '(ال)?ضريبة(_القيمة_المضافة)?';
const HINDI_TAX = '(टैक्स|कर|जीएसटी|gst)';
const WITHOUT_TAX = wordsFor(
  `(ex|exc|excl|excludes?|excluding|exclusive|without|before|plus|hors|sans|sin|sem|s|ohne|exkl|zzgl|bila|ba_tare_da)_(of_)?${TAX}|(ex|exc|excl|exclusive)$`,
  `${TAX}_(ex|excl|(is_)?excluded|exclusive|((is|are)_)?not_included|extra)|ht|(بدون|غير_شاملة?)_${ARABIC_TAX}|${HINDI_TAX}_(के_)?(बिना|रहित)`,
  '(不含|未含?|除)税',
);
const WITH_TAX = wordsFor(
  `(inc|incl|includes?|including|inclusive|with|after|avec|con|com|c|mit|inkl|pamoja_na|na|da)_(of_)?${TAX}|(inc|incl|inclusive)$`,
  `${TAX}_(inc|incl|included|inclusive|incluidos?|inclusos?|comprises?)|ttc|(شاملة?|مع)_${ARABIC_TAX}|${HINDI_TAX}_सहित`,
  '含税',
);

/** Such a price may also be the one after a discount, so this tells of no column which one it is. */
const NET = /(?<![^_])nett?o?(?![^_])/;
const GROSS = /(?<![^_])(gross|brutto)(?![^_])/;

/** Whole words, but for Chinese ones, which nothing divides. */
function wordsFor(first: string, second: string, chinese: string): RegExp {
  return new RegExp(`(?<![^_])(${first}|${second})(?![^_])|${chinese}`, 'u');
}

/** Whether a price's heading says that the tax is in it or isn't; undefined where it says neither. */
export function saysTaxed(heading: string): boolean | undefined {
  const name = spacedName(heading.replace('+', ' plus '));
  if (WITHOUT_TAX.test(name)) return false;
  return WITH_TAX.test(name) || GROSS.test(name) || (NET.test(name) ? false : undefined);
}

const ANY_TAX = new RegExp(`(?<![^_])${TAX}(?![^_])|${ARABIC_TAX}|${HINDI_TAX}|税`, 'u');

/** What a note such as "All prices exclude VAT" says about the prices of a whole file. */
export const notesTaxed = (notes: readonly string[]): boolean | undefined =>
  notes
    .filter((note) => ANY_TAX.test(headingName(note)))
    .map(saysTaxed)
    .find((isTaxed) => isTaxed !== undefined);

/** "Item #" is "item_no". Other programs write "Variant price" or "Is active", and "Price [Main Street]" for each of their shops. */
const nameOf = (heading: string) =>
  spacedName(
    heading
      .replace('#', ' no ')
      .replace('+', ' plus ')
      .replace(/\[.*\]$|[(（]必填[)）]$/, ''),
  ).replace(/^(variant|is)_/, '');

/** "Price inc. VAT" as "price". */
export const withoutTax = (name: string) => tidy(name.replace(WITHOUT_TAX, '').replace(WITH_TAX, ''));

/** The price that a list brings, as it is called in the languages of the program. */
const NEW =
  /(?<![^_])(new(?=_|price|cost)|(nouve(au|l|lle)|nuev[oa]|nov[oa]|neue[rs]?|mpya|sabon|sabuwar)(?![^_]))|新|(ال)?جديدة?|नय[ाीे]|नई/u;

/** "New price" as "price"; nothing where the rest names no price. */
function newPriceIn(name: string, find: (plain: string) => string | undefined): string | undefined {
  const column = NEW.test(name) ? find(tidy(name.replace(NEW, ''))) : undefined;
  return column?.endsWith('_price') ? column : undefined;
}

const tidy = (name: string) => name.replace(/__+/g, '_').replace(/^_|_$/g, '');

/** Whether two headings name the same, with and without the tax or for two shops. */
export const areAlike = (a: string, b: string) => withoutTax(nameOf(a)) === withoutTax(nameOf(b));

/** "Item Code" and "ITEM-CODE" both map to sku, and so does "Código". Unknown headings are passed on. */
export function columnOf(heading: string): string {
  const name = nameOf(heading);
  // A price of 8 "per" 100.
  if (isPackSize(heading) || name === 'per') return 'pack_size';
  const plain = withoutTax(name);
  const column = named(name) ?? named(plain) ?? newPriceIn(plain, named) ?? name;
  return /[?？؟]\s*$/.test(heading) && !ANSWERED.includes(column) ? `${name}?` : column;
}

const named = (name: string): string | undefined =>
  ALIASES.get(joined(name)) ?? OWN_NAMES.get(joined(name)) ?? labelled(name);

/**
 * Headings that count where others of the same column stand beside them, like new prices: the stock that is left and not the one that was
 * there, the regular one of an online store, whose "Sale price" is for some days only, and the category
 * that counts in its reports, where goods have several.
 */
const PREFERRED = [
  'regular_price',
  'closing_stock',
  'closing_balance',
  'current_stock',
  ...COUNTED,
  'reporting_category',
];

const isUntold = isOneOf(['unit_price', 'prix_unitaire', 'pu', 'precio_unitario', 'preco_unitario']);
const anyPrice = labelFinder({ price: ['products.table.price'] });

/** Whether a heading leaves open if it is the shop or its supplier who charges the price. */
export function isAnyPrice(heading: string): boolean {
  const name = withoutTax(spacedName(heading))
    .replace(NEW, '')
    .replace(/_(each|(per_)?(unit|item|piece|pc))$/, '');
  return isUntold(tidy(name)) || anyPrice(tidy(name)) !== undefined;
}

const PRICE =
  /price|cost|prix|precio|preco|custo(?!m)|preis|价|سعر|मूल्य|दाम|कीमत|रेट|भाव|एमआरपी|(?<![^_])(bei|farashi|rate|retail|selling|trade|rrp|rsp|srp|msrp|mrp|pmp|pvp|wsp|ptr|pts|pa|pv)(?![^_])/;
/** The price that a list replaces. */
const OF_BEFORE =
  /(?<![^_])(old|previous|current|was|ancien|actuel|anterior|antiguo|actual|antigo|atual|zamani|sasa|tsoho)(?![^_])|[原旧]|القديم|السابق|الحالي|पुरान|मौजूदा|वर्तमान/;
/** The price of all pieces. */
const OF_ALL = /(?<![^_])(totals?|value|valor|valeur|jumla)(?![^_])|总|اجمالي|कुल/;

/** "Sale price tax group" is about the tax. */
const KIND_OF_TAX = new RegExp(`(?<![^_])${TAX}_(rate|group|class|code|type|category)(?![^_])`);
const TAXABLE = /(?<![^_])(taxable|vatable|taxe|taux|aliquota|alicuota|[cis]gst)(?![^_])/;
const STOCK =
  /stock|inventor|estoque|existenci|(?<![^_])(current_quantity|available|on_hand|stoki)(?![^_])|库存|مخزون|رصيد|स्टॉक/;
/** What is said of a stock beside how much there is. */
const OF_STOCK =
  /(?<![^_])(min|max|alert|low|safety|securite|seguridad|seguranca|reorder|order|new|no|number|code|days)|[上下]限|预警|الحد|حد_/;

/** Whether a heading that the import doesn't know names a price of a piece that may be meant. */
export function isOtherPrice(heading: string): boolean {
  const name = headingName(heading);
  return PRICE.test(name) && !OF_BEFORE.test(name) && !OF_ALL.test(name);
}

/**
 * Whether a heading that the import doesn't know speaks of the tax on the goods: "VAT code", "Taxable" or "Tax - VAT (20%)", but
 * not "Price inc. VAT".
 */
export function isOtherTax(heading: string): boolean {
  const name = headingName(heading).replace(/_?(rate|retail|selling)(?![^_])/g, '');
  const isOfTax = ANY_TAX.test(name) || TAXABLE.test(name);
  return (
    KIND_OF_TAX.test(headingName(heading)) ||
    (isOfTax && saysTaxed(heading) === undefined && !PRICE.test(name))
  );
}

const ONE_TAX = new RegExp(`^${TAX}$`);

/** Whether a heading is nothing but the name of a tax: "GST" and "PST". */
export const isTaxName = (heading: string): boolean => ONE_TAX.test(headingName(heading));

/** The columns that only answer whether the tax is in the price or the cost of their row. */
export const IF_TAXED = { selling_price: 'taxed selling_price', cost_price: 'taxed cost_price' } as const;

/** Whether a heading such as "Tax inclusive" or "Price includes VAT" may ask if the tax is in the prices. */
export const asksIfTaxed = (heading: string): boolean =>
  ANY_TAX.test(headingName(heading)) && saysTaxed(heading) !== undefined;

/** Whether a heading that the import doesn't know may name the stock, and not a limit of it or its value. */
export function isOtherStock(heading: string): boolean {
  const name = headingName(heading);
  return STOCK.test(name) && !OF_STOCK.test(name) && !PRICE.test(name) && !OF_ALL.test(name);
}

/** Whether a heading names a price until now that is no cost for sure: "Old price" and "Current price", but not "Old cost". */
export function isFormerPrice(heading: string): boolean {
  const name = headingName(heading);
  if (!PRICE.test(name) || !OF_BEFORE.test(name) || OF_ALL.test(name)) return false;
  const plain = tidy(name.replace(OF_BEFORE, ''));
  return ![columnOf(plain), fallbackOf(plain)].includes('cost_price');
}

/** Goods may have several of them in one cell. */
const LISTS_OF_CATEGORIES = [
  'categories',
  'categorias',
  'kategorien',
  'product_categories',
  'item_categories',
];

/** These answer "yes" for goods that are no longer sold. */
const NO_LONGER_SOLD = [
  ...[
    'archived',
    'discontinued',
    'inactive',
    'hidden',
    'disabled',
    'deleted',
    'archive',
    'inactif',
    'supprime',
  ],
  ...['archivado', 'inactivo', 'descontinuado', 'descatalogado', 'arquivado', 'inativo', 'inaktiv'],
];

/** What other programs and suppliers call a column, where a list has no other heading for it. */
const FALLBACKS = namesOf({
  active: NO_LONGER_SOLD,
  name: [
    // What a trade calls its goods.
    ...[
      'items',
      'ingredient',
      'drug',
      'drug_name',
      'medicine',
      'medicine_name',
      'dish',
      'dishes',
      'meal',
      'menu_item',
      'service',
    ],
    ...['service_name', 'part_name', 'model', 'style', 'article', 'goods', 'commodity', 'particulars'],
    ...[
      'product_service_name',
      'produit',
      'producto',
      'produto',
      'articulo',
      'artigo',
      '商品',
      '品名',
      '商品名称',
    ],
    ...['المنتج', 'اسم_الصنف', 'उत्पाद', 'उत्पाद_का_नाम'],
    ...['artikel', 'artikelname', 'bezeichnung', 'artikelbezeichnung'],
  ],
  sku: [
    ...[
      'internal_reference',
      'reference',
      'ref',
      'referencia',
      'ref_article',
      'reference_article',
      'reference_produit',
    ],
    ...[
      'stock_code',
      'plu',
      'item_no',
      'item_number',
      'product_no',
      'product_number',
      'article_no',
      'part_no',
    ],
    ...['art_no', 'article_number', 'article_code', 'part_number', 'prod_code', 'pip_code'],
    ...['catalogue_no', 'catalogue_number', 'catalog_no', 'catalog_number'],
    ...['编号', '商品编码', 'الكود', 'كود_الصنف'],
    ...['art_nr', 'artikel_nr', 'artikelnummer'],
    ...[
      'code_article',
      'code_produit',
      'clave',
      'codigo_articulo',
      'codigo_producto',
      'codigo_produto',
      '货号',
      'كود',
      'رقم_الصنف',
      'رمز_المنتج',
    ],
  ],
  barcode: [
    'gencod',
    'barcode_1',
    'unit_barcode',
    'ean_13',
    'ean_code',
    'code_ean',
    'upc_code',
    'bar_code',
    'barcode_no',
    'barcode_number',
    'gtin_ean',
    'ean_gtin',
    'upc_ean',
    'ean_upc',
    'codigo_barras',
    'codigo_barra',
    'cod_barras',
    'codigo_ean',
    'codebar',
    'item_barcode',
    'product_barcode',
    'isbn',
    'isbn_13',
    '条形码',
    '商品条码',
    'باركود',
  ],
  category: [
    ...['department', 'department_name', 'dept', 'category_name', 'product_category', 'item_category'],
    ...['reporting_category', ...LISTS_OF_CATEGORIES],
    ...['group', 'group_name', 'product_group', 'item_group', 'family', 'product_family'],
    ...['famille', 'rayon', 'familia', 'departamento', 'seccion', 'secao', 'grupo', 'warengruppe'],
    ...['类别', 'المجموعة', 'التصنيف', 'श्रेणी'],
  ],
  selling_price: [
    ...['rrp', 'pvp', 'pv', 'pvc', 'sp', 'rsp', 'retail', 'selling', 'sell', 'sale_rate', 'sales_price_rate'],
    // The first of several price levels is the usual one.
    ...[
      'pvp_1',
      'price_1',
      'prix_1',
      'precio_1',
      'preco_1',
      'precio_venta',
      'prix_vente',
      'preco_venda',
      '零售价',
      'बिक्री_मूल्य',
    ],
    ...['vk', 'vk_preis', 'vk_brutto', 'vk_netto', 'verkaufspreis'],
    ...['precio_publico', 'precio_al_publico', 'p_publico', 'p_venta', 'p_venda', '销售价'],
    ...[
      'venta',
      'venda',
      'vente',
      'valor_venda',
      'valor_de_venda',
      'precio_final',
      'prix_public',
      'tarif',
      'sales_unit_price',
    ],
  ],
  cost_price: [
    ...['ek', 'ek_preis', 'ek_netto', 'einkaufspreis'],
    ...['成本', 'लागत', 'farashin_saya'],
    ...['pa', 'cp', 'buying', 'buy', 'net_cost', 'prix_achat', 'cout', 'cout_unitaire'],
    ...['coste', 'precio_coste', 'precio_de_coste'],
    ...['p_costo', 'p_custo', 'p_compra', 'p_rate', 'costo_promedio', 'costo_unitario', 'custo_medio'],
    ...[
      'custo_unitario',
      'prix_revient',
      'prix_de_revient',
      'purchases_unit_price',
      '进货价',
      '成本价',
      'التكلفة',
    ],
    ...['precio_costo', 'precio_compra', 'preco_custo', 'preco_compra', '采购价', 'سعر_الشراء', 'खरीद_मूल्य'],
  ],
  tax_rate: [
    ...[
      'vat_rate',
      'vat_amount',
      'tax_amount',
      'sales_tax_rate',
      'gst_amount',
      'gst',
      'gst_rate',
      'tva',
      'taux_tva',
      'taux_de_tva',
      'iva',
      'tipo_iva',
      'tipo_de_iva',
    ],
    ...['taxa_iva', 'taxa_de_iva', 'igv', '税率', 'ضريبة', 'الضريبة', 'نسبة_الضريبة', 'जीएसटी', 'टैक्स'],
  ],
  opening_stock: [
    ...[
      'inventory_qty',
      'qty_in_stock',
      'closing_qty',
      'stock_quantity',
      'stock_actual',
      'existencia',
      'estoque_atual',
    ],
    ...[
      'bestand',
      'lagerbestand',
      'menge',
      'stock_qty',
      'stock_level',
      'qte_stock',
      'qte_en_stock',
      'stoo',
      'stock_actuel',
    ],
    ...['inventario', 'inventory', 'qtd', 'qtde', 'qtd_estoque', 'adadi', 'cant', 'uds', 'unidades', 'units'],
    ...[
      'opening_stock_quantity',
      'opening_qty',
      'cantidad_inicial',
      'pcs',
      'soh',
      'qoh',
      'bal',
      'balance',
      'saldo',
      'solde',
      '库存数量',
      '库存量',
      'الرصيد',
    ],
  ],
  wholesale_price: [
    'precio_mayoreo',
    'precio_mayorista',
    'precio_por_mayor',
    'prix_de_gros',
    'preco_atacado',
  ],
  unit: [
    'un',
    'unit_of_measure',
    'unidad_de_medida',
    'unidade_de_medida',
    'unite_de_mesure',
    'um',
    'uqc',
    'इकाई',
    'einheit',
  ],
  reorder_level: [
    ...['stock_minimum', 'stock_minimal', 'seuil_alerte', 'seuil_d_alerte', 'inventario_minimo', 'min_qty'],
    ...['最低库存', '库存预警', 'الحد_الادنى', 'न्यूनतम_स्टॉक', 'mindestbestand'],
    ...['stock_mini', 'inv_minimo', 'stock_minimo', 'estoque_min', 'estoque_minimo', '库存下限', 'حد_الطلب'],
  ],
});

/** "Average cost", "Supplier price" and "Last purchase price per unit". */
const BOUGHT =
  /^((average|avg|last|latest|default|standard|unit|item)_)*((buy|buying|purchase|supplier|supply|vendor|landed)_(cost|price|rate)|cost(_price)?)(_(each|(per_)?(unit|item|piece|pc)))?$/;
/** "Our price", "Shelf price" and "Price each". */
const SOLD =
  /^((unit|item|our|shop|store|shelf|customer|consumer|public|retail|sell|selling|sales?)_)*price(_(each|(per_)?(unit|item|piece|pc)))?$/;

export function fallbackOf(heading: string): string | undefined {
  if (columnOf(heading).endsWith('?')) return undefined;
  const name = nameOf(heading);
  const plain = withoutTax(name);
  // "Ex VAT" and "Inc VAT" beside the cost are prices too.
  return calledElsewhere(name) ?? (name && !plain ? 'selling_price' : newPriceIn(plain, calledElsewhere));
}

function calledElsewhere(name: string): string | undefined {
  const plain = withoutTax(name);
  const known = FALLBACKS.get(joined(name)) ?? FALLBACKS.get(joined(plain));
  if (known || BOUGHT.test(plain)) return known ?? 'cost_price';
  return SOLD.test(plain) ? 'selling_price' : undefined;
}

const isMeantFirst = isOneOf(PREFERRED);
const saysCounted = labelFinder({ counted: ['inventory.counts.sheet.column.counted'] });

/** Whether a heading counts where others of the same column stand beside it. */
export const isPreferred = (heading: string): boolean =>
  isMeantFirst(heading) ||
  saysCounted(heading) !== undefined ||
  newPriceIn(withoutTax(nameOf(heading)), (plain) => named(plain) ?? calledElsewhere(plain)) !== undefined;
export const asksIfNoLongerSold = isOneOf(NO_LONGER_SOLD);
export const listsCategories = isOneOf(LISTS_OF_CATEGORIES);
/** Whether a heading may name goods, groups of them as "Lunch", or whether they are such goods at all. */
export const mayNameGoods = isOneOf([
  ...[
    'products',
    'produits',
    'productos',
    'produtos',
    'stock_item',
    'part',
    'parts',
    'spare_part',
    'treatment',
    'treatments',
  ],
  ...['food', 'food_item', 'drink', 'drinks', 'menu'],
]);
export const isGrossOrNet = isOneOf(['gross', 'brutto', 'net', 'nett', 'netto']);
export const isMinimum = isOneOf(['minimum', 'min']);
export const isMaximum = isOneOf(['maximum', 'max']);
export const isCurrency = isOneOf(['currency', 'ccy', 'devise', 'moneda', 'divisa', 'moeda']);

const RECOMMENDED = /(?<![^_])(rrp|rsp|srp|msrp|mrp|uvp)(?![^_])|recomm|suggested|conseille|sugerid/;

/** The column with the prices of new goods, where a shop has its own for the others. */
export const RECOMMENDED_PRICE = 'recommended selling_price';

/** Whether a heading names what a supplier tells shops to charge. */
export const isRecommended = (heading: string): boolean => RECOMMENDED.test(headingName(heading));

/** Whether a heading does so in a supplier's list. In a shop's own one, "Retail price" is what it charges. */
export const mayBeRecommended = (heading: string): boolean =>
  isRecommended(heading) || /(?<![^_])retail(?![^_])/.test(headingName(heading));

const PACK_SIZES =
  /^(pack|packing|(case|pack|carton|ctn|box|outer)_(size|qty|quantity)|(units?|pcs|pieces|items|qty|quantity)_per_(case|pack|carton|ctn|box|outer|crate)|pcs_(case|pack|carton|ctn|box)|colisage|conditionnement|(unites|pieces)_(par|du)_(carton|colis|caisse|pack)|(unidades|uds|piezas)_((por|x)_)?(caja|paquete|bulto)|(unidades|un|pecas)_(por_)?(caixa|cx|embalagem|pacote|fardo)|عدد_القطع_في_(الكرتون|الكرتونة|العلبة|الصندوق)|(每箱|每包|装箱)(数量|数)|装箱量|箱规)$/;

/** Whether a column says how many pieces are in a case, and so leaves open which of them the cost is for. */
export const isPackSize = (heading: string): boolean =>
  [heading, heading.replace('/', ' per ')].some((written) => PACK_SIZES.test(headingName(written)));

const COST_OF_PACK =
  /^((case|pack|carton|ctn|box|outer)_(cost|price)|(cost|price)_(per_)?(case|pack|carton|ctn|box|outer))$/;

/** Whether a heading names what a case costs. "Case price" does so beside the price that a wholesaler recommends for a piece. */
export const isCostOfPack = (heading: string, isRecommending: boolean): boolean => {
  const name = withoutTax(nameOf(heading.replace('/', ' per ')));
  return COST_OF_PACK.test(name) && (isRecommending || name.includes('cost'));
};

/** Whether a line of a file names its columns. What stands above it is the title of a printed list. */
export function isHeadings(line: readonly string[]): boolean {
  return line.filter((cell) => PRODUCT_COLUMNS.has(columnOf(cell)) || fallbackOf(cell)).length > 1;
}
