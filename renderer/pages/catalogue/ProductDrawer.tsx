/*
 * Holds the form for a new or an existing product and saves it in several steps. The product
 * itself goes first, because units, group prices and outlets are stored under its id. That id is
 * kept in state, so a save that fails halfway continues with the same product on the next try.
 * Each later part is set to null in the draft once stored, and is then skipped. The product is
 * queried by that id, which also lets the editors that need a stored product appear.
 */
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { ProductDetail } from '../../../main/services/catalogue/records.ts';
import { usualUnit } from '../../../shared/quantity.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useTradeTerm } from '../../core/tradeTerms.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { saveProductUnits, unitLabel } from '../../features/stock/index.ts';
import { Button, FormDrawer, Section, useAttempt, useConfirm, useForm } from '../../kit/index.ts';
import { GroupPriceEditor, saveGroupPrices } from './GroupPriceEditor.tsx';
import { OutletFields } from './Outlets.tsx';
import { ProductForm } from './ProductForm.tsx';
import { ProductModifiers } from './ProductModifiers.tsx';
import { stockOf, useDeleteMessage, useSellingOutlets } from './productData.ts';
import { draftOf, inputOf, newDraft, type ProductDraft } from './productDraft.ts';
import { SerialEditor } from './SerialEditor.tsx';
import { VariantEditor } from './VariantEditor.tsx';

type Props = {
  /** None for a new one. */
  product: ProductDetail | null;
  onClose: () => void;
};

/** Makes a product or changes it: holds what is typed, saves it and removes the product. */
export function ProductDrawer({ product: opened, onClose }: Props) {
  const translator = useT();
  const { t } = translator;
  const confirm = useConfirm();
  const deleteMessage = useDeleteMessage();
  const can = useApp((app) => app.can);
  // The assertion means the settings must be loaded before this drawer is drawn; they are read
  // right below.
  const settings = useApp((app) => app.settings!);
  const mayEdit = can('product.edit');
  // An existing product needs the right to edit, a new one the right to create.
  const readOnly = !can(opened ? 'product.edit' : 'product.create');

  // A new product is stored before its units are; when these fail, the next try must not make another.
  const [storedId, setStoredId] = useState(opened?.id ?? null);
  // With no id yet the query is switched off, and the 0 merely fills the argument.
  const product =
    useQuery('products.get', { id: storedId ?? 0 }, { enabled: storedId !== null }).data ?? opened;
  const own = useCustomFields('products', opened?.uuid ?? null, !readOnly);
  const outlets = useSellingOutlets();
  // Each list is empty until its query answers. Brands are not asked for when the setting hides
  // them, and the form leaves out its brand field for an empty list.
  const lists = {
    categories: useQuery('categories.list').data ?? [],
    units: useQuery('units.list').data ?? [],
    brands: useQuery('brands.list', undefined, { enabled: settings.pos.show_brands }).data ?? [],
    taxRates: useQuery('settings.listTaxRates').data ?? [],
  };

  const tradeTerm = useTradeTerm('product');
  const newTitle = tradeTerm
    ? t('products.page.new_named', { name: tradeTerm.toLowerCase() })
    : t('products.page.new');

  const countsStock = useApp((app) => app.moduleOn('inventory'));
  // Made once and kept, so that a new render does not start another blank draft. Its unit is added
  // below on each render, because the units may arrive later.
  const [blank] = useState(() => newDraft(settings, countsStock));
  // The test on opened keeps a new product on its blank draft even after its first step was
  // stored. The refusals tie an error of the server to the field it concerns.
  const form = useForm({
    draft: `product ${opened?.id ?? 'new'}`,
    // What nobody has changed here follows the stored product: a delivery or an import may change its prices meanwhile.
    initial:
      opened && product
        ? draftOf(product, settings.tax_inclusive_pricing)
        : { ...blank, unit_id: usualUnit(lists.units, blank.product_type)?.id ?? null },
    untracked: ['opening_warehouse_id', 'is_bought'],
    customFields: own,
    save,
    refusals: {
      'errors.catalog.barcode_barcode_already_used_another': 'barcode',
      'errors.catalog.sku_sku_already_used_another_product': 'sku',
      'errors.catalog.minimum_price_cannot_exceed_selling_price': 'minimum_price',
      'errors.catalog.margin_too_high': 'price_rule',
    },
    done: t(opened ? 'products.form.updated' : 'products.form.created'),
    onClose,
  });
  const draft = form.values;
  const removing = useAttempt();

  /** Asks before what is in stock is counted in another unit: 60 pieces would be 60 boxes. */
  function keepsUnit(draft: ProductDraft): boolean | Promise<boolean> {
    const unit = (id: number | null) => unitLabel(lists.units.find((one) => one.id === id));
    const from = unit(product?.unit_id ?? null);
    const to = unit(draft.unit_id);
    const stock = product ? stockOf(product) : 0;
    // No question without stock, without a label for either unit, or when both labels are the
    // same. A new product has no stock here and passes straight through.
    if (!from || !to || from === to || stock === 0) return true;
    const quantity = translator.number(stock);
    return confirm({
      title: t('products.units.change_title', { to }),
      message: t('products.units.change', { quantity, from, to }),
      confirmLabel: t('products.units.change_confirm'),
    });
  }

  async function save(draft: ProductDraft): Promise<boolean> {
    // Must come before the first call: a refusal here leaves everything as it was stored.
    if (!(await keepsUnit(draft))) return false;
    const input = { ...inputOf(draft, product), id: storedId, custom_fields: own.payload() };
    const { id } = await call('products.save', input);
    // Set before the later steps, since any of them may throw.
    setStoredId(id);
    // Null units mean there is nothing to store. This step and the outlets also need the right to
    // edit, which someone who may only create does not have.
    if (draft.units && draft.unit_id && mayEdit) {
      const units = await saveProductUnits(id, draft.units, confirm, translator);
      // Throwing stops the steps after it and leaves the units in the draft, so the next save
      // tries them again.
      if (!units) throw new Error(t('products.units.not_saved'));
      form.set({ units: null });
    }
    if (draft.group_prices) {
      await saveGroupPrices(id, draft.group_prices);
      form.set({ group_prices: null });
    }
    if (draft.outlets && mayEdit) {
      await call('outlets.setForProduct', { product_id: id, outlet_ids: [...draft.outlets] });
      form.set({ outlets: null });
    }
    return true;
  }

  async function remove(id: number) {
    const removed = await removing.attempt(() => call('products.delete', { id }), {
      ask: {
        title: t('products.form.delete_title', { name: draft.name }),
        message: deleteMessage(t('products.form.delete_message'), product ? [product] : []),
        confirmLabel: t('common.actions.delete'),
      },
      done: t('products.form.removed'),
      failed: t('products.form.could_not_delete'),
    });
    // A deletion that was declined or failed leaves the drawer open with what was typed.
    if (removed) form.close();
  }

  // Deleting hangs on the stored id, so it is also offered for a new product whose save stopped
  // halfway. The serial editor goes by the stored product and not by the draft: switching serials
  // on shows it after saving.
  return (
    <FormDrawer
      form={form}
      size="lg"
      title={opened?.name ?? newTitle}
      readOnly={readOnly}
      enterSaves={false}
      actions={
        storedId &&
        can('product.delete') && (
          <Button variant="subtle" icon={Trash2} loading={removing.busy} onClick={() => remove(storedId)}>
            {t('common.actions.delete')}
          </Button>
        )
      }
    >
      <ProductForm form={form} lists={lists} product={product} />
      <ProductModifiers productId={storedId} />
      <VariantEditor product={product} />
      {product?.track_serials === 1 && <SerialEditor product={product} />}
      {storedId && <GroupPriceEditor {...form.field('group_prices')} productId={storedId} />}
      {outlets.length > 1 && mayEdit && (
        <OutletFields {...form.field('outlets')} productId={storedId} outlets={outlets} />
      )}
      {own.fields.length > 0 && (
        <Section title={t('customers.custom_fields.more_details')}>
          <CustomFields state={own} />
        </Section>
      )}
    </FormDrawer>
  );
}
