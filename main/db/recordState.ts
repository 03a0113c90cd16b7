import { parseJson } from '../json.ts';
import type { NodeSqliteDriver, SqlRow, SqlValue } from './driver.ts';
import { detailLeads, mergedDetailTimes, mergeFields } from './editTimes.ts';
import type { SyncChild } from './syncEntities.ts';
import { type RecordState, SYNCED_COLUMNS, saleOfWork, stillPays, WHEN_SET } from './syncedColumns.ts';
import type { TableName } from './tables.ts';
import { changeTime } from './time.ts';

/**
 * `state_rank` says how far a record has come: the place of its state among those that end something, and a hundred for
 * each time that it was opened again. Of two copies of a record, the state of the one with the higher rank came last,
 * whichever was edited later.
 *
 * Between states of the same rank the last move counts, and so it does against one that was opened again: the other copy
 * may have ended later. `state_since` holds its time and the state, so that one that was written without it is noticed when
 * the record is sent. Whoever changes what others may approve meanwhile clears it: that counts as a move, and an approval of
 * what the record said before doesn't outlast it.
 */

const OPENED_AGAIN = 100;

/** The rank of a row whose state may have changed since its stored rank was written. */
export function rankOf(
  { column, ends, correctedBy }: RecordState,
  row: Readonly<Record<string, unknown>>,
): number {
  const value = row[column];
  const end =
    ends === WHEN_SET ? Number(Boolean(value)) : ends.findIndex((group) => group.includes(String(value))) + 1;
  const place = end && correctedBy && row[correctedBy] ? end + 1 : end;
  const stored = Number(row.state_rank) || 0;
  const before = stored % OPENED_AGAIN;
  return stored - before + place + (place < before ? OPENED_AGAIN : 0);
}

/**
 * What can happen to a row once each time that it is open, as `asSameAct` names it. Another computer that does it meanwhile
 * does the same, and whoever does it after the row was opened again does something new.
 */
export function actWhileOpen(
  table: TableName,
  row: Readonly<Record<string, unknown>>,
  ...act: (string | null)[]
): (string | number | null)[] {
  const { state } = SYNCED_COLUMNS[table]!;
  const openedAgain = state ? Math.floor(rankOf(state, row) / OPENED_AGAIN) : 0;
  return openedAgain > 0 ? [...act, openedAgain] : act;
}

/** SQL for the rank of a row that was never opened again. */
export function firstRank({ column, ends }: RecordState): string {
  if (ends === WHEN_SET) return `(COALESCE(${column}, '') NOT IN ('', 0))`;
  const places = ends.map((group, index) => `WHEN ${column} IN ('${group.join(`', '`)}') THEN ${index + 1}`);
  return `(CASE ${places.join(' ')} ELSE 0 END)`;
}

/**
 * How much further a row has come than an arriving copy of its record: below 0, the copy is ahead. Work that a sale has
 * ended is ahead of any copy in which it is open, as long as that sale stands, and behind it afterwards.
 */
export function leadOf(db: NodeSqliteDriver, table: string, row: SqlRow, copy: SqlRow): number {
  const { state, sold } = SYNCED_COLUMNS[table] ?? {};
  if (!state) return 0;
  const [here, there] = [rankOf(state, row), rankOf(state, copy)];
  const wasOpenedAgain = here !== there && Math.max(here, there) % OPENED_AGAIN === 0;
  const lead = (wasOpenedAgain && moveLead(state, row, copy)) || here - there;
  if (!sold?.states || row[state.column] === copy[state.column]) return lead;
  const isPaid = (one: SqlRow) => {
    if (sold.endedByHand?.(one)) return 1;
    if (!one.sale_id || !sold.states!.includes(String(one[state.column]))) return 0;
    const paid = db
      .prepare<{ paid: 0 | 1 }>(
        `SELECT ${stillPays(sold, '?1')} OR ${saleOfWork(sold, '?1')} IS NOT NULL AS paid FROM sales s WHERE s.id = ?2`,
      )
      .get(row.uuid, one.sale_id)?.paid;
    return paid ? 1 : -1;
  };
  return isPaid(row) - isPaid(copy) || lead;
}

/**
 * Which of two copies of the same rank has the state that stays: above 0, this row. That is the later move, or the end
 * that can be right. A move without a time, from before it was kept, says nothing.
 */
function moveLead(
  { column, moves, correctedBy, isUnlikely }: RecordState,
  row: Readonly<Record<string, unknown>>,
  copy: typeof row,
): number {
  if (isUnlikely && row[column] && copy[column] && !(correctedBy && (row[correctedBy] || copy[correctedBy])))
    return Number(isUnlikely(copy)) - Number(isUnlikely(row));
  if (!moves || !row.state_since || !copy.state_since) return 0;
  const [here, there] = [row, copy].map(({ state_since }) => String(state_since).split(' ')[0]!);
  return here! > there! ? 1 : here! < there! ? -1 : 0;
}

/** Which of two copies has the later time: above 0, this row. A program from before it was kept sends none. */
export function timeLead(at: string, row: Readonly<Record<string, unknown>>, copy: typeof row): number {
  if (row[at] === undefined || copy[at] === undefined) return 0;
  const [here, there] = [row, copy].map((one) => String(one[at] ?? ''));
  return here! > there! ? 1 : here! < there! ? -1 : 0;
}

/**
 * For each group of columns or lines with a time of its own, how much later it was changed in this row than in a copy.
 * `lead` is how much further the row has come: work that ends with its sale stays as it was ordered then.
 */
function timeLeads(
  table: string,
  row: Readonly<Record<string, unknown>>,
  copy: typeof row,
  lead = 0,
): ReturnType<typeof detailLeads> {
  const { latest, ordered, sold } = SYNCED_COLUMNS[table] ?? {};
  const leads = [...detailLeads(table, row, copy)];
  for (const { at, columns } of latest ?? [])
    leads.push([[at, ...columns.split(' ')], timeLead(at, row, copy)]);
  if (ordered) {
    const endLead = sold?.states ? lead : 0;
    leads.push([['ordered_at', ...ordered.split(' ')], endLead || timeLead('ordered_at', row, copy)]);
  }
  return leads;
}

/** In which of two copies of a record its lines were changed later, where they have a time of their own: above 0, this row. */
export function linesLead(
  table: string,
  { table: lines, merges, each, staysWithColumns, staysWithState }: SyncChild,
  row: Readonly<Record<string, unknown>>,
  copy: typeof row,
  lead: number,
): number {
  if (each) return 0;
  const { latest, state } = SYNCED_COLUMNS[table] ?? {};
  const openings = state && [row, copy].map((one) => Math.floor(rankOf(state, one) / OPENED_AGAIN));
  // Whoever opens a record again begins these lines anew.
  const reached =
    state &&
    (openings![0] !== openings![1] || [row, copy].some((one) => one[state.column] === staysWithState));
  if (state && !merges && (staysWithState === true || (staysWithState && reached)))
    return lead || moveLead(state, row, copy);
  const name = staysWithColumns ? (latest?.[0]?.at ?? 'ordered_at') : lines;
  return timeLeads(table, row, copy, lead).find(([names]) => names.includes(name))?.[1] ?? 0;
}

/** Whether a copy may have something that came after what is here, however early it was edited. Its links need not be resolved. */
export function mayBeFurther(table: string, copy: Readonly<Record<string, unknown>>, row: SqlRow): boolean {
  const { state, grows, happened, sold } = SYNCED_COLUMNS[table] ?? {};
  return (
    (state !== undefined &&
      (rankOf(state, copy) > rankOf(state, row) ||
        moveLead(state, copy, row) > 0 ||
        (sold !== undefined && copy[state.column] !== row[state.column]))) ||
    timeLeads(table, copy, row).some(([, lead]) => lead > 0) ||
    (grows?.split(' ').some((column) => Number(copy[column]) > Number(row[column])) ?? false) ||
    (happened !== undefined && timeLead(happened, row, copy) > 0)
  );
}

/** Brings the stored rank of a row up to date. Returns whether it changed. */
export function updateRank(table: string, row: SqlRow): boolean {
  const state = SYNCED_COLUMNS[table]?.state;
  const rank = state && rankOf(state, row);
  if (rank === undefined || rank === row.state_rank) return false;
  row.state_rank = rank;
  return true;
}

/** Brings up to date what a row that is about to be sent says of its state. Returns the columns that changed. */
export function updateState(table: string, row: SqlRow): string[] {
  const changed = updateRank(table, row) ? ['state_rank'] : [];
  const state = SYNCED_COLUMNS[table]?.state;
  const [since, moved] = String(row.state_since ?? '').split(' ');
  if (!state?.moves || moved === row[state.column]) return changed;
  row.state_since = `${changeTime(since)} ${row[state.column]}`;
  return [...changed, 'state_since'];
}

/**
 * Dates the state of an arrived row that was sent without a time, by a program from before it was kept. Otherwise the
 * next edit here would be taken for a move.
 */
export function dateState(table: string, row: SqlRow, local?: SqlRow): void {
  const state = SYNCED_COLUMNS[table]?.state;
  if (!state?.moves || row.state_since || row[state.column] === undefined) return;
  const [since] = String(local?.state_since ?? '0').split(' ');
  row.state_since = `${since} ${row[state.column]}`;
}

/** Sorted, so that every computer writes the same. */
function entriesOfBoth(...copies: (SqlValue | undefined)[]): SqlValue {
  const entries = copies.flatMap((copy) => Object.entries(parseJson(String(copy ?? '')) ?? {}));
  return entries.length > 0 ? JSON.stringify(Object.fromEntries(entries.sort())) : null;
}

/**
 * Takes out of an arriving row what must not replace the row that is here: what came later here, such as its end, and
 * everything else too when the rest was edited `earlier`. `lead` is how much further the row that is here has come.
 * Returns whether the result differs from the later of the two copies, so that the other computers need it.
 */
export function mergeState(
  table: string,
  local: SqlRow,
  arriving: SqlRow,
  { earlier, lead }: { earlier: boolean; lead: number },
): boolean {
  const { state, grows, happened, gathers, fields, sold } = SYNCED_COLUMNS[table] ?? {};
  const gathered = gathers && entriesOfBoth(local[gathers], arriving[gathers]);
  const hasMore = gathers !== undefined && gathered !== ((earlier ? local : arriving)[gathers] ?? null);
  /** How far the row that is here is ahead, by column. */
  const ahead = new Map<string, number>();
  let rank: number | undefined;
  if (state) {
    const stateLead = lead || moveLead(state, local, arriving);
    const columns = [state.column, 'state_rank', 'state_since', ...(state.with?.split(' ') ?? [])];
    for (const column of columns) ahead.set(column, stateLead);
    const kept = stateLead > 0 || (stateLead === 0 && earlier) ? local : arriving;
    const other = kept === local ? arriving : local;
    const highest = Math.max(rankOf(state, local), rankOf(state, arriving));
    const next = rankOf(state, { ...kept, state_rank: highest });
    // Whoever undid the sale of work has opened it again, and that copy may follow this one.
    const isSold = (row: SqlRow) => sold?.states?.includes(String(row[state.column]));
    const wasUndone = isSold(other) && !isSold(kept);
    if (next > rankOf(state, kept) && !wasUndone) rank = next;
  }
  for (const [names, timesLead] of timeLeads(table, local, arriving, lead)) {
    // What a further state has erased stays erased.
    for (const name of names) if (!ahead.get(name)) ahead.set(name, timesLead);
  }
  if (state?.most && lead) {
    const [here, there] = [local, arriving].map((row) => Number(row[state.most!]));
    const later = ahead.get(state.most);
    if (!later || (later > 0 ? here! > there! : there! > here!)) ahead.set(state.most, lead);
  }
  const details_at =
    arriving.details_at === undefined ? undefined : mergedDetailTimes(table, local, arriving);
  for (const column of grows?.split(' ') ?? [])
    ahead.set(column, Math.sign(Number(local[column]) - Number(arriving[column] ?? 0)));
  if (happened) ahead.set(happened, -timeLead(happened, local, arriving));
  const json =
    fields &&
    mergeFields(fields, earlier ? [local, arriving] : [arriving, local], (name) => {
      const fieldLead = ahead.get(name) ?? 0;
      return earlier ? fieldLead < 0 : fieldLead > 0;
    });
  for (const column of Object.keys(arriving)) {
    const columnLead = ahead.get(column) ?? 0;
    if (columnLead > 0 || (columnLead === 0 && earlier)) delete arriving[column];
  }
  if (details_at !== undefined) arriving.details_at = details_at;
  if (fields && json !== undefined) arriving[fields] = json;
  if (gathers && gathered) arriving[gathers] = gathered;
  // The state that stays may have come first. It outranks the other from now on.
  if (rank !== undefined) arriving.state_rank = rank;
  return hasMore || rank !== undefined || [...ahead.values()].some((lead) => (earlier ? lead < 0 : lead > 0));
}
