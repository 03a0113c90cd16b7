/*
 * Turns stock history records into what the page shows: totals per group of movement types, and
 * the wording of a row and of its counterparty in the reader's language.
 */
import type {
  MovementTypeTotal,
  StockHistoryRow,
} from '../../../../main/services/inventory/history/records.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { STOCK_HISTORY_GROUPS } from '../../../../shared/inventory/stockMovements.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { movementTypeLabel } from '../movementTypeLabel.ts';

export type GroupTotal = { label: string; quantity: number; movements: number };

const groupOf = (type: string) => STOCK_HISTORY_GROUPS.find(({ types }) => types.some((one) => one === type));

/** Folds the totals of movement types into those of their groups, the largest first. */
export function byGroup(totals: readonly MovementTypeTotal[], { t }: Translator): GroupTotal[] {
  // Types of one group share a key because groupOf returns the same object for them, and a type
  // without a group keeps its own name as key and label. Two types of one group with quantities 5
  // and 3 become one total of 8.
  return [...Map.groupBy(totals, ({ type }) => groupOf(type) ?? type)]
    .map(([group, types]) => ({
      label: typeof group === 'string' ? group : t(`inventory.history.group.${group.key}`),
      quantity: types.reduce((sum, type) => tidyQuantity(sum + type.quantity), 0),
      movements: types.reduce((sum, type) => sum + type.movements, 0),
    }))
    .sort((a, b) => b.quantity - a.quantity);
}

export function movementWording(translator: Translator, row: StockHistoryRow): string {
  const wording = row.wording_key
    ? translator.tk(row.wording_key, row.wording_params, row.wording)
    : row.wording;
  // A row without any wording falls back to the label of its movement type, so this never returns
  // null.
  return wording || movementTypeLabel(translator, row.movement_type);
}

export function counterpartyWording({ tk }: Translator, row: StockHistoryRow): string | null {
  // Without a key the stored text is shown as it is, which may be null.
  if (!row.counterparty_key) return row.counterparty;
  return tk(row.counterparty_key, row.counterparty_params, row.counterparty ?? undefined);
}
