import { currentT } from './language.ts';
import { isPosError } from './refusals.ts';

/** Sends a PIN, password or code. After several wrong ones the next has to wait: `say` then gets the reason each second. */
export async function trySecret<Answer>(
  send: () => Promise<Answer>,
  say: (reason: string) => void,
): Promise<Answer> {
  for (;;) {
    try {
      return await send();
    } catch (failure) {
      const until = Date.now() + waitBefore(failure);
      if (until <= Date.now()) throw failure;
      for (let left = until - Date.now(); left > 0; left = until - Date.now()) {
        say(currentT().t('errors.auth.too_many_tries', { seconds: String(Math.ceil(left / 1000)) }));
        await new Promise((resolve) => setTimeout(resolve, Math.min(left, 1000)));
      }
    }
  }
}

function waitBefore(failure: unknown): number {
  if (!isPosError(failure) || failure.code !== 'too_many_attempts') return 0;
  return (failure.details as { wait_ms?: number } | undefined)?.wait_ms ?? 0;
}
