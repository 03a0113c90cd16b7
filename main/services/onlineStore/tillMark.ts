import { entriesOf, textOf } from './api/values.ts';
import { fingerprint } from './links.ts';

/**
 * What the till makes takes its uuid along to the store, in a field that nobody sees there. So another computer that hears of
 * it from the store, before sync brings it, knows which one it is. `name` is the product's name or the customer's address: a
 * copy that somebody makes there has another one.
 */
const KEY = '_zorvaline_uuid';

export const tillMark = (uuid: string, name: string) => ({
  key: KEY,
  value: `${uuid} ${fingerprint(name.toLowerCase())}`,
});

export function uuidFromStore(
  { meta_data }: { meta_data?: { key: string; value: unknown }[] },
  name: string,
): string | null {
  const mark = textOf(entriesOf(meta_data).find(({ key }) => key === KEY)?.value);
  const [uuid = ''] = mark.split(' ');
  return uuid && mark === tillMark(uuid, name).value ? uuid : null;
}

/** On goods that the till has made there before somebody typed their first size in here. */
const WITHOUT_SIZES = '_zorvaline_without_sizes';

export const withoutSizes = (isSo: boolean) => ({ key: WITHOUT_SIZES, value: isSo ? 'yes' : '' });

export const wasMadeWithoutSizes = ({ meta_data }: { meta_data?: { key: string; value: unknown }[] }) =>
  entriesOf(meta_data).some(({ key, value }) => key === WITHOUT_SIZES && value === 'yes');
