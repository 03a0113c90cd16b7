import { CannotStartError } from './host/cannotStart.ts';
import { launch } from './host/launch.ts';

function fail(failure: unknown): void {
  // Told in one line to whoever started the program from a terminal; anything else is a fault and shows its way.
  console.error(failure instanceof CannotStartError ? failure.message : failure);
  process.exit(1);
}

const launched = await launch(process.argv).catch(fail);
if (launched) {
  launched.opening.catch(fail);
  const { startUp } = await import('./host/startUp.ts');
  await startUp(launched).catch(fail);
}
