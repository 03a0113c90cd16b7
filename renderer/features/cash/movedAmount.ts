import type { ShiftReport } from '../../../main/services/cash/records.ts';

/** What a drawer movement brought in; below 0, it took that out. */
export function movedAmount({ kind, amount }: ShiftReport['movements'][number]): number {
  return kind === 'cash_in' || kind === 'float' ? amount : -amount;
}
