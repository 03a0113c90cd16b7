import type { BusinessType } from '../../../shared/business/businessTypes.ts';
import type { AllModuleSwitches } from '../../../shared/business/modules.ts';
import type { NumberingSeries } from '../../../shared/business/numbering.ts';
import type { BusinessFamily } from '../../../shared/business/profiles/profile.ts';
import type { PaperSize } from '../../../shared/settings/receipt.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import type { Tables } from '../../db/tables.ts';
import type { SystemPrinter } from '../../platform/records.ts';
import type { BootstrapPayload } from '../app/records.ts';
import type { ReceiptPreview } from '../documents/records.ts';

/** What the channels of the settings answer. */
export interface SettingsAnswers {
  'settings.get': SettingsInForce;
  'settings.update': SettingsInForce;
  'settings.completeOnboarding': BootstrapPayload;
  'settings.listPaymentMethods': PaymentMethod[];
  'settings.savePaymentMethod': PaymentMethod[];
  'settings.listTaxRates': TaxRate[];
  'settings.saveTaxRate': TaxRate[];
  'settings.listPrinters': ListedPrinter[];
  'settings.savePrinter': PrinterProfile[];
  'settings.deletePrinter': PrinterProfile[];
  'settings.listSystemPrinters': SystemPrinter[];
  'settings.previewReceipt': ReceiptPreview;
  'settings.previewDocument': DocumentPreview;
  'settings.listNumbering': NumberingRow[];
  'settings.saveNumbering': NumberingRow[];

  'business.types': BusinessOverview;
  'business.setType': TypeChange;
  'business.addType': TypeChange;
  'business.removeType': TypeChange;
  'business.saveContact': { ok: true };

  'outlets.list': Outlet[];
  'outlets.forProduct': number[];
  'outlets.setForProduct': number[];
  'outlets.change': { changed: number };
}

export type SettingsInForce = { settings: AppSettings; modules: Readonly<AllModuleSwitches> };

/** `paper` is the one that the choice led to. */
export type DocumentPreview = { paper: PaperSize; html: string };

export type PaymentMethod = Tables['payment_methods'];
export type TaxRate = Tables['tax_rates'];
export type PrinterProfile = Tables['printer_profiles'];
/** `reachable` is false for a printer attached to a computer that this one does not drive. */
export type ListedPrinter = PrinterProfile & {
  reachable: boolean;
  /** The computer that it is plugged into, unless that is the asking one. */
  computer: string | null;
};

/** A series with the counter values that its next number starts from: restarting yearly or not. */
export type NumberingRow = NumberingSeries & { key: string; next_value: number; next_this_year: number };

export type BusinessOverview = {
  in_use: BusinessType[];
  types: { type: BusinessType; label: string; family: BusinessFamily; in_use: boolean }[];
};

export type TypeChange = SettingsInForce & { bootstrap: BootstrapPayload };

/** A place that sells: an active warehouse for selling. */
export type Outlet = {
  id: number;
  name: string;
  code: string;
  branch_id: number | null;
  branch_name: string | null;
};
