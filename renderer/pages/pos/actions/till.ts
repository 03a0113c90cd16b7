import { createStore, type StoreApi } from 'zustand';

import type { ShiftReport } from '../../../../main/services/cash/records.ts';
import type { KitchenDocument } from '../../../../main/services/restaurant/records.ts';
import type { HeldSaleRow, TillCheckoutResult } from '../../../../main/services/sales/records.ts';
import type { TradeWorkItem } from '../../../../main/services/tradeWork/records.ts';
import type { AppState } from '../../../core/app.ts';
import type { AuthorizationRequest } from '../../../core/approval.ts';
import type { CallOnce, call } from '../../../core/calls.ts';
import { errorCode, failureNotice } from '../../../core/refusals.ts';
import type { useWhichDrawer } from '../../../features/cash/index.ts';
import type { CustomFieldFormState } from '../../../features/customFields/index.ts';
import type { ConfirmOptions, ToastMessage } from '../../../kit/index.ts';
import type { CueName } from '../../../theme/sound/cues.ts';
import type { Item } from '../sale/lines.ts';
import { NO_PRICE_RULES, type PricedSale, type PriceRules, priceSale } from '../sale/pricing.ts';
import { EMPTY_SALE, quantitiesIn, type Sale, type SaleCustomer } from '../sale/sale.ts';
import type { TillTender } from '../sale/tenders.ts';

/**
 * The till's store. The files beside this one are its actions: plain functions that take the till first and reach
 * the outside only through its host, so they run in tests without a window.
 */

export type DoneSale = {
  result: TillCheckoutResult;
  customer: SaleCustomer | null;
  printed: boolean;
  tenders: readonly TillTender[];
  /** An earlier attempt, whose answer got lost, had already made the sale. The cart may have changed since. */
  earlier: { mismatch: CartMismatch | null } | null;
};

export type CartMismatch = { cartTotal: number; notCharged: readonly string[] };

export type OpenSheet =
  | {
      kind:
        | 'pay'
        | 'customer'
        | 'held'
        | 'recent'
        | 'tables'
        | 'line'
        | 'qty'
        | 'price'
        | 'note'
        | 'lineModifiers';
    }
  /** `delivering` while somebody types where the goods go. */
  | { kind: 'done'; done: DoneSale; delivering?: boolean }
  | { kind: 'discount'; target: 'line' | 'order' }
  /** `next` is what the cashier was about to do: it happens once the shift is open. */
  | { kind: 'register'; mode: 'open' | 'summary'; next?: () => unknown }
  | { kind: 'shiftClosed'; report: ShiftReport }
  /** A booking or pre-order that is chosen takes the place of the product `insteadOf`, which was rung up like any other. */
  | { kind: 'work'; found: TradeWorkItem | null; search?: string; insteadOf?: number }
  | { kind: 'options' | 'serials' | 'modifiers'; item: Item }
  | { kind: 'lineSerials'; lineKey: string }
  /** Without a held sale, the cart is laid by. */
  | { kind: 'layby'; held: HeldSaleRow | null };

export type PaymentSummary = {
  total: number;
  prepaid: number;
  tenders: readonly TillTender[];
  customer: string | null;
  printByDefault: boolean;
  canPrint: boolean;
};

export type PaymentDecision = { print: boolean };

export type TillState = {
  sale: Sale;
  rules: PriceRules;
  /** Follows `sale` and `rules`. */
  priced: PricedSale;
  /** Undefined until it is known. */
  shift: ShiftReport | null | undefined;
  /** The shift and the modifier menu have arrived. Scans wait for it. */
  ready: boolean;
  /** What the cashier had left in the cart is in it again. Work and quotes from a link wait for that. */
  cartIsBack: boolean;
  sheet: OpenSheet | null;
  /** The part payments that were taken for this cart. */
  tenders: readonly TillTender[];
  confirmation: { summary: PaymentSummary; decide(decision: PaymentDecision | null): void } | null;
  /** An action is under way, from its first question to its last request. Only one runs at a time. */
  busy: boolean;
};

export type TillHost = {
  app(): Pick<AppState, 'can' | 'moduleOn' | 'saleT' | 'settings' | 'payment_methods' | 'training'>;
  call: typeof call;
  sendOnce: CallOnce;
  notify(message: ToastMessage): void;
  playCue(cue: CueName): void;
  confirm(options: ConfirmOptions): Promise<boolean>;
  authorize(request: AuthorizationRequest): Promise<number | null>;
  askingDrawer: ReturnType<typeof useWhichDrawer>['askingDrawer'];
  navigate(path: string): void;
  hasModifiers(productId: number): boolean;
  previewSlips(slips: readonly KitchenDocument[]): void;
};

export type Till = StoreApi<TillState> & {
  host: TillHost;
  /** The search box's text. A store of its own, since a scanner types into it faster than the till could be checked. */
  search: StoreApi<string>;
  /** How many of each product the tiles show. It follows the cart once the new line has been painted. */
  tileCounts: StoreApi<ReadonlyMap<number, number>>;
  /** Scans, and taps that came behind them, which are not in the cart yet. */
  queue: { length: number; last: Promise<void> };
  /** Set by the form of the sale's custom fields. */
  saleFields: Pick<CustomFieldFormState, 'validate' | 'payload' | 'takeError'> | null;
  /** A dialog waits for the cashier's answer. */
  asking: boolean;
};

export function createTill(host: TillHost, orderType: string | null = null): Till {
  const sale = { ...EMPTY_SALE, orderType };
  const store = createStore<TillState>(() => ({
    sale,
    rules: NO_PRICE_RULES,
    priced: priceSale(sale, NO_PRICE_RULES),
    shift: undefined,
    ready: false,
    cartIsBack: false,
    sheet: null,
    tenders: [],
    confirmation: null,
    busy: false,
  }));
  return {
    ...store,
    host,
    search: createStore(() => ''),
    tileCounts: createStore(() => quantitiesIn(sale)),
    queue: { length: 0, last: Promise.resolve() },
    saleFields: null,
    asking: false,
  };
}

export function changeSale(till: Till, change: (sale: Sale) => Sale, newRules?: PriceRules): void {
  till.setState((state) => {
    const sale = change(state.sale);
    const rules = newRules ?? state.rules;
    // Part payments last as long as their cart.
    const tenders = sale.serial === state.sale.serial ? state.tenders : [];
    return { sale, rules, tenders, priced: priceSale(sale, rules) };
  });
}

/** The quantity on the keypad still waits for an item, but whoever types one now means another. */
export function noteQuantityTried(till: Till): void {
  if (till.getState().sale.typedQuantity) changeSale(till, (sale) => ({ ...sale, quantityTried: true }));
}

export function openSheet(till: Till, sheet: OpenSheet): void {
  till.setState({ sheet });
}

export function closeSheet(till: Till): void {
  till.setState({ sheet: null });
}

/** Runs an action unless another is under way, which makes a double press harmless. A failure gets this title. */
export async function run(till: Till, failureTitle: string, action: () => Promise<unknown>): Promise<void> {
  if (till.getState().busy) return;
  till.setState({ busy: true });
  try {
    await action();
  } catch (failure) {
    reportFailure(till, failureTitle, failure);
  } finally {
    till.setState({ busy: false });
  }
}

export function reportFailure(till: Till, title: string, failure: unknown): void {
  // The message says that the next try makes a new sale.
  if (errorCode(failure) === 'held_sale_gone') changeSale(till, (sale) => ({ ...sale, held: null }));
  till.host.notify(failureNotice(title, failure));
}

export function warn(till: Till, title: string, body?: string): void {
  till.host.playCue('error');
  till.host.notify({ title, body, level: 'warning' });
}

/** Waits for the answer of a dialog. Scans are turned away meanwhile. */
export async function answerTo<Answer>(till: Till, question: Promise<Answer>): Promise<Answer> {
  till.asking = true;
  try {
    return await question;
  } finally {
    till.asking = false;
  }
}

export function ask(till: Till, options: ConfirmOptions): Promise<boolean> {
  return answerTo(till, till.host.confirm(options));
}

export function until(till: Till, reached: (state: TillState) => boolean): Promise<void> {
  return new Promise((resolve) => {
    if (reached(till.getState())) return resolve();
    const stop = till.subscribe((state) => {
      if (!reached(state)) return;
      stop();
      resolve();
    });
  });
}
