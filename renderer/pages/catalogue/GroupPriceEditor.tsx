/*
 * Shows a price field for each customer group and saves the prices of one product. The stored
 * prices come from a query, while typed ones are held by the parent and laid over them. Saving
 * sends the merged prices, puts the answer in the query's place and then tells the parent to drop
 * what was typed.
 */
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, FormGrid, MoneyField, Row, Section, type TypedAmount, useAttempt } from '../../kit/index.ts';

/** Typed prices by group id; null is the shelf price. */
export type TypedGroupPrices = Readonly<Record<number, TypedAmount>>;

/**
 * Takes the prices of any number of groups, so a caller may pass all of them or only those that
 * were typed.
 */
export function saveGroupPrices(product_id: number, typed: TypedGroupPrices) {
  // Object keys are strings, so the ids are turned back into numbers. Null must be kept as it is,
  // because Number(null) is 0 and would make the product free instead of giving it the shelf
  // price. Prices of "12.5" for group 3 and null for group 5 become 12.5 and null.
  const prices = Object.entries(typed).map(([id, price]) => ({
    group_id: Number(id),
    price: price === null ? null : Number(price),
  }));
  return call('customerGroups.setPrices', { product_id, prices });
}

type Props = {
  productId: number;
  /** What was typed and not saved yet. The product's form holds it, so that its own Save doesn't lose it. */
  value: TypedGroupPrices | null;
  onChange: (typed: TypedGroupPrices | null) => void;
};

/** A product's price for each customer group. */
export function GroupPriceEditor({ productId, value: typed, onChange }: Props) {
  const { t } = useT();
  const mayEdit = useApp((app) => app.can('product.edit'));
  const { busy, attempt } = useAttempt();
  const stored = useQuery('customerGroups.prices', { product_id: productId });
  const groups = stored.data ?? [];
  // Covers both a shop without customer groups and the time before the prices are loaded.
  if (groups.length === 0) return null;
  // Typed prices must come last to win. Stored 10 for group 3 and null for group 5, with 12 typed
  // for group 3, give 12 and null. A typed value of null as a whole adds nothing.
  const prices: TypedGroupPrices = {
    ...Object.fromEntries(groups.map(({ group_id, price }) => [group_id, price])),
    ...typed,
  };

  const save = () =>
    attempt(
      async () => {
        // The new prices go into the query before the typed ones are dropped, so the fields fall
        // back to what was just saved. If the call fails, neither step runs and the typed prices
        // remain.
        stored.setData(await saveGroupPrices(productId, prices));
        onChange(null);
      },
      { done: t('products.group_prices.saved'), failed: t('products.group_prices.could_not_save') },
    );

  // Each change passes on only the groups that were typed, not the merged prices. A price that is
  // still a string blocks the button here.
  return (
    <Section title={t('products.group_prices.title')} hint={t('products.group_prices.hint')}>
      <FormGrid>
        {groups.map(({ group_id, group_name }) => (
          <MoneyField
            key={group_id}
            label={group_name}
            placeholder={t('products.group_prices.shelf_price')}
            disabled={!mayEdit}
            value={prices[group_id] ?? null}
            onChange={(price) => onChange({ ...typed, [group_id]: price })}
          />
        ))}
      </FormGrid>
      {mayEdit && (
        <Row>
          <Button
            type="button"
            loading={busy}
            disabled={Object.values(prices).some((price) => typeof price === 'string')}
            onClick={save}
          >
            {t('products.group_prices.save')}
          </Button>
        </Row>
      )}
    </Section>
  );
}
