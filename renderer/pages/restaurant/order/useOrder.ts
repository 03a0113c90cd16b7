import type { OrderDetail } from '../../../../main/services/restaurant/records.ts';
import { useQuery } from '../../../core/queries.ts';
import { useAttempt } from '../../../kit/index.ts';

/** Sends one change of the order. A refusal is a toast of this title. */
export type ChangeOrder = (request: () => Promise<OrderDetail>, failed: string) => Promise<boolean>;

/** One order, kept current. A change shows its own answer at once, so that a quick second press builds on the first. */
export function useOrder(id: number) {
  const query = useQuery('restaurant.getOrder', { id });
  const { attempt } = useAttempt();
  const change: ChangeOrder = (request, failed) =>
    attempt(async () => query.setData(await request()), { failed });
  return { query, order: query.data?.id === id ? query.data : null, change };
}
