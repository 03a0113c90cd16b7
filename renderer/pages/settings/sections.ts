/*
 * Holds the ordered list of settings sections, each with its address, English label, icon and the
 * conditions attached to it. The conditions are plain data: nothing here checks a module, a
 * permission or a role, so whoever reads the list has to apply them. The list is also the source
 * of the `SectionPath` type, which makes a path more than text: renaming one changes the address,
 * the translation key of the label and the key its screen is found under.
 */
import {
  BellRing,
  BookOpen,
  Bot,
  Building2,
  ChefHat,
  Cloud,
  CreditCard,
  Database,
  DoorOpen,
  Eraser,
  FileText,
  HandCoins,
  HandPlatter,
  Hash,
  Languages,
  Layers,
  LayoutDashboard,
  ListPlus,
  Lock,
  MonitorSmartphone,
  Network,
  Palette,
  Printer,
  QrCode,
  RefreshCw,
  Scissors,
  Shield,
  ShoppingBag,
  Stamp,
  SwatchBook,
  Trash2,
  Volume2,
  Webhook,
  Wifi,
} from 'lucide-react';

import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { IconType } from '../../kit/index.ts';

/**
 * The shape that `SECTIONS` is checked against. Conditions are optional and can be combined:
 * `waiters` names both a module and a permission, and `connection` a permission together with
 * `desktopOnly`. A section with none of them, such as `business`, states no condition of its own.
 */
export type SettingsSection = {
  /** The last part of its address, "/settings/{path}". */
  path: string;
  /** English; shown through "settings.section.{path}". */
  label: string;
  /**
   * Not unique, so it can't identify a section: `pos` and `payments` share `CreditCard`.
   */
  icon: IconType;
  /**
   * The module the section belongs to. Several sections may name the same one, as `fashion` and
   * `fashion-reminders` both name `atelier`, and the key may differ from the path, as `kds` does
   * for `stations`.
   */
  module?: ModuleKey;
  /**
   * A code from the permission catalog, so a misspelt one fails the type check.
   */
  permission?: PermissionCode;
  /** Only in the program on a computer. */
  desktopOnly?: boolean;
  /** Only for a super admin. */
  owner?: boolean;
};

/** The sections in the order of the list. Their screens are in `sectionScreens.ts`. */
// biome-ignore format: one section a line
export const SECTIONS = [
  { path: 'business', label: 'Business', icon: Building2 },
  { path: 'language', label: 'Language & region', icon: Languages },
  { path: 'translations', label: 'Translations', icon: BookOpen, permission: 'translations.manage' },
  { path: 'modules', label: 'Modules', icon: Layers },
  { path: 'pos', label: 'Point of sale', icon: CreditCard },
  { path: 'receipt', label: 'Receipts', icon: FileText, permission: 'receipt.configure' },
  { path: 'payments', label: 'Payments & tax', icon: CreditCard },
  { path: 'credit', label: 'Credit & reminders', icon: HandCoins },
  { path: 'printers', label: 'Printers', icon: Printer },
  { path: 'printing', label: 'Print routing', icon: Network },
  { path: 'paper', label: 'Paper & layout', icon: FileText },
  { path: 'numbering', label: 'Numbering', icon: Hash },
  { path: 'accounting', label: 'Accounting', icon: BookOpen, module: 'accounting' },
  { path: 'qr', label: 'Table ordering', icon: QrCode, module: 'restaurant' },
  { path: 'stations', label: 'Kitchens & bars', icon: ChefHat, module: 'kds' },
  { path: 'waiters', label: 'Waiters & nudges', icon: HandPlatter, module: 'waiters', permission: 'waiter.manage' },
  { path: 'supervisors', label: 'Supervisors', icon: Shield },
  { path: 'approvals', label: 'Approval workflows', icon: Stamp },
  { path: 'custom-fields', label: 'Custom fields', icon: ListPlus, permission: 'custom_fields.manage' },
  { path: 'fashion', label: 'Fashion house', icon: Scissors, module: 'atelier' },
  { path: 'fashion-reminders', label: 'Reminders', icon: BellRing, module: 'atelier' },
  { path: 'security', label: 'Security', icon: Lock },
  { path: 'webhooks', label: 'Webhooks', icon: Webhook },
  { path: 'online-store', label: 'Online store', icon: ShoppingBag, module: 'ecommerce' },
  { path: 'ai-assistant', label: 'AI assistant', icon: Bot, module: 'ai_assistant', permission: 'ai.manage' },
  { path: 'branches', label: 'Branches', icon: Building2 },
  { path: 'backup', label: 'Backup', icon: Database },
  { path: 'sync', label: 'Synchronization', icon: RefreshCw },
  { path: 'connection', label: 'Connection', icon: Wifi, permission: 'settings.manage', desktopOnly: true },
  { path: 'platform', label: 'Platform services', icon: Cloud, owner: true },
  { path: 'devices', label: 'Other devices', icon: MonitorSmartphone },
  { path: 'deleted', label: 'Deleted records', icon: Trash2 },
  { path: 'data-reset', label: 'Go live: reset data', icon: Eraser, owner: true },
  { path: 'appearance', label: 'Appearance', icon: Palette },
  { path: 'sign-in', label: 'Sign-in screens', icon: DoorOpen },
  { path: 'dashboard', label: 'Dashboard', icon: LayoutDashboard },
  { path: 'branding', label: 'Branding', icon: SwatchBook },
  { path: 'sound', label: 'Sound & motion', icon: Volume2 },
  { path: 'notifications', label: 'Notifications', icon: BellRing },
] as const satisfies readonly SettingsSection[];

/**
 * The union of the paths in the list, `'business' | 'language' | …`, which grows with each new
 * entry. It depends on `as const satisfies`: declaring the list as `readonly SettingsSection[]`
 * instead would widen every path to `string`, and a mistyped path would then pass the type check
 * wherever this type is used.
 */
export type SectionPath = (typeof SECTIONS)[number]['path'];
