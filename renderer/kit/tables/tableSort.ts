import { useCallback, useEffect, useRef, useState } from 'react';
import { compareKeys, type SortCell, sortKeysOf } from './sortKeys.ts';

/**
 * Sorting for every table of the class "table", without code in its page. A table that holds all
 * its rows is reordered in place; one that shows a page of a longer list announces the wish, and
 * its page asks for the list in that order.
 */

type Direction = 'asc' | 'desc';
type SortState = { column: number; dir: Direction };

/** A `List` keeps its own order. */
const SORTED_HERE = 'table.table:not([data-sort-managed])';

const SORT_EVENT = 'kit:sort';
type SortDetail = { key?: string; dir: Direction };

const states = new WeakMap<HTMLTableElement, SortState>();
/** The place of each row in the list as its page delivered it. */
const arrivals = new WeakMap<HTMLTableRowElement, number>();
let arrived = 0;
let installed = false;

export function installTableSort(): void {
  if (installed || typeof document === 'undefined') return;
  installed = true;
  document.addEventListener('click', (event) => {
    if (!(event.target instanceof Element)) return;
    const control = event.target.closest('button, a, input, select, label');
    const header = event.target.closest('th');
    if (header && !(control && header.contains(control))) pressHeader(header);
  });
  document.addEventListener('keydown', (event) => {
    if ((event.key !== 'Enter' && event.key !== ' ') || !(event.target instanceof HTMLElement)) return;
    if (event.target.tagName === 'TH' && pressHeader(event.target)) event.preventDefault();
  });
  watchTables();
}

/** True when the header sorts. */
function pressHeader(header: Element): boolean {
  const table = header.closest<HTMLTableElement>(SORTED_HERE);
  if (!table || !header.classList.contains('is-sortable')) return false;
  const column = headingsOf(table).indexOf(header as HTMLTableCellElement);
  const now = states.get(table);
  const sorted = now?.column === column ? now.dir : undefined;
  if (sorted === 'desc') states.delete(table);
  else states.set(table, { column, dir: sorted === 'asc' ? 'desc' : 'asc' });
  markHeadings(table);

  const next = states.get(table);
  if (table.hasAttribute('data-sort-server')) {
    const detail: SortDetail = {
      key: next && header.getAttribute('data-sort-key') ? header.getAttribute('data-sort-key')! : undefined,
      dir: next?.dir ?? 'desc',
    };
    table.dispatchEvent(new CustomEvent(SORT_EVENT, { detail }));
  } else {
    sortTable(table);
  }
  return true;
}

function headingsOf(table: HTMLTableElement): HTMLTableCellElement[] {
  return [...(table.tHead?.rows[table.tHead.rows.length - 1]?.cells ?? [])];
}

function canSort(table: HTMLTableElement, heading: HTMLTableCellElement): boolean {
  if (table.hasAttribute('data-sort-server')) return heading.hasAttribute('data-sort-key');
  // A column of actions has no heading to see, at most one to hear.
  const silent = heading.textContent.trim() === '' || heading.querySelector('.visually-hidden') !== null;
  return heading.colSpan === 1 && !silent && !heading.hasAttribute('data-no-sort');
}

function markHeadings(table: HTMLTableElement): void {
  const state = states.get(table);
  for (const [column, heading] of headingsOf(table).entries()) {
    if (canSort(table, heading)) {
      if (!heading.classList.contains('is-sortable')) heading.classList.add('is-sortable');
      if (heading.tabIndex !== 0) heading.tabIndex = 0;
      const sorted = state?.column === column ? state.dir : undefined;
      const order = sorted === 'asc' ? 'ascending' : sorted === 'desc' ? 'descending' : 'none';
      if (heading.ariaSort !== order) heading.ariaSort = order;
    } else if (heading.classList.contains('is-sortable')) {
      heading.classList.remove('is-sortable');
      heading.removeAttribute('aria-sort');
      heading.removeAttribute('tabindex');
    }
  }
}

function sortTable(table: HTMLTableElement): void {
  const columns = headingsOf(table).length;
  for (const body of table.tBodies) sortBody(body, columns, states.get(table));
}

type Group = { rows: HTMLTableRowElement[]; arrival: number };

function sortBody(body: HTMLTableSectionElement, columns: number, state?: SortState): void {
  const rows = [...body.rows];
  for (const row of rows) {
    if (!arrivals.has(row)) {
      arrived += 1;
      arrivals.set(row, arrived);
    }
  }
  const isRecord = (row: HTMLTableRowElement) => row.cells.length >= columns;
  const first = rows.findIndex(isRecord);
  const last = rows.findLastIndex(isRecord);
  if (first < 0) return;

  // Notes and details travel with the record above them; a totals row stays at the end.
  const groups: Group[] = [];
  for (const row of rows.slice(first, last + 1)) {
    if (isRecord(row)) groups.push({ rows: [row], arrival: arrivals.get(row) ?? 0 });
    else groups.at(-1)?.rows.push(row);
  }
  const order = groups.toSorted((a, b) => a.arrival - b.arrival);
  if (state) {
    const columnKeys = sortKeysOf(order.map((group) => readCell(group.rows[0]?.cells[state.column])));
    const keys = new Map(order.map((group, place) => [group, columnKeys[place]]));
    order.sort((a, b) => {
      const [one, other] = [keys.get(a) ?? null, keys.get(b) ?? null];
      const compared = compareKeys(one, other);
      return state.dir === 'desc' && one !== null && other !== null ? -compared : compared;
    });
  }
  if (order.every((group, place) => group === groups[place])) return;
  const after = rows[last + 1] ?? null;
  for (const row of order.flatMap((group) => group.rows)) body.insertBefore(row, after);
}

function readCell(cell?: HTMLTableCellElement): SortCell {
  const giver = cell?.hasAttribute('data-sort-value') ? cell : cell?.querySelector('[data-sort-value]');
  return { text: cell?.textContent ?? '', own: giver?.getAttribute('data-sort-value') };
}

/** Marks new headers and keeps a chosen order while rows come and change. */
function watchTables(): void {
  const changed = new Set<HTMLTableElement>();
  let headings = true;
  let frame = 0;

  const observer = new MutationObserver((records) => {
    for (const { target, addedNodes } of records) {
      const element = target instanceof Element ? target : target.parentElement;
      const table = element?.closest<HTMLTableElement>(SORTED_HERE);
      if (table) {
        changed.add(table);
        if (element?.closest('thead') || element === table) headings = true;
      } else {
        for (const node of addedNodes) {
          if (node instanceof Element && (node.matches('table') || node.querySelector('table')))
            headings = true;
        }
      }
    }
    if ((headings || changed.size > 0) && frame === 0) frame = requestAnimationFrame(catchUp);
  });

  function catchUp() {
    frame = 0;
    if (headings)
      for (const table of document.querySelectorAll<HTMLTableElement>(SORTED_HERE)) markHeadings(table);
    headings = false;
    for (const table of changed) {
      const client = !table.hasAttribute('data-sort-server');
      if (table.isConnected && client && states.has(table)) sortTable(table);
    }
    changed.clear();
    observer.takeRecords();
  }

  observer.observe(document.body, { childList: true, characterData: true, subtree: true });
  frame = requestAnimationFrame(catchUp);
}

export type SortParams = { sort?: string; dir?: Direction };

/**
 * For a table that shows one page of a longer list: spread `params` into the request and `table`
 * onto the table; headings that can order the list carry `data-sort-key`.
 */
export function useServerSort(onChange?: (params: SortParams) => void) {
  const latest = useRef(onChange);
  const held = useRef<SortParams>({});
  const [params, setParams] = useState<SortParams>({});
  useEffect(() => {
    latest.current = onChange;
  });
  // The table comes and goes, with a search that finds nothing for instance; its order stays.
  const ref = useCallback((table: HTMLTableElement | null) => {
    if (!table) return;
    const { sort, dir = 'asc' } = held.current;
    const column = headingsOf(table).findIndex((heading) => sort && heading.dataset.sortKey === sort);
    if (column >= 0) states.set(table, { column, dir });
    const onSort = (event: Event) => {
      const { key, dir } = (event as CustomEvent<SortDetail>).detail;
      held.current = key ? { sort: key, dir } : {};
      setParams(held.current);
      latest.current?.(held.current);
    };
    table.addEventListener(SORT_EVENT, onSort);
    return () => table.removeEventListener(SORT_EVENT, onSort);
  }, []);
  return { params, table: { ref, 'data-sort-server': '' } };
}
