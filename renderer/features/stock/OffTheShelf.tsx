import type { OffTheShelf } from '../../../main/services/inventory/counts/records.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Notice } from '../../kit/index.ts';

export type NamedGoods = OffTheShelf & { name: string };

/** As "2 × Blue dress, 1 × Lamp", or nothing. */
export const goodsThatAre = (which: keyof OffTheShelf, goods: readonly NamedGoods[]): string =>
  goods
    .filter((one) => one[which] > 0)
    .map((one) => `${number(one[which], 6)}\u00a0×\u00a0${one.name}`)
    .join(', ');

/** Names to whoever counts what is in stock but perhaps not on the shelf, and what is sold but still there. */
export function OffTheShelfNotices({ goods }: { goods: readonly NamedGoods[] }) {
  const { t } = useT();
  const [kept, sold] = [goodsThatAre('kept', goods), goodsThatAre('sold', goods)];
  return (
    <>
      {kept && <Notice tone="info">{t('inventory.counts.sheet.also_kept', { goods: kept })}</Notice>}
      {sold && <Notice tone="info">{t('inventory.counts.sheet.not_sold', { goods: sold })}</Notice>}
    </>
  );
}
