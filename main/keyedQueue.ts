/** Runs tasks with the same key one after the other, in the order given. Different keys run side by side. */
export class KeyedQueue {
  #last = new Map<string, Promise<unknown>>();

  run<T>(key: string, task: () => Promise<T>): Promise<T> {
    const result = (this.#last.get(key) ?? Promise.resolve()).then(task);
    const release = () => {
      if (this.#last.get(key) === settled) this.#last.delete(key);
    };
    const settled = result.then(release, release);
    this.#last.set(key, settled);
    return result;
  }
}
