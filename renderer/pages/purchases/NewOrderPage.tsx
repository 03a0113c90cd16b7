/*
 * Turns the product ids in the address into priced lines, then mounts a form that starts with
 * them. From there the lines live in the form's values: the lines editor, a file import and a
 * change of supplier replace them there, and the totals and the readiness to save are worked out
 * again on every render. Saving sends the values in one call and goes on to the page of the order
 * it made.
 */
import { Download, Upload } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import type { LastOrder } from '../../../main/services/purchasing/records.ts';
import { sumAmounts } from '../../../shared/purchasing/costs.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { goodsOf } from '../../features/catalogue/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import { SupplierChoice } from '../../features/quickCreate/index.ts';
import {
  Actions,
  Card,
  Columns,
  DateField,
  Field,
  Form,
  optionsOf,
  SaveButton,
  SelectField,
  Stack,
  TableSkeleton,
  TextField,
  TitledCard,
  Totals,
  useForm,
  useToast,
} from '../../kit/index.ts';
import { atLastPrice } from './atLastPrice.ts';
import { OrderLinesEditor } from './OrderLinesEditor.tsx';
import {
  amountsOf,
  atPricesOf,
  chosenRule,
  lineInput,
  type PurchaseFormLine,
  withImported,
  withProduct,
} from './orderLines.ts';
import { useLineImport } from './useLineImport.tsx';
import { usePurchaseExport } from './usePurchaseExport.ts';
import { useDeliveryPlaces, useSeveralWarehouses } from './warehouses.ts';
import './purchases.css';

/** Raises an order. "?products=5,8" starts it with these products. */
export default function NewOrderPage() {
  const { t } = useT();
  const products = useSearchParams()[0].get('products') ?? '';
  // The lines are kept with the address value they were loaded for, so a render can tell whether
  // they belong to the current one. Without products both are empty strings, so an empty form
  // shows at once, with no skeleton first.
  const [start, setStart] = useState<{ products: string; lines: PurchaseFormLine[] }>({
    products: '',
    lines: [],
  });

  // The cleanup clears the flag when the address changes. Without it a slow answer for "5" could
  // arrive after the one for "8" and replace its lines.
  useEffect(() => {
    let wanted = true;
    void linesFor(products).then((lines) => wanted && setStart({ products, lines }));
    return () => {
      wanted = false;
    };
  }, [products]);

  // The key mounts a new form when the products change, so entries made for the earlier products
  // don't carry over.
  if (start.products === products) return <OrderForm key={products} startLines={start.lines} />;
  return (
    <Page
      title={t('purchasing.orders.new')}
      description={t('purchasing.orders.new_description')}
      back="/purchases"
    >
      <TableSkeleton />
    </Page>
  );
}

/** A line for each variant. A product that can't be loaded is left out. */
async function linesFor(products: string): Promise<PurchaseFormLine[]> {
  // Number('') is 0 and Number('x') is NaN, and neither is above 0, so "5,,x,8" gives [5, 8] and
  // an empty text gives no ids.
  const ids = products
    .split(',')
    .map(Number)
    .filter((id) => id > 0);
  // Each failure is caught on its own and becomes an empty list, which flat() drops; uncaught, one
  // rejection would make Promise.all reject the whole set. Results keep the order of the ids, not
  // of arrival.
  const found = await Promise.all(ids.map((id) => goodsOf(id).catch(() => [])));
  const priced = await Promise.all(found.flat().map((pick) => atLastPrice(pick, null)));
  // Picks are folded in one after another with the function the lines editor uses, so these lines
  // are built like those added by hand.
  return priced.reduce<PurchaseFormLine[]>(withProduct, []);
}

function OrderForm({ startLines }: { startLines: PurchaseFormLine[] }) {
  const { t } = useT();
  const { push } = useToast();
  const navigate = useNavigate();
  const maySetPrices = useApp((app) => app.can('product.edit'));
  const severalWarehouses = useSeveralWarehouses();
  const places = useDeliveryPlaces();
  const customFields = useCustomFields('purchase_orders', null);

  const form = useForm({
    draft: 'purchase order',
    initial: () => ({
      supplier_id: null as number | null,
      warehouse_id: null as number | null,
      expected_date: '',
      note: '',
      lines: startLines,
    }),
    customFields: {
      ...customFields,
      // Must come after the spread, whose validate it replaces. The verdict stays that of the
      // custom fields; a failed one also raises a toast.
      validate(options) {
        if (customFields.validate(options)) return true;
        push({
          title: t('purchasing.orders.needs_attention'),
          body: t('purchasing.orders.marked'),
          level: 'error',
        });
        return false;
      },
    },
    // The assertion on supplier_id rests on canSave, which demands a supplier. The warehouse is
    // sent just when its field is shown. An empty date, or a note of nothing but spaces, becomes
    // null. Without the right to set prices, spreading false adds no price_rule.
    save: ({ supplier_id, warehouse_id, expected_date, note, lines }) =>
      call('purchasing.save', {
        supplier_id: supplier_id!,
        warehouse_id: severalWarehouses ? warehouse_id : undefined,
        order_date: today(),
        expected_date: expected_date || null,
        note: note.trim() || null,
        items: lines.map((line) => ({
          ...lineInput(line),
          ...(maySetPrices && { price_rule: chosenRule(line) }),
        })),
        custom_fields: customFields.payload(),
      }),
    done: t('purchasing.orders.created'),
    failed: t('purchasing.orders.save_failed'),
    // Replacing the history entry keeps Back from returning to the form of an order already made.
    onSaved: ({ id }) => void navigate(`/purchases/${id}`, { replace: true }),
    leaves: true,
  });
  const { supplier_id, warehouse_id, lines } = form.values;
  // With a supplier and two lines, a null warehouse_id is complete when there is one warehouse and
  // incomplete when there are several.
  const complete = supplier_id !== null && lines.length > 0 && (warehouse_id !== null || !severalWarehouses);
  // As an effect event it reads the lines as they are when the answer arrives, so a quantity typed
  // during the call is kept.
  const setPrices = useEffectEvent((orders: LastOrder[]) => form.set({ lines: atPricesOf(orders, lines) }));
  const followSupplier = useEffectEvent(async (supplier_id: number) => {
    const product_ids = lines.map(({ product_id }) => product_id);
    setPrices(await call('purchasing.lastOrders', { product_ids, supplier_id }));
  });
  // Depends on the supplier alone, so editing a line doesn't fetch prices again.
  useEffect(() => {
    if (supplier_id !== null) void followSupplier(supplier_id);
  }, [supplier_id]);
  const sums = sumAmounts(lines.map(amountsOf));

  const template = usePurchaseExport({ template: true }, t('purchasing.import.template_saved'));
  // Imported lines without a product_id add no id, since flatMap drops the empty list. The
  // supplier may still be null here. The imported lines are folded into those on the order before
  // the whole list is priced.
  const lineImport = useLineImport(async (imported) => {
    const product_ids = imported.flatMap(({ product_id }) => product_id ?? []);
    const orders = await call('purchasing.lastOrders', { product_ids, supplier_id });
    form.set({ lines: atPricesOf(orders, imported.reduce(withImported, lines)) });
  });
  const busy = form.busy || lineImport.busy || template.loading;

  return (
    <Page
      title={t('purchasing.orders.new')}
      description={t('purchasing.orders.new_description')}
      back="/purchases"
      actions={
        <Actions
          items={[
            {
              label: t('purchasing.import.template'),
              icon: Download,
              disabled: busy,
              ...template,
            },
            {
              label: t('purchasing.import.open'),
              icon: Upload,
              loading: lineImport.busy,
              onClick: lineImport.chooseFile,
            },
          ]}
        />
      }
    >
      <Form form={form} canSave={complete} enterSaves={false}>
        <Card>
          <Stack>
            <Columns least={200}>
              <Field name="supplier_id" required label={t('purchasing.col.supplier')}>
                <SupplierChoice
                  {...form.field('supplier_id')}
                  placeholder={t('purchasing.orders.choose_supplier')}
                />
              </Field>
              {severalWarehouses && (
                <SelectField
                  {...form.field('warehouse_id')}
                  required
                  label={t('purchasing.col.deliver_to')}
                  hint={t('purchasing.orders.deliver_to_hint')}
                  options={optionsOf(places, t('purchasing.orders.choose_warehouse'))}
                />
              )}
              <DateField {...form.field('expected_date')} label={t('purchasing.orders.expected')} />
              <TextField
                {...form.field('note')}
                data-scan-input="false"
                maxLength={5000}
                label={t('purchasing.orders.note')}
              />
            </Columns>
            <CustomFields state={customFields} />
          </Stack>
        </Card>
        <div className="order-layout">
          <Card>
            <Stack>
              <OrderLinesEditor {...form.field('lines')} supplierId={supplier_id} />
            </Stack>
          </Card>
          <TitledCard title={t('purchasing.orders.summary')} className="order-summary">
            <Totals
              rows={[
                { label: t('purchasing.orders.subtotal'), amount: sums.subtotal },
                { label: t('purchasing.orders.tax'), amount: sums.tax_total },
                { label: t('purchasing.col.total'), amount: sums.total, strong: true },
              ]}
            />
            <SaveButton form={form} disabled={!complete || busy}>
              {t('purchasing.save')}
            </SaveButton>
          </TitledCard>
        </div>
      </Form>
      {lineImport.elements}
    </Page>
  );
}
