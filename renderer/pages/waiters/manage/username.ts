import { isPosError } from '../../../core/refusals.ts';

const SHORTEST = 3;
const LONGEST = 60;
const MOST_TRIES = 999;

/**
 * Runs `save` with a username made from the full name. A name with too few Latin letters gets "waiter." and the first
 * number that is free; only the service knows which, since a floor manager may not list the users.
 */
export async function withUsernameFor<Answer>(
  fullName: string,
  save: (username: string) => Promise<Answer>,
): Promise<Answer> {
  const made = fullName
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '.')
    .slice(0, LONGEST);
  if (made.length >= SHORTEST) return save(made);
  for (let number = 1; ; number++) {
    try {
      return await save(`waiter.${number}`);
    } catch (failure) {
      const taken = isPosError(failure) && failure.key === 'errors.auth.username_already_taken';
      if (!taken || number === MOST_TRIES) throw failure;
    }
  }
}
