import { Trash2 } from 'lucide-react';
import { type FormEvent, useId, useState } from 'react';
import type { ProductDetail } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { Button, Drawer, Notice, Section, useAttempt, useConfirm, useGuardedClose } from '../../kit/index.ts';
import { OutletFields } from './Outlets.tsx';
import { ProductForm } from './ProductForm.tsx';
import { ProductModifiers } from './ProductModifiers.tsx';
import { useSellingOutlets, useTradeTerm } from './productData.ts';
import { draftOf, hasUnread, inputOf, isChanged, newDraft, type ProductDraft } from './productDraft.ts';
import { SerialEditor } from './SerialEditor.tsx';
import { saveProductUnits } from './unitRows.ts';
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
  const formId = useId();
  const can = useApp((app) => app.can);
  const settings = useApp((app) => app.settings!);
  const mayEdit = can('product.edit');
  const readOnly = !can(opened ? 'product.edit' : 'product.create');

  // A new product is stored before its units are; when these fail, the next try must not make another.
  const [storedId, setStoredId] = useState(opened?.id ?? null);
  const product =
    useQuery('products.get', { id: storedId ?? 0 }, { enabled: storedId !== null }).data ?? opened;
  const [first] = useState(() => (opened ? draftOf(opened) : newDraft(settings)));
  const [draft, setDraft] = useState(first);
  const change = (patch: Partial<ProductDraft>) => setDraft((now) => ({ ...now, ...patch }));
  const own = useCustomFields('products', opened?.uuid ?? null, !readOnly);
  const outlets = useSellingOutlets();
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

  const guardedClose = useGuardedClose(!readOnly && isChanged(draft, first), onClose);
  const saving = useAttempt();
  const removing = useAttempt();

  async function save(event: FormEvent) {
    event.preventDefault();
    event.currentTarget.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
    const saved = await saving.attempt(store, {
      done: t(opened ? 'products.form.updated' : 'products.form.created'),
      refused: own.takeError,
    });
    if (saved) onClose();
  }

  async function store() {
    if (hasUnread(draft) || !own.validate()) throw new Error(t('products.form.needs_attention'));
    const input = { ...inputOf(draft, product), id: storedId, custom_fields: own.payload() };
    const { id } = await call('products.save', input);
    setStoredId(id);
    if (draft.units && draft.unit_id && mayEdit) {
      const units = await saveProductUnits(id, draft.units, confirm, translator);
      if (!units) throw new Error(t('products.units.not_saved'));
      change({ units: null });
    }
    if (draft.outlets && mayEdit) {
      await call('outlets.setForProduct', { product_id: id, outlet_ids: [...draft.outlets] });
      change({ outlets: null });
    }
  }

  async function remove(id: number) {
    const removed = await removing.attempt(() => call('products.delete', { id }), {
      ask: {
        title: t('products.form.delete_title', { name: draft.name }),
        message: t('products.form.delete_message'),
        confirmLabel: t('common.actions.delete'),
      },
      done: t('products.form.removed'),
      failed: t('products.form.could_not_delete'),
    });
    if (removed) onClose();
  }

  return (
    <Drawer
      onClose={guardedClose}
      size="lg"
      title={opened?.name ?? newTitle}
      footer={
        <>
          {saving.error && <Notice tone="bad">{saving.error}</Notice>}
          {storedId && can('product.delete') && (
            <Button variant="subtle" icon={Trash2} loading={removing.busy} onClick={() => remove(storedId)}>
              {t('common.actions.delete')}
            </Button>
          )}
          <span className="push" />
          <Button onClick={onClose}>{t('common.actions.cancel')}</Button>
          {!readOnly && (
            <Button
              type="submit"
              form={formId}
              variant="primary"
              loading={saving.busy}
              disabled={own.loading || !draft.name.trim()}
            >
              {t('common.actions.save')}
            </Button>
          )}
        </>
      }
    >
      <form
        id={formId}
        noValidate
        onSubmit={save}
        onKeyDown={(event) => {
          // A scanner ends every code with Enter; the product is not done with that. Dialogs opened from here are.
          const here = event.target instanceof HTMLInputElement && event.currentTarget.contains(event.target);
          if (event.key === 'Enter' && here) event.preventDefault();
        }}
      >
        <fieldset disabled={readOnly} className="product-form">
          <ProductForm draft={draft} change={change} lists={lists} product={product} />
          <ProductModifiers productId={storedId} />
          <VariantEditor product={product} />
          {storedId && draft.track_serials && <SerialEditor productId={storedId} />}
          {outlets.length > 1 && mayEdit && (
            <OutletFields
              productId={storedId}
              outlets={outlets}
              value={draft.outlets}
              onChange={(outlets) => change({ outlets })}
            />
          )}
          {own.fields.length > 0 && (
            <Section title={t('customers.custom_fields.more_details')}>
              <CustomFields state={own} />
            </Section>
          )}
        </fieldset>
      </form>
    </Drawer>
  );
}
