/*
 * Derives one English text for each entry of QUICK_ACTIONS, so the wording stays with the action
 * itself and is not repeated here.
 */
import { QUICK_ACTIONS } from '../../../navigation/quickActions.ts';
import { textsFrom } from '../fromTables.ts';

/**
 * The key hangs on action.key and not on the label, so a label can be reworded without changing
 * the key that looks it up.
 */
export const quickActions = textsFrom(QUICK_ACTIONS, (action) => [
  [`business.quick.${action.key}`, action.label],
]);
