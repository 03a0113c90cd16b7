import { modifierTotal } from '../../../../shared/catalogue/modifiers.ts';
import { isMeasured } from '../../../../shared/quantity.ts';
import { idsOf, type PickedProduct } from '../../../features/catalogue/index.ts';
import type { ModifierChoice } from '../../../features/modifiers/index.ts';

/** A dish that the waiter has picked and not yet submitted. */
export type DraftLine = ModifierChoice & {
  key: number;
  dish: PickedProduct;
  /** It is on its way, or may have arrived although no answer came, so it stays as it is. */
  sent?: boolean;
};
export type Draft = readonly DraftLine[];

const isPlain = ({ modifiers, note, typed_price }: ModifierChoice) =>
  modifiers.length === 0 && !note && typed_price === undefined;
const isSame = (one: PickedProduct, other: PickedProduct) =>
  one.product.id === other.product.id && one.variant?.id === other.variant?.id;

/** A dish without options or a note joins a line of its kind; any other, and each weighed one, starts a line of its own. */
export function put(
  draft: Draft,
  dish: PickedProduct,
  choice: ModifierChoice = { modifiers: [], quantity: 1, note: null },
): Draft {
  const joins = isPlain(choice) && !isMeasured(dish.product);
  const same = joins && draft.find((line) => isSame(line.dish, dish) && isPlain(line) && !line.sent);
  if (same) return withQuantity(draft, same.key, same.quantity + choice.quantity);
  return [...draft, { ...choice, dish, key: (draft.at(-1)?.key ?? 0) + 1 }];
}

/** A quantity of 0 removes the line. */
export function withQuantity(draft: Draft, key: number, quantity: number): Draft {
  return draft
    .map((line) => (line.key === key ? { ...line, quantity } : line))
    .filter((line) => line.quantity > 0);
}

export function draftCount(draft: Draft): number {
  return draft.reduce((sum, line) => sum + line.quantity, 0);
}

export function draftTotal(draft: Draft): number {
  return draft.reduce(
    (sum, line) =>
      sum + line.quantity * ((line.typed_price ?? line.dish.price) + modifierTotal(line.modifiers)),
    0,
  );
}

/** The service takes the prices from the catalogue, but for dishes that have none there. */
export function draftItems(draft: Draft) {
  return draft.map(({ dish, quantity, modifiers, note, typed_price }) => ({
    ...idsOf(dish),
    quantity,
    ...(modifiers.length > 0 && { modifiers }),
    ...(note && { note }),
    ...(typed_price !== undefined && { typed_price }),
  }));
}
