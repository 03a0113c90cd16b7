/*
 * Holds the starting values of the batch form and the plain functions that judge and convert them,
 * with no React in them. `isComplete` tells whether the values can be sent, and `batchRequest`
 * shapes them for `giftcards.issueBatch`; both get the number of unassigned cards from
 * `cardCount`, so the number checked is the number sent.
 */
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { type CardKind, MAX_BATCH } from '../../../shared/giftCards/giftCards.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import type { TypedAmount } from '../../kit/index.ts';

export const INITIAL_BATCH = {
  kind: 'gift' as CardKind,
  amount: null as TypedAmount,
  expires_at: '',
  prefix: '',
  note: '',
  mode: 'customers' as 'customers' | 'unassigned',
  audience: 'selected' as 'selected' | 'group' | 'all',
  /** The group whose members get cards, or to which unassigned cards are restricted. */
  groupId: null as number | null,
  count: '50',
  notify: null as 'email' | 'sms' | null,
  paid: 'not' as 'bank' | 'not',
};

export type BatchValues = typeof INITIAL_BATCH;

/** Null for a group or for everybody, which only the main process counts. */
export function cardCount({ mode, audience, count }: BatchValues, picked: number): number | null {
  // A count read as 12.7 becomes 12, one read as -3 becomes 0, and text without a number also
  // becomes 0, which `isComplete` rejects.
  if (mode === 'unassigned') return Math.max(0, Math.floor(readNumber(count) ?? 0));
  return audience === 'selected' ? picked : null;
}

export function isComplete(values: BatchValues, picked: number): boolean {
  const count = cardCount(values, picked);
  // Compares with 0 exactly, because null means a count not known here and must pass.
  if (!(Number(values.amount) > 0) || count === 0) return false;
  if (values.mode === 'unassigned') return Number(count) <= MAX_BATCH;
  return values.audience !== 'group' || values.groupId !== null;
}

export function batchRequest(values: BatchValues, pickedIds: number[]): ChannelInput<'giftcards.issueBatch'> {
  const { kind, mode, audience, groupId, notify, paid } = values;
  const card = {
    kind,
    paid,
    mode,
    amount: Number(values.amount),
    expires_at: values.expires_at || null,
    note: values.note.trim() || null,
    prefix: values.prefix || null,
  };
  // The group goes along as it is, null included: here it restricts the cards and is optional.
  if (mode === 'unassigned') return { ...card, count: cardCount(values, 0), customer_group_id: groupId };
  return {
    ...card,
    audience,
    customer_ids: audience === 'selected' ? pickedIds : undefined,
    customer_group_id: audience === 'group' ? groupId : null,
    notify,
  };
}
