import { useCallback, useEffect, useRef, useState } from 'react';
import type { ChannelAnswer } from '../../main/ipc/answers.ts';
import type { Channel } from '../../main/ipc/contract.ts';
import type { DataChanged } from '../../main/ipc/events.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { call, onEvent, type Payload } from './calls.ts';
import { errorMessage } from './refusals.ts';

export type QueryOptions = {
  /** A disabled query sends nothing. */
  enabled?: boolean;
  /** Keeps the previous data on screen while the next loads, as lists do between pages. */
  keepPrevious?: boolean;
  /** Reloads when the data changes. */
  live?: boolean;
};

export type Query<Answer> = {
  data: Answer | null;
  loading: boolean;
  error: string | null;
  refresh(): Promise<void>;
  /** Like `refresh`, without a loading state: the current data stays until new data arrives. */
  revalidate(): Promise<void>;
  setData(data: Answer | null): void;
};

type QueryState<Answer> = Pick<Query<Answer>, 'data' | 'loading' | 'error'>;

const DEBOUNCE_MS = 50;

/** A read may write on the side (a last-seen time, say). If that reloaded the queries, it would never end. */
const queriedChannels = new Set<string>();

/** Loads a channel's answer, and by default reloads it whenever the data changes. */
export function useQuery<C extends Channel>(
  channel: C,
  payload?: ChannelInput<C>,
  { enabled = true, keepPrevious = false, live = true }: QueryOptions = {},
): Query<ChannelAnswer<C>> {
  const asked = JSON.stringify(payload ?? null);
  const [state, setState] = useState<QueryState<ChannelAnswer<C>>>({
    data: null,
    loading: enabled,
    error: null,
  });
  // Only the latest request may set the state.
  const ticket = useRef(0);

  const run = useCallback(
    async (quiet: boolean) => {
      if (!enabled) {
        if (!quiet) setState((now) => ({ ...now, loading: false }));
        return;
      }
      queriedChannels.add(channel);
      ticket.current += 1;
      const mine = ticket.current;
      if (!quiet) setState((now) => ({ data: keepPrevious ? now.data : null, loading: true, error: null }));
      try {
        const answer = await call(channel, ...([JSON.parse(asked)] as unknown as Payload<C>));
        if (mine !== ticket.current) return;
        setState((now) => ({
          data: quiet ? keepIfEqual(now.data, answer) : answer,
          loading: false,
          error: null,
        }));
      } catch (failure) {
        if (mine !== ticket.current) return;
        setState((now) => ({ ...now, loading: false, error: quiet ? now.error : errorMessage(failure) }));
      }
    },
    [channel, asked, enabled, keepPrevious],
  );
  const refresh = useCallback(() => run(false), [run]);
  const revalidate = useCallback(() => run(true), [run]);
  const setData = useCallback((data: ChannelAnswer<C> | null) => {
    // A load that is still under way may have read what was there before.
    ticket.current += 1;
    setState({ data, loading: false, error: null });
  }, []);

  useEffect(() => {
    void refresh();
  }, [refresh]);

  useEffect(() => {
    if (!enabled || !live) return;
    let waiting = 0;
    let stale = false;
    const catchUp = () => {
      stale = document.hidden;
      if (!stale) void revalidate();
    };
    const catchUpSoon = () => {
      window.clearTimeout(waiting);
      waiting = window.setTimeout(catchUp, DEBOUNCE_MS);
    };
    const subscriptions = [
      onEvent('event.dataChanged', (change) => affectsQuery(channel, change) && catchUpSoon()),
      onEvent('event.ownWrite', (write) => queriedChannels.has(write.channel) || catchUpSoon()),
    ];
    const shown = () => stale && catchUp();
    document.addEventListener('visibilitychange', shown);
    return () => {
      for (const stop of subscriptions) stop();
      window.clearTimeout(waiting);
      document.removeEventListener('visibilitychange', shown);
    };
  }, [channel, enabled, live, revalidate]);

  return { ...state, refresh, revalidate, setData };
}

/** Keeps the old object when the answer is equal, so that nothing renders again. */
/** Also the rows of a list that are as before stay the same objects, so that only the changed ones are drawn again. */
function keepIfEqual<T>(held: T | null, answer: T): T {
  if (held === null) return answer;
  const same = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
  if (same(held, answer)) return held;
  if (Array.isArray(held) && Array.isArray(answer)) {
    for (const [place, row] of answer.entries()) if (same(held[place], row)) answer[place] = held[place];
  }
  return answer;
}

const CATALOGUE = [
  'products',
  'product_variants',
  'product_batches',
  'categories',
  'brands',
  'units',
  'product_units',
  'stock_movements',
  'inventory_levels',
  'warehouses',
  'customer_groups',
  'customer_group_prices',
];

/** The tables that each channel group reads. Groups that are not listed reload after every sync. */
const SOURCE_TABLES = new Map<string, readonly string[]>([
  ['products', CATALOGUE],
  ['categories', CATALOGUE],
  ['brands', CATALOGUE],
  ['units', CATALOGUE],
  [
    'customers',
    ['customers', 'customer_groups', 'customer_payments', 'sales', 'sale_returns', 'loyalty_entries'],
  ],
  ['suppliers', ['suppliers', 'purchase_orders', 'goods_receipts', 'supplier_payments', 'supplier_returns']],
  ['inventory', [...CATALOGUE, 'stock_transfers', 'stock_counts', 'stock_issues', 'warehouse_bins']],
  ['sales', ['sales', 'sale_returns', 'customers', 'users', 'payment_methods', 'deliveries']],
  ['users', ['users', 'roles', 'branches', 'staff_clock_entries']],
  ['branches', ['branches', 'warehouses', 'outlets']],
  ['notifications', ['notifications']],
]);

/** Nobody knows which tables changed by a write, or while a linked till had lost its main till. */
function affectsQuery(channel: string, { tables = [] }: DataChanged): boolean {
  const feeding = SOURCE_TABLES.get(channel.slice(0, channel.indexOf('.')));
  return !feeding || tables.length === 0 || tables.some((table) => feeding.includes(table));
}

export type LiveOptions = {
  enabled?: boolean;
  everyMs?: number;
  /** Also refreshes after writes, on this till or another. */
  onChange?: boolean;
  pauseWhenHidden?: boolean;
};

/** Polls `refresh`, for figures that change without a write. Returns the time of the last call. */
export function useLive(
  refresh: () => unknown,
  { enabled = true, everyMs = 60_000, onChange = true, pauseWhenHidden = true }: LiveOptions = {},
): Date {
  const latest = useRef(refresh);
  latest.current = refresh;
  const [at, setAt] = useState(() => new Date());

  useEffect(() => {
    if (!enabled) return;
    let last = Date.now();
    let waiting = 0;
    const beat = () => {
      if (pauseWhenHidden && document.hidden) return;
      last = Date.now();
      latest.current();
      setAt(new Date(last));
    };
    const shown = () => !document.hidden && Date.now() - last >= everyMs && beat();
    const stopListening = onChange
      ? onEvent('event.dataChanged', ({ reason }) => {
          window.clearTimeout(waiting);
          waiting = window.setTimeout(beat, reason === 'sync_applied' ? DEBOUNCE_MS : 1500);
        })
      : () => {};
    const period = window.setInterval(beat, everyMs);
    document.addEventListener('visibilitychange', shown);
    return () => {
      stopListening();
      window.clearTimeout(waiting);
      window.clearInterval(period);
      document.removeEventListener('visibilitychange', shown);
    };
  }, [enabled, everyMs, onChange, pauseWhenHidden]);

  return at;
}
