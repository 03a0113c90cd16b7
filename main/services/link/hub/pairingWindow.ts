/*
 * Pairs a till by a short code that is mixed into the key derivation, so a proof made with another
 * code does not match. The code, key pair, expiry and attempts belong to one window. Callers check
 * isOpen before attempt, which does not look at it.
 */
import { randomInt } from 'node:crypto';

import type { Pairing } from '../records.ts';
import { deriveKeys, newKeyPair, proof, sameText } from '../transport/crypto.ts';

const PAIR_MINUTES = 5;
const MAX_PAIR_ATTEMPTS = 5;

function pairingCode(): string {
  // Keeps leading zeros: 42 becomes 000042.
  return String(randomInt(1_000_000)).padStart(6, '0');
}

export type PairingOutcome =
  | { kind: 'paired'; deviceKey: Buffer; hubProof: string }
  | { kind: 'wrong_code'; attemptsLeft: number }
  | { kind: 'malformed' };

/** One code, which pairs one till within a few minutes and a few attempts. */
export class PairingWindow {
  #code = pairingCode();
  #keys = newKeyPair();
  #expires = Date.now() + PAIR_MINUTES * 60_000;
  #attemptsLeft = MAX_PAIR_ATTEMPTS;

  get isOpen(): boolean {
    return this.#attemptsLeft > 0 && Date.now() <= this.#expires;
  }

  get publicKey(): string {
    return this.#keys.publicKey;
  }

  get pairing(): Pairing {
    return { code: this.#code, expires_at: new Date(this.#expires).toISOString() };
  }

  attempt(clientPublic: string, clientProof: string): PairingOutcome {
    const { publicKey, privateKey } = this.#keys;
    let keys: ReturnType<typeof deriveKeys>;
    try {
      keys = deriveKeys(privateKey, clientPublic, this.#code, publicKey, clientPublic);
    } catch {
      // An unusable public key costs no attempt, as no code was tested.
      return { kind: 'malformed' };
    }
    if (!sameText(clientProof, proof(keys.confirm, 'client', publicKey, clientPublic))) {
      // Counts down first: the first wrong code reports 4 left, the fifth 0, which closes the
      // window.
      return { kind: 'wrong_code', attemptsLeft: --this.#attemptsLeft };
    }
    // Success closes the window too, so isOpen turns false before the time is up.
    this.#attemptsLeft = 0;
    return {
      kind: 'paired',
      deviceKey: keys.device,
      hubProof: proof(keys.confirm, 'hub', publicKey, clientPublic),
    };
  }
}
