/*
 * Shows the catalogue's products as tiles or as rows, together with the loading, error and empty
 * states. The caller owns the query and its limit: scrolling near the end calls onMore, which
 * raises the limit, and the longer list comes back through products. The grid decides for all
 * tiles which are blocked, which one takes the Tab key and how each category looks, and hands that
 * down as props.
 */
import { Package, Search } from 'lucide-react';
import {
  type CSSProperties,
  type KeyboardEvent,
  type ReactElement,
  type UIEvent,
  useEffect,
  useMemo,
} from 'react';
import { Link } from 'react-router';

import type { CategoryRow, ProductListRow } from '../../../../main/services/catalogue/records.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { mayOpen } from '../../../core/pages.ts';
import type { Query } from '../../../core/queries.ts';
import { Button, classes, EmptyState, ErrorState, moveToNeighbour } from '../../../kit/index.ts';
import { mayOversell, useTill, useTillSettings } from '../tillContext.ts';
import { useProductsWord } from '../words.ts';
import { categoryColour, categoryTileTint, useThemeInks } from './colours.ts';
import { ClassicTile, ModernTile, ProductRow } from './ProductTiles.tsx';
import { stockState } from './tiles.ts';
import { useTileColumns } from './useTileColumns.ts';

type ProductGridProps = {
  products: Query<ProductListRow[]>;
  query: string;
  /** Whether the list is that of everything for sale. */
  complete: boolean;
  categories: readonly CategoryRow[];
  /** Whether there may be more than the till lists. */
  cut: boolean;
  /** Called near the end of the list, while there is more to show. */
  onMore?: () => void;
};

const TEXTS = {
  classic: {
    results: 'pos.catalogue.results',
    noMatch: 'pos.catalogue.no_match',
    hint: 'pos.catalogue.no_match_hint',
    products: 'pos.catalogue.products_term',
  },
  modern: {
    results: 'pos.layouts.results',
    noMatch: 'pos.layouts.no_matching',
    hint: 'pos.layouts.check_spelling',
    products: 'pos.layouts.products_term',
  },
} as const;

export function ProductGrid({
  products: { data, loading, error, refresh },
  query,
  complete,
  categories,
  cut,
  onMore,
}: ProductGridProps) {
  const { t } = useT();
  const till = useTill();
  const settings = useTillSettings();
  const sellsAnything = useApp(mayOversell);
  const classic = settings.till_layout === 'classic';
  const texts = TEXTS[classic ? 'classic' : 'modern'];
  const productsWord = useProductsWord(texts.products);
  const tradeHasTiles = useApp((app) => app.profile?.pos.showTiles ?? true);
  // Only the classic layout can show a list, and it does so as soon as either the till's setting
  // or the trade's profile turns tiles off.
  const asList = classic && !(settings.show_tiles && tradeHasTiles);
  const { box, columns, narrow } = useTileColumns(settings.tile_size);
  const looks = useCategoryLooks(categories, settings.colour_by_category);

  const firstId = data?.[0]?.id;
  // Scrolls up for a new search or another first product. A list that merely grew through onMore
  // changes neither, so the cashier's place is kept.
  useEffect(() => void box.current?.scrollTo({ top: 0 }), [firstId, query]);

  function showMore({ currentTarget: list }: UIEvent<HTMLElement>) {
    // The difference still counts the visible screen, so more is asked for once less than two
    // screens remain below it. With 800 pixels visible, 3000 in all and 700 scrolled, 2300 is
    // under 2400 and onMore runs.
    if (list.scrollHeight - list.scrollTop < 3 * list.clientHeight) onMore?.();
  }

  const Tile = asList ? ProductRow : classic ? ClassicTile : ModernTile;
  const isBlocked = (product: ProductListRow) => !sellsAnything && stockState(product) === 'out';
  // A disabled button can't take the focus, so the Tab key goes to the first product that isn't
  // blocked. If all are blocked this is undefined and no tile is a tab stop.
  const tabStop = data?.find((product) => !isBlocked(product));
  // Without data, placeholders fill the grid. A product whose category isn't in the map gets a
  // colour worked out from its category id, and no tint.
  const tiles: ReactElement[] = data
    ? data.map((product) => (
        <Tile
          key={product.id}
          product={product}
          blocked={isBlocked(product)}
          tabStop={product === tabStop}
          narrow={narrow}
          showBrand={settings.show_brands}
          {...(looks.get(product.category_id) ?? { colour: categoryColour(product.category_id) })}
        />
      ))
    : Array.from({ length: classic ? 12 : 15 }, (_, place) => <span key={place} className="tile waiting" />);
  // The note goes in as one more tile, so inRows counts it: 500 products in five columns fill 100
  // rows, and the note opens row 101.
  if (cut) {
    tiles.push(
      <p key="cut" className="product-cut">
        {t('pos.catalogue.type_for_more')}
      </p>,
    );
  }
  // An error takes the place of the list even when there is data. The scroll handler is left off
  // while loading, so that scrolling on doesn't raise the limit again before the answer is there.
  return (
    <div className="product-area">
      {query && (
        <p className="product-results">
          <span role="status">{t(texts.results, { count: data?.length ?? 0, query })}</span>
          <Button variant="subtle" onClick={() => till.search.setState('')}>
            {t('common.actions.clear_search')}
          </Button>
        </p>
      )}
      <div ref={box} className="product-scroll" onScroll={onMore && !loading ? showMore : undefined}>
        {error ? (
          <ErrorState message={error} onRetry={refresh} />
        ) : data?.length === 0 && complete ? (
          <NothingForSale productsWord={productsWord} />
        ) : data?.length === 0 ? (
          <EmptyState
            icon={Search}
            title={t(texts.noMatch, { products: productsWord })}
            message={t(texts.hint)}
          />
        ) : (
          // biome-ignore lint/a11y/noStaticElementInteractions: moves the focus between the buttons inside
          <div
            className={classes(asList ? 'product-list' : 'product-grid', narrow && 'narrow')}
            style={{ '--columns': columns } as CSSProperties}
            aria-busy={loading}
            onKeyDown={moveBetweenProducts}
          >
            {asList ? tiles : inRows(tiles, columns)}
          </div>
        )}
      </div>
    </div>
  );
}

/** After a tap the browser goes through every box that is painted on its own. A row is cheap to paint, and there are fewer. */
function inRows(tiles: readonly ReactElement[], columns: number): ReactElement[] {
  // 62 tiles in four columns make 16 rows, since 15.5 is rounded up, and the last row holds the
  // two that are left. The number of columns must be at least 1.
  return Array.from({ length: Math.ceil(tiles.length / columns) }, (_, row) => (
    <div key={row} className="tile-row">
      {tiles.slice(row * columns, (row + 1) * columns)}
    </div>
  ));
}

function NothingForSale({ productsWord }: { productsWord: string }) {
  const { t } = useT();
  const mayAdd = useApp((app) => app.can('product.create')) && mayOpen('/products');
  return (
    <EmptyState
      icon={Package}
      title={t('products.page.empty_title_named', { name: productsWord })}
      message={mayAdd && t('products.page.empty_message')}
      action={
        mayAdd && (
          <Link className="button primary" to="/products?new=1">
            {t('products.page.add_first')}
          </Link>
        )
      }
    />
  );
}

function useCategoryLooks(categories: readonly CategoryRow[], tinted: boolean) {
  const inks = useThemeInks(tinted);
  // The map keeps each tint the same object from one render to the next. The tiles are memoised
  // and compare props by identity, so fresh objects would draw all tinted ones again.
  return useMemo(() => {
    const look = ({ id, color }: CategoryRow) => ({
      colour: categoryColour(id, color),
      tint: tinted ? categoryTileTint(color, inks) : null,
    });
    return new Map<number | null, ReturnType<typeof look>>(categories.map((row) => [row.id, look(row)]));
  }, [categories, inks, tinted]);
}

/** The grid is one tab stop. At its edge an arrow key does nothing, rather than change the cart's selected line. */
function moveBetweenProducts(event: KeyboardEvent<HTMLElement>): void {
  moveToNeighbour(event);
  // Also runs when the focus had nowhere to go, which keeps the browser from scrolling the list.
  if (event.key.startsWith('Arrow')) event.preventDefault();
}

export function focusFirstProduct(): void {
  // Does nothing while the list loads or has no products. Blocked tiles are disabled, so this
  // lands on the tile that is also the tab stop.
  document.querySelector<HTMLElement>('.product-scroll [aria-busy="false"] button:enabled')?.focus();
}
