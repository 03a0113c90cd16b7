/*
 * Offers the dishes by search and category and hands the picked one to the caller. A tap first
 * settles the variant, then checks whether the dish needs more answers. If it does, the modifier
 * sheet opens and its confirmation does the picking; if not, the dish is passed on at once without
 * a choice. Nothing is stored in a draft here, that is up to onPick.
 */
import { useState } from 'react';
import { asksForPrice, priceShown } from '../../../../shared/catalogue/goods.ts';
import { allowsFractionalQuantity, isMeasured } from '../../../../shared/quantity.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { type PickedProduct, useMenu, useVariantChoice } from '../../../features/catalogue/index.ts';
import { type ModifierChoice, ModifierSheet, useModifierMenu } from '../../../features/modifiers/index.ts';
import { Chips, ChoiceTile, ChoiceTiles, Notice, SearchInput, useDebounced } from '../../../kit/index.ts';

/** The dishes to pick from. One that has options, or is weighed, asks for them first. */
export function Menu({ onPick }: { onPick: (dish: PickedProduct, choice?: ModifierChoice) => void }) {
  const { t } = useT();
  const [search, setSearch] = useState('');
  // Null stands for all categories, and is also the value of the first chip. Categories without
  // products get no chip.
  const [categoryId, setCategoryId] = useState<number | null>(null);
  // The dish whose questions are open. The sheet is shown while this is set, and closing it picks
  // nothing.
  const [choosing, setChoosing] = useState<PickedProduct | null>(null);
  // The field shows each key at once, but the query follows the delayed text, so typing a word
  // does not ask for every letter.
  const q = useDebounced(search);
  // Search and category apply together. The data is empty until it arrives, which is why the
  // notice for no dishes tests for a length of 0 and does not show while loading.
  const { dishes: products, showMore } = useMenu(q, categoryId);
  const categories = useQuery('categories.list');
  // A failed load counts as settled further down: the dishes then appear all the same, so that
  // orders can still be taken.
  const modifiers = useModifierMenu(true);
  // Runs once the variant is known, so options, measure and price are checked on what will really
  // be ordered. One reason is enough to ask: a dish without options still opens the sheet if it is
  // sold by measure or has its price typed in.
  const variants = useVariantChoice((dish) =>
    modifiers.groupsFor(dish.product.id).length > 0 ||
    isMeasured(dish.product) ||
    asksForPrice(dish.product, dish.price)
      ? setChoosing(dish)
      : onPick(dish),
  );
  // Until the options are known, a tap could put a dish into the draft without the ones that it needs.
  const dishes = modifiers.ready || modifiers.failed ? products.data : null;

  return (
    <>
      <SearchInput
        value={search}
        onChange={setSearch}
        placeholder={t('restaurant.waiter.search_menu')}
        inputProps={{ maxLength: 200 }}
      />
      <Chips<number | null>
        scroll
        aria-label={t('restaurant.waiter.categories')}
        value={categoryId}
        onChange={setCategoryId}
        options={[
          { value: null, label: t('restaurant.waiter.all') },
          ...(categories.data ?? [])
            .filter((category) => category.product_count > 0)
            .map(({ id, name }) => ({ value: id, label: name })),
        ]}
      />
      {products.error && <Notice tone="bad">{products.error}</Notice>}
      {dishes?.length === 0 && <Notice>{t('restaurant.waiter.no_dishes')}</Notice>}
      <ChoiceTiles>
        {dishes?.map((dish) => (
          <ChoiceTile key={dish.id} label={dish.name} onClick={() => variants.take(dish)}>
            <small className="num">{money(priceShown(dish))}</small>
          </ChoiceTile>
        ))}
        {dishes && showMore && <ChoiceTile label={t('common.actions.show_more')} onClick={showMore} />}
      </ChoiceTiles>
      {variants.question}
      {choosing && (
        <ModifierSheet
          productName={choosing.name}
          unitPrice={choosing.price}
          asksPrice={asksForPrice(choosing.product, choosing.price)}
          groups={modifiers.groupsFor(choosing.product.id)}
          allowDecimal={allowsFractionalQuantity(choosing.product)}
          onClose={() => setChoosing(null)}
          onConfirm={(choice) => {
            // Passes the dish together with its answers. The caller gets both in one call and
            // never sees a dish that is still waiting for them.
            onPick(choosing, choice);
            setChoosing(null);
          }}
        />
      )}
    </>
  );
}
