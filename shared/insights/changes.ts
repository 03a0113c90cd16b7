import { roundTo } from '../rounding.ts';

export type ChangeRow = { key: string; label?: string; current: number; previous: number };

export type ChangePart = Required<ChangeRow> & {
  change: number;
  /** Of the whole change; null when nothing changed as a whole. */
  share_percent: number | null;
};

export type ChangeBreakdown = {
  current: number;
  previous: number;
  change: number;
  change_percent: number | null;
  /** Parts that moved with the whole, largest first. */
  drivers: ChangePart[];
  /** Parts that moved against it. */
  offsets: ChangePart[];
  /** The drivers' part of the whole change. */
  explained_percent: number | null;
};

export const round1 = (value: number) => roundTo(value, 1);

const percentOf = (part: number, whole: number) => (whole === 0 ? null : round1((part / whole) * 100));

/** What drove the change between two periods, and what pulled the other way. */
export function decompose(rows: readonly ChangeRow[], top = 5): ChangeBreakdown {
  const merged = new Map<string, Required<ChangeRow>>();
  for (const { key, label = key, current, previous } of rows) {
    const part = merged.get(key) ?? { key, label, current: 0, previous: 0 };
    merged.set(key, { ...part, current: part.current + current, previous: part.previous + previous });
  }

  const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
  const current = sum([...merged.values()].map((part) => part.current));
  const previous = sum([...merged.values()].map((part) => part.previous));
  const change = current - previous;
  const parts = [...merged.values()].map((part): ChangePart => {
    const moved = part.current - part.previous;
    return { ...part, change: moved, share_percent: percentOf(moved, change) };
  });

  const towards = (sign: number) =>
    parts
      .filter((part) => part.change * sign > 0)
      .sort((a, b) => (b.change - a.change) * sign)
      .slice(0, top);
  const direction = change >= 0 ? 1 : -1;
  const drivers = towards(direction);
  return {
    current,
    previous,
    change,
    change_percent: percentOf(change, previous),
    drivers,
    offsets: towards(-direction),
    explained_percent: percentOf(sum(drivers.map((part) => part.change)), change),
  };
}
