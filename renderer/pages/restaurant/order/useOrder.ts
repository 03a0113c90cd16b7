import { useRef } from 'react';
import type { ChangedOrder, OrderDetail } from '../../../../main/services/restaurant/records.ts';
import { useQuery } from '../../../core/queries.ts';
import { usePrintSlips } from '../../../features/kitchenSlips/index.ts';
import { useAttempt } from '../../../kit/index.ts';

/** Sends one change of the order, which gets the order as it then is. A refusal is a toast of this title. */
export type ChangeOrder = (
  request: (latest: OrderDetail | null) => Promise<ChangedOrder>,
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
  const previous = useRef<Promise<unknown>>(Promise.resolve());
  const change: ChangeOrder = (request, failed) => {
    const done = previous.current.then(() =>
      attempt(
        async () => {
          const { documents = [], ...answer } = await request(latest.current);
          latest.current = answer;
          query.setData(answer);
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
