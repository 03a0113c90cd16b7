import { scannedBarcode } from '../../../../shared/catalogue/barcodes.ts';
import { decimalText } from '../../../../shared/money.ts';
import {
  pushes,
  type WooFieldRule,
  type WooOptions,
  type WooProductField,
} from '../../../../shared/onlineStore/onlineStore.ts';
import type { StoreAttribute, StoreBody, StoreCategory, StoreProduct, StoreVariation } from '../api/types.ts';
import {
  decodeEntities,
  entriesOf,
  isAmount,
  plainName,
  stockForWeb,
  stripHtml,
  textOf,
  toMinor,
} from '../api/values.ts';
import { fingerprint, type WooLink } from '../links.ts';
import type { FieldValue } from '../records.ts';
import { tillMark, withoutSizes } from '../tillMark.ts';
import type { LocalProduct, LocalVariant, PulledFields } from './local.ts';

/** A till product in the store's terms, and the other way round. Nothing here touches the database or the network. */

const metaKey = ({ remote }: WooFieldRule) =>
  remote.startsWith('meta:') ? remote.slice('meta:'.length) : null;

function remoteProperty(product: StoreProduct, rule: WooFieldRule): unknown {
  const key = metaKey(rule);
  if (key) return entriesOf(product.meta_data).find((entry) => entry.key === key)?.value;
  return Object.hasOwn(product, rule.remote) ? product[rule.remote] : undefined;
}

/** An empty price or a missing field is no value, and is never taken in. */
export function storeHasValue(product: StoreProduct, rule: WooFieldRule): boolean {
  const value = remoteProperty(product, rule);
  if (rule.field === 'price' && product.type === 'variable') return false;
  return rule.field === 'price' || rule.field === 'cost' ? isAmount(value) : value !== undefined;
}

const hasFormat = (html: unknown) => /<(?!p\b|br\b)[a-z][^<>]*>/i.test(textOf(html));

/** Whether the till's plain text would replace a page with headings, lists or pictures. */
export const losesFormat = ({ description }: LocalProduct, stored: StoreProduct, rule: WooFieldRule) =>
  rule.field === 'description' && hasFormat(remoteProperty(stored, rule)) && !hasFormat(description);

export function canonLocal(product: LocalProduct, field: WooProductField): FieldValue {
  switch (field) {
    case 'price':
      return product.selling_price;
    case 'cost':
      return product.cost_price;
    case 'active':
      return product.is_active;
    case 'name':
      return plainName(product.name);
    case 'category':
    case 'barcode':
      return textOf(product[field]) || null;
    default:
      return textOf(product[field]);
  }
}

export function canonRemote(product: StoreProduct, rule: WooFieldRule, decimals: number): FieldValue {
  const value = remoteProperty(product, rule);
  switch (rule.field) {
    case 'name':
      return plainName(decodeEntities(textOf(value)));
    case 'sku':
      return textOf(value);
    case 'price':
    case 'cost':
      return toMinor(value, decimals);
    case 'description':
      return stripHtml(textOf(value));
    case 'category':
      return decodeEntities(textOf(entriesOf(value as StoreCategory[])[0]?.name)) || null;
    case 'barcode':
      return scannedBarcode(textOf(value)) || null;
    case 'active':
      return value !== 'private' && value !== 'trash' && value !== false;
  }
}

const TILL_COLUMNS = {
  name: 'name',
  sku: 'sku',
  price: 'selling_price',
  description: 'description',
  category: 'category',
  barcode: 'barcode',
  cost: 'cost_price',
  active: 'is_active',
} as const satisfies Record<WooProductField, keyof PulledFields>;

/** The store's values of these rules' fields. An empty name or SKU never blanks the till's. */
export function fromWooProduct(
  product: StoreProduct,
  rules: readonly WooFieldRule[],
  decimals: number,
): PulledFields {
  const taken = rules.flatMap((rule) => {
    const value = canonRemote(product, rule, decimals);
    const blank = value === '' && rule.field !== 'description';
    return storeHasValue(product, rule) && !blank ? [[TILL_COLUMNS[rule.field], value]] : [];
  });
  return Object.fromEntries(taken);
}

/** Without a price the store sells nothing; at a price of 0 it would give the goods away. */
const priceText = (price: number, decimals: number) => (price > 0 ? decimalText(price, decimals) : '');

type BodySettings = {
  decimals: number;
  categoryId: number | null | undefined;
  /** Given for a product that is being created. */
  publishStatus?: WooOptions['publish_status'];
};

/** The fields whose rules push. A new product always names its type, status, SKU and name too. */
export function toWooProduct(
  product: LocalProduct,
  rules: readonly WooFieldRule[],
  settings: BodySettings,
): StoreBody {
  const { decimals, categoryId, publishStatus } = settings;
  const variable = product.variants.length > 0;
  const values: Record<WooProductField, unknown> = {
    name: product.name,
    sku: product.sku ?? '',
    price: variable ? undefined : priceText(product.selling_price, decimals),
    description: product.description ?? '',
    category: categoryId ? [{ id: categoryId }] : undefined,
    barcode: product.barcode || undefined,
    cost: decimalText(product.cost_price, decimals),
    active: product.is_active ? (publishStatus ?? 'publish') : 'private',
  };
  const sent = rules.filter((rule) => pushes(rule.direction) && values[rule.field] !== undefined);
  const meta_data = sent.filter(metaKey).map((rule) => ({ key: metaKey(rule), value: values[rule.field] }));
  if (publishStatus || sent.some(({ remote }) => remote === 'name'))
    meta_data.push(tillMark(product.uuid, product.name));
  if (publishStatus && !variable) meta_data.push(withoutSizes(true));
  return {
    ...(publishStatus && { status: publishStatus, sku: product.sku, name: product.name }),
    ...Object.fromEntries(
      sent.filter((rule) => !metaKey(rule)).map((rule) => [rule.remote, values[rule.field]]),
    ),
    ...(publishStatus && { type: variable ? 'variable' : 'simple' }),
    ...(publishStatus && variable && { attributes: withAttributesOf(product.variants, []) }),
    ...(meta_data.length > 0 && { meta_data }),
  };
}

export const stockBody = (stock: number) => ({ manage_stock: true, stock_quantity: stockForWeb(stock) });

type Counted = Pick<StoreProduct, 'manage_stock' | 'stock_quantity'>;

/** Of a count that was sent, and what the store made of it. */
const stockFingerprint = (stock: number, { manage_stock, stock_quantity }: Counted) =>
  fingerprint(stockForWeb(stock), manage_stock, stock_quantity);

/** What a link remembers of the count in a body that the store has taken. */
export const sentStock = ({ manage_stock, stock_quantity }: StoreBody, stored: Counted) =>
  manage_stock === undefined
    ? {}
    : { stock_hash: manage_stock ? stockFingerprint(Number(stock_quantity), stored) : null };

/** For goods that the till no longer counts: they never run out. */
export const UNCOUNTED: StoreBody = { manage_stock: false, stock_status: 'instock' };

/**
 * What brings the store's count in line with the till's; empty when it is. A store whose stock management is switched
 * off never keeps the count, and must not be sent it again at every pass.
 */
export function stockChange(stock: number, remote: Counted, link: WooLink | undefined): StoreBody {
  const wanted = stockBody(stock);
  const held = Number.parseFloat(String(remote.stock_quantity));
  const inStep = remote.manage_stock === true && held === wanted.stock_quantity;
  return inStep || link?.stock_hash === stockFingerprint(stock, remote) ? {} : wanted;
}

const hasOnlyName = ({ attributes }: LocalVariant) => Object.keys(attributes).length === 0;

/** The options that a variant's name lists, such as "White / L", where there are so many. */
const optionsIn = (name: string, count: number): string[] | undefined =>
  count === 1
    ? [name]
    : [' / ', '/']
        .map((between) => name.split(between).map((option) => option.trim()))
        .find((options) => options.length === count && !options.includes(''));

export const sameText = (stored: string, own: string) =>
  decodeEntities(stored).toLowerCase() === own.toLowerCase();

/**
 * The option that a variant has of each attribute. One that was typed in at the till has only a name, such as "White / L" or
 * "L / White", and goes by what the store's buyers choose already: another attribute would be asked for with every variation, and
 * this one would be sold as any colour and size. Null where the name doesn't tell.
 */
export function attributesOf(
  variant: LocalVariant,
  present: readonly StoreAttribute[],
): [name: string, option: string][] | null {
  if (!hasOnlyName(variant)) return Object.entries(variant.attributes);
  const chosen = present.filter(({ variation }) => variation);
  if (chosen.length === 0) return [['Option', variant.name]];
  const options = optionsIn(variant.name, chosen.length);
  if (!options) return null;
  const known = chosen.map(({ options: sold }) => {
    const place = options.findIndex((option) => sold.some((one) => sameText(one, option)));
    return place < 0 ? undefined : options.splice(place, 1)[0];
  });
  return chosen.map(({ name }, place) => [decodeEntities(name), known[place] ?? options.shift()!]);
}

/** A variant without attributes goes by its name, which is what a variation's options are joined to. */
export function hasSameAttributes(
  variant: LocalVariant,
  { attributes: remote = [] }: StoreVariation,
): boolean {
  const own = Object.entries(variant.attributes);
  if (own.length === 0) return sameText(remote.map(({ option }) => option).join(' / '), variant.name);
  return (
    own.length === remote.length &&
    own.every(([name, option]) =>
      remote.some((other) => sameText(other.name, name) && sameText(other.option, option)),
    )
  );
}

/** Whether a variant is named by the variation's options in whatever order: "L / White" is its "White / L". */
export function listsOptionsOf(variant: LocalVariant, { attributes = [] }: StoreVariation): boolean {
  const ordered = (options: string[]) =>
    options
      .map((option) => option.toLowerCase())
      .sort()
      .join(' / ');
  const named = hasOnlyName(variant) ? optionsIn(variant.name, attributes.length) : undefined;
  const sold = attributes.map(({ option }) => decodeEntities(option));
  return named !== undefined && ordered(named) === ordered(sold);
}

/** A store product's attributes, with the names and options that these variants add to them. */
export function withAttributesOf(
  variants: readonly LocalVariant[],
  present: readonly StoreAttribute[],
): StoreAttribute[] {
  const attributes = structuredClone([...present]);
  const named = variants.toSorted((one, other) => Number(hasOnlyName(one)) - Number(hasOnlyName(other)));
  for (const variant of named) {
    for (const [name, option] of attributesOf(variant, attributes) ?? []) {
      const attribute = attributes.find((other) => sameText(other.name, name));
      if (!attribute) {
        attributes.push({ name, options: [option], visible: true, variation: true });
        continue;
      }
      attribute.variation = true;
      if (!attribute.options.some((other) => sameText(other, option))) attribute.options.push(option);
    }
  }
  return attributes;
}

/** The store finds a global attribute of the parent only by its id. */
export function toWooVariation(
  variant: LocalVariant,
  present: readonly StoreAttribute[],
  decimals: number,
): StoreBody {
  return {
    sku: variant.sku,
    regular_price: priceText(variant.selling_price, decimals),
    status: variant.is_active ? 'publish' : 'private',
    attributes: attributesOf(variant, present)?.map(([name, option]) => {
      const id = present.find((attribute) => sameText(attribute.name, name))?.id;
      return id ? { id, option } : { name, option };
    }),
  };
}
