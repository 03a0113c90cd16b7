import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import { useApp } from '../../core/app.ts';
import { useQuery } from '../../core/queries.ts';

/** How the business may pay others. A shop that takes only cash at the till still pays from its bank. */
export function useMethodsToPayBy() {
  const takenAtTill = useApp((app) => app.payment_methods) ?? [];
  const all = useQuery('settings.listPaymentMethods', undefined, { live: false }).data ?? takenAtTill;
  return all.filter((method) => isMoneyMethod(method) && method.kind !== 'online');
}
