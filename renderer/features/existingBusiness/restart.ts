import { call } from '../../core/calls.ts';

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** The main process is restarting on the business's database. A page that outlives it reopens at the sign-in. */
export async function openSignInAfterRestart(): Promise<void> {
  await waitForRestart();
  location.replace(`${location.pathname}#/`);
  location.reload();
}

async function waitForRestart(): Promise<void> {
  await pause(1500);
  for (let tries = 0; tries < 40; tries++) {
    if (await call('app.bootstrap').catch(() => null)) return;
    await pause(1000);
  }
}
