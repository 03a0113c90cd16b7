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
  /** The one to propose: how most of the money came that is still to be paid back, or else cash. */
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
  // Less what was taken back since, such as a cheque that bounced, or paid back for other goods.
  const cameBy = new Map<number, number>();
  for (const { payment_method_id: id, method_name: name, method_code: code = '', amount } of payments) {
    if (!id) continue;
    cameBy.set(id, (cameBy.get(id) ?? 0) + amount);
    if (name && !isPaidEarlier({ code }) && known.every((method) => method.id !== id))
      others.set(id, { id, name, code, kind: '' });
  }
  const methods = [...others.values(), ...known].filter(isOffered);
  const [most] = [...cameBy]
    .filter(([id, amount]) => amount > 0 && methods.some((method) => method.id === id))
    .sort(([, a], [, b]) => b - a);
  return { methods, usual: most?.[0] ?? methods.find(({ kind }) => kind === 'cash')?.id ?? null };
}
