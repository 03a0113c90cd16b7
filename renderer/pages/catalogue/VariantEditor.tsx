/*
 * Lists the variants of a product with price and stock, switches each on or off for sale, and
 * opens VariantDialog to add or edit one. The rows come from the products.variants query, and one
 * piece of state says whether the dialog is closed, open for a new variant or open for a row.
 * Stock that the variants don't account for is worked out here, shown as a warning and handed to
 * the dialog. A product that isn't saved yet gets only a hint.
 */
import { Pencil, Plus } from 'lucide-react';
import type { ProductDetail, ProductVariant } from '../../../main/services/catalogue/records.ts';
import { goodsPrice } from '../../../shared/catalogue/goods.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { call } from '../../core/calls.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  IconButton,
  Notice,
  Row,
  Section,
  Table,
  useAttempt,
  useEditedRow,
} from '../../kit/index.ts';
import { stockOf } from './productData.ts';
import { VariantDialog } from './VariantDialog.tsx';
import { variantInput } from './variantInput.ts';

/** The variants of a saved product: sizes, colours, flavours. */
export function VariantEditor({ product }: { product: ProductDetail | null }) {
  const { t } = useT();
  // The id 0 is a filler for a product without a record, and the query is disabled in that case,
  // so it isn't asked for.
  const variants = useQuery(
    'products.variants',
    { product_id: product?.id ?? 0 },
    { enabled: product !== null },
  );
  const { busy, attempt } = useAttempt();
  // Holds a row, 'new' or nothing. 'new' is needed because the dialog takes null for a new
  // variant, while null here means that no dialog is open.
  const [edited, setEdited] = useEditedRow<ProductVariant, 'new'>(variants.data);
  // Stock that the product had before its first variant.
  const ownStock =
    product && variants.data
      ? tidyQuantity(stockOf(product) - variants.data.reduce((sum, one) => sum + one.stock_on_hand, 0))
      : 0;
  // This return has to stay below the hooks above, since React needs the same hooks in the same
  // order on every render, also when the product goes from null to saved.
  if (!product)
    return <Section title={t('products.variants.title')} hint={t('products.variants.save_first')} />;

  // There is no separate call for the switch: the whole variant is saved again with is_active
  // replaced. It must follow the spread, or the old value from variantInput could win. While the
  // save runs, busy disables the switch in each row.
  const sell = (variant: ProductVariant, is_active: boolean) =>
    attempt(() => call('products.saveVariant', { ...variantInput(variant), is_active }), {
      failed: t('common.toast.could_not_save'),
    });

  // With 10 in stock and variants holding 4 and 3, ownStock is 3 and the warning shows. Without
  // any variants the sum is 0 and the whole stock would count as the product's own, which is why
  // the warning also asks for at least one row. The data is surely loaded at that point, because
  // ownStock stays 0 until then.
  return (
    <Section
      title={t('products.variants.title')}
      hint={t('products.variants.hint')}
      action={
        <Button type="button" size="sm" icon={Plus} onClick={() => setEdited('new')}>
          {t('products.variants.add_first')}
        </Button>
      }
    >
      {variants.data && variants.data.length > 0 && (
        <Table>
          <thead>
            <tr>
              <th>{t('products.variants.variation')}</th>
              <th className="num">{t('products.table.price')}</th>
              <th className="num">{t('products.table.stock')}</th>
              <th>
                <span className="visually-hidden">{t('common.list.actions')}</span>
              </th>
            </tr>
          </thead>
          <tbody>
            {variants.data.map((variant) => (
              <tr key={variant.id} className={variant.is_active ? undefined : 'variant-off'}>
                <td>
                  {variant.name}
                  <small>{variant.sku}</small>
                </td>
                <td className="num">{money(goodsPrice(product, variant))}</td>
                <td className="num">{product.track_stock ? number(variant.stock_on_hand) : '—'}</td>
                <td className="num">
                  <Row gap="xs">
                    <Button
                      type="button"
                      size="sm"
                      disabled={busy}
                      aria-label={t(
                        variant.is_active ? 'products.variants.stop_selling' : 'products.variants.sell',
                        {
                          name: variant.name,
                        },
                      )}
                      onClick={() => sell(variant, !variant.is_active)}
                    >
                      {t(variant.is_active ? 'products.variants.on_sale' : 'products.variants.off')}
                    </Button>
                    <IconButton
                      icon={Pencil}
                      label={t('products.variants.edit', { name: variant.name })}
                      onClick={() => setEdited(variant)}
                    />
                  </Row>
                </td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
      {ownStock > 0 && variants.data!.length > 0 && (
        <Notice tone="warn">{t('products.variants.own_stock', { quantity: number(ownStock) })}</Notice>
      )}
      {edited && (
        <VariantDialog
          product={product}
          variant={edited === 'new' ? null : edited}
          ownStock={ownStock}
          onClose={() => setEdited(null)}
        />
      )}
    </Section>
  );
}
