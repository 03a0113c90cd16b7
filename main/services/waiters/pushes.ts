import type { ServiceContext } from '../../context.ts';

/** Tells some waiters' screens to look again; it carries no news itself. */
export type WaiterPush = {
  user_ids: number[];
  kind: string;
  table_id: number | null;
  order_id: number | null;
};

const MOST_PUSHES = 500;

let waiting: WaiterPush[] = [];

/** Queues a push; whoever finishes next (a request, a nudge, the order poller) sends it to the windows. */
export function queuePush(push: WaiterPush): void {
  waiting.push(push);
  if (waiting.length > MOST_PUSHES) waiting.shift();
}

export function takePushes(): WaiterPush[] {
  if (waiting.length === 0) return [];
  const taken = waiting;
  waiting = [];
  return taken;
}

/** Queues a push once the open transaction has committed, so that nobody is rung for work that was rolled back. */
export function pushTo(
  ctx: ServiceContext,
  userIds: number[],
  kind: string,
  { table_id = null, order_id = null }: Partial<Pick<WaiterPush, 'table_id' | 'order_id'>> = {},
): void {
  ctx.db.afterCommit(() => queuePush({ user_ids: userIds, kind, table_id, order_id }));
}
