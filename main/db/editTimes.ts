import { isPlainObject } from '../../shared/settings/merge.ts';
import { parseJson } from '../json.ts';
import type { NodeSqliteDriver, SqlParam, SqlRow, SqlValue } from './driver.ts';
import { detailsOf, SYNCED_COLUMNS } from './syncedColumns.ts';
import { changeTime } from './time.ts';

/**
 * When each of a record's details was last changed. `details_at` holds the latest time and then, as JSON, the time of
 * each by its name, or that of the first of several that go together. A time alone stands for all of them.
 */
type EditTimes = Readonly<Record<string, string>>;

type Fields = Readonly<Record<string, unknown>>;

/** Undefined for a copy from a program that keeps no such times. */
function timesOf(table: string, { details_at }: Fields): EditTimes | undefined {
  if (details_at === undefined) return undefined;
  const text = String(details_at ?? '');
  if (!text) return {};
  const place = text.indexOf(' ');
  if (place < 0) return Object.fromEntries(detailsOf(table).map(([name]) => [name, text]));
  const times = parseJson(text.slice(place));
  return isPlainObject(times) ? (times as EditTimes) : {};
}

/** When a detail, or the first of several that go together, was last changed. */
export const detailChangedAt = (table: string, row: Fields, name: string): string =>
  timesOf(table, row)?.[name] || String(row.created_at ?? '');

function toText(table: string, times: EditTimes): string {
  const latest = Object.values(times).sort().at(-1)!;
  const details = detailsOf(table);
  const areAll = Object.keys(times).length === details.length;
  if (areAll && details.every(([name]) => times[name!] === latest)) return latest;
  return `${latest} ${JSON.stringify(Object.fromEntries(Object.entries(times).sort()))}`;
}

/** What `details_at` says after this change of a row. Undefined when it changes none of the details. */
export function detailsChangedBy(
  db: NodeSqliteDriver,
  table: string,
  id: number,
  data: Readonly<Record<string, SqlParam>>,
): string | undefined {
  const written = detailsOf(table).flatMap((names) => {
    const columns = names.filter((name) => name in data);
    return columns.length > 0 ? [{ name: names[0]!, columns }] : [];
  });
  if (written.length === 0) return undefined;
  const same = written.map(
    ({ columns }, index) => `${columns.map((column) => `${column} IS ?`).join(' AND ')} AS same${index}`,
  );
  const stored = db
    .prepare(`SELECT details_at, ${same.join()} FROM ${table} WHERE id = ?`)
    .get(...written.flatMap(({ columns }) => columns.map((column) => data[column]!)), id);
  const changed = written.filter((_, index) => stored?.[`same${index}`] === 0);
  if (!stored || changed.length === 0) return undefined;
  return changedNow(
    table,
    stored,
    changed.map(({ name }) => name),
  );
}

/** What `details_at` says once these have changed: details, tables of a record's lines, or fields of its JSON. */
export function changedNow(table: string, row: Fields, names: readonly string[]): string {
  const times = timesOf(table, row) ?? {};
  const latest = names
    .map((name) => times[name] ?? '')
    .sort()
    .at(-1);
  const moment = changeTime(latest);
  return toText(table, { ...times, ...Object.fromEntries(names.map((name) => [name, moment])) });
}

/** What `details_at` calls a field of a JSON column, which may have the name of a column, or of an object in it. */
export const fieldName = (column: string, field: string) => `${column}.${field}`;

/** For each group of details, how much later it was changed in this row than in a copy of it: above 0, later. */
export function detailLeads(
  table: string,
  row: Fields,
  copy: Fields,
): (readonly [names: readonly string[], lead: number])[] {
  const [here, there] = [timesOf(table, row), timesOf(table, copy)];
  if (!here || !there) return [];
  const names = SYNCED_COLUMNS[table]?.fields ? new Set([here, there].flatMap(Object.keys)) : [];
  return [...detailsOf(table), ...[...names].map((name) => [name])].map((names) => {
    const [own, other] = [here, there].map((times) => String(times[names[0]!] ?? ''));
    return [names, own! > other! ? 1 : own! < other! ? -1 : 0];
  });
}

/** The same for one of the lines that are each added and removed by themselves, or else for all of them. */
export function lineLead(table: string, lines: string, line: string, row: Fields, copy: Fields): number {
  const [here, there] = [timesOf(table, row), timesOf(table, copy)];
  if (!here || !there) return 0;
  for (const name of [fieldName(lines, line), lines]) {
    const [own = '', other = ''] = [here[name], there[name]];
    if (own !== other) return own > other ? 1 : -1;
  }
  return 0;
}

/** The JSON of the later copy, with the fields that were changed later in the other: those for which `isLater`. */
export function mergeFields(
  column: string,
  [copy, other]: readonly [SqlRow, SqlRow],
  isLater: (name: string) => boolean,
): SqlValue | undefined {
  const [fields, others] = [copy, other].map((row) => parseJson(String(row[column])));
  if (!isPlainObject(fields) || !isPlainObject(others)) return copy[column];
  return JSON.stringify(mergeObjects(column, fields, others, isLater));
}

function mergeObjects(
  name: string,
  fields: Fields,
  others: Fields,
  isLater: (name: string) => boolean,
): Fields {
  const merged = new Map(Object.entries(fields));
  for (const field of Object.keys({ ...fields, ...others })) {
    const inner = fieldName(name, field);
    const [own, other] = [fields[field], others[field]];
    if (!isLater(inner)) {
      if (isPlainObject(own) && isPlainObject(other))
        merged.set(field, mergeObjects(inner, own, other, isLater));
    } else if (Object.hasOwn(others, field)) merged.set(field, other);
    else merged.delete(field);
  }
  return Object.fromEntries(merged);
}

/** `details_at` of a row that has the later of each detail of two copies. */
export function mergedDetailTimes(table: string, row: Fields, copy: Fields): string | null {
  const [here, there] = [timesOf(table, row) ?? {}, timesOf(table, copy) ?? {}];
  const later = { ...here };
  for (const [name, time] of Object.entries(there)) if (!(later[name]! > time)) later[name] = time;
  return Object.values(later).some(Boolean) ? toText(table, later) : null;
}
