import { useRef, useState } from 'react';
import type { KitchenDocument, SentOrder } from '../../../../main/services/restaurant/records.ts';
import { call, wasRefused } from '../../../core/calls.ts';
import { type Draft, draftItems } from './draft.ts';

type Answer = SentOrder & { documents: KitchenDocument[] };
type Submission = { table_id: number; guest_count: number; order_id: number | null; send: boolean };

/**
 * What a waiter has picked for a table. An order whose answer got lost, as on a phone between two rooms, may have arrived.
 * So it goes out again as it was, under its key, before what was picked since: else its dishes would be cooked twice.
 */
export function useDraft() {
  const [draft, setDraft] = useState<Draft>([]);
  const underWay = useRef<{ lines: ReadonlySet<number>; request: () => Promise<Answer> } | null>(null);

  async function submit({ order_id, ...submission }: Submission, onAnswer: (answer: Answer) => void) {
    let addsTo = order_id;
    let left = draft;
    while (left.length > 0) {
      underWay.current ??= {
        lines: new Set(left.map((line) => line.key)),
        request: requestFor({ ...submission, order_id: addsTo }, left),
      };
      const { lines, request } = underWay.current;
      const mark = (sent: boolean) =>
        setDraft((now) => now.map((line) => (lines.has(line.key) ? { ...line, sent } : line)));
      mark(true);
      let answer: Answer;
      try {
        answer = await request();
      } catch (refusal) {
        if (wasRefused(refusal)) {
          underWay.current = null;
          mark(false);
        }
        throw refusal;
      }
      underWay.current = null;
      addsTo = answer.order.id;
      left = left.filter((line) => !lines.has(line.key));
      // What was picked meanwhile stays for the next round.
      setDraft((now) => now.filter((line) => !lines.has(line.key)));
      onAnswer(answer);
    }
  }

  return { draft, setDraft, submit };
}

function requestFor({ order_id, table_id, guest_count, send }: Submission, draft: Draft) {
  const order = { items: draftItems(draft), send, keep_held: true, request_key: crypto.randomUUID() };
  return (): Promise<Answer> =>
    order_id === null
      ? call('waiter.createOrder', { table_id, guest_count, ...order })
      : call('waiter.addToOrder', { order_id, ...order });
}
