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
