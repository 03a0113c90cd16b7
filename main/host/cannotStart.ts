/** Something about this computer keeps the program from starting; the message says how to go on. */
export class CannotStartError extends Error {
  override name = 'CannotStartError';
}
