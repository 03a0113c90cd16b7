import { isPaidEarlier } from '../../../shared/settings/paymentMethods.ts';
import { useApp } from '../../core/app.ts';

type Payment = { payment_method_id: number | null; method_name: string | null; method_code?: string };
/** The kind of a method that takes no payments now is not known here. */
type Method = { id: number; name: string; code: string; kind: string };

/** What the till takes, and before it how the money came: by a method that is off since, or through a website. */
export function useMethodsToPayBack(payments: readonly Payment[]): Method[] {
  const methods: Method[] = (useApp((app) => app.payment_methods) ?? []).filter(
    (method) => !isPaidEarlier(method),
  );
  const others = new Map<number, Method>();
  for (const { payment_method_id: id, method_name: name, method_code: code = '' } of payments) {
    if (id && name && !isPaidEarlier({ code }) && methods.every((method) => method.id !== id))
      others.set(id, { id, name, code, kind: '' });
  }
  return [...others.values(), ...methods];
}
