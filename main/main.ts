import { NoWindowError } from './host/shell/browser.ts';
import { startUp } from './host/startUp.ts';

startUp(process.argv).catch((failure: unknown) => {
  // Told in one line to whoever started the program from a terminal; anything else is a fault and shows its way.
  console.error(failure instanceof NoWindowError ? failure.message : failure);
  process.exit(1);
});
