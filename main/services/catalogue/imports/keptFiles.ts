import { promisify } from 'node:util';
import { constants, gunzipSync, gzip, gzipSync } from 'node:zlib';
import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { identityUuid } from '../../../db/identities.ts';
import { uuidOf } from '../../../db/links.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { changeTime } from '../../../db/time.ts';
import { pick } from '../../../pick.ts';
import { foldCase, isLeftOf, tidyName, withoutZeros } from '../../../platform/importRows.ts';
import type { SheetLayout } from './layout.ts';
import type { ColumnReading } from './records.ts';
import {
  isTaxedIn,
  type PricesOfPacks,
  parseAmount,
  parsePercent,
  readQuantity,
  type SheetRow,
} from './sheet.ts';

/** The lists that were imported and the exports, each row as the product that it was about and what it said. */

type Stored = Tables['product_files'];
type Layout = Pick<SheetLayout, 'notation'> & { reading: Pick<ColumnReading, 'columns'> };
/** What the cells of a row mean, by column. */
export type Cells = Record<string, string>;
/**
 * What a file said of a product. `news` names the columns in which it said something new. Without it, all were new. Those in `unused`
 * weren't brought in, since only its prices were. A row that the file lacked, `is_left`, is that of the one before.
 */
export type SaidRow = {
  id: number;
  /** Undefined in a row that was never kept. */
  uuid?: string | null;
  cells: Cells;
  news?: readonly string[];
  unused?: readonly string[];
  is_left?: boolean;
};
/** As it is kept. Row ids differ between the computers of a business. */
export type KeptRow = Omit<SaidRow, 'id'> & { uuid: string | null };

/** Of files with the same headings, so that the lists of suppliers don't push out the shop's own. */
const MOST_KEPT = 20;
/** Some suppliers write the month into their headings. */
const MOST_IN_ALL = 100;
/** All of them together. A list of 20,000 products takes 1.5 MB. */
const MOST_BYTES = 25_000_000;
/** A larger one stays on its computer: over a slow line, all later changes would wait for it. */
const MOST_SENT = 2_000_000;
const FAST = { level: constants.Z_BEST_SPEED };

export const CODES = ['sku', 'barcode'];
export const KEYS = [...CODES, 'name'];

/** Whether a cell says what it did then. A spreadsheet saves the code 0123 as 123, "2.50" as 2.5 and "12.5%" as "12.50%". */
export function saysSame(column: string, then: string | undefined, now: string): boolean {
  if (then === now || !then) return then === now;
  return CODES.includes(column) ? isLeftOf(then, now) : parsePercent(then) === parsePercent(now);
}

export const keyOf = (column: string, cell: string) => `${column} ${foldCase(withoutZeros(cell))}`;

/** By these, rows of the same goods are found. */
export const keysOf = (cells: Cells) =>
  KEYS.flatMap((column) => (cells[column] ? keyOf(column, cells[column]) : []));

/** Whether a row calls its goods as another did, where both have this column. */
export function agree(then: Cells, now: Cells, column: string): boolean {
  const [was, is] = [then[column], now[column]];
  return !was || !is || saysSame(column, was, is) || foldCase(was) === foldCase(is);
}

/** Whether two rows are of the same goods. Somebody may have added codes since, or corrected the name beside one. */
export const areSame = (then: Cells, now: Cells) =>
  agree(then, now, 'location') &&
  ((then.sku && then.sku === now.sku) || KEYS.every((column) => agree(then, now, column)));

export const isNews = ({ news }: Pick<SaidRow, 'news'>, column: string) => !news || news.includes(column);

export const lineOf = (row: SaidRow | KeptRow | Cells) => JSON.stringify(row);

export const linesIn = (text: string) => (text ? text.split('\n') : []);

export function linesOfFile({ db }: ServiceContext, id: number): string[] {
  const { content } = db.prepare<Stored>('SELECT content FROM product_files WHERE id = ?').get(id)!;
  return linesIn(String(gunzipSync(Buffer.from(content, 'base64'))));
}

/** What an export says of a product, to be kept with the rest of it. */
export const exportedLine = (uuid: string | null, row: SheetRow, layout: Layout) =>
  lineOf({ uuid, cells: cellsIn(row, layout) });

export async function keepExport(
  ctx: ServiceContext,
  headings: readonly string[],
  lines: readonly string[],
): Promise<void> {
  store(ctx, headings, {
    is_export: 1,
    export_uuid: null,
    content: await promisify(gzip)(lines.join('\n'), FAST),
  });
}

export function keepFile(
  ctx: ServiceContext,
  headings: readonly string[],
  rows: readonly SaidRow[],
  edited: Pick<Stored, 'export_uuid' | 'created_at'> | null,
): void {
  const lines = rows.map(({ id, uuid = uuidOf(ctx.db, 'products', id), ...said }) =>
    lineOf({ uuid, ...said }),
  );
  const content = gzipSync(lines.join('\n'), FAST);
  const ofExport = edited?.export_uuid && pick(edited, ['export_uuid', 'created_at']);
  const kind = ofExport ? { is_export: 1, ...ofExport } : { is_export: 0, export_uuid: null };
  store(ctx, headings, { ...kind, content });
}

/** The same file once more is the last one again. An edited export is as old as the one that was written. */
function store(
  ctx: ServiceContext,
  headings: readonly string[],
  {
    content,
    ...kind
  }: Pick<Stored, 'is_export' | 'export_uuid'> & Partial<Pick<Stored, 'created_at'>> & { content: Buffer },
): void {
  const { db } = ctx;
  const text = content.toString('base64');
  const uuid = identityUuid('product-file', [kind.is_export, text]);
  const isSent = text.length <= MOST_SENT;
  db.transaction(() => {
    const known = db.prepare<{ id: number }>('SELECT id FROM product_files WHERE uuid = ?').get(uuid);
    const last = db.prepare<{ at: string }>('SELECT MAX(kept_at) AS at FROM product_files').get();
    const kept_at = changeTime(last?.at);
    const file = { created_at: kept_at, ...kind, headings: headings.join(), content: text, kept_at };
    if (known) updateRow(ctx, 'product_files', known.id, file, isSent);
    else insertRow(ctx, 'product_files', { uuid, updated_at: kept_at, ...file }, isSent);
    dropOldFiles(db);
  });
}

/** Where they take too much room, the oldest versions go first, and not the only one of some list. */
export function dropOldFiles(db: NodeSqliteDriver): void {
  const dropped = db
    .prepare<{ uuid: string }>(
      `DELETE FROM product_files WHERE id IN (
         SELECT id FROM (
           SELECT id, nth, nth_alike, SUM(bytes) OVER (ORDER BY nth_alike, nth) AS bytes_so_far
           FROM (
             SELECT id, octet_length(content) AS bytes, ROW_NUMBER() OVER (ORDER BY kept_at DESC, id DESC) AS nth,
               ROW_NUMBER() OVER (PARTITION BY is_export, headings ORDER BY kept_at DESC, id DESC) AS nth_alike
             FROM product_files))
         WHERE nth > ? OR nth_alike > ? OR bytes_so_far > ?) RETURNING uuid`,
    )
    .all(MOST_IN_ALL, MOST_KEPT, MOST_BYTES);
  const forget = db.prepare(`DELETE FROM sync_queue WHERE entity = 'product_files' AND entity_uuid = ?`);
  for (const { uuid } of dropped) forget.run(uuid);
}

export const cellsIn = (row: SheetRow, layout: Layout): Cells =>
  Object.fromEntries([...row.keys()].map((column) => [column, meaningOf(row, column, layout)]));

/** What a cell says. The same price means another one with the tax in it, or for a whole pack. */
function meaningOf(row: SheetRow, column: string, { notation, reading }: Layout): string {
  const text = row.get(column);
  if (!text) return '';
  const packOf = (kind: keyof PricesOfPacks) => (notation.ofPacks?.[kind] && row.get('pack_size')) || '';
  // As an amount of money, the tax tells its rate only beside the price.
  const taxInMoney = notation.taxes ? [row.get('tax_rate'), row.get('selling_price')] : [];
  switch (column) {
    case 'cost_price':
    case 'selling_price': {
      const further = column === 'selling_price' ? taxInMoney : [];
      return [
        parseAmount(text, notation),
        isTaxedIn(row, column, notation),
        packOf(column),
        ...further,
      ].join();
    }
    case 'wholesale_price':
    case 'minimum_price':
      return [parseAmount(text, notation), packOf('selling_price')].join();
    case 'tax_rate':
      return [text, ...taxInMoney].join();
    case 'reorder_level':
      return String(readQuantity(text, notation) ?? text);
    case 'opening_stock': {
      const quantity = readQuantity(text, notation) ?? text;
      // What somebody has counted beside the stock of an export is news, also where it is the same.
      return [quantity, row.get('location'), reading.columns[column], packOf(column)].join();
    }
    default:
      return tidyName(text);
  }
}
