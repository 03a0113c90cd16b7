import { type FormEvent, useId, useState } from 'react';
import type { ProductDetail, VariantRow } from '../../../main/services/catalogue/records.ts';
import { isUnreadNumber, readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { StockPlaceField } from '../../features/stock/index.ts';
import {
  Button,
  Field,
  FormGrid,
  Input,
  Modal,
  MoneyInput,
  NumberField,
  Stack,
  type TypedAmount,
  useAttempt,
} from '../../kit/index.ts';
import { variantInput } from './variantInput.ts';

type Props = {
  product: ProductDetail;
  /** None for a new one. */
  variant: VariantRow | null;
  onClose: () => void;
};

/** Adds a variant, at the prices of its product unless others are typed, or changes one. */
export function VariantDialog({ product, variant, onClose }: Props) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const formId = useId();
  const [name, setName] = useState(variant?.name ?? '');
  const [sku, setSku] = useState(variant?.sku ?? '');
  const [barcode, setBarcode] = useState(variant?.barcode ?? '');
  const [cost, setCost] = useState<TypedAmount>((variant ?? product).cost_price);
  const [price, setPrice] = useState<TypedAmount>((variant ?? product).selling_price);
  const [stock, setStock] = useState('');
  const [place, setPlace] = useState<number | null>(null);
  const unread = typeof cost === 'string' || typeof price === 'string' || isUnreadNumber(stock);

  async function save(event: FormEvent) {
    event.preventDefault();
    if (!name.trim() || unread) return;
    const saved = await attempt(
      () =>
        call('products.saveVariant', {
          ...(variant
            ? variantInput(variant)
            : { product_id: product.id, opening_stock: readNumber(stock) ?? 0, opening_warehouse_id: place }),
          name: name.trim(),
          sku: sku.trim() || null,
          barcode: barcode.trim() || null,
          cost_price: Number(cost),
          selling_price: Number(price),
        }),
      {
        done: t(variant ? 'products.variants.updated' : 'products.variants.added'),
        failed: t('common.toast.could_not_save'),
      },
    );
    if (saved) onClose();
  }

  return (
    <Modal
      onClose={onClose}
      title={variant ? t('products.variants.edit', { name: variant.name }) : t('products.variants.new')}
      footer={
        <>
          <Button onClick={onClose}>{t('common.actions.cancel')}</Button>
          <Button
            type="submit"
            form={formId}
            variant="primary"
            loading={busy}
            disabled={!name.trim() || unread}
          >
            {t(variant ? 'products.variants.save' : 'products.variants.add')}
          </Button>
        </>
      }
    >
      <form id={formId} onSubmit={save}>
        <Stack>
          <Field label={t('products.form.name')} required>
            <Input
              autoFocus
              value={name}
              placeholder={t('products.variants.name_placeholder')}
              onChange={(event) => setName(event.target.value)}
            />
          </Field>
          <FormGrid>
            <Field label={t('products.table.cost')}>
              <MoneyInput value={cost} onChange={setCost} />
            </Field>
            <Field label={t('products.table.price')}>
              <MoneyInput value={price} onChange={setPrice} />
            </Field>
            <Field label={t('products.form.barcode')}>
              <Input value={barcode} onChange={(event) => setBarcode(event.target.value)} />
            </Field>
            <Field label={t('products.form.sku')} hint={t('products.variants.sku_hint')}>
              <Input value={sku} onChange={(event) => setSku(event.target.value)} />
            </Field>
            {!variant && (
              <>
                <NumberField
                  label={t('products.form.opening_stock')}
                  hint={t('products.variants.opening_stock_hint')}
                  value={stock}
                  onChange={setStock}
                />
                <StockPlaceField value={place} onChange={setPlace} />
              </>
            )}
          </FormGrid>
        </Stack>
      </form>
    </Modal>
  );
}
