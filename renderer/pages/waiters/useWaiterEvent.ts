import { useEffect } from 'react';
import { onEvent } from '../../core/calls.ts';

/** Reloads when something changed for any waiter, or only for the one named. `reload` must be stable. */
export function useWaiterEvent(reload: () => unknown, userId?: number): void {
  useEffect(
    () =>
      onEvent(
        'event.waiter',
        ({ user_ids }) => (userId === undefined || user_ids.includes(userId)) && reload(),
      ),
    [reload, userId],
  );
}
