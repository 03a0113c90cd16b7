const REPLAY_WINDOW_MS = 120_000;
const PRUNE_ABOVE = 5000;

export function isRecent(at: number, now = Date.now(), windowMs = REPLAY_WINDOW_MS): boolean {
  return Number.isFinite(at) && Math.abs(now - at) <= windowMs;
}

/** Lets each request id pass once, and only close to the moment at which it was sent. */
export class ReplayGuard {
  #windowMs: number;
  /** When each id was first seen, oldest first. */
  #seen = new Map<string, number>();

  constructor(windowMs = REPLAY_WINDOW_MS) {
    this.#windowMs = windowMs;
  }

  check(at: number, id: string, now = Date.now()): boolean {
    if (!isRecent(at, now, this.#windowMs) || this.#seen.has(id)) return false;
    this.#seen.set(id, now);
    if (this.#seen.size > PRUNE_ABOVE) this.#forgetBefore(now - 2 * this.#windowMs);
    return true;
  }

  #forgetBefore(oldest: number): void {
    for (const [id, seenAt] of this.#seen) {
      if (seenAt >= oldest) return;
      this.#seen.delete(id);
    }
  }
}
