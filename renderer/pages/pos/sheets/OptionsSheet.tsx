/*
 * Lets the cashier pick the variation of a product to sell and lists the contents of a combo. The
 * product, its variations and its components arrive together in one options object, which is null
 * until it is loaded. A tapped tile hands its variation to the caller, which also decides when the
 * sheet closes.
 */
import { Layers, Package } from 'lucide-react';
import type { ProductOptions, ProductVariant } from '../../../../main/services/catalogue/records.ts';
import { money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { ChoiceTile, ChoiceTiles, EmptyState, Icon, Modal, TableSkeleton } from '../../../kit/index.ts';
import { Figures } from './Figures.tsx';

export type OptionsSheetProps = {
  options: ProductOptions | null;
  /**
   * Matters only while there are no options yet; options already at hand stay on screen during a
   * reload instead of giving way to the skeleton.
   */
  loading: boolean;
  allowNegativeStock: boolean;
  onChoose: (variant: ProductVariant) => void;
  onClose: () => void;
};

/** Which variation of a product is sold, and what a combo holds. */
export function OptionsSheet({ options, loading, allowNegativeStock, onChoose, onClose }: OptionsSheetProps) {
  const { t } = useT();
  // Empty while loading and for a product that isn't a combo, and then the contents section is
  // left out and the description asks for a choice.
  const components = options?.components ?? [];
  return (
    <Modal
      touch
      title={options?.product.name ?? t('pos.options.title')}
      description={
        components.length > 0 ? t('pos.options.combo', { count: components.length }) : t('pos.options.choose')
      }
      onClose={onClose}
    >
      <div className="sheet-stack">
        {options?.variants.length ? (
          <VariantTiles options={options} allowNegativeStock={allowNegativeStock} onChoose={onChoose} />
        ) : loading && !options ? (
          <TableSkeleton rows={4} cols={2} />
        ) : (
          <EmptyState
            icon={Package}
            title={t('pos.options.no_variations')}
            message={t('pos.options.sold_as_is')}
          />
        )}
        {components.length > 0 && (
          <section className="sheet-section">
            <h3>
              <Icon icon={Layers} />
              {t('pos.options.contents')}
            </h3>
            <Figures
              rows={components.map(({ name, quantity, unit }) => ({
                label: name,
                value: unit ? `${number(quantity, 2)} ${unit}` : number(quantity, 2),
              }))}
            />
          </section>
        )}
      </div>
    </Modal>
  );
}

type TilesProps = Pick<OptionsSheetProps, 'allowNegativeStock' | 'onChoose'> & { options: ProductOptions };

function VariantTiles({ options: { product, variants }, allowNegativeStock, onChoose }: TilesProps) {
  const { t } = useT();
  const tracked = Boolean(product.track_stock);
  // With negative stock allowed, a tracked variation at 0 can still be chosen, though its tile
  // carries the out-of-stock warning. When it isn't allowed, the same tile is disabled. Untracked
  // products show no stock and are never sold out.
  const soldOut = (variant: ProductVariant) => !allowNegativeStock && tracked && variant.stock_on_hand <= 0;
  // The focus goes to the first tile that can be chosen: if the first of three is sold out, the
  // second gets it. When all are sold out this is undefined, matches no variation, and no tile
  // asks for the focus.
  const first = variants.find((variant) => !soldOut(variant));
  return (
    <ChoiceTiles least={150}>
      {variants.map((variant) => (
        <ChoiceTile
          key={variant.id}
          label={variant.name}
          title={
            soldOut(variant) ? t('pos.options.out_of_stock_named', { name: variant.name }) : variant.name
          }
          disabled={soldOut(variant)}
          autoFocus={variant === first}
          onClick={() => onChoose(variant)}
        >
          <span className="num">{money(variant.selling_price || product.selling_price)}</span>
          {tracked &&
            (variant.stock_on_hand > 0 ? (
              <small>{t('pos.options.left', { count: number(variant.stock_on_hand) })}</small>
            ) : (
              <small className="sheet-warning">{t('pos.options.out_of_stock')}</small>
            ))}
        </ChoiceTile>
      ))}
    </ChoiceTiles>
  );
}
