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
  { path: 'accounting', screen: () => import('../ledger/AccountingSettings.tsx'), settings: ['settings.accounting.mapping_title', 'settings.accounting.chart_title'], keywords: 'ledger mapping posting accounts bookkeeping' },
  { path: 'appearance', screen: () => import('./AppearanceSettings.tsx'), settings: ['settings.appearance.theme', 'settings.appearance.density', 'settings.appearance.touch_mode', 'settings.appearance.show_shortcuts'], keywords: 'dark light night look' },
  { path: 'credit', screen: () => import('../customers/CreditSettings.tsx'), settings: ['settings.credit.allow', 'settings.credit.terms', 'settings.credit.reminders_on', 'settings.credit.quiet_start', 'settings.credit.email_body', 'settings.credit.sms_body'], keywords: 'account owing debt terms overdue due' },
];
