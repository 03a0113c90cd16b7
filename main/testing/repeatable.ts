import crypto from 'node:crypto';
import { syncBuiltinESMExports } from 'node:module';
import { randomFrom } from '../../shared/testing/random.ts';

let repeating = false;
export const isRepeating = () => repeating;

/**
 * For `beforeEach` of a random run, which calls what this returns once the test has ended. Whichever id is smaller or whichever
 * time comes first may decide which of two records counts, so a seed gives the same run only with the same ids and times. Set
 * IDS to try others.
 */
export function repeatable({
  from = '2026-03-02T08:00:00Z',
  ids = Number(process.env.IDS ?? 1),
} = {}): () => void {
  const outer = repeating;
  const restoreIds = fixIds(ids);
  const restoreClock = fixClock(Date.parse(from));
  repeating = true;
  return () => {
    repeating = outer;
    restoreClock();
    restoreIds();
  };
}

function fixIds(seed: number): () => void {
  const { whole } = randomFrom(seed);
  const randomBytes = (size: number) => Buffer.from(Array.from({ length: size }, () => whole(0, 255)));
  const uuid = (start: string, version: number) => {
    const hex = start + randomBytes(16).toString('hex').slice(start.length);
    const parts = [hex.slice(0, 8), hex.slice(8, 12), version + hex.slice(13, 16)];
    return [...parts, `8${hex.slice(17, 20)}`, hex.slice(20)].join('-');
  };
  const fixed = {
    randomBytes,
    randomInt: (...limits: [number, number?]) => {
      const [low, high] = limits.length > 1 ? limits : [0, ...limits];
      return whole(low, high! - 1);
    },
    randomUUID: () => uuid('', 4),
    randomUUIDv7: () => uuid(Date.now().toString(16).padStart(12, '0'), 7),
  };
  const { randomInt, randomUUID, randomUUIDv7 } = crypto;
  const real = { randomBytes: crypto.randomBytes, randomInt, randomUUID, randomUUIDv7 };
  const { random } = Math;
  const put = (functions: object) => {
    Object.assign(crypto, functions);
    syncBuiltinESMExports();
  };
  put(fixed);
  // Libraries draw as well, some only when they are first used.
  Math.random = randomFrom(seed).draw;
  return () => {
    put(real);
    Math.random = random;
  };
}

/** It goes on by a millisecond whenever somebody reads it, however long a busy computer takes in between. */
function fixClock(from: number): () => void {
  let time = from;
  const now = () => time++;
  const RealDate = Date;
  const elapsed = performance.now;
  globalThis.Date = new Proxy(RealDate, {
    construct: (target, args, asked) =>
      Reflect.construct(target, args.length > 0 ? args : [now()], asked === globalThis.Date ? target : asked),
    get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
  });
  performance.now = now;
  return () => {
    globalThis.Date = RealDate;
    performance.now = elapsed;
  };
}
