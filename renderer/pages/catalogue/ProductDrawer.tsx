import { Trash2 } from 'lucide-react';
import { type FormEvent, useId, useState } from 'react';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { errorMessage } from '../../core/refusals.ts';
import { CustomFields, useCustomFields } from '../../customFields/index.ts';
import {
  Button,
  Drawer,
  ErrorState,
  Notice,
  Spinner,
  useAttempt,
  useConfirm,
  useDerivedState,
  useToast,
} from '../../kit/index.ts';
import { ProductForm } from './ProductForm.tsx';
import { draftOf, inputOf, newDraft, type ProductDraft, unreadPrices } from './productDraft.ts';

type Props = {
  /** The product to change, or "new"; the drawer is closed without one. */
  product: number | 'new' | null;
  onClose: () => void;
};

/** Loads a product into its form, saves it and removes it. */
export function ProductDrawer({ product, onClose }: Props) {
  const { t } = useT();
  const { push } = useToast();
  const confirm = useConfirm();
  const formId = useId();
  const settings = useApp((app) => app.settings!);
  const can = useApp((app) => app.can);
  const open = product !== null;
  const isNew = product === 'new';
  const readOnly = !can(isNew ? 'product.create' : 'product.edit');

  const stored = useQuery('products.get', { id: Number(product) }, { enabled: open && !isNew });
  const record = stored.data?.id === product ? stored.data : null;
  const [draft, setDraft] = useDerivedState(isNew ? 'new' : record?.id, () =>
    record ? draftOf(record) : newDraft(settings),
  );
  const change = (patch: Partial<ProductDraft>) => setDraft((now) => ({ ...now, ...patch }));
  const own = useCustomFields('products', record?.uuid ?? null, (isNew || record !== null) && !readOnly);

  const categories = useQuery('categories.list', undefined, { enabled: open });
  const units = useQuery('units.list', undefined, { enabled: open });
  const brands = useQuery('brands.list', undefined, { enabled: open && settings.pos.show_brands });
  const taxRates = useQuery('settings.listTaxRates', undefined, { enabled: open });
  const lists = {
    categories: categories.data ?? [],
    units: units.data ?? [],
    brands: brands.data ?? [],
    taxRates: taxRates.data ?? [],
  };

  const [busy, setBusy] = useState(false);
  const [error, setError] = useDerivedState(product, () => '');
  const removal = useAttempt();

  async function save(event: FormEvent) {
    event.preventDefault();
    setError('');
    if (unreadPrices(draft).length > 0 || !own.validate()) {
      setError(t('products.form.needs_attention'));
      return;
    }
    setBusy(true);
    try {
      await call('products.save', { ...inputOf(draft, record), custom_fields: own.payload() });
      push({ title: t(isNew ? 'products.form.created' : 'products.form.updated'), level: 'success' });
      onClose();
    } catch (failure) {
      own.takeError(failure);
      setError(errorMessage(failure));
    } finally {
      setBusy(false);
    }
  }

  async function remove(id: number) {
    const sure = await confirm({
      title: t('products.form.delete_title', { name: draft.name }),
      message: t('products.form.delete_message'),
      confirmLabel: t('common.actions.delete'),
    });
    if (!sure) return;
    const removed = await removal.attempt(() => call('products.delete', { id }), {
      done: t('products.form.removed'),
      failed: t('products.form.could_not_delete'),
    });
    if (removed) onClose();
  }

  return (
    <Drawer
      open={open}
      onClose={onClose}
      size="lg"
      title={isNew ? t('products.form.title_new') : (record?.name ?? '')}
      footer={
        <>
          {error && <Notice tone="bad">{error}</Notice>}
          {record && can('product.delete') && (
            <Button variant="danger" icon={Trash2} loading={removal.busy} onClick={() => remove(record.id)}>
              {t('common.actions.delete')}
            </Button>
          )}
          <span className="push" />
          <Button onClick={onClose}>{t('common.actions.cancel')}</Button>
          {!readOnly && (
            <Button type="submit" form={formId} variant="primary" loading={busy} disabled={own.loading}>
              {t('common.actions.save')}
            </Button>
          )}
        </>
      }
    >
      {stored.error && !isNew ? (
        <ErrorState message={stored.error} onRetry={stored.refresh} />
      ) : !isNew && !record ? (
        <Spinner />
      ) : (
        <form id={formId} onSubmit={save} noValidate>
          <fieldset disabled={readOnly} className="product-form">
            <ProductForm draft={draft} change={change} lists={lists} isNew={isNew} />
            <CustomFields state={own} />
          </fieldset>
        </form>
      )}
    </Drawer>
  );
}
