/*
 * Joins the four groups of dashboard texts into one flat object, so that a lookup needs only the
 * full key and not the group it came from.
 */
import { dashboardInsights } from './insights.ts';
import { dashboardPage } from './page.ts';
import { dashboardPanels } from './panels.ts';
import { dashboardTrades } from './trades.ts';

/**
 * The groups must not share a key: the later spread would silently replace the earlier text.
 */
export const dashboard = {
  ...dashboardPage,
  ...dashboardPanels,
  ...dashboardInsights,
  ...dashboardTrades,
} as const;
