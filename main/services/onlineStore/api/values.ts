/** Conversions between the store's texts and the till's values. */

/** Reads the number at the start of the text; anything else is 0. Halves round upwards. */
export function toMinor(value: unknown, decimals: number): number {
  const amount = typeof value === 'number' ? value : Number.parseFloat(String(value ?? ''));
  return Number.isFinite(amount) ? Math.round(amount * 10 ** decimals) || 0 : 0;
}

/** Whether the store holds an amount at all. An emptied price is not a price of 0. */
export const isAmount = (value: unknown) => Number.isFinite(Number.parseFloat(String(value ?? '')));

/** The store counts whole units, and is never told of less than none. */
export const stockForWeb = (quantity: number) => Math.max(0, Math.floor(quantity + 1e-9));

/**
 * The records within a record. A plugin that takes an entry out of a list leaves PHP to write it as an object, or leaves an
 * empty place.
 */
export const entriesOf = <T extends object>(list: readonly T[] | null | undefined): T[] =>
  Object.values(list ?? {}).filter((entry) => entry !== null && typeof entry === 'object');

export const textOf = (value: unknown) => String(value ?? '').trim();

export function stripHtml(html: string): string {
  return (
    html
      // The store writes a line break as the tag followed by the newline itself.
      .replace(/<br\s*\/?>(?:\r?\n)?/gi, '\n')
      .replace(/<\/p>\s*<p(?:\s[^<>]*)?>/gi, '\n\n')
      .replace(/<[^<>]*>/g, '')
      .replaceAll('&amp;', '&')
      .replace(/&(?!amp;)#?\w+;/g, decodeEntities)
      .trim()
  );
}

/** What the till takes for the name of a product. */
const LONGEST_NAME = 200;

/** A name as a receipt can show it. Some stores put markup into their titles, or whole descriptions. */
export const plainName = (text: string) =>
  text
    .replace(/\s*<br\s*\/?>\s*/gi, ' ')
    .replace(/<\/?[a-z][^<>]*>/gi, '')
    .slice(0, LONGEST_NAME)
    .replace(/[\ud800-\udbff]$/, '')
    .trim();

const NAMED_ENTITIES = new Map(
  Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }),
);

/** The store keeps "Food & Drink" as "Food &amp; Drink". */
export function decodeEntities(text: string): string {
  return text.replace(/&(?:#(\d+|x[\da-f]+)|(\w+));/gi, (entity, number?: string, name?: string) => {
    if (name) return NAMED_ENTITIES.get(name) ?? entity;
    const code = Number(`0${number}`);
    return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : entity;
  });
}

export function encodeEntities(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

/** The store's "_gmt" times carry no zone. */
export function normaliseGmt(text: string | null | undefined): string | null {
  if (!text) return null;
  const time = Date.parse(/z|[+-]\d{2}:?\d{2}$/i.test(text) ? text : `${text}Z`);
  return Number.isNaN(time) ? null : new Date(time).toISOString();
}

/** A UTC time for a filter, in whole seconds. With a "Z" the store would shift it by its own time zone. */
export const storeTime = (moment: string) => moment.slice(0, 19);

/** The store's clock may be ahead, and what has happened there is never later than now. */
export function pastMoment(moment: string | null | undefined): string {
  const at = new Date().toISOString();
  return moment && moment < at ? moment : at;
}

export const secondsBefore = (moment: string, seconds: number) =>
  new Date(Date.parse(moment) - seconds * 1000).toISOString();
