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
  Factory,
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
import { useMemo } from 'react';

import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { useApp } from '../../core/app.ts';
import { appKind } from '../../core/hostVersion.ts';
import { useT } from '../../core/language.ts';
import type { IconType } from '../../kit/index.ts';

export type SettingsSection = {
  /** The last part of its address, "/settings/{path}", and of its name, "settings.section.{path}". */
  path: string;
  icon: IconType;
  module?: ModuleKey;
  /** Left out while this module is on, whose own section has the same settings. */
  unlessModule?: ModuleKey;
  permission?: PermissionCode;
  /** Opens this section alone to people who may not change settings. The page's guard names it too. */
  staffPermission?: PermissionCode;
  /** Only in the program on a computer. */
  desktopOnly?: boolean;
  /** Only for a super admin. */
  owner?: boolean;
};

/** The sections in the order of the list. Their screens are in `pages/settings/sectionScreens.ts`. */
// biome-ignore format: one section a line
export const SECTIONS = [
  { path: 'business', icon: Building2 },
  { path: 'language', icon: Languages },
  { path: 'translations', icon: BookOpen, permission: 'translations.manage' },
  { path: 'modules', icon: Layers },
  { path: 'pos', icon: CreditCard },
  { path: 'receipt', icon: FileText, permission: 'receipt.configure' },
  { path: 'payments', icon: CreditCard },
  { path: 'credit', icon: HandCoins },
  { path: 'printers', icon: Printer },
  { path: 'printing', icon: Network },
  { path: 'paper', icon: FileText },
  { path: 'numbering', icon: Hash },
  { path: 'accounting', icon: BookOpen, module: 'accounting' },
  { path: 'qr', icon: QrCode, module: 'restaurant' },
  { path: 'stations', icon: ChefHat, module: 'kds' },
  { path: 'waiters', icon: HandPlatter, module: 'waiters', permission: 'waiter.manage' },
  { path: 'supervisors', icon: Shield },
  { path: 'approvals', icon: Stamp },
  { path: 'custom-fields', icon: ListPlus, permission: 'custom_fields.manage' },
  { path: 'fashion', icon: Scissors, module: 'atelier' },
  { path: 'production', icon: Factory, module: 'production', unlessModule: 'atelier' },
  { path: 'fashion-reminders', icon: BellRing, module: 'atelier' },
  { path: 'security', icon: Lock },
  { path: 'webhooks', icon: Webhook },
  { path: 'online-store', icon: ShoppingBag, module: 'ecommerce', staffPermission: 'ecommerce.view' },
  { path: 'ai-assistant', icon: Bot, module: 'ai_assistant', permission: 'ai.manage' },
  { path: 'branches', icon: Building2 },
  { path: 'backup', icon: Database },
  { path: 'sync', icon: RefreshCw },
  { path: 'connection', icon: Wifi, permission: 'settings.manage', desktopOnly: true },
  { path: 'platform', icon: Cloud, owner: true },
  { path: 'devices', icon: MonitorSmartphone },
  { path: 'deleted', icon: Trash2 },
  { path: 'data-reset', icon: Eraser, owner: true },
  { path: 'appearance', icon: Palette },
  { path: 'sign-in', icon: DoorOpen },
  { path: 'dashboard', icon: LayoutDashboard },
  { path: 'branding', icon: SwatchBook },
  { path: 'sound', icon: Volume2 },
  { path: 'notifications', icon: BellRing },
] as const satisfies readonly SettingsSection[];

export type SectionPath = (typeof SECTIONS)[number]['path'];

/** A section as the signed-in person sees it. */
export type ShownSection = SettingsSection & { path: SectionPath; label: string };

/** The sections that the signed-in person may open, with their names. */
export function useShownSections(): readonly ShownSection[] {
  const t = useT();
  const modules = useApp((app) => app.modules);
  const session = useApp((app) => app.session);
  return useMemo(() => {
    const { moduleOn, can } = useApp.getState();
    if (!modules || !session) return [];
    return SECTIONS.filter(
      (section: SettingsSection) =>
        (can('settings.manage') || (section.staffPermission && can(section.staffPermission))) &&
        (!section.module || moduleOn(section.module)) &&
        !(section.unlessModule && moduleOn(section.unlessModule)) &&
        (!section.permission || can(section.permission)) &&
        (!section.desktopOnly || appKind() === 'desktop') &&
        (!section.owner || session.is_super_admin),
    ).map((section) => ({ ...section, label: t.tk(`settings.section.${section.path}`) }));
  }, [t, modules, session]);
}
