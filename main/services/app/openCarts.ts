import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import { writeFileAtomicWith } from '../../files.ts';
import { type PlatformAdapter, platform } from '../../platform/platform.ts';
import { readSealedFile } from '../../platform/sealedFile.ts';

const FILE = 'carts.dat';

/** A cart changes with every scan. */
const BETWEEN_SAVES_MS = 500;

/** What is read here of a window's cart. */
type OpenCart = { tenders: { method: { code: string; kind: string }; amount: number }[] };

/**
 * The carts in this computer's windows, as these store them, with the part payments that no record knows of yet. After a
 * power cut the next windows get them from here. They are no held sales, which another till could ring up as well.
 */
export class OpenCarts {
  readonly #open = new Map<string, string>();
  /** What the last run had, until a window has asked for it. */
  #left: Record<string, string> | undefined;
  #changed = false;
  #saving = false;

  keep(key: string, cart: string | null): { ok: true } {
    this.#load();
    if (cart === null) this.#open.delete(key);
    else this.#open.set(key, cart);
    this.#changed = true;
    if (!this.#saving) void this.#save(platform());
    return { ok: true };
  }

  left(): Record<string, string> {
    const left = this.#load();
    this.#left = {};
    return left;
  }

  /** What a cashier's drawer holds for sales that are still in a cart. The keys end with the person, branch and outlet. */
  partPaymentsTo(userId: number): number {
    this.#load();
    const carts = [...this.#open].filter(([key]) => key.split(' ').at(-3) === String(userId));
    return carts
      .flatMap(([, cart]) => (JSON.parse(cart) as OpenCart).tenders)
      .reduce((sum, { method, amount }) => sum + (isMoneyMethod(method) ? amount : 0), 0);
  }

  #load(): Record<string, string> {
    if (this.#left) return this.#left;
    const host = platform();
    try {
      this.#left = readSealedFile<Record<string, string>>(host, FILE) ?? {};
    } catch (failure) {
      this.#left = {};
      host.log.warn('The carts of the last run can’t be read', failure);
    }
    for (const [key, cart] of Object.entries(this.#left)) this.#open.set(key, cart);
    return this.#left;
  }

  async #save(host: PlatformAdapter): Promise<void> {
    this.#saving = true;
    const file = join(host.paths.userData, FILE);
    while (this.#changed) {
      this.#changed = false;
      const content = host.protect(JSON.stringify(Object.fromEntries(this.#open)));
      // Always the same name, or every power cut might leave another one behind.
      const unfinished = `${file}.part`;
      const write = () => writeFile(unfinished, content, { mode: 0o600 });
      await writeFileAtomicWith(unfinished, file, write).catch((failure) =>
        host.log.warn('The open carts can’t be saved', failure),
      );
      await wait(BETWEEN_SAVES_MS, undefined, { ref: false });
    }
    this.#saving = false;
  }
}
