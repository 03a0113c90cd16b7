export type CustomerDisplayMedium = {
  readonly path: string;
  readonly kind: 'image' | 'video';
  readonly name?: string;
};

/** The second screen, which faces the customer. */
export type CustomerDisplaySettings = {
  /** The sale as it grows, or a live picture of the till's own screen. */
  readonly mode: 'transaction' | 'mirror';
  /** How long nothing must happen before the slide show starts; 0 never starts it. */
  readonly idle_seconds: number;
  readonly slide_seconds: number;
  readonly media: readonly CustomerDisplayMedium[];
};

export const DEFAULT_CUSTOMER_DISPLAY: CustomerDisplaySettings = {
  mode: 'transaction',
  idle_seconds: 60,
  slide_seconds: 8,
  media: [],
};

export type CustomerDisplayLine = { name: string; quantity: number; discount?: number; total: number };

/** What the till sends to the display. Amounts are in minor units. */
export type CustomerDisplayState = {
  state: 'idle' | 'cart' | 'paid';
  customer?: string | null;
  lines?: CustomerDisplayLine[];
  /** What the customer saves on the whole sale. */
  discount?: number;
  tax?: number;
  total?: number;
  /** Deposits, lay-by money and part payments, which leave less to pay. */
  paid_earlier?: number;
  paid?: number;
  change?: number;
  /** The cashier practises: nothing here is sold. */
  practice?: boolean;
};

/** Nothing is going on. A paid sale is never quiet: its thanks stay until the till sends something else. */
export function isQuiet({ state, lines }: CustomerDisplayState): boolean {
  return state === 'idle' || (state === 'cart' && !lines?.length);
}
