/*
 * Draws one product in each of the three forms that ProductGrid chooses from: the classic tile,
 * the list row and the modern tile. All three wrap their content in ProductButton, which handles
 * blocking, focus and the tap that hands the product to the till's actions. They are memoised, so
 * the grid can render again without redrawing tiles whose props stayed the same. The stock wording
 * passes through shownStock, which gives nothing while the inventory module is off.
 */
import { Image as Picture } from 'lucide-react';
import { type CSSProperties, memo, type ReactNode, useState } from 'react';

import type { ProductListRow } from '../../../../main/services/catalogue/records.ts';
import { priceShown } from '../../../../shared/catalogue/goods.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { useApp } from '../../../core/app.ts';
import { dotted, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  ColourChip,
  classes,
  FitText,
  Icon,
  initialsOf,
  logoSrc,
  ProductThumb,
  pressCue,
} from '../../../kit/index.ts';
import { tapProduct } from '../actions/queue.ts';
import { isCombo } from '../sale/lines.ts';
import { useTileCount, useTill } from '../tillContext.ts';
import type { TileTint } from './colours.ts';
import { stockState } from './tiles.ts';

/** Each tile watches its own quantity in the cart, so that a scan draws one tile again and not the grid. */

type TileProps = {
  product: ProductListRow;
  blocked: boolean;
  tabStop: boolean;
  narrow: boolean;
  showBrand: boolean;
  colour: string;
  tint?: TileTint | null;
};

type ProductButtonProps = TileProps & { className: string; title: string; children: ReactNode };

/**
 * A tabIndex of -1 takes a tile out of the Tab order but leaves it focusable, which the arrow keys
 * of the grid need.
 */
function ProductButton({ product, blocked, tabStop, tint, className, title, children }: ProductButtonProps) {
  const till = useTill();
  return (
    <button
      type="button"
      className={classes(className, tint && 'tinted')}
      style={tint ? ({ '--tint': tint.background, '--tint-edge': tint.edge } as CSSProperties) : undefined}
      title={title}
      disabled={blocked}
      tabIndex={tabStop ? 0 : -1}
      data-on-surface
      {...pressCue}
      onClick={() => tapProduct(till, product)}
    >
      {children}
    </button>
  );
}

/**
 * The store is read when a tile is drawn and not watched, so this adds no subscription to each
 * tile.
 */
const shownStock = (product: ProductListRow) =>
  useApp.getState().moduleOn('inventory') ? stockState(product) : null;

/**
 * Returns null where there is nothing to say, and the callers deal with that: the classic tile
 * puts an empty note in its place, the row leaves out the separator. The state 'elsewhere' must go
 * out early, since the texts below have no entry for it.
 */
function stockNote(translator: Translator, product: ProductListRow): ReactNode {
  const { t } = translator;
  const state = shownStock(product);
  if (!state || state === 'elsewhere') return null;
  // Bread that a bakery doesn't count is no service. A kitchen's dishes are made to order.
  const cooks = useApp.getState().profile?.family === 'hospitality';
  // So an untracked service gets the service text in any trade, while other untracked products get
  // it only in hospitality.
  if (state === 'untracked' && product.product_type !== 'service' && !cooks) return null;
  const left = t('pos.catalogue.left', { qty: number(product.stock_on_hand) });
  const text = {
    untracked: useApp.getState().saleT(translator, 'pos.catalogue.service'),
    out: t('pos.catalogue.out_of_stock'),
    low: left,
    enough: left,
  };
  return <span className={`stock-note ${state}`}>{text[state]}</span>;
}

function classicTitle({ t }: Translator, { product: { name }, blocked }: TileProps): string {
  return blocked ? t('pos.catalogue.name_out_of_stock', { name }) : name;
}

function TileImage({ path, fallback }: { path: string | null; fallback: ReactNode }) {
  // Holds the path that failed and not just a flag, so a product that is given a new picture gets
  // a fresh try.
  const [failed, setFailed] = useState<string | null>(null);
  if (!path || path === failed) return fallback;
  return <img src={logoSrc(path)} alt="" loading="lazy" draggable={false} onError={() => setFailed(path)} />;
}

function UnitChip({ product }: { product: ProductListRow }) {
  return (
    product.unit_abbreviation && (
      <ColourChip small colour={product.unit_color}>
        {product.unit_abbreviation}
      </ColourChip>
    )
  );
}

export const ClassicTile = memo(function ClassicTile(props: TileProps) {
  const { product, narrow, showBrand } = props;
  const translator = useT();
  const { t } = translator;
  const inCart = useTileCount(product.id);
  // Goes by the path, not by whether the file loads. A broken picture shows the icon in the
  // photo's place, and the chips stay away.
  const photo = Boolean(product.image_path);
  return (
    <ProductButton
      {...props}
      className={classes('tile', photo && 'photo', inCart > 0 && 'in-cart')}
      title={classicTitle(translator, props)}
    >
      {photo && (
        <span className="tile-photo">
          <TileImage path={product.image_path} fallback={<Icon icon={Picture} size={32} />} />
        </span>
      )}
      <span className="tile-name">{product.name}</span>
      {!photo && (
        <span className="tile-chips">
          <UnitChip product={product} />
          {product.variant_count > 0 && (
            <ColourChip small>{t('pos.catalogue.options', { count: product.variant_count })}</ColourChip>
          )}
          {isCombo(product) && <ColourChip small>{t('pos.catalogue.combo')}</ColourChip>}
          {showBrand && product.brand_name && (
            <ColourChip small colour={product.brand_color}>
              {product.brand_name}
            </ColourChip>
          )}
        </span>
      )}
      <Price amount={priceShown(product)} size={narrow ? 17 : 20} />
      {stockNote(translator, product) ?? <span className="stock-note" />}
      {inCart > 0 && <span className="tile-badge count num">×{number(inCart)}</span>}
    </ProductButton>
  );
});

/** Fitting measures the page, so it must not run again when only the tile's count changes. */
const Price = memo(function Price({ amount, size }: { amount: number; size: number }) {
  // The props are plain numbers, which memo compares by value. A product fetched anew with the
  // same price is therefore not measured again.
  return (
    <FitText size={size} className="tile-price num">
      {money(amount)}
    </FitText>
  );
});

export const ProductRow = memo(function ProductRow(props: TileProps) {
  const { product, showBrand } = props;
  const translator = useT();
  const { t } = translator;
  const note = stockNote(translator, product);
  const more = dotted(
    product.variant_count > 0 && t('pos.catalogue.options', { count: product.variant_count }),
    showBrand && product.brand_name,
  );
  // The tint comes after the spread to override the one in props, so a row is never tinted. A SKU
  // and a stock note are joined by a dot; a note without a SKU begins without one.
  return (
    <ProductButton {...props} tint={null} className="product-row" title={classicTitle(translator, props)}>
      <ProductThumb path={product.image_path} size={34} />
      <span className="product-row-words">
        <span className="tile-name">
          {product.name} {isCombo(product) && <ColourChip small>{t('pos.catalogue.combo')}</ColourChip>}
        </span>
        <small>
          <UnitChip product={product} /> {product.sku}
          {product.sku && note && ' · '}
          {note}
          {more && ` · ${more}`}
        </small>
      </span>
      <strong className="num">{money(priceShown(product))}</strong>
    </ProductButton>
  );
});

export const ModernTile = memo(function ModernTile(props: TileProps) {
  const { product, blocked, narrow, colour } = props;
  const { t } = useT();
  const inCart = useTileCount(product.id);
  const { name, variant_count, stock_on_hand } = product;
  // In order of rank, as only the first entry with a text is shown. A product with two in the
  // cart, low stock and three options shows ×2 and nothing else. 'out' goes by blocked, so a till
  // that may oversell doesn't get that badge.
  const badges = [
    ['count', inCart > 0 && `×${number(inCart)}`],
    ['out', blocked && t('pos.layouts.badge.out')],
    ['low', shownStock(product) === 'low' && t('pos.layouts.badge.left', { count: stock_on_hand })],
    ['plain', variant_count > 0 && t('pos.layouts.badge.options', { count: variant_count })],
    ['plain', isCombo(product) && t('pos.layouts.badge.combo')],
  ] as const;
  const [tone, badge] = badges.find(([, text]) => text) ?? [];
  // Matching runs of letters and digits keeps punctuation out of the initials: 7-Up Cherry passes
  // on "7 Up". A name with neither letters nor digits passes on undefined.
  return (
    <ProductButton
      {...props}
      className={classes('tile modern', inCart > 0 && 'in-cart')}
      title={blocked ? t('pos.layouts.out_of_stock', { name }) : name}
    >
      <span className="tile-swatch" style={{ '--swatch': colour } as CSSProperties} aria-hidden>
        <TileImage
          path={product.image_path}
          fallback={initialsOf(
            name
              .match(/[\p{L}\p{N}]+/gu)
              ?.slice(0, 2)
              .join(' '),
          )}
        />
      </span>
      <span className="tile-name">{name}</span>
      <Price amount={priceShown(product)} size={narrow ? 16 : 18} />
      {badge && <span className={`tile-badge ${tone}`}>{badge}</span>}
    </ProductButton>
  );
});
