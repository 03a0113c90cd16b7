import { isPaidEarlier } from '../../../shared/settings/paymentMethods.ts';
import { useApp } from '../../core/app.ts';

type Payment = {
  payment_method_id: number | null;
  method_name: string | null;
  method_code?: string;
  amount: number;
};
/** The kind of a method that takes no payments now is not known here. */
type Method = { id: number; name: string; code: string; kind: string };

type MethodsToPayBack = {
  /** What the till takes, and before it how the money came: by a method that is off since, or through a website. */
  methods: Method[];
  /** The one to propose: how the money came, or else cash. */
  usual: number | null;
};

export function useMethodsToPayBack(
  payments: readonly Payment[],
  isOffered: (method: Method) => boolean = () => true,
): MethodsToPayBack {
  const known: Method[] = (useApp((app) => app.payment_methods) ?? []).filter(
    (method) => !isPaidEarlier(method),
  );
  const others = new Map<number, Method>();
  // What was taken back since, such as a cheque that bounced, came by no method.
  const cameBy = new Map<number, number>();
  for (const { payment_method_id: id, method_name: name, method_code: code = '', amount } of payments) {
    if (!id) continue;
    cameBy.set(id, (cameBy.get(id) ?? 0) + amount);
    if (name && !isPaidEarlier({ code }) && known.every((method) => method.id !== id))
      others.set(id, { id, name, code, kind: '' });
  }
  const methods = [...others.values(), ...known].filter(isOffered);
  const came = [...cameBy.keys()].find(
    (id) => cameBy.get(id)! > 0 && methods.some((method) => method.id === id),
  );
  return { methods, usual: came ?? methods.find(({ kind }) => kind === 'cash')?.id ?? null };
}
