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
