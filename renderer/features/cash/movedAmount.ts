/** What a drawer movement brought in; below 0, it took that out. */
export function movedAmount({ kind, amount }: { kind: string; amount: number }): number {
  return kind === 'cash_in' || kind === 'float' ? amount : -amount;
}
