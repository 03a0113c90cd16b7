import { CannotStartError } from './host/cannotStart.ts';
import { launch } from './host/launch.ts';

let failing: Promise<void> | undefined;

/** The same failure may arrive twice: from the window on its way, and from what waited for it. */
function fail(failure: unknown): Promise<void> {
  failing ??= tell(failure).finally(() => process.exit(1));
  return failing;
}

async function tell(failure: unknown): Promise<void> {
  // Told in one line to whoever started the program from a terminal; anything else is a fault and shows its way.
  console.error(failure instanceof CannotStartError ? failure.message : failure);
  const { tellCannotStart } = await import('./host/tellCannotStart.ts');
  // Without a screen or a browser the terminal is all there is.
  await tellCannotStart(failure, process.argv).catch(() => {});
}

const launched = await launch(process.argv).catch(fail);
if (launched) {
  launched.opening.catch(fail);
  const { startUp } = await import('./host/startUp.ts');
  await startUp(launched).catch(fail);
}
