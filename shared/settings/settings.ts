import type { BusinessType } from '../business/businessTypes.ts';
import type { ModuleSwitches } from '../business/modules.ts';
import { DEFAULT_NUMBERING, type NumberingSeries } from '../business/numbering.ts';
import type { StockIssuingSettings } from '../business/stockIssuing.ts';
import { type DashboardSettings, DEFAULT_DASHBOARD_SETTINGS } from '../dashboard/settings.ts';
import { DEFAULT_FASHION_SETTINGS, type FashionSettings } from '../fashion/settings.ts';
import { english } from '../i18n/english.ts';
import type { CustomLanguage } from '../i18n/languages.ts';
import {
  DEFAULT_DOCUMENT_PRINTING,
  type DocumentPaper,
  type PrintedDocument,
} from '../printing/documentPaper.ts';
import { type CreditSettings, DEFAULT_CREDIT_SETTINGS } from '../receivables/credit.ts';
import { DEFAULT_IDLE_MINUTES } from '../users/idle.ts';
import type { ApprovalWorkflows } from './approvals.ts';
import { type BrandingSettings, DEFAULT_BRANDING_SETTINGS } from './branding.ts';
import type { CurrencySettings } from './currencies.ts';
import {
  type AppearanceSettings,
  type BackupSettings,
  DEFAULT_APPEARANCE,
  DEFAULT_BACKUP_SETTINGS,
  DEFAULT_SOUND,
  DEFAULT_SYNC_SETTINGS,
  type SoundSettings,
  type SyncSettings,
  type UpdateChannel,
} from './device.ts';
import { DEFAULT_NOTIFICATION_SETTINGS, type NotificationSettings } from './notifications.ts';
import { DEFAULT_RECEIPT_SETTINGS, type ReceiptSettings } from './receipt.ts';
import { DEFAULT_TILL_SETTINGS, type TillSettings } from './till.ts';

export type LoyaltySettings = Readonly<{
  enabled: boolean;
  /** Points earned per whole currency unit spent. */
  points_per_currency_unit: number;
  /** Minor units that one point is worth. */
  redemption_value: number;
}>;

export type ShiftSettings = Readonly<{
  required: boolean;
  /** Minor units; 0 never asks. */
  require_authorization_above_difference: number;
}>;

export type InventorySettings = Readonly<{
  /** Minor units of stock value; 0 never asks. */
  count_approval_above: number;
  /** Until the business chooses: whether it has more than one active warehouse. */
  warehouses: boolean;
}>;

export type SecuritySettings = Readonly<{
  /** Minutes without input before a person is signed out; 0 never signs out. */
  idle_minutes: number;
  /** The same for managers; 0 gives them everybody's limit. */
  manager_idle_minutes: number;
  biometric_login: boolean;
}>;

/** The owner's recorded consent to the assistant. */
export type AssistantConsent = Readonly<{
  consented_at: string | null;
  consented_by: number | null;
  consented_by_name: string | null;
}>;

export type QrOrderingSettings = Readonly<{
  enabled: boolean;
  /** Without it QR ordering stays off. */
  base_url: string | null;
  poll_seconds: number;
  auto_accept: boolean;
  instruction: string;
}>;

/**
 * Everything that a business and one of its computers are set to. The main process hands out one shared, frozen
 * reading of it: copy what you want to change, and change it with a patch.
 */
export type AppSettings = Readonly<{
  onboarded: boolean;
  business_name: string;
  business_type: BusinessType;
  extra_business_types: readonly BusinessType[];
  currency: string;
  currency_symbol: string;
  /** For writing numbers, money and dates. */
  locale: string;
  language: string;
  /** Empty is the business language. */
  document_language: string;
  custom_languages: readonly CustomLanguage[];
  /** Empty is the computer's own. */
  timezone: string;
  decimal_places: number;
  tax_inclusive_pricing: boolean;
  default_tax_rate_id: number | null;
  receipt: ReceiptSettings;
  documents: Readonly<Record<PrintedDocument, DocumentPaper>>;
  pos: TillSettings;
  /** The owner's own switches, not the modules in force. */
  modules: ModuleSwitches;
  backup: BackupSettings;
  sync: SyncSettings;
  loyalty: LoyaltySettings;
  shifts: ShiftSettings;
  inventory: InventorySettings;
  stock_issuing: StockIssuingSettings;
  security: SecuritySettings;
  ai: AssistantConsent;
  desktop: Readonly<{ close_to_tray: boolean }>;
  fashion: FashionSettings;
  currencies: CurrencySettings;
  checklists: Readonly<{ opening: readonly string[]; closing: readonly string[] }>;
  numbering: Readonly<Record<string, NumberingSeries>>;
  update_channel: UpdateChannel;
  qr_ordering: QrOrderingSettings;
  appearance: AppearanceSettings;
  dashboard: DashboardSettings;
  branding: BrandingSettings;
  sound: SoundSettings;
  notifications: NotificationSettings;
  credit: CreditSettings;
  /** Absent until a workflow is saved. */
  approval_workflows?: ApprovalWorkflows;
}>;

/** The stored defaults: what depends on the business type or its warehouses is worked out on reading. */
export type DefaultSettings = Omit<AppSettings, 'stock_issuing' | 'inventory'> &
  Readonly<{ inventory: Omit<InventorySettings, 'warehouses'> }>;

export const DEFAULT_SETTINGS: DefaultSettings = {
  onboarded: false,
  business_name: 'My Business',
  business_type: 'general',
  extra_business_types: [],
  currency: 'USD',
  currency_symbol: '$',
  locale: 'en',
  language: 'en',
  document_language: '',
  custom_languages: [],
  timezone: '',
  decimal_places: 2,
  tax_inclusive_pricing: false,
  default_tax_rate_id: null,
  receipt: DEFAULT_RECEIPT_SETTINGS,
  documents: DEFAULT_DOCUMENT_PRINTING,
  pos: DEFAULT_TILL_SETTINGS,
  modules: {},
  backup: DEFAULT_BACKUP_SETTINGS,
  sync: DEFAULT_SYNC_SETTINGS,
  loyalty: { enabled: false, points_per_currency_unit: 1, redemption_value: 1 },
  shifts: { required: false, require_authorization_above_difference: 1000 },
  inventory: { count_approval_above: 0 },
  security: { idle_minutes: DEFAULT_IDLE_MINUTES, manager_idle_minutes: 0, biometric_login: false },
  ai: { consented_at: null, consented_by: null, consented_by_name: null },
  desktop: { close_to_tray: true },
  fashion: DEFAULT_FASHION_SETTINGS,
  currencies: { enabled: false, list: [] },
  checklists: {
    opening: [
      english('settings.starting_text.float_counted'),
      english('settings.starting_text.lights_on'),
      english('settings.starting_text.doors_unlocked'),
    ],
    closing: [
      english('settings.starting_text.drawer_locked'),
      english('settings.starting_text.fridges_closed'),
      english('settings.starting_text.alarm_set'),
    ],
  },
  numbering: DEFAULT_NUMBERING,
  update_channel: 'stable',
  qr_ordering: {
    enabled: false,
    base_url: null,
    poll_seconds: 30,
    auto_accept: false,
    instruction: english('settings.starting_text.scan_menu'),
  },
  appearance: DEFAULT_APPEARANCE,
  dashboard: DEFAULT_DASHBOARD_SETTINGS,
  branding: DEFAULT_BRANDING_SETTINGS,
  sound: DEFAULT_SOUND,
  notifications: DEFAULT_NOTIFICATION_SETTINGS,
  credit: DEFAULT_CREDIT_SETTINGS,
};

/** What a patch may hold: any part of the document. A list or null replaces what was there. */
export type SettingsPatch = DeepPartial<AppSettings>;

type DeepPartial<T> = T extends readonly unknown[]
  ? T
  : T extends object
    ? { readonly [K in keyof T]?: DeepPartial<T[K]> }
    : T;
