import type { TradeWorkKind, TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import type { Shop, ShopOptions } from '../shop.ts';

/** How `main/services/tradeWork/everyProvider.test.ts` takes one trade's work through the till. */
export type TradeCase = {
  kind: TradeWorkKind;
  shop: ShopOptions;
  /** The part whose sale closes the work. */
  part: Exclude<TradeWorkPart, 'deposit'>;
  /** What the work comes to at the till, deposits included. */
  total: number;
  /** Whether the work takes deposits. They must be allowed up to half of the total. */
  deposits?: boolean;
  /** The `status` of the work's row once it is paid, and after that sale is voided or returned. */
  statuses: { paid: string; reopened: string };
  /** The work ends with its sale's void or return, and cannot be paid again. */
  endsWithSale?: boolean;
  /** Only a void opens the work again: a return leaves it paid. */
  staysPaidWhenReturned?: boolean;
  /** What came back alone is there again, and charged with the rest. */
  keepsReturned?: boolean;
  /** Makes work that is ready to be charged, and returns its id. The owner's shift is open. */
  create(shop: Shop, customerId: number): Promise<number>;
  /** Changes the price of the open work, where the trade can. */
  reprice?(shop: Shop, id: number): Promise<unknown>;
  /** Cancels the open work. `refund` says whether its deposits go back in cash or are kept. */
  cancel?(shop: Shop, id: number, refund: boolean): Promise<unknown>;
};
