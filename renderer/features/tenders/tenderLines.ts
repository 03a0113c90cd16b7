import { minorUnits, type TypedAmount } from '../../kit/index.ts';

/** A payment as it is being typed. `reference` is the code of a gift card or voucher. */
export type TenderLine = { payment_method_id: number | ''; amount: TypedAmount; reference?: string };

/** The first line: cash if there is such a method, holding the amount in minor units. */
export function cashTender(methods: readonly { id: number; kind: string }[], amount = 0): TenderLine {
  const method = methods.find(({ kind }) => kind === 'cash') ?? methods[0];
  return { payment_method_id: method?.id ?? '', amount: amount || null };
}

/** The payments of a request. Lines without a method or an amount are left out. */
export function tendersPayload(lines: readonly TenderLine[]) {
  return lines.flatMap(({ payment_method_id, amount: typed, reference }) => {
    const amount = minorUnits(typed);
    return payment_method_id && amount > 0
      ? [{ payment_method_id, amount, reference: reference || null }]
      : [];
  });
}
