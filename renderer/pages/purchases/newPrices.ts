import type { Repriced } from '../../../main/services/purchasing/records.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';

/** A toast has room for so many prices. */
const MOST_NAMED = 8;

/** Names the selling prices that have changed with what the goods cost, if any have. */
export function useNewPrices(): (repriced: readonly Repriced[]) => string {
  const { t, list } = useT();
  return (repriced) => {
    if (repriced.length === 0) return '';
    const named = repriced
      .slice(0, MOST_NAMED)
      .map(({ name, selling_price }) => `${name} ${money(selling_price)}`);
    const count = repriced.length - named.length;
    const prices = list(count > 0 ? [...named, t('purchasing.receive.more_prices', { count })] : named);
    return t('purchasing.receive.new_prices', { prices });
  };
}
