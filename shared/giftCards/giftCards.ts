/** A gift card is spent over many sales and can be topped up; a voucher is spent in one go. */
export const CARD_KINDS = ['gift', 'voucher'] as const;
export type CardKind = (typeof CARD_KINDS)[number];

export const DEFAULT_PREFIX: Record<CardKind, string> = { gift: 'GC', voucher: 'VCH' };

/** Whoever knows a whole code can spend its card, so papers and the books only say how it ends. */
export const shortCode = (code: string) => `…${code.slice(-4)}`;

/** The answer to a much larger batch would be too long to store for a repeated request key. */
export const MAX_BATCH = 1000;

/** A code prefix has at most eight capital letters and digits. */
export function cleanPrefix(typed: string): string {
  return typed
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 8);
}
