/*
 * Generates a name and a hint for each dashboard widget from the widget table, so the English
 * wording is edited there.
 */
import { DASHBOARD_WIDGETS } from '../../../dashboard/widgets.ts';
import { textsFrom } from '../fromTables.ts';

/**
 * The widget's key becomes part of both translation keys, so renaming it also changes the keys
 * that translations are stored under.
 */
export const settingsDashboardWidgets = textsFrom(DASHBOARD_WIDGETS, (widget) => [
  [`settings.dashboard.widget.${widget.key}`, widget.label],
  [`settings.dashboard.widget.${widget.key}_hint`, widget.description],
]);
