import { call } from '../../../core/calls.ts';

/** Starts a further bill at a table that already has one. */
export function openSeparateOrder(table_id: number) {
  return call('restaurant.openOrder', { table_id, guest_count: 1, separate: true });
}
