import { english } from '../../../../shared/i18n/english.ts';
import { AppError } from '../../../errors.ts';
import type { BeforeCount } from '../../inventory/counts/questions.ts';
import type { StoreRun } from '../run.ts';
import type { ImportedSale } from './importOrder.ts';
import type { MappedOrder } from './mapping.ts';
import { tell } from './tell.ts';

/** Whether an order had left the shop by then. Whoever counts before that leaves its goods out. */
export function wasSentBy(moment: string, order: MappedOrder, sale: Pick<ImportedSale, 'sent_at'>): boolean {
  const sent_at = sale.sent_at ?? order.sent_at;
  return sent_at !== null && sent_at <= moment;
}

/**
 * People at a till are asked whether a count has found what they take back. The goods of a parcel were on the shelf once it was paid
 * back in the store, and so a later count has found them. They may have lain there for days before that, and be in an earlier one
 * too: only the shop knows, and is told.
 */
export function takeBackSent<Result>(
  run: StoreRun,
  order: MappedOrder,
  sale: Pick<ImportedSale, 'id' | 'sent_at'>,
  paidBackAt: string,
  take: (said: BeforeCount) => Result,
): Result {
  if (!wasSentBy(paidBackAt, order, sale)) return take({});
  const before_count: Record<string, boolean> = {};
  const names = new Set<string>();
  while (true) {
    try {
      const result = take({ before_count });
      for (const name of names) {
        const message = english('errors.stored.store_order_counted', { number: order.number, name });
        tell(run, order, sale, 'order.counted', message);
      }
      return result;
    } catch (error) {
      if (!(error instanceof AppError) || error.code !== 'before_count') throw error;
      const { asked, name, at } = error.details as { asked: string; name: string; at: string };
      before_count[asked] = at > paidBackAt;
      if (!before_count[asked]) names.add(name);
    }
  }
}
