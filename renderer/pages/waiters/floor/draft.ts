import { type LineModifier, modifierTotal } from '../../../../shared/catalogue/modifiers.ts';
import { isMeasured } from '../../../../shared/quantity.ts';
import { idsOf, type PickedProduct } from '../../../features/catalogue/index.ts';

type Choice = { modifiers: LineModifier[]; quantity: number; note: string | null };

/** A dish that the waiter has picked and not yet submitted. */
export type DraftLine = Choice & {
  key: number;
  dish: PickedProduct;
  /** It is on its way, or may have arrived although no answer came, so it stays as it is. */
  sent?: boolean;
};
export type Draft = readonly DraftLine[];

const isPlain = ({ modifiers, note }: Choice) => modifiers.length === 0 && !note;
const isSame = (one: PickedProduct, other: PickedProduct) =>
  one.product.id === other.product.id && one.variant?.id === other.variant?.id;

/** A dish without options or a note joins a line of its kind; any other, and each weighed one, starts a line of its own. */
export function put(
  draft: Draft,
  dish: PickedProduct,
  choice: Choice = { modifiers: [], quantity: 1, note: null },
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
    (sum, line) => sum + line.quantity * (line.dish.price + modifierTotal(line.modifiers)),
    0,
  );
}

/** No prices are sent for the dishes: the service takes them from the catalogue. */
export function draftItems(draft: Draft) {
  return draft.map(({ dish, quantity, modifiers, note }) => ({
    ...idsOf(dish),
    quantity,
    ...(modifiers.length > 0 && { modifiers }),
    ...(note && { note }),
  }));
}
