/*
 * Maps the path of each settings section to a function that loads its component and to the label
 * keys a search can lead to. Each `screen` wraps a dynamic `import()`, so a section's code is
 * fetched when its function is called, not when this table is. Keys are written out by hand
 * because they can't be worked out from the path: `language` also lists `settings.region.*`, and
 * `business` borrows `onboarding.business.*`. The record type demands an entry for every
 * `SectionPath`, so a new section without a screen fails the type check. Order carries no meaning
 * here.
 */
import type { MessageKey } from '../../../shared/i18n/keys.ts';
import type { AppState } from '../../core/app.ts';
import type { PageModule } from '../../core/pages.ts';
import type { SectionPath } from '../../features/settings/index.ts';

/**
 * An entry needs only `screen`; `devices`, `deleted` and `approvals` give no label keys, so they
 * have no single setting to lead to. Keep `settings` in step with the component by hand: the type
 * proves that a key exists, not that the section still shows it. `showsSettings` is for settings
 * that depend on state. For `ai-assistant` it needs both `consented_at` and the `ai_intelligence`
 * module: with consent given but the module off, the result is false. Absent `settings` or
 * `modules` also give false, not an error.
 */
export type SectionScreen = {
  /** The section draws its own cards; its component is the file's default export. */
  screen: () => Promise<PageModule>;
  /** The labels of its settings, as it shows them: the search leads to each. */
  settings?: readonly MessageKey[];
  /** Whether the section shows them yet. */
  showsSettings?: (app: Pick<AppState, 'settings' | 'modules'>) => boolean;
};

/** The screens of the sections, in any order. */
// biome-ignore format: one section a line, so that additions never meet
export const SECTION_SCREENS: Record<SectionPath, SectionScreen> = {
  translations: { screen: () => import('./translations/TranslationSettings.tsx'), settings: ['translations.add_language', 'translations.export_csv', 'translations.export_json', 'translations.import'] },
  branches: { screen: () => import('./branches/BranchSettings.tsx'), settings: ['settings.branches.warehouses.title', 'settings.branches.warehouses.enabled', 'settings.branches.issuing.enabled', 'settings.branches.issuing.approval', 'settings.branches.issuing.departments'] },
  'sign-in': { screen: () => import('./signIn/SignInScreenSettings.tsx'), settings: ['settings.sign_in.follow_supplier', 'settings.sign_in.per_screen', 'settings.sign_in.media', 'settings.sign_in.overlay_colour', 'settings.sign_in.logo_position', 'settings.sign_in.headline', 'settings.sign_in.captions', 'settings.sign_in.footer', 'settings.sign_in.language_switch'] },
  dashboard: { screen: () => import('../dashboard/settings/DashboardSettings.tsx'), settings: ['settings.dashboard.live', 'settings.dashboard.how_often', 'settings.dashboard.on_change', 'settings.dashboard.pause_hidden', 'settings.dashboard.opens_on', 'settings.dashboard.offered', 'settings.dashboard.allow_custom', 'settings.dashboard.layouts_title'] },
  sound: { screen: () => import('./look/SoundSettings.tsx'), settings: ['settings.sound.play_sounds', 'settings.sound.pack_title', 'settings.sound.cue.transaction', 'settings.sound.cue.press', 'settings.sound.cue.scan', 'settings.sound.cue.drawer', 'settings.sound.cue.notification', 'settings.sound.animate', 'settings.sound.press_effects'] },
  branding: { screen: () => import('./look/BrandingSettings.tsx'), settings: ['settings.branding.logo', 'settings.branding.logo_dark', 'settings.branding.show_on_login', 'settings.branding.show_on_header', 'settings.branding.show_on_receipt', 'settings.branding.show_on_reports', 'settings.branding.colours_source'] },
  appearance: { screen: () => import('./look/AppearanceSettings.tsx'), settings: ['settings.appearance.theme', 'settings.appearance.style', 'settings.appearance.font', 'settings.appearance.density', 'settings.appearance.touch_mode', 'settings.appearance.show_shortcuts', 'settings.appearance.export_logs'] },
  language: { screen: () => import('./language/LanguageSettings.tsx'), settings: ['settings.language.business', 'settings.language.documents', 'settings.language.yours', 'settings.region.currency', 'settings.region.symbol', 'settings.region.decimals', 'settings.region.format', 'settings.region.time_zone'] },
  numbering: { screen: () => import('./business/NumberingSettings.tsx'), settings: ['settings.numbering.column.prefix', 'settings.numbering.column.digits', 'settings.numbering.restart_yearly', 'settings.numbering.doc.sale', 'settings.numbering.doc.invoice', 'settings.numbering.doc.purchase_order'] },
  modules: { screen: () => import('./business/FeatureSettings.tsx'), settings: ['settings.business_types.title', 'settings.business_types.add_label'] },
  business: { screen: () => import('./business/BusinessSettings.tsx'), settings: ['settings.business.name', 'settings.business.type', 'onboarding.business.phone', 'onboarding.business.email', 'onboarding.business.address', 'onboarding.business.country', 'settings.business.updates', 'settings.business.installed_version', 'settings.business.check_updates'] },
  'ai-assistant': { screen: () => import('../assistant/settings/AiSettings.tsx'), settings: ['ai.settings.parts.title', 'ai.settings.part.brief', 'ai.settings.part.anomalies', 'ai.settings.findings.holidays', 'ai.settings.drafts.title'], showsSettings: ({ settings, modules }) => Boolean(settings?.ai.consented_at && modules?.ai_intelligence) },
  connection: { screen: () => import('../link/ConnectionSettings.tsx'), settings: ['settings.lan.mode_label', 'settings.lan.name'] },
  sync: { screen: () => import('../sync/SyncSettings.tsx'), settings: ['settings.sync.server_address', 'settings.sync.interval', 'settings.sync.queue_title'] },
  backup: { screen: () => import('../backups/BackupSettings.tsx'), settings: ['settings.backup.enabled', 'settings.backup.time_of_day', 'settings.backup.keep', 'settings.backup.folder', 'settings.backup.cloud.toggle', 'settings.backup.cloud.title', 'settings.backup.available_title'] },
  platform: { screen: () => import('../platform/PlatformSettings.tsx'), settings: ['settings.platform.in_use_title', 'settings.platform.who_title'] },
  devices: { screen: () => import('../platform/OtherDevicesSettings.tsx') },
  deleted: { screen: () => import('../recycleBin/DeletedRecords.tsx') },
  'data-reset': { screen: () => import('../dataReset/DataResetSettings.tsx') },
  accounting: { screen: () => import('../ledger/AccountingSettings.tsx'), settings: ['settings.accounting.mapping_title', 'settings.accounting.chart_title'] },
  qr: { screen: () => import('../restaurant/qr/QrOrderingSettings.tsx'), settings: ['settings.qr.enabled', 'settings.qr.base_url', 'settings.qr.poll', 'settings.qr.instruction', 'settings.qr.auto_accept', 'settings.qr.print_cards'] },
  stations: { screen: () => import('../restaurant/kitchen/StationSettings.tsx'), settings: ['settings.stations.sharing_toggle', 'settings.stations.queue_mode', 'settings.stations.add'] },
  approvals: { screen: () => import('../approvals/ApprovalWorkflowSettings.tsx') },
  fashion: { screen: () => import('../fashionSettings/FashionSettings.tsx'), settings: ['settings.fashion.makes_title', 'settings.fashion.measure_in', 'settings.fashion.deposit_percent', 'settings.fashion.cancellation_keep', 'settings.fashion.express_surcharge', 'settings.fashion.rush_surcharge', 'settings.fashion.warranty_days', 'settings.fashion.pickup_requires_balance', 'settings.fashion.closes', 'settings.fashion.pay_model', 'settings.fashion.at_risk_hours', 'settings.fashion.remeasure_months', 'settings.fashion.overhead', 'settings.fashion.target_margin', 'settings.fashion.stages_title', 'settings.fashion.uncollected_days', 'settings.fashion.storage_fee_per_day', 'settings.fashion.messaging'] },
  production: { screen: () => import('../fashionSettings/ProductionSettings.tsx'), settings: ['settings.fashion.overhead', 'settings.fashion.target_margin', 'settings.fashion.cancellation_keep'] },
  'fashion-reminders': { screen: () => import('../fashionSettings/FashionReminders.tsx'), settings: ['settings.fashion_reminders.digest_title', 'settings.fashion_reminders.broadcast_title'] },
  'custom-fields': { screen: () => import('../customFields/CustomFieldSettings.tsx'), settings: ['settings.custom_fields.records'] },
  security: { screen: () => import('../users/SecuritySettings.tsx'), settings: ['settings.security.everyone_after', 'settings.security.managers_after', 'settings.security.biometric_allow'] },
  supervisors: { screen: () => import('../users/SupervisorSettings.tsx') },
  pos: { screen: () => import('./till/PosSettings.tsx'), settings: ['settings.pos.display.title', 'settings.pos.till_layout', 'settings.pos.show_tiles', 'settings.pos.tile_size', 'settings.pos.show_brands', 'settings.pos.colour_by_category', 'settings.pos.colourful_buttons', 'settings.pos.negative_stock', 'settings.pos.require_customer', 'settings.pos.drawer_on_cash', 'settings.pos.quick_cash', 'settings.pos.scale_labels', 'settings.pos.shift_difference', 'settings.pos.currencies', 'settings.pos.count_approval', 'settings.pos.loyalty', 'settings.display.mode', 'settings.display.idle', 'settings.display.slide', 'settings.display.media'] },
  payments: { screen: () => import('./payments/PaymentSettings.tsx'), settings: ['settings.payments.methods.title', 'settings.payments.taxes.title', 'settings.payments.pricing.inclusive'] },
  receipt: { screen: () => import('./receipt/ReceiptSettings.tsx'), settings: ['settings.receipt.header', 'settings.receipt.footer', 'settings.receipt.extra_lines', 'settings.receipt.address', 'settings.receipt.tax_id', 'settings.receipt.logo', 'settings.receipt.paper.size', 'settings.receipt.printer', 'settings.receipt.characters', 'settings.receipt.feed_lines', 'settings.receipt.cut', 'settings.receipt.drawer_after_print', 'settings.receipt.auto_print', 'settings.receipt.auto_send', 'settings.receipt.copies', 'settings.receipt.tax.lines', 'settings.receipt.tax.inclusive', 'settings.receipt_config.font_label', 'settings.receipt_config.size_label', 'settings.receipt_config.spacing_label', 'settings.receipt_config.dpi_label', 'settings.receipt_config.printable_label', 'settings.receipt_config.logo_size_label', 'settings.receipt_config.margins_label', 'settings.receipt_config.elements_title', 'settings.receipt_layouts.receipt_design', 'settings.receipt_layouts.code_title'] },
  paper: { screen: () => import('./PaperLayoutSettings.tsx'), settings: ['settings.paper.document.kitchen', 'settings.paper.document.service', 'settings.paper.document.shift', 'settings.paper.document.invoice', 'settings.paper.document.stock_issue', 'settings.paper.document.fashion'] },
  printers: { screen: () => import('../printing/PrinterSettings.tsx'), settings: ['settings.printers.add'] },
  printing: { screen: () => import('../printing/PrintRoutingSettings.tsx'), settings: ['settings.printing.log.title'] },
  notifications: { screen: () => import('../notifications/NotificationSettings.tsx'), settings: ['settings.notifications.events_title', 'settings.notifications.who_title', 'settings.notifications.retry_every', 'settings.notifications.dedupe', 'settings.notifications.email_smtp', 'settings.notifications.whatsapp_enable', 'settings.notifications.sms_enable', 'settings.notifications.test_title', 'settings.notifications.schedules_title', 'settings.notifications.outbox_title'] },
  waiters: { screen: () => import('../waiters/WaiterSettingsPanel.tsx'), settings: ['restaurant.waiters.set.restrict', 'restaurant.waiters.set.claim', 'restaurant.waiters.set.ready', 'restaurant.waiters.set.stale', 'restaurant.waiters.set.nudge_auto', 'restaurant.waiters.set.ring_sound', 'restaurant.waiters.set.ring_vibrate'] },
  'online-store': { screen: () => import('../onlineStore/OnlineStoreSettings.tsx'), settings: ['settings.online_store.receiver.title'] },
  webhooks: { screen: () => import('../webhooks/WebhookSettings.tsx'), settings: ['settings.webhooks.add'] },
  credit: { screen: () => import('../customers/CreditSettings.tsx'), settings: ['settings.credit.allow', 'settings.credit.terms', 'settings.credit.reminders_on', 'settings.credit.quiet_start', 'settings.credit.email_body', 'settings.credit.sms_body'] },
};
