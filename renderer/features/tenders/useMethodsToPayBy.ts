import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import { useApp } from '../../core/app.ts';
import { useQuery } from '../../core/queries.ts';

/** Also those that the till doesn't take, such as a website's. */
export function useAllMethods() {
  const takenAtTill = useApp((app) => app.payment_methods) ?? [];
  return useQuery('settings.listPaymentMethods', undefined, { live: false }).data ?? takenAtTill;
}

/** How the business may pay others. A shop that takes only cash at the till still pays from its bank. */
export function useMethodsToPayBy() {
  return useAllMethods().filter((method) => isMoneyMethod(method) && method.kind !== 'online');
}
