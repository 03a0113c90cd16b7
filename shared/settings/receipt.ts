/*
 * Gives the shape of the receipt settings and their starting values. The lists of paper sizes,
 * sending channels and tax displays are constants from which the field types are derived, so a new
 * choice is added to its list. The layout is kept as a partial choice, apart from the full design
 * types of the printing module.
 */
import { english } from '../i18n/english.ts';
import {
  DEFAULT_RECEIPT_CODE,
  type ReceiptCode,
  type ReceiptDesign,
  type ReceiptLayout,
} from '../printing/receiptLayout.ts';

/** A roll by its width in millimetres, or a sheet. */
export const PAPER_SIZES = [58, 80, 'a4', 'a5', 'letter'] as const;
/**
 * Rolls are numbers and sheets are text, so the text '80' is not the roll 80.
 */
export type PaperSize = (typeof PAPER_SIZES)[number];

export const RECEIPT_SEND_CHANNELS = ['either', 'whatsapp', 'email', 'both'] as const;
export const TAX_DISPLAYS = ['summary', 'breakdown', 'none'] as const;

/** What the shop chose of its receipt's layout; the rest follows from the paper. */
export type SavedReceiptLayout = Partial<Omit<ReceiptLayout, 'margins'>> & {
  /**
   * Partial reaches only one level down, so margins are taken out and made partial again; a shop
   * can then save one margin without the others.
   */
  readonly margins?: Partial<ReceiptLayout['margins']>;
};

export type ReceiptSettings = Readonly<{
  header: string;
  footer: string;
  /** Empty prints the organisation's, as do the next two. */
  address: string;
  phone: string;
  tax_id: string;
  logo_path: string | null;
  show_logo: boolean;
  show_tax_id: boolean;
  show_cashier: boolean;
  paper_width: PaperSize;
  printer_profile_id: number | null;
  auto_print: boolean;
  copies: number;
  characters_per_line: number;
  cut_after_print: boolean;
  open_drawer_after_print: boolean;
  feed_lines: number;
  tax_display: (typeof TAX_DISPLAYS)[number];
  print_tax_inclusive: boolean;
  extra_lines: readonly string[];
  design: ReceiptDesign;
  code: ReceiptCode;
  auto_send: Readonly<{ enabled: boolean; channel: (typeof RECEIPT_SEND_CHANNELS)[number] }>;
  /** Absent until the shop saves one. */
  layout?: SavedReceiptLayout;
}>;

/**
 * Header and footer are looked up once, when this module loads. Layout is left out, so it reads as
 * undefined here.
 */
export const DEFAULT_RECEIPT_SETTINGS: ReceiptSettings = {
  header: english('settings.starting_text.thanks'),
  footer: english('settings.starting_text.no_returns'),
  address: '',
  phone: '',
  tax_id: '',
  logo_path: null,
  show_logo: true,
  show_tax_id: true,
  show_cashier: true,
  paper_width: 80,
  printer_profile_id: null,
  auto_print: false,
  copies: 1,
  characters_per_line: 48,
  cut_after_print: true,
  open_drawer_after_print: false,
  feed_lines: 3,
  tax_display: 'summary',
  print_tax_inclusive: false,
  extra_lines: [],
  design: 'classic',
  code: DEFAULT_RECEIPT_CODE,
  auto_send: { enabled: false, channel: 'either' },
};
