/*
 * Holds the parts of the product form that deal with stock: the amount on hand or to begin with,
 * where the first stock came from, and the units and ways of tracking. They read and write one
 * shared form draft, so a change in one part shows in the others. Which fields appear follows from
 * one hook that tells whether the product can keep stock at all and whether it is being counted. A
 * stored product and a new one are treated differently, as a count that has begun is no longer
 * typed into the form.
 */
import { History } from 'lucide-react';
import type { ProductDetail, UnitRow } from '../../../main/services/catalogue/records.ts';
import { isSet } from '../../../shared/catalogue/goods.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import {
  OriginField,
  ProductUnitsEditor,
  Quantity,
  rowsFrom,
  StockPlaceField,
  useProductUnits,
  useStockHistory,
} from '../../features/stock/index.ts';
import {
  Button,
  Field,
  FormGrid,
  NumberField,
  optionsOf,
  Row,
  Section,
  SelectField,
  ToggleField,
} from '../../kit/index.ts';
import { SetStockButton } from './ProductActions.tsx';
import type { ProductFields } from './ProductForm.tsx';
import { stockOf } from './productData.ts';
import { beginsCount, type ProductDraft } from './productDraft.ts';

/**
 * A null product means one that has not been stored yet.
 */
type Props = ProductFields & { product: ProductDetail | null };

/** What there is of a product whose stock is counted, or the stock that its count begins with. A dish has none, and a drink is counted once it has some. */
export function MainStockField({ form, product }: Props) {
  const { t } = useT();
  const { stocked, counted } = useStockKeeping(form.values);
  // A new product shows the field as soon as it can keep stock, even with tracking off, because
  // entering an amount is one way to turn tracking on. A stored one shows it just when it is
  // counted.
  if (!(product ? counted : stocked)) return null;
  if (!product || beginsCount(product)) {
    // The handler stands after the spread so that it replaces the one from the form. An amount of
    // 5 sets the stock and turns tracking on in the same update; an empty or zero amount sets just
    // the stock and leaves tracking as it was.
    return (
      <NumberField
        {...form.field('opening_stock')}
        onChange={(opening_stock) => form.set({ opening_stock, ...(opening_stock && { track_stock: true }) })}
        label={t('products.form.opening_stock')}
      />
    );
  }
  // Once the count has begun the amount is shown as text, with a button beside it for setting the
  // stock, so it is not part of what the form edits.
  return (
    <Field group label={t('products.details.on_hand')}>
      <Row className="product-on-hand">
        <strong className="num">
          <Quantity value={stockOf(product)} />
        </strong>
        <SetStockButton product={product} />
      </Row>
    </Field>
  );
}

/** Where the first stock of a product comes from. */
export function FirstStockOrigin({ form }: ProductFields) {
  const { counted } = useStockKeeping(form.values);
  // The amount typed as opening stock is passed along from the same draft.
  return counted && <OriginField {...form.field('is_bought')} added={form.values.opening_stock} />;
}

/** What a product is measured in, and how its stock is kept. */
export function StockFields({ form, units, product }: Props & { units: readonly UnitRow[] }) {
  const { t } = useT();
  const { values: draft, field } = form;
  const hasSerials = useApp((app) => app.moduleOn('serials'));
  // Whoever may only add products can't save them; a stored product shows them to everybody.
  const maySaveUnits = useApp((app) => app.can('product.edit')) || product !== null;
  // Hooks can't be skipped for a new product, so it asks with an empty list, looks up 0 and ends
  // with no units.
  const savedUnits = useProductUnits(product ? [product.id] : []).get(product?.id ?? 0) ?? [];
  const openHistory = useStockHistory();
  // Taken from the draft and not from the stored product, so the fields below react to a change of
  // type or tracking before it is saved.
  const { stocked, counted } = useStockKeeping(draft);
  // The two tracking toggles keep one rule: expiry is not tracked without batches. Turning batches
  // off clears expiry, and turning expiry on turns batches on, while turning expiry off leaves
  // batches alone. Each handler sets both values in one update, so the draft does not pass through
  // a forbidden pair. The units editor shows the stored units until the draft has units of its
  // own.
  return (
    <>
      <Section
        title={t('products.form.stock')}
        action={
          product &&
          draft.track_stock &&
          openHistory && (
            <Button
              type="button"
              size="sm"
              variant="quiet"
              icon={History}
              onClick={() => openHistory(product)}
            >
              {t('products.page.stock_history')}
            </Button>
          )
        }
      >
        {stocked && <ToggleField {...field('track_stock')} label={t('products.form.track_stock')} />}
        <FormGrid>
          <SelectField
            {...field('unit_id')}
            label={t('products.form.unit')}
            options={optionsOf(units, t('products.form.no_unit'))}
          />
          {counted && (
            <NumberField
              {...field('reorder_level')}
              label={t('products.form.reorder_level')}
              hint={t('products.form.reorder_level_hint')}
            />
          )}
          {counted && beginsCount(product) && <StockPlaceField {...field('opening_warehouse_id')} />}
        </FormGrid>
        {counted && (
          <div>
            <ToggleField
              {...field('track_batches')}
              onChange={(track_batches) =>
                form.set({ track_batches, track_expiry: track_batches && draft.track_expiry })
              }
              label={t('products.form.track_batches')}
            />
            <ToggleField
              {...field('track_expiry')}
              onChange={(track_expiry) =>
                form.set({ track_expiry, track_batches: track_expiry || draft.track_batches })
              }
              label={t('products.form.track_expiry')}
              hint={!product && draft.track_expiry && t('products.form.track_expiry_hint')}
            />
            {hasSerials && (
              <ToggleField {...field('track_serials')} label={t('products.form.track_serials')} />
            )}
          </div>
        )}
      </Section>
      {maySaveUnits && (
        <ProductUnitsEditor
          stockUnit={units.find((unit) => unit.id === draft.unit_id) ?? null}
          value={draft.units ?? rowsFrom(savedUnits)}
          onChange={field('units').onChange}
        />
      )}
    </>
  );
}

/**
 * Gives two answers, of which counted implies stocked. A service with tracking still on in its
 * draft gets false for both; a plain product with the inventory module on and tracking off is
 * stocked but not counted. The draft itself is left untouched.
 */
function useStockKeeping(draft: ProductDraft) {
  const keepsStock = draft.product_type !== 'service' && !isSet(draft);
  // The hook has to come first: behind the other operand it would be skipped for some products,
  // and React would find a different number of hooks when the type changes.
  const stocked = useApp((app) => app.moduleOn('inventory')) && keepsStock;
  return { stocked, counted: stocked && draft.track_stock };
}
