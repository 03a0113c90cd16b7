import type { AtelierOrder } from '../../../main/services/atelier/records.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';

/** The till's address for a new order's deposit. Null when there is nothing to take, or this person can't take it. */
export function useDepositPath(): (order: AtelierOrder, deposit: number) => string | null {
  const mayCharge = useApp((app) => app.can('atelier.payment') && app.can('pos.use'));
  return ({ id, balance_due }, deposit) => {
    const amount = Math.min(deposit, balance_due);
    return mayCharge && amount > 0 ? chargeAtTillPath('atelier_order', id, 'deposit', amount) : null;
  };
}
