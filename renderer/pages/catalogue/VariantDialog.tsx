/*
 * Form dialog that creates a variant of a product or edits an existing one, depending on whether a
 * variant is passed in. The form starts from the variant's own values, and its save function turns
 * the typed text into the input of products.saveVariant. For an existing variant that input starts
 * from variantInput, and the form's fields are laid over it. An amount of zero is shown as an
 * empty field and saved as zero again, with the product's own amount as the placeholder. Stock can
 * be entered only while the variant is new.
 */
import type { ProductDetail, ProductVariant } from '../../../main/services/catalogue/records.ts';
import { isSet, priceShown } from '../../../shared/catalogue/goods.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { moneyInput, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { OriginField, StockPlaceField } from '../../features/stock/index.ts';
import {
  FormDialog,
  FormGrid,
  MoneyField,
  Notice,
  NumberField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { variantInput } from './variantInput.ts';

type Props = {
  product: ProductDetail;
  /** None for a new one. */
  variant: ProductVariant | null;
  /** What the product has in stock that belongs to no variant. */
  ownStock: number;
  onClose: () => void;
};

/** Adds a variant or changes one. An empty price or cost follows the product's. */
export function VariantDialog({ product, variant, ownStock, onClose }: Props) {
  const { t } = useT();
  // Such a product hides the cost field and shows a notice instead. The form still holds
  // cost_price, so a save sends back the value it opened with.
  const costsItsParts = isSet(product) && product.component_count > 0;
  // There is no price to follow where only the variants have one, as in products from the online store.
  const newPrice = product.selling_price ? null : priceShown(product);
  // The || null turns a stored 0 into an empty field, so the placeholder with the product's amount
  // can be seen. For a new variant of a product priced at 500, newPrice is null and the price
  // starts empty. Where the product's price is 0, the field starts with what priceShown gives.
  const form = useForm({
    initial: {
      name: variant?.name ?? '',
      sku: variant?.sku ?? '',
      barcode: variant?.barcode ?? '',
      cost_price: (variant?.cost_price || null) as TypedAmount,
      selling_price: ((variant ? variant.selling_price : newPrice) || null) as TypedAmount,
      opening_stock: '',
      opening_warehouse_id: null as number | null,
      is_bought: null as boolean | null,
    },
    untracked: ['opening_warehouse_id', 'is_bought'],
    // The first three are taken out of values because they are sent only for a new variant, so an
    // edit can't book opening stock again. The spread has to come first: name, codes and amounts
    // from the form then replace those of variantInput. Number(null) is 0, which is how an emptied
    // amount goes back to following the product. Codes of blanks alone are sent as null, not as an
    // empty text.
    save: ({ opening_stock, opening_warehouse_id, is_bought, ...values }) =>
      call('products.saveVariant', {
        ...(variant
          ? variantInput(variant)
          : {
              product_id: product.id,
              opening_stock: readNumber(opening_stock) ?? 0,
              opening_warehouse_id,
              is_bought,
            }),
        name: values.name.trim(),
        sku: values.sku.trim() || null,
        barcode: values.barcode.trim() || null,
        cost_price: Number(values.cost_price),
        selling_price: Number(values.selling_price),
      }),
    refusals: {
      'errors.catalog.variant_sku_sku_already_exists': 'sku',
      'errors.catalog.barcode_barcode_already_used_another': 'barcode',
    },
    done: t(variant ? 'products.variants.updated' : 'products.variants.added'),
    onClose,
  });

  // Stock and its place are asked only for a new variant, and only if the product tracks stock.
  // The hint changes once ownStock is above zero, to tell of the quantity already there.
  return (
    <FormDialog
      form={form}
      title={variant ? t('products.variants.edit', { name: variant.name }) : t('products.variants.new')}
      saveLabel={t(variant ? 'products.variants.save' : 'products.variants.add')}
    >
      <TextField
        {...form.field('name')}
        required
        autoFocus
        label={t('products.form.name')}
        placeholder={t('products.variants.name_placeholder')}
      />
      <FormGrid>
        {!costsItsParts && (
          <MoneyField
            {...form.field('cost_price')}
            label={t('products.table.cost')}
            placeholder={moneyInput(product.cost_price)}
          />
        )}
        <MoneyField
          {...form.field('selling_price')}
          label={t('products.table.price')}
          placeholder={moneyInput(product.selling_price)}
        />
        <TextField {...form.field('barcode')} data-holds-code label={t('products.form.barcode')} />
        <TextField
          {...form.field('sku')}
          label={t('products.form.sku')}
          hint={t('products.variants.sku_hint')}
        />
        {!variant && product.track_stock === 1 && (
          <>
            <NumberField
              {...form.field('opening_stock')}
              label={t('products.form.opening_stock')}
              hint={
                ownStock > 0
                  ? t('products.variants.stocked_before', { quantity: number(ownStock) })
                  : t('products.variants.opening_stock_hint')
              }
            />
            <StockPlaceField {...form.field('opening_warehouse_id')} />
          </>
        )}
      </FormGrid>
      <OriginField {...form.field('is_bought')} added={form.values.opening_stock} />
      {costsItsParts && <Notice>{t('products.variants.same_parts')}</Notice>}
    </FormDialog>
  );
}
