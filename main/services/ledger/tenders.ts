import type { ServiceContext } from '../../context.ts';

/** The posting role of what was taken or paid: cash on hand, gift cards, or card and bank for every other tender. */
export type TenderAccount = '1000' | '1010' | '2350';

export function tenderAccountOfKind(kind: string): TenderAccount {
  if (kind === 'gift' || kind === 'voucher') return '2350';
  return kind === 'cash' ? '1000' : '1010';
}

/** `fallback` stands for no method, and for an id that names none. */
export function tenderAccount(
  ctx: ServiceContext,
  methodId: number | null | undefined,
  fallback: TenderAccount = '1000',
): TenderAccount {
  const method = ctx.db
    .prepare<{ kind: string }>('SELECT kind FROM payment_methods WHERE id = ?')
    .get(methodId);
  return method ? tenderAccountOfKind(method.kind) : fallback;
}
