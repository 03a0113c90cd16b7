/*
 * Lets the user find a dish by search, category or scan and hands it to `onAdd` as an item for the
 * order. Tiles and scanned goods both enter through `variants.take`, which leads on to `choose`.
 * From there a dish goes straight to the order, or first through a sheet if something about it has
 * to be asked. Nothing is sent from here: the caller decides how the item is stored.
 */
import { useState } from 'react';
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import { asksForPrice, priceShown } from '../../../../shared/catalogue/goods.ts';
import { allowsFractionalQuantity, isMeasured } from '../../../../shared/quantity.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  idsOf,
  type PickedProduct,
  useMenu,
  useScannedGoods,
  useVariantChoice,
} from '../../../features/catalogue/index.ts';
import { ModifierSheet, type useModifierMenu } from '../../../features/modifiers/index.ts';
import { Chips, ChoiceTile, ChoiceTiles, Loaded, SearchInput, useDebounced } from '../../../kit/index.ts';

/**
 * Taken from the input of the call itself, so a change to that schema shows up as a type error
 * wherever items are built.
 */
export type NewItem = ChannelInput<'restaurant.addItems'>['items'][number];

type Props = {
  options: ReturnType<typeof useModifierMenu>;
  disabled: boolean;
  onAdd: (item: NewItem) => void;
};

export function OrderMenu({ options, disabled, onAdd }: Props) {
  const { groupsFor } = options;
  const { t } = useT();
  const [text, setText] = useState('');
  const [categoryId, setCategoryId] = useState<number | null>(null);
  const [choosing, setChoosing] = useState<PickedProduct | null>(null);
  // `choose` is a function declaration further down and is hoisted, so it can be passed here
  // already.
  const variants = useVariantChoice(choose);
  // Until the options are known, a dish could be ordered without the ones that it needs.
  const isReady = options.ready || options.failed;
  // Scanning obeys the same two conditions as the tiles: the options must have been settled and
  // the order must accept dishes. Failed options count as settled, so that a failure there does
  // not block ordering altogether.
  const scanned = useScannedGoods({ take: variants.take, setText, enabled: isReady && !disabled });
  // The search waits for a pause in typing, while the input itself shows `text` at once.
  const q = useDebounced(text.trim());
  const { dishes, showMore } = useMenu(q, categoryId);
  // Until the options are settled the dishes are withheld even if they have arrived, so that no
  // tile can be touched too early.
  const shown = isReady ? dishes : { ...dishes, data: null };
  // Categories without products are left out, as choosing one would lead to an empty list. While
  // the list is loading, only the chip for all categories is there.
  const categories = (useQuery('categories.list').data ?? []).filter(
    (category) => category.product_count > 0,
  );

  function choose(dish: PickedProduct) {
    const { product, price } = dish;
    // Any one of three things opens the sheet: the product has modifier groups, it is measured, or
    // its price has to be typed in.
    const asks = groupsFor(product.id).length > 0 || isMeasured(product) || asksForPrice(product, price);
    if (asks) setChoosing(dish);
    else onAdd({ ...idsOf(dish), quantity: dish.quantity });
  }

  // Touching the chosen category again sets it back to null, which is also the value of the chip
  // for all categories.
  return (
    <div className="order-menu">
      <SearchInput
        {...scanned}
        value={text}
        onChange={setText}
        placeholder={t('restaurant.order.search_menu')}
      />
      <Chips
        scroll
        aria-label={t('restaurant.order.categories')}
        options={[
          { value: null, label: t('restaurant.order.all_categories') },
          ...categories.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        value={categoryId}
        onChange={(id) => setCategoryId(id === categoryId ? null : id)}
      />
      <div className="order-scroll">
        <Loaded query={shown}>
          {(found) =>
            found.length === 0 ? (
              <p className="order-empty">{t('restaurant.order.no_dishes')}</p>
            ) : (
              <ChoiceTiles>
                {found.map((dish) => (
                  <ChoiceTile
                    key={dish.id}
                    className="menu-dish"
                    label={dish.name}
                    disabled={disabled}
                    onClick={() => variants.take(dish)}
                  >
                    <small className="num">{money(priceShown(dish))}</small>
                  </ChoiceTile>
                ))}
                {showMore && <ChoiceTile label={t('common.actions.show_more')} onClick={showMore} />}
              </ChoiceTiles>
            )
          }
        </Loaded>
      </div>
      {variants.question}
      {choosing && (
        <ModifierSheet
          productName={choosing.name}
          unitPrice={choosing.price}
          asksPrice={asksForPrice(choosing.product, choosing.price)}
          groups={groupsFor(choosing.product.id)}
          initial={{ quantity: choosing.quantity }}
          allowDecimal={allowsFractionalQuantity(choosing.product)}
          onClose={() => setChoosing(null)}
          onConfirm={(choice) => {
            setChoosing(null);
            // The choice comes after the ids, so its quantity and other answers are the ones that
            // count.
            onAdd({ ...idsOf(choosing), ...choice });
          }}
        />
      )}
    </div>
  );
}
