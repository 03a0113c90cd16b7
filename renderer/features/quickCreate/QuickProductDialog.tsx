/*
 * Builds the quick creation form for a product. The purpose and the trade set the starting product
 * type, and a scanned code given as the initial name becomes the barcode instead. Cost, price and
 * price rule depend on each other: a rule works the price out from the cost, and typing a price by
 * hand drops the rule. QuickCreateForm supplies the name and runs the checks before the save
 * function here turns the fields into one product.
 */
import { useState } from 'react';
import type { ProductDetail } from '../../../main/services/catalogue/records.ts';
import { usualProduct } from '../../../shared/business/resolution.ts';
import type { PriceRule } from '../../../shared/catalogue/priceRules.ts';
import { usualUnit } from '../../../shared/quantity.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Field,
  FormGrid,
  Input,
  MoneyInput,
  PriceRuleInput,
  ruledPrice,
  Select,
  Toggle,
  type TypedAmount,
} from '../../kit/index.ts';
import { requiredPayload, useCustomFields } from '../customFields/index.ts';
import { QuickCreateForm, type QuickCreateProps, useOpenings } from './QuickCreateForm.tsx';

/** Nobody's name: the barcode of new goods that was scanned into the search. */
const CODE = /^\d{6,}$/;

/**
 * The starting point for anything bought, whatever the trade is.
 */
const GOODS = { product_type: 'standard', track_stock: true } as const;

type Props = QuickCreateProps<ProductDetail> & {
  /** What is bought or used up is goods. What is sold is whatever the trade offers. */
  purpose: 'buy' | 'sell';
};

/** Makes a product with just what it takes to use it now, without leaving the screen that needs it. */
export function QuickProductDialog(props: Props) {
  // A fresh key for each opening matters here because several states below read the props just
  // once, when the form mounts.
  return <ProductForm key={useOpenings(props.open)} {...props} />;
}

function ProductForm({ purpose, ...props }: Props) {
  const { open, initialName = '' } = props;
  // Six or more digits and nothing else count as a code: "123456" fills the barcode and leaves the
  // name empty, while "12345" stays a name.
  const isScanned = CODE.test(initialName);
  const businessType = useApp((app) => app.settings?.business_type);
  const { product_type, track_stock } = purpose === 'sell' ? usualProduct(businessType) : GOODS;
  const { t } = useT();
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  // Both lists wait until the dialog is open, so a screen that merely holds it doesn't ask for
  // them.
  const units = useQuery('units.list', undefined, { enabled: open });
  const categories = useQuery('categories.list', undefined, { enabled: open });
  const own = useCustomFields('products', null, open);

  const [barcode, setBarcode] = useState(isScanned ? initialName : '');
  const [sku, setSku] = useState('');
  const [chosenUnit, setUnit] = useState<string | null>(null);
  // Until someone chooses, the usual unit for the product type is used, and it appears once the
  // units have loaded. Choosing the blank entry stores an empty string rather than null, so the
  // usual unit doesn't come back, and the product is saved with no unit.
  const unit = chosenUnit ?? String(usualUnit(units.data, product_type)?.id ?? '');
  const [category, setCategory] = useState('');
  const [cost, setCost] = useState<TypedAmount>(null);
  const [typedPrice, setTypedPrice] = useState<TypedAmount>(null);
  const [rule, setRule] = useState<PriceRule | null>(null);
  // Starts from the usual product, but off for a service. Switching it on makes the saved type
  // "standard", whatever type the trade suggested. With the inventory module off the toggle is
  // hidden and track_stock is saved as false.
  const [trackStock, setTrackStock] = useState(track_stock && product_type !== 'service');

  // A cost that isn't a number counts as 0, both for the rule and for the saved record.
  const costAmount = typeof cost === 'number' ? cost : 0;
  const ruled = ruledPrice(costAmount, rule);
  // While the rule yields a price, that price is shown and saved, and the typed one waits behind
  // it.
  const price = ruled ?? typedPrice;

  return (
    <QuickCreateForm
      {...props}
      initialName={isScanned ? '' : initialName}
      title={t('common.quick_create.product_title')}
      lead={t('common.quick_create.product_lead')}
      own={own}
      tellMade={(name) => t('common.quick_create.product_made', { name })}
      save={(name) =>
        call('products.save', {
          name,
          barcode: barcode.trim() || null,
          sku: sku.trim() || null,
          unit_id: Number(unit) || null,
          category_id: Number(category) || null,
          cost_price: costAmount,
          selling_price: typeof price === 'number' ? price : 0,
          price_rule: rule,
          product_type: trackStock ? 'standard' : product_type,
          track_stock: countsStock && trackStock,
          custom_fields: requiredPayload(own),
        })
      }
    >
      <FormGrid>
        <Field label={t('common.quick_create.cost')}>
          <MoneyInput value={cost} onChange={setCost} />
        </Field>
        <Field label={t('common.quick_create.price')}>
          <MoneyInput
            value={price}
            onChange={(amount) => {
              setTypedPrice(amount);
              // Without this the rule's price would go on covering the one just typed.
              setRule(null);
            }}
          />
        </Field>
      </FormGrid>
      <PriceRuleInput
        cost={costAmount}
        rule={rule}
        onChange={(next) => {
          // Removing the rule keeps the price it gave. If 100 was typed and the rule made it 150,
          // the field stays at 150 instead of falling back to 100.
          if (!next && ruled !== null) setTypedPrice(ruled);
          setRule(next);
        }}
      />
      <FormGrid>
        <Field label={t('common.quick_create.unit')}>
          <ListChoice value={unit} onChange={setUnit} items={units.data} />
        </Field>
        <Field label={t('common.quick_create.category')}>
          <ListChoice value={category} onChange={setCategory} items={categories.data} />
        </Field>
      </FormGrid>
      <FormGrid>
        <Field label={t('products.form.barcode')} hint={t('products.form.barcode_hint')}>
          <Input data-holds-code value={barcode} onChange={(event) => setBarcode(event.target.value)} />
        </Field>
        <Field label={t('common.quick_create.sku')} hint={t('common.quick_create.sku_hint')}>
          <Input value={sku} onChange={(event) => setSku(event.target.value)} />
        </Field>
      </FormGrid>
      {countsStock && (
        <Toggle checked={trackStock} onChange={setTrackStock} label={t('common.quick_create.track_stock')} />
      )}
    </QuickCreateForm>
  );
}

type ListChoiceProps = {
  value: string;
  onChange: (id: string) => void;
  items: readonly { id: number; name: string }[] | null;
};

/**
 * A select over records with an id and a name. The blank entry has an empty value, which the save
 * turns into null. It is the sole entry while the items are still null.
 */
function ListChoice({ value, onChange, items }: ListChoiceProps) {
  const { t } = useT();
  return (
    <Select value={value} onChange={(event) => onChange(event.target.value)}>
      <option value="">{t('common.quick_create.none')}</option>
      {items?.map((item) => (
        <option key={item.id} value={item.id}>
          {item.name}
        </option>
      ))}
    </Select>
  );
}
