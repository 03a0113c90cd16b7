/** Something about this computer keeps the program from starting; the message says how to go on. */
export class CannotStartError extends Error {
  override name = 'CannotStartError';
  readonly title: string;

  constructor(message: string, title = 'Zorvaline could not start') {
    super(message);
    this.title = title;
  }
}

export const noSpaceLeft = () =>
  new CannotStartError('There is no space left on the disk. Free some space, then start Zorvaline again.');
