/*
 * Builds the English texts for stock movements from the tables that the stock code itself exports,
 * instead of typing them a second time. Each callback turns one table entry into pairs of key and
 * text, and the results are spread into one object. A new entry in a table thus gets its English
 * text without a change here.
 */
import {
  STOCK_HISTORY_GROUPS,
  STOCK_ISSUE_STATUS_LABELS,
  STOCK_MOVEMENT_WORDING,
} from '../../../inventory/stockMovements.ts';
import { textsFrom, textsFromWords } from '../fromTables.ts';

/**
 * The table's own key becomes the last part of the text key: a group with the key 'in' and the
 * label 'Received' would give 'inventory.history.group.in' with the text 'Received'. Renaming a
 * key in a table therefore renames the text key too, and whatever looks it up by the old one,
 * translations included, has to follow.
 */
export const movements = {
  ...textsFrom(STOCK_HISTORY_GROUPS, (group) => [[`inventory.history.group.${group.key}`, group.label]]),
  ...textsFromWords(Object.entries(STOCK_MOVEMENT_WORDING), ([type, words]) => [
    [`inventory.history.movement.${type}`, words],
  ]),
  ...textsFromWords(Object.entries(STOCK_ISSUE_STATUS_LABELS), ([status, label]) => [
    [`inventory.issues.status.${status}`, label],
  ]),
} as const;
