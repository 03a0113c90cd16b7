import { useRef } from 'react';
import type { ChangedOrder, OrderDetail } from '../../../../main/services/restaurant/records.ts';
import { call } from '../../../core/calls.ts';
import { useQuery } from '../../../core/queries.ts';
import { usePrintSlips } from '../../../features/kitchenSlips/index.ts';
import { useAttempt } from '../../../kit/index.ts';

/** Sends one change of the order, which gets the order as it then is. A refusal is a toast of this title. */
export type ChangeOrder = (
  request: (latest: OrderDetail) => Promise<ChangedOrder>,
  failed: string,
) => Promise<boolean>;

/**
 * One order, kept current. Changes are sent one after the other: a quick second press builds on the first, also where
 * answers take long because the main till is reached over Wi-Fi.
 */
export function useOrder(id: number) {
  const query = useQuery('restaurant.getOrder', { id });
  const { attempt } = useAttempt();
  const printSlips = usePrintSlips();
  const order = query.data?.id === id ? query.data : null;
  const latest = useRef(order);
  latest.current = order;
  const shown = useRef(id);
  shown.current = id;
  const previous = useRef<Promise<unknown>>(Promise.resolve());
  const change: ChangeOrder = (request, failed) => {
    const done = previous.current.then(() =>
      attempt(
        async () => {
          // A dish may be tapped while its bill is still loading, and another bill chosen while the dish is on its way.
          const now = latest.current?.id === id ? latest.current : await call('restaurant.getOrder', { id });
          const { documents = [], ...answer } = await request(now);
          if (shown.current === id) {
            latest.current = answer;
            query.setData(answer);
          }
          void printSlips(documents);
        },
        { failed },
      ),
    );
    previous.current = done;
    return done;
  };
  /** Ends once the changes that were asked for until now are in. */
  const changed = () => previous.current;
  return { query, order, change, changed };
}
