/*
 * Lets a product be created from inside another screen: a thin outer component decides when the
 * form starts afresh, and the form holds the typed values, checks them and sends them with
 * products.save. The selling price comes from one of two places, an amount typed by hand or a
 * price rule applied to the cost, and the handlers keep the two from competing. A successful save
 * hands the new record to the opener and then closes; a refused one leaves the dialog open with
 * its values and shows the reason.
 */
import { type FormEvent, useId, useState } from 'react';
import type { ProductDetail } from '../../main/services/catalogue/records.ts';
import type { PriceRule } from '../../shared/priceRules.ts';
import { useApp } from '../core/app.ts';
import { call } from '../core/calls.ts';
import { useT } from '../core/language.ts';
import { useQuery } from '../core/queries.ts';
import { errorMessage } from '../core/refusals.ts';
import { RequiredFields, requiredPayload, useCustomFields } from '../customFields/index.ts';
import {
  Button,
  Field,
  FormGrid,
  Input,
  Modal,
  MoneyInput,
  PriceRuleInput,
  ruledPrice,
  Select,
  Toggle,
  type TypedAmount,
  useResetOnChange,
  useToast,
} from '../kit/index.ts';
import './quickCreate.css';

export type QuickProductDialogProps = {
  open: boolean;
  /** What the person had typed when nothing was found. */
  initialName?: string;
  onClose: () => void;
  /**
   * Called with the saved record, just before onClose. Cancelling calls onClose alone.
   */
  onCreated: (product: ProductDetail) => void;
};

/** Makes a product with just what it takes to use it now, without leaving the screen that needs it. */
export function QuickProductDialog(props: QuickProductDialogProps) {
  // Serves as the form's key. It rises when open turns true, so each opening mounts a new form
  // with empty fields; closing leaves it unchanged, so the form isn't remounted at that moment.
  const [openings, setOpenings] = useState(0);
  useResetOnChange(props.open, () => props.open && setOpenings(openings + 1));
  return <QuickProductForm key={openings} {...props} />;
}

function QuickProductForm({ open, initialName = '', onClose, onCreated }: QuickProductDialogProps) {
  const { t } = useT();
  const toast = useToast();
  const formId = useId();
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  // Both lists are asked for only while the dialog is open, since the form stays mounted when
  // closed.
  const units = useQuery('units.list', undefined, { enabled: open });
  const categories = useQuery('categories.list', undefined, { enabled: open });
  const own = useCustomFields('products', null, open);

  // useState reads initialName at mount only. A later opening picks up new text because the key
  // has changed by then.
  const [name, setName] = useState(initialName);
  const [sku, setSku] = useState('');
  const [unit, setUnit] = useState('');
  const [category, setCategory] = useState('');
  // A number is a readable amount, null an empty field, and a string is text that couldn't be read
  // as a number, which blocks saving.
  const [cost, setCost] = useState<TypedAmount>(null);
  const [typedPrice, setTypedPrice] = useState<TypedAmount>(null);
  const [rule, setRule] = useState<PriceRule | null>(null);
  const [trackStock, setTrackStock] = useState(true);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const [tried, setTried] = useState(false);

  // An empty or unreadable cost counts as 0, both for the rule and in what is saved.
  const costAmount = typeof cost === 'number' ? cost : 0;
  const ruled = ruledPrice(costAmount, rule);
  // The rule's price wins whenever there is one, even if it is 0, because ?? falls through only on
  // null or undefined.
  const price = ruled ?? typedPrice;
  // Stays silent until the first attempt to save, so that nobody is corrected while still typing.
  const unread = (amount: TypedAmount) =>
    tried && typeof amount === 'string' ? t('errors.validation.enter_valid_number') : undefined;

  async function save(event: FormEvent) {
    event.preventDefault();
    // The dialog may stand inside the form of the screen that opened it.
    event.stopPropagation();
    // Enter in a field submits too, so a second submit during a running save has to be stopped
    // here.
    if (busy) return;
    setTried(true);
    // Counted without outer spaces: " A " has length 1 and is refused, "Ab" passes.
    if (name.trim().length < 2) {
      setError(t('common.quick_create.name_needed'));
      return;
    }
    // No message is set here for the amounts, as tried now makes their fields show their own. The
    // custom fields are validated last, once both amounts are readable.
    if (typeof cost === 'string' || typeof price === 'string' || !own.validate()) return;
    setBusy(true);
    setError('');
    try {
      // Number('') is 0, so || null turns the blank choice into null, while "7" is sent as 7. An
      // empty price is saved as 0. trackStock starts as true, so it is combined with the module
      // check to send false where stock isn't counted.
      const product = await call('products.save', {
        name: name.trim(),
        sku: sku.trim() || null,
        unit_id: Number(unit) || null,
        category_id: Number(category) || null,
        cost_price: costAmount,
        selling_price: price ?? 0,
        price_rule: rule,
        track_stock: countsStock && trackStock,
        custom_fields: requiredPayload(own),
      });
      toast.push({ title: t('common.quick_create.product_made', { name: product.name }), level: 'success' });
      onCreated(product);
      onClose();
    } catch (failure) {
      // The custom fields get the failure first; what they don't take is shown at the name field.
      if (!own.takeError(failure)) setError(errorMessage(failure));
    } finally {
      setBusy(false);
    }
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      title={t('common.quick_create.product_title')}
      description={t('common.quick_create.product_lead')}
      widthPx={500}
      footer={
        <>
          <Button type="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </Button>
          <Button type="submit" form={formId} variant="primary" loading={busy} disabled={own.loading}>
            {t('common.quick_create.create_and_use')}
          </Button>
        </>
      }
    >
      <form id={formId} className="quick-create" onSubmit={save} noValidate>
        <Field label={t('common.quick_create.name')} required error={error}>
          <Input autoFocus value={name} onChange={(event) => setName(event.target.value)} />
        </Field>
        <FormGrid>
          <Field label={t('common.quick_create.cost')} error={unread(cost)}>
            <MoneyInput value={cost} onChange={setCost} />
          </Field>
          <Field label={t('common.quick_create.price')} error={unread(price)}>
            <MoneyInput
              value={price}
              onChange={(amount) => {
                setTypedPrice(amount);
                // Typing a price drops the rule. If it stayed, its result would still win over the
                // typed amount and the typing would have no effect.
                setRule(null);
              }}
            />
          </Field>
        </FormGrid>
        <PriceRuleInput
          cost={costAmount}
          rule={rule}
          onChange={(next) => {
            // Keeps the last calculated price when the rule is removed: if it had given 150, the
            // field still shows 150 instead of jumping back to an older typed amount.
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
        <Field label={t('common.quick_create.sku')} hint={t('common.quick_create.sku_hint')}>
          <Input value={sku} onChange={(event) => setSku(event.target.value)} />
        </Field>
        {countsStock && (
          <Toggle
            checked={trackStock}
            onChange={setTrackStock}
            label={t('common.quick_create.track_stock')}
          />
        )}
        <RequiredFields state={own} />
      </form>
    </Modal>
  );
}

type ListChoiceProps = {
  value: string;
  onChange: (id: string) => void;
  /**
   * Null while there is no list to show; the select then offers only its blank option, whose value
   * is ''.
   */
  items: readonly { id: number; name: string }[] | null;
};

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
