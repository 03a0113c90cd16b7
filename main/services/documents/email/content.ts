import type { Translator } from '../../../../shared/i18n/translator.ts';

/** What an e-mail says. All its texts are plain text; the renderer escapes them. */
export type EmailSpec = {
  brand: EmailBrand;
  t?: Translator | null;
  tone?: EmailTone;
  /** The line that mail programs show beside the subject. */
  preheader?: string | null;
  /** A short label above the headline. */
  eyebrow?: string | null;
  headline: string;
  intro?: readonly string[];
  /** One figure, shown large. */
  summary?: { label: string; value: string; caption?: string | null } | null;
  blocks?: readonly EmailBlock[];
  closing?: readonly string[];
  /** Why the reader gets this e-mail. */
  reason?: string | null;
  /** Whether the footer gets the place for an opt-out link. */
  unsubscribe?: boolean;
};

export type EmailTone = 'success' | 'warning' | 'error' | 'info' | 'neutral';

export type EmailBrand = {
  name: string;
  address?: string | null;
  phone?: string | null;
  email?: string | null;
  tax_id?: string | null;
  /** Used only if it is an https address. */
  logo_url?: string | null;
};

export type EmailFact = readonly [label: string, value: string];
export type EmailTable = {
  columns: readonly { label: string; align?: 'start' | 'center' | 'end' }[];
  rows: readonly { cells: readonly string[]; note?: string | null }[];
};
export type EmailTotal = { label: string; value: string; strong?: boolean };

/** Its parts are shown in this order. */
export type EmailBlock = {
  title?: string | null;
  facts?: readonly EmailFact[];
  table?: EmailTable;
  totals?: readonly EmailTotal[];
  paragraphs?: readonly string[];
};

/** The footer's lines under the business name. `ltr` keeps a phone number's groups in order in right-to-left text. */
export function footerLines(
  { address, phone, email, tax_id }: EmailBrand,
  t: Translator,
  ltr = (text: string) => text,
): string[] {
  const contact = [address, phone?.trim() && ltr(phone.trim()), email]
    .flatMap((detail) => detail?.trim() || [])
    .join(' · ');
  const id = tax_id?.trim();
  return [contact, id && t.t('printing.receipt.tax_id', { id })].flatMap((line) => line || []);
}
