/** One waiting call at most: setting it again replaces the call that waits. It never keeps the program alive. */
export class Timer {
  #handle: NodeJS.Timeout | undefined;
  #dueAt = Number.POSITIVE_INFINITY;

  /** Infinity while nothing waits. */
  get dueAt(): number {
    return this.#dueAt;
  }

  set(ms: number, fn: () => void): void {
    this.clear();
    this.#dueAt = Date.now() + ms;
    this.#handle = setTimeout(() => {
      this.clear();
      fn();
    }, ms).unref();
  }

  clear(): void {
    clearTimeout(this.#handle);
    this.#dueAt = Number.POSITIVE_INFINITY;
  }
}
