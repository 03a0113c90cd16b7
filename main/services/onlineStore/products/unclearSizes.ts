import { english } from '../../../../shared/i18n/english.ts';
import { parseJson } from '../../../json.ts';
import { logOnce, tellOfProduct } from '../activity.ts';
import type { StoreProduct, StoreVariation } from '../api/types.ts';
import { decodeEntities, plainName, textOf } from '../api/values.ts';
import { setCursor } from '../connections.ts';
import type { StoreRun } from '../run.ts';
import { nameOfVariation } from './variations.ts';

/**
 * The store may sell "Shirt" in sizes, each of which is a product called "Shirt" here. Only the shop knows which is which. Made
 * anew, they would be in stock twice on both sides.
 */
export const unclearSizes = ({ connection }: StoreRun): { [remoteId: string]: string } => ({
  ...(parseJson(connection.cursors.unclear_sizes) as { [remoteId: string]: string } | undefined),
});

/** Without sizes, those of this store product are clear by now. */
export function noteUnclearSizes(
  run: StoreRun,
  { id, name: named }: Pick<StoreProduct, 'id' | 'name'>,
  sizes: readonly StoreVariation[],
): void {
  const { ctx, connection } = run;
  const { [id]: known, ...others } = unclearSizes(run);
  const [size] = sizes;
  if (!size && known === undefined) return;
  const name = plainName(decodeEntities(textOf(named)));
  const value = JSON.stringify(size ? { ...others, [id]: name } : others);
  setCursor(ctx, connection.id, 'unclear_sizes', value);
  connection.cursors.unclear_sizes = value;
  if (!size) return;
  const example = `${name} - ${nameOfVariation(size)}`;
  const message = english('errors.stored.store_sizes_unclear', { name, example });
  const event = { level: 'warn', event: 'product.unclear', entity: 'product', remote_id: id } as const;
  if (logOnce(ctx, connection.id, { ...event, message })) tellOfProduct(ctx, connection.id, message);
}
