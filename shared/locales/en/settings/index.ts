/*
 * Joins the texts of the settings sections into one flat object, keyed by full translation key.
 * Nothing is nested by section, so a section's file can be split or merged without changing a key.
 * A new section needs both an import here and a spread below, as an import alone adds no texts.
 */
import { settingsAccounting } from './accounting.ts';
import { settingsAppearance } from './appearance.ts';
import { settingsApprovals } from './approvals.ts';
import { settingsBackup } from './backup.ts';
import { settingsBranches } from './branches.ts';
import { settingsBranding } from './branding.ts';
import { settingsBusiness } from './business.ts';
import { settingsCredit } from './credit.ts';
import { settingsCustomFields } from './customFields.ts';
import { settingsDashboard } from './dashboard.ts';
import { settingsDashboardWidgets } from './dashboardWidgets.ts';
import { settingsDataReset } from './dataReset.ts';
import { settingsDeleted } from './deleted.ts';
import { settingsFashion } from './fashion.ts';
import { settingsFrame } from './frame.ts';
import { settingsLan } from './lan.ts';
import { settingsLanguage } from './language.ts';
import { settingsNotifications } from './notifications.ts';
import { settingsNumbering } from './numbering.ts';
import { settingsOffline } from './offline.ts';
import { settingsOnlineStore } from './onlineStore.ts';
import { settingsPaper } from './paper.ts';
import { settingsPayments } from './payments.ts';
import { settingsPickers } from './pickers.ts';
import { settingsPlatform } from './platform.ts';
import { settingsPrinters } from './printers.ts';
import { settingsPrinting } from './printing.ts';
import { settingsReceipt } from './receipt.ts';
import { settingsReceiptDesigner } from './receiptDesigner.ts';
import { settingsSection } from './section.ts';
import { settingsSecurity } from './security.ts';
import { settingsSignIn } from './signIn.ts';
import { settingsSound } from './sound.ts';
import { settingsSync } from './sync.ts';
import { settingsTill } from './till.ts';
import { settingsWebhooks } from './webhooks.ts';

/**
 * The order of the spreads matters only where two sections share a key: the later one then wins,
 * and the type checker does not report it. Sections can share a prefix, as the dashboard texts and
 * the generated widget texts do. Those two stay apart because generated keys have a dot after
 * "widget", while the handwritten settings.dashboard.widget_not_allowed has an underscore. Some
 * keys do not follow the name of their section, such as settings.push for notifications, so search
 * by the full key when looking for a text.
 */
export const settings = {
  ...settingsCustomFields,
  ...settingsApprovals,
  ...settingsSecurity,
  ...settingsPayments,
  ...settingsTill,
  ...settingsAccounting,
  ...settingsAppearance,
  ...settingsBackup,
  ...settingsBranding,
  ...settingsBusiness,
  ...settingsCredit,
  ...settingsDashboard,
  ...settingsDashboardWidgets,
  ...settingsDataReset,
  ...settingsDeleted,
  ...settingsFrame,
  ...settingsNotifications,
  ...settingsNumbering,
  ...settingsLan,
  ...settingsLanguage,
  ...settingsWebhooks,
  ...settingsSound,
  ...settingsBranches,
  ...settingsOffline,
  ...settingsPickers,
  ...settingsPlatform,
  ...settingsPrinters,
  ...settingsPrinting,
  ...settingsReceipt,
  ...settingsReceiptDesigner,
  ...settingsPaper,
  ...settingsSection,
  ...settingsSignIn,
  ...settingsOnlineStore,
  ...settingsSync,
  ...settingsFashion,
} as const;
