import { useQuery } from '../../core/queries.ts';
import { useDerivedState } from '../../kit/index.ts';

const PAGE = 60;
/** The most that a search answers. */
const MOST = 500;

/** The dishes that match a search, or those of a category. `showMore` is there while there may be more of them. */
export function useMenu(q: string, categoryId: number | null) {
  const [limit, setLimit] = useDerivedState(`${categoryId} ${q}`, () => PAGE);
  // The category goes into the search: sifting its answers would hide every later dish.
  const dishes = useQuery(
    'products.search',
    { q, categoryId, limit, for_sale: true },
    { keepPrevious: true },
  );
  const isCut = limit < MOST && (dishes.data?.length ?? 0) >= limit;
  return { dishes, showMore: isCut ? () => setLimit(Math.min(MOST, limit + PAGE)) : undefined };
}
