/*
 * Shows one product in a drawer for reading, with a menu of actions and a button for editing. The
 * product passed in is drawn at once and gives way to the queried one, from which the title,
 * prices, stock and every action are then taken. Cost and profit go through the same draft
 * functions as the form, and both are held back from people who may not see cost. Sections without
 * content are left out. Closing, also after a deletion, is left to the caller through onClose.
 */
import { History, Layers, Pencil } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { ProductDetail } from '../../../main/services/catalogue/records.ts';
import { goodsPrice, priceShown } from '../../../shared/catalogue/goods.ts';
import { useApp, useSeesCost } from '../../core/app.ts';
import { dotted, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { CustomFieldsView } from '../../features/customFields/index.ts';
import { useRecordTitle } from '../../features/page/index.ts';
import { useStockHistory } from '../../features/stock/index.ts';
import {
  Badge,
  Button,
  ColourChip,
  Drawer,
  Facts,
  ProductThumb,
  Row,
  Section,
  Tag,
} from '../../kit/index.ts';
import { ProductActions } from './ProductActions.tsx';
import { isLow, stockOf, useMarginText } from './productData.ts';
import { costOf, draftOf } from './productDraft.ts';

type Props = {
  /** As it was opened; the drawer follows its changes. */
  product: ProductDetail;
  onClose: () => void;
  /**
   * Receives the product as the drawer currently shows it, which may be newer than the one it was
   * opened with.
   */
  onEdit: (product: ProductDetail) => void;
};

/**
 * Used for both the check whether the page may be opened and the link to it, so the two cannot
 * drift apart.
 */
const BATCHES = '/inventory/batches/manage';

/** Everything about one product, and what can be done with it. */
export function ProductDetails({ product: opened, onClose, onEdit }: Props) {
  const { t } = useT();
  const navigate = useNavigate();
  // Decides on the whole stock section. Without the inventory module neither the quantity nor the
  // reorder level is drawn.
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  const mayEdit = useApp((app) => app.can('product.edit'));
  // Guards two places below, the cost and the profit under the selling price. Both must stay
  // guarded, because the cost can be worked out from the price and the profit.
  const seesCost = useSeesCost();
  const openHistory = useStockHistory();
  // Until the query has an answer the opened product stands in, so the drawer is never without
  // one. Code below must use this value and not the opened one, or it would show old data after a
  // change.
  const product = useQuery('products.get', { id: opened.id }).data ?? opened;
  useRecordTitle(product.id, product.name);
  // costOf works on a draft, so the stored product is turned into one first. Nothing here edits
  // that draft.
  const cost = costOf(draftOf(product));
  // The last argument is the tax contained in the price. A product with tax included and a rate of
  // 20 passes 20; one whose price excludes tax, or that has no rate, passes 0.
  const profit = useMarginText(
    cost,
    product.selling_price,
    product.tax_inclusive ? (product.tax_rate ?? 0) : 0,
  );
  // The main barcode already stands under the title. With barcodes A and B, of which A is the main
  // one, only B is listed below.
  const otherBarcodes = product.barcodes.filter(({ barcode }) => barcode !== product.barcode);
  // A quantity of 12 with the unit "kg" reads "12 kg". Without a unit the text would end in a
  // space, which trimEnd removes.
  const inUnit = (quantity: number) => `${number(quantity)} ${product.unit_abbreviation ?? ''}`.trimEnd();

  // Wholesale and minimum prices are tested against null, so a price of 0 is still written out as
  // money. The reorder level is different: 0 counts as none set. A product that does not track
  // stock gets a single line saying so in place of quantities. The extra menu entries follow the
  // pattern of the actions themselves, where a failed condition leaves false in the list.
  return (
    <Drawer
      onClose={onClose}
      title={product.name}
      description={dotted(product.sku, product.barcode)}
      footer={
        <>
          <ProductActions
            products={[product]}
            menu
            extra={[
              openHistory !== null &&
                product.track_stock === 1 && {
                  label: t('products.page.stock_history'),
                  icon: History,
                  // Reached only when useStockHistory gave a function; null there removes the
                  // entry.
                  onClick: () => openHistory(product),
                },
              product.track_batches === 1 &&
                mayOpen(BATCHES) && {
                  label: t('inventory.batches.title'),
                  icon: Layers,
                  // The name goes into the address as a search text and must be encoded: in "Nuts
                  // & Bolts" a bare "&" would end the value after "Nuts ".
                  onClick: () => navigate(`${BATCHES}?q=${encodeURIComponent(product.name)}`),
                },
              mayEdit && { label: t('common.actions.edit'), icon: Pencil, onClick: () => onEdit(product) },
            ]}
            onDeleted={onClose}
          />
          <span className="push" />
          <Button onClick={onClose}>{t('common.actions.close')}</Button>
          {mayEdit && (
            <Button variant="primary" icon={Pencil} onClick={() => onEdit(product)}>
              {t('common.actions.edit')}
            </Button>
          )}
        </>
      }
    >
      <Row gap="m" className="product-summary">
        <ProductThumb path={product.image_path} size={72} alt={product.name} zoomable />
        <div>
          <Row>
            {product.category_name && <ColourChip small>{product.category_name}</ColourChip>}
            <Tag>{t(`products.form.type_${product.product_type as 'standard'}`)}</Tag>
            {!product.is_active && <Badge tone="warn">{t('products.table.inactive')}</Badge>}
          </Row>
          <strong className="num">{money(priceShown(product))}</strong>
        </div>
      </Row>

      <Section title={t('products.details.pricing')}>
        <Facts
          items={[
            { label: t('products.form.cost_price'), value: seesCost && money(cost) },
            {
              label: t('products.form.selling_price'),
              value: (
                <>
                  {money(product.selling_price)}
                  {seesCost && profit && <small>{profit}</small>}
                </>
              ),
            },
            {
              label: t('products.form.wholesale_price'),
              value: product.wholesale_price !== null && money(product.wholesale_price),
            },
            {
              label: t('products.form.minimum_price'),
              value: product.minimum_price !== null && money(product.minimum_price),
            },
            {
              label: t('products.form.tax_rate'),
              value:
                product.tax_rate !== null &&
                `${number(product.tax_rate)}%${product.tax_inclusive ? ` · ${t('products.form.tax_inclusive')}` : ''}`,
            },
          ]}
        />
      </Section>

      {countsStock && (
        <Section title={t('products.details.stock')}>
          <Facts
            items={
              product.track_stock
                ? [
                    {
                      label: t('products.details.on_hand'),
                      value: (
                        <span className={isLow(product) ? 'products-low' : undefined}>
                          {inUnit(stockOf(product))}
                        </span>
                      ),
                    },
                    {
                      label: t('products.details.reorder_at'),
                      value: product.reorder_level > 0 && inUnit(product.reorder_level),
                    },
                  ]
                : [{ label: t('products.table.stock'), value: t('products.table.service') }]
            }
          />
        </Section>
      )}

      {product.variants.length > 0 && (
        <Section title={t('products.variants.title')}>
          <Facts
            items={product.variants.map((variant) => ({
              label: variant.name,
              value: (
                <>
                  {money(goodsPrice(product, variant))}
                  <small>{variant.sku}</small>
                </>
              ),
            }))}
          />
        </Section>
      )}

      {otherBarcodes.length > 0 && (
        <Section title={t('products.details.barcodes')}>
          <Facts
            items={otherBarcodes.map(({ barcode, pack_quantity }) => ({
              label: barcode,
              value: `× ${number(pack_quantity)}`,
            }))}
          />
        </Section>
      )}

      {(product.brand_name || product.manufacturer || product.generic_name || product.description) && (
        <Section title={t('products.details.about')}>
          <Facts
            items={[
              { label: t('products.form.brand'), value: product.brand_name },
              { label: t('products.form.generic_name'), value: product.generic_name },
              { label: t('products.form.manufacturer'), value: product.manufacturer },
              {
                label: t('products.form.description'),
                value: product.description && <span className="product-words">{product.description}</span>,
              },
            ]}
          />
        </Section>
      )}

      <CustomFieldsView module="products" recordKey={product.uuid} />
      <RecordStamp record={product} />
    </Drawer>
  );
}
