/*
 * Lists a product's variants as buttons in a small dialog, each with its name, SKU and price, and
 * hands the one that is pressed to `onPick`. It keeps no record of the choice and doesn't take
 * itself away, so whoever draws it must stop doing so after `onPick` or `onClose`. The first
 * variant starts with the focus.
 */
import { useRef } from 'react';
import type { ProductVariant } from '../../../main/services/catalogue/records.ts';
import { goodsPrice } from '../../../shared/catalogue/goods.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Modal, moveWithArrows } from '../../kit/index.ts';

type Props<Variant> = {
  /**
   * Its price stands in for a variant that has none of its own.
   */
  product: { name: string; selling_price: number };
  variants: readonly Variant[];
  /**
   * Gets the very object from `variants`, with whatever further fields the caller's type has.
   */
  onPick: (variant: Variant) => void;
  onClose: () => void;
};

/** Asks which variant of a product is meant. */
export function VariantChoice<Variant extends Pick<ProductVariant, 'id' | 'name' | 'sku' | 'selling_price'>>({
  product,
  variants,
  onPick,
  onClose,
}: Props<Variant>) {
  const { t } = useT();
  const list = useRef<HTMLUListElement>(null);
  return (
    <Modal
      size="sm"
      title={product.name}
      description={t('common.product_picker.choose_variant')}
      onClose={onClose}
    >
      <ul ref={list} onKeyDown={(event) => moveWithArrows(event, list.current)}>
        {variants.map((variant, place) => (
          <li key={variant.id}>
            <button
              type="button"
              className="popup-row"
              // biome-ignore lint/a11y/noAutofocus: the dialog holds nothing but this choice
              autoFocus={place === 0}
              onClick={() => onPick(variant)}
            >
              <span className="popup-text">
                {variant.name}
                <small>{variant.sku}</small>
              </span>
              <span className="num">{money(goodsPrice(product, variant))}</span>
            </button>
          </li>
        ))}
      </ul>
    </Modal>
  );
}
