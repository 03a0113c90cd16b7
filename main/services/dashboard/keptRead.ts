import type { NodeSqliteDriver } from '../../db/driver.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { moduleEnabled } from '../settings/modules.ts';

/** Written each minute without a change of any figure. A real change of a person goes to the outbox too. */
const UPKEEP: ReadonlySet<string> = new Set(['users', 'ai_proposals']);

/** Their work becomes overdue without anybody writing. */
const TIMED_MODULES = ['laundry', 'repair', 'atelier'] as const;

/** Midnight falls on a whole quarter of an hour in every time zone. */
const QUARTER_HOUR = 15 * 60_000;

type Kept = { key: string; answer: Promise<unknown> };

const kept = new WeakMap<NodeSqliteDriver, Map<string, Kept>>();

/**
 * A long read that a screen repeats each minute. While nothing is written, the same person gets the last answer again,
 * so an idle dashboard of a large shop doesn't add up the same week for ever. The answer is shared: don't mutate it.
 */
export const keptRead: typeof longRead = (ctx, name, ...args) => {
  const { db, user, branchId } = ctx;
  if (TIMED_MODULES.some((module) => moduleEnabled(db, module))) return longRead(ctx, name, ...args);
  const moment = Math.floor(Date.now() / QUARTER_HOUR);
  const key = JSON.stringify([db.lastWriteBeside(UPKEEP), moment, user, branchId, args]);
  const answers = kept.get(db) ?? new Map<string, Kept>();
  kept.set(db, answers);
  const last = answers.get(name);
  if (last?.key === key) return last.answer as ReturnType<typeof longRead<typeof name>>;
  const answer = longRead(ctx, name, ...args);
  answers.set(name, { key, answer });
  // A failure is no answer to keep.
  answer.catch(() => answers.get(name)?.answer === answer && answers.delete(name));
  return answer;
};
