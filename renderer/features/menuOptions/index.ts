/** Managing the menu options: the questions that the till asks about a dish. */

export { groupRuleLabel } from './groupRuleLabel.ts';
export { ModifierGroupsDrawer } from './ModifierGroupsDrawer.tsx';
