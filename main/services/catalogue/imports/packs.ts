import { withoutNumberFormat } from '../../../../shared/catalogue/barcodes.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { latinDigits } from '../../../../shared/typedNumbers.ts';
import { foldCase } from '../../../platform/importRows.ts';

/** Units of which nobody sells a single one as a piece, unlike boxes, packets and bags. */
const PACKS =
  `carton ctn case cs crate pallet bale gross dozen doz dz caisse douzaine cartón docena fardo dúzia engradado katoni dazeni kreti kwali dozin
  كرتون كرتونة دزينة कार्टन दर्जन पेटी 箱 打`.split(/\s+/);

/** Units that may be a single piece or hold many, of which only the price tells. */
const CONTAINERS =
  `box pack pkt packet bag sack tray bundle boîte sachet sac paquet caja paquete bolsa saco caixa pacote
  sanduku pakiti mfuko kwali jaka علبة كيس डिब्बा पैकेट बोरी 盒 包 袋`.split(/\s+/);

/** Whether this is the price of a box, and not that of a piece which is known to cost much less. */
export function isPriceOfBox(unit: string, { price, known }: { price: number; known: number }): boolean {
  const { word } = readUnit(unit);
  return known > 0 && price > 3 * known && CONTAINERS.some((container) => isCalled(container, word));
}

/** The "cartons" of "2 cartons". */
export function unitAfter(quantity: string): string {
  return /\d\s*(\p{L}[\p{L}\p{M}]*)\.?$/u.exec(quantity)?.[1] ?? '';
}

/** Whether the word names the unit, also in the plural. */
export function isCalled(unit: string | null | undefined, word: string): boolean {
  return Boolean(unit) && spellingsOf(unit!).includes(foldCase(word));
}

/** How a unit may be written: also in the plural. */
function spellingsOf(unit: string): string[] {
  const name = foldCase(unit);
  return [name, `${name}s`, `${name}es`];
}

/** Units of weight, volume and length as they are written, and how many of the smallest one of their kind they are. */
const MEASURES = (
  [
    ['weight', 1, 'mg'],
    ['weight', 1000, 'g gr gm gram gramme gramo grama جرام غرام ग्राम 克'],
    [
      'weight',
      1e6,
      'kg kgm kilo quilo kilogram kilogramme kilogramo quilograma كجم كغ كيلو किलो किग्रा 公斤 千克',
    ],
    ['weight', 1e9, 't ton tonne'],
    ['pounds', 1, 'oz ounce'],
    ['pounds', 16, 'lb pound'],
    ['volume', 1, 'ml millilitre milliliter مل मिली 毫升'],
    ['volume', 10, 'cl centilitre centiliter'],
    ['volume', 1000, 'l lt ltr litre liter litro lita لتر लीटर 升'],
    ['length', 1, 'mm millimetre millimeter'],
    ['length', 10, 'cm centimetre centimeter'],
    ['length', 1000, 'm mtr metre meter metro mètre mita متر मीटर 米'],
  ] as const
).map(([kind, size, names]) => ({ kind, size, names: names.split(' ') }));

const MEASURE_BY_NAME = new Map(
  MEASURES.flatMap((measure) =>
    measure.names.flatMap((name) => spellingsOf(name).map((spelling) => [spelling, measure] as const)),
  ),
);
const measureOf = (unit: string) => (unit ? MEASURE_BY_NAME.get(foldCase(unit)) : undefined);

const writtenAs = (measures: typeof MEASURES) =>
  `(?:${measures.flatMap(({ names }) => names).join('|')})(?:e?s)?(?![\\p{L}\\p{M}])`;
const COUNT = new RegExp(`(?<![\\d.,])(\\d+)(?![\\d.,]|\\s*${writtenAs(MEASURES)})`, 'giu');

const countsIn = (text: string): number[] =>
  [...latinDigits(text).matchAll(COUNT)].map(([, count]) => Number(count));

/** The pieces in a pack of "24", "12 x 330 ml" or "1x24"; 0 for "500 g", which doesn't say. */
export function packSizeIn(text: string): number {
  const counts = countsIn(withoutNumberFormat(text));
  return counts.find((count) => count > 1) ?? counts[0] ?? 0;
}

/** A price beside a pack size, and the most that a single piece would cost; 0 where nothing tells. */
export type PackPrice = { price: number; pieces: number; most: number };

/** What is dearer than this is nearer to the price of a whole pack than to that of a piece. */
export const mostForPiece = (known: number, pieces: number): number => known * Math.sqrt(pieces);

export const isOfWholePack = ({ price, pieces, most }: PackPrice): boolean =>
  pieces > 1 ? price > most : price < most;

/** Whether most prices in a file with pack sizes are those of whole packs; null where nothing tells. */
export function areOfWholePacks(prices: readonly PackPrice[]): boolean | null {
  const open = prices.filter(({ price, pieces }) => price > 0 && isOfOther(pieces));
  const telling = open.filter(({ most }) => most > 0);
  if (telling.length === 0 && open.length > 0) return null;
  const ofPacks = telling.filter(isOfWholePack);
  return ofPacks.length * 2 > telling.length;
}

/** The "Ctn" of "Ctn.", "CTN24" and "Ctn (24)", and how many pieces that says it holds, if any. */
export function readUnit(text: string): { word: string; count: number } {
  return { word: /\p{L}[\p{L}\p{M}]*/u.exec(text)?.[0] ?? '', count: countsIn(text)[0] ?? 0 };
}

const AMOUNT = /(\d+(?:[.,]\d+)?)\s*(\p{L}[\p{L}\p{M}]*)/gu;

/** The 25 of a "bag 25 kg" and the 4.5 of "6 x 75 cl", of goods that are kept in kilograms and litres; 0 for what doesn't say. */
export function measuredIn(text: string, kept: readonly (string | null | undefined)[]): number {
  const own = kept.map((unit) => measureOf(unit ?? '')).find(Boolean);
  for (const [, amount, word] of own ? latinDigits(text).matchAll(AMOUNT) : []) {
    const measure = measureOf(word!);
    if (measure?.kind === own!.kind)
      return tidyQuantity(
        (Number(amount!.replace(',', '.')) * measure.size * (packSizeIn(text) || 1)) / own!.size,
      );
  }
  return 0;
}

const CONTENTS = new RegExp(
  `(?:\\d+\\s*[x×*]\\s*)?\\d+(?:[.,]\\d+)?\\s*${writtenAs(MEASURES.filter(({ kind }) => kind !== 'length'))}`,
  'iu',
);

/** The "4 x 5 kg" in "Flour T55, 4 x 5 kg". A length may be the width of cloth or the thickness of a cable. */
export const contentsIn = (text: string): string => CONTENTS.exec(latinDigits(text))?.[0] ?? '';

/** Whether a pack holds more or less than one of the units in which the goods are kept. */
export const isOfOther = (pieces: number): boolean => pieces !== 0 && pieces !== 1;

/**
 * Whether a quantity in this unit counts something else than the stock of the goods: two cartons are no two pieces, and 500
 * grams no 500 kilograms.
 */
export function isOtherUnit(written: string, goods: string, kept: readonly (string | null)[] = []): boolean {
  const { word, count } = readUnit(written);
  if (kept.some((own) => isCalled(own, written))) return false;
  // "25kg" are 25 of the goods that are kept in kilograms.
  if (isOfOther(measuredIn(written, kept))) return true;
  if (kept.some((own) => isCalled(own, word))) return false;
  const [measure, own] = [measureOf(word), kept.map((unit) => measureOf(unit ?? '')).find(Boolean)];
  if (measure && own) return measure !== own;
  // "Water (carton of 12)" is sold by the carton.
  if (count > 1) return readUnit(goods).count !== count;
  return PACKS.some((pack) => isCalled(pack, word) && !foldCase(goods).includes(pack));
}

/** The "dozen" of "5.00 per dozen" or "5.00/dozen"; empty for "1.20/kg". */
export function packPriced(price: string): string {
  const [, word = ''] = /(?:\/|\d\s+per\s)\s*(\p{L}[\p{L}\p{M}]*)\.?\s*$/iu.exec(price) ?? [];
  return PACKS.some((pack) => isCalled(pack, word)) ? word : '';
}
