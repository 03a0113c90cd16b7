import type { MessageKey } from '../../../shared/i18n/keys.ts';
import type { PageModule } from '../../core/pages.ts';
import type { SectionPath } from './sections.ts';

export type SectionScreen = {
  path: SectionPath;
  /** The section draws its own cards; its component is the file's default export. */
  screen: () => Promise<PageModule>;
  /** The labels of its settings, as it shows them: the search leads to each. */
  settings?: readonly MessageKey[];
  /** Further words under which the section is found, in every language. */
  keywords?: string;
};

/** The screens of the sections, one a line in any order: a section joins the Settings page by its line here. */
// biome-ignore format: one section a line, so that additions never meet
export const SECTION_SCREENS: readonly SectionScreen[] = [
  { path: 'language', screen: () => import('./language/LanguageSettings.tsx'), settings: ['settings.language.business', 'settings.language.documents', 'settings.language.yours', 'settings.region.currency', 'settings.region.symbol', 'settings.region.decimals', 'settings.region.format', 'settings.region.time_zone'], keywords: 'locale country money clock timezone' },
  { path: 'numbering', screen: () => import('./business/NumberingSettings.tsx'), settings: ['settings.numbering.column.prefix', 'settings.numbering.column.digits', 'settings.numbering.restart_yearly', 'settings.numbering.doc.sale', 'settings.numbering.doc.invoice', 'settings.numbering.doc.purchase_order'], keywords: 'sequence series counter reference number' },
  { path: 'modules', screen: () => import('./business/FeatureSettings.tsx'), settings: ['settings.business_types.title', 'settings.business_types.add_label'], keywords: 'features enable disable switch on off trade' },
  { path: 'business', screen: () => import('./business/BusinessSettings.tsx'), settings: ['settings.business.name', 'settings.business.type', 'settings.business.updates', 'settings.business.installed_version', 'settings.business.check_updates'], keywords: 'shop store company trade version upgrade beta' },
  { path: 'accounting', screen: () => import('../ledger/AccountingSettings.tsx'), settings: ['settings.accounting.mapping_title', 'settings.accounting.chart_title'], keywords: 'ledger mapping posting accounts bookkeeping' },
  { path: 'pos', screen: () => import('./till/PosSettings.tsx'), settings: ['settings.pos.display.title', 'settings.pos.till_layout', 'settings.pos.show_tiles', 'settings.pos.tile_size', 'settings.pos.show_brands', 'settings.pos.colour_by_category', 'settings.pos.colourful_buttons', 'settings.pos.negative_stock', 'settings.pos.require_customer', 'settings.pos.drawer_on_cash', 'settings.pos.quick_cash', 'settings.pos.scale_labels', 'settings.pos.shift_difference', 'settings.pos.currencies', 'settings.pos.count_approval', 'settings.pos.loyalty', 'settings.display.mode', 'settings.display.idle', 'settings.display.slide', 'settings.display.media'], keywords: 'till register checkout cash drawer barcode second screen screensaver exchange rate' },
  { path: 'payments', screen: () => import('./payments/PaymentSettings.tsx'), settings: ['settings.payments.methods.title', 'settings.payments.taxes.title', 'settings.payments.pricing.inclusive'], keywords: 'tender cash card vat gst' },
  { path: 'receipt', screen: () => import('./receipt/ReceiptSettings.tsx'), settings: ['settings.receipt.header', 'settings.receipt.footer', 'settings.receipt.extra_lines', 'settings.receipt.address', 'settings.receipt.tax_id', 'settings.receipt.logo', 'settings.receipt.paper.size', 'settings.receipt.printer', 'settings.receipt.characters', 'settings.receipt.feed_lines', 'settings.receipt.cut', 'settings.receipt.drawer_after_print', 'settings.receipt.auto_print', 'settings.receipt.auto_send', 'settings.receipt.copies', 'settings.receipt.tax.lines', 'settings.receipt.tax.inclusive', 'settings.receipt_config.font_label', 'settings.receipt_config.size_label', 'settings.receipt_config.spacing_label', 'settings.receipt_config.dpi_label', 'settings.receipt_config.printable_label', 'settings.receipt_config.logo_size_label', 'settings.receipt_config.margins_label', 'settings.receipt_config.elements_title', 'settings.receipt_layouts.receipt_design', 'settings.receipt_layouts.code_title'], keywords: 'slip thermal roll designer vat' },
  { path: 'paper', screen: () => import('./PaperLayoutSettings.tsx'), settings: ['settings.paper.document.kitchen', 'settings.paper.document.service', 'settings.paper.document.shift', 'settings.paper.document.invoice', 'settings.paper.document.stock_issue', 'settings.paper.document.fashion'], keywords: 'a4 a5 letter roll size invoice' },
  { path: 'printers', screen: () => import('../printing/PrinterSettings.tsx'), settings: ['settings.printers.add'], keywords: 'thermal network usb ip kitchen label zebra alignment' },
  { path: 'printing', screen: () => import('../printing/PrintRoutingSettings.tsx'), settings: ['settings.printing.log.title'], keywords: 'route station copies job retry failed' },
  { path: 'appearance', screen: () => import('./AppearanceSettings.tsx'), settings: ['settings.appearance.theme', 'settings.appearance.density', 'settings.appearance.touch_mode', 'settings.appearance.show_shortcuts'], keywords: 'dark light night look' },
  { path: 'notifications', screen: () => import('../notifications/NotificationSettings.tsx'), settings: ['settings.notifications.events_title', 'settings.notifications.who_title', 'settings.notifications.retry_every', 'settings.notifications.dedupe', 'settings.notifications.email_smtp', 'settings.notifications.whatsapp_enable', 'settings.notifications.sms_enable', 'settings.notifications.test_title', 'settings.notifications.outbox_title'], keywords: 'alert email mail smtp sms text message gateway whatsapp tray' },
  { path: 'webhooks', screen: () => import('../webhooks/WebhookSettings.tsx'), settings: ['settings.webhooks.add'], keywords: 'integration api url event callback' },
  { path: 'credit', screen: () => import('../customers/CreditSettings.tsx'), settings: ['settings.credit.allow', 'settings.credit.terms', 'settings.credit.reminders_on', 'settings.credit.quiet_start', 'settings.credit.email_body', 'settings.credit.sms_body'], keywords: 'account owing debt terms overdue due' },
];
