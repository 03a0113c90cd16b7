/*
 * Gathers medicines into lines, shows the batches each would be taken from, and saves them as an
 * order to be charged at the till. A picked or scanned product goes through `add` into the lines;
 * the lines feed the batch plan, and its answer is matched back to them by product and variant.
 * Restrictions and shortfalls then decide whether the form may be saved. Prices are worked out
 * again at each render from the chosen customer's group, so the price stored in a line is never
 * the one shown or summed.
 */
import { Pill, ShieldAlert, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { BatchPlan } from '../../../main/services/pharmacy/records.ts';
import { priceWithTax } from '../../../shared/money.ts';
import { computeCartTotals } from '../../../shared/sales/cart.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Trans } from '../../core/Trans.tsx';
import {
  idsOf,
  type PickedProduct,
  type PriceOf,
  useGroupPrices,
  useScannedGoods,
  useVariantChoice,
} from '../../features/catalogue/index.ts';
import { type ChosenCustomer, CustomerChoice } from '../../features/quickCreate/index.ts';
import {
  Card,
  ChoiceTile,
  ChoiceTiles,
  Columns,
  Field,
  FitText,
  Form,
  FormGrid,
  Icon,
  IconButton,
  QuantityStepper,
  Row,
  SaveButton,
  SearchInput,
  Stack,
  TextField,
  TitledCard,
  useDebounced,
  useForm,
  useUnsavedChanges,
} from '../../kit/index.ts';
import { RestrictedBadge } from './RestrictedBadge.tsx';

/**
 * The key comes from `keyOf` and is unique among the lines, because `add` merges equal ones. It
 * also ties a line to its plan.
 */
type Line = PickedProduct & { key: string };

/** What the till will ask for the line. */
const amountOf = ({ product, price: unit_price, quantity }: PickedProduct) =>
  computeCartTotals([
    {
      key: '',
      unit_price,
      quantity,
      tax_rate: product.tax_rate,
      tax_inclusive: Boolean(product.tax_inclusive),
    },
  ]).total;

/**
 * Null and undefined variants must give the same key, since a pick and a plan may each leave the
 * variant out in their own way: product 12 with variant 3 is '12:3', without one it is '12:'.
 */
const keyOf = (productId: number, variantId?: number | null) => `${productId}:${variantId ?? ''}`;

/** Writes up a dispensing and sends it to the till. It takes no money and moves no stock itself. */
export function DispenseCounter() {
  const { t } = useT();
  const navigate = useNavigate();
  const [lines, setLines] = useState<Line[]>([]);
  const maySeeCustomers = useApp((app) => app.can('customer.view'));
  // One list serves both the plan and the saved order, so the two speak of the same goods and
  // quantities.
  const wanted = lines.map((line) => ({ ...idsOf(line), quantity: line.quantity }));
  // Not asked while there are no lines. The previous answer stays until the next one arrives, so
  // the batch notes don't vanish at each change of quantity.
  const plan = useQuery(
    'pharmacy.fefoPlan',
    { lines: wanted },
    { enabled: lines.length > 0, keepPrevious: true },
  );
  // Undefined for a line that the answer doesn't hold, such as one just added, so whoever reads
  // the result has to allow for that.
  const planOf = (line: Line) =>
    plan.data?.find(({ product_id, variant_id }) => keyOf(product_id, variant_id) === line.key);
  const form = useForm({
    initial: {
      customer: null as ChosenCustomer | null,
      patient_name: '',
      prescriber: '',
      prescription_no: '',
    },
    untracked: ['customer', 'patient_name', 'prescriber', 'prescription_no'],
    // The customer is cut down to an id, undefined for a walk-in, and the other three fields go
    // along as typed.
    save: ({ customer, ...prescription }) =>
      call('pharmacy.prepare', { lines: wanted, customer_id: customer?.id, ...prescription }),
    failed: t('inventory.pharmacy.toast.dispense_failed'),
    onSaved: ({ id }) => void navigate(chargeAtTillPath('dispense', id, 'charge')),
    leaves: true,
  });
  // The form's fields are all listed as untracked, so it is the lines that tell whether there is
  // work to lose. They are still there when a finished save moves on to the till, which is why the
  // guard stands down while the form is busy.
  useUnsavedChanges(() => lines.length > 0 && !form.busy);

  const { customer, patient_name } = form.values;
  // Choosing another customer reprices every line and every search tile at once, as both ask this
  // function while rendering.
  const priceOf = useGroupPrices(customer?.customer_group_id);

  /** Most customers are the patient themselves. */
  function chooseCustomer(next: ChosenCustomer | null) {
    // A name counts as typed when it isn't empty and differs from that of the customer chosen
    // until now, so this has to be compared before the new one is set. With customer A and patient
    // A, choosing B makes the patient B, and choosing nobody empties the field. With patient C,
    // the name stays in both cases.
    const typed = patient_name && patient_name !== customer?.name;
    form.set({ customer: next, ...(!typed && { patient_name: next?.name ?? '' }) });
  }

  // Either source is enough: the product as it was picked, or the plan's own answer.
  const needsPrescription = lines.some((line) => line.product.is_restricted || planOf(line)?.is_restricted);
  // Spaces alone don't count. The patient's name is asked for beside these two but doesn't hold up
  // the saving.
  const prescribed = form.values.prescriber.trim() !== '' && form.values.prescription_no.trim() !== '';
  // A shortfall of 0 and a missing plan both let the line pass. The result goes to the form as
  // well as to its button, so neither can be used to save while it is true.
  const blocked =
    lines.length === 0 || lines.some((line) => planOf(line)?.shortfall) || (needsPrescription && !prescribed);

  function add(pick: PickedProduct) {
    const key = keyOf(pick.product.id, pick.variant?.id);
    // Builds on the newest lines rather than those of this render, so two quick scans both count.
    // A repeated pick only raises the quantity, 2 and then 1 making 3, and the line keeps the
    // product details of its first pick.
    setLines((now) =>
      now.some((line) => line.key === key)
        ? now.map((line) => (line.key === key ? { ...line, quantity: line.quantity + pick.quantity } : line))
        : [...now, { ...pick, key }],
    );
  }

  return (
    <Columns least={380} className="pharmacy-counter">
      <MedicineSearch onPick={add} priceOf={priceOf} />
      <TitledCard title={t('inventory.pharmacy.dispense.heading')}>
        {lines.length === 0 ? (
          <p className="pharmacy-note">{t('inventory.pharmacy.dispense.empty')}</p>
        ) : (
          <ul className="pharmacy-lines">
            {lines.map((line) => (
              <DispenseLine
                key={line.key}
                line={{ ...line, price: priceOf(line) }}
                plan={planOf(line)}
                onQuantity={(quantity) =>
                  setLines(lines.map((other) => (other === line ? { ...line, quantity } : other)))
                }
                onRemove={() => setLines(lines.filter((other) => other !== line))}
              />
            ))}
          </ul>
        )}
        <Form form={form} canSave={!blocked}>
          {maySeeCustomers && (
            <Field name="customer" label={t('trades.customer')}>
              <CustomerChoice
                value={customer}
                onChange={chooseCustomer}
                none={t('sales.list.walk_in')}
                placeholder={t('trades.search_customer')}
              />
            </Field>
          )}
          {needsPrescription && (
            <Stack gap="s" className="pharmacy-prescription">
              <h3>
                <Icon icon={ShieldAlert} /> {t('inventory.pharmacy.dispense.prescription_required')}
              </h3>
              <TextField
                {...form.field('patient_name')}
                maxLength={200}
                label={t('inventory.pharmacy.patient')}
              />
              <FormGrid>
                <TextField
                  {...form.field('prescriber')}
                  required
                  maxLength={200}
                  label={t('inventory.pharmacy.prescriber')}
                />
                <TextField
                  {...form.field('prescription_no')}
                  required
                  maxLength={120}
                  label={t('inventory.pharmacy.prescription_no')}
                />
              </FormGrid>
            </Stack>
          )}
          <Row>
            <strong className="pharmacy-total num">
              {money(lines.reduce((sum, line) => sum + amountOf({ ...line, price: priceOf(line) }), 0))}
            </strong>
            <SaveButton form={form} size="lg" icon={Pill} className="push" disabled={blocked}>
              {t('common.charge_at_till')}
            </SaveButton>
          </Row>
        </Form>
      </TitledCard>
    </Columns>
  );
}

type SearchProps = { onPick: (medicine: PickedProduct) => void; priceOf: PriceOf };

/**
 * Finds medicines by typing or scanning. Tiles and scans both end in `variants.take`, so a product
 * with variants is handled the same way from either, and the pick reaches the counter through
 * `onPick`.
 */
function MedicineSearch({ onPick, priceOf }: SearchProps) {
  const { t } = useT();
  const variants = useVariantChoice(onPick);
  const [text, setText] = useState('');
  const scanned = useScannedGoods({ take: variants.take, setText });
  // Waits until the text has rested for 220 ms before asking, and keeps the earlier tiles
  // meanwhile so that they don't flicker.
  const found = useQuery(
    'products.search',
    { q: useDebounced(text, 220), limit: 24, goods_only: true },
    { keepPrevious: true },
  );

  // The note about no matches needs an answer with no rows; while nothing has been answered yet it
  // stays away. Tiles show the group price with tax, and `variants.question` must be rendered here
  // for its question to be seen.
  return (
    <Card>
      <Stack>
        <SearchInput
          {...scanned}
          autoFocus
          value={text}
          onChange={setText}
          placeholder={t('inventory.pharmacy.dispense.search')}
        />
        <div className="pharmacy-medicines">
          {found.data?.length === 0 && <p className="pharmacy-note">{t('common.state.nothing_matches')}</p>}
          <ChoiceTiles least={190}>
            {!found.error &&
              found.data?.map((product) => (
                <ChoiceTile key={product.id} label={product.name} onClick={() => variants.take(product)}>
                  {product.generic_name && <span className="pharmacy-note">{product.generic_name}</span>}
                  <FitText size={14}>
                    {money(priceWithTax(priceOf({ product, price: product.selling_price }), product))}
                  </FitText>
                  {product.is_restricted === 1 && <RestrictedBadge />}
                </ChoiceTile>
              ))}
          </ChoiceTiles>
        </div>
      </Stack>
      {variants.question}
    </Card>
  );
}

/**
 * The line arrives with its group price already filled in by the counter, so it must not be priced
 * again here.
 */
type LineProps = {
  line: Line;
  plan?: BatchPlan;
  onQuantity: (quantity: number) => void;
  onRemove: () => void;
};

/**
 * Kept outside the component so that each render passes the same object. The `bdi` element keeps a
 * batch number from being reordered by text that runs the other way.
 */
const components = { bdi: <bdi /> };

/**
 * Shows one line with its price for one, its total and what the plan says about it. The total uses
 * `amountOf`, as the sum below the lines does, so they agree. A quantity spread over two batches
 * gives two notes, and a batch without an expiry date gets a wording without one. Without a plan,
 * neither notes nor shortfall appear.
 */
function DispenseLine({ line, plan, onQuantity, onRemove }: LineProps) {
  const { name, quantity, price, product } = line;
  const { t } = useT();
  return (
    <li>
      <div className="pharmacy-line">
        <span>
          <strong>{name}</strong>
          <span className="pharmacy-note">
            {t('inventory.pharmacy.dispense.line_price', {
              price: money(priceWithTax(price, product)),
              total: money(amountOf(line)),
            })}
          </span>
        </span>
        <QuantityStepper
          name={name}
          value={quantity}
          onChange={onQuantity}
          labels={{
            fewer: t('inventory.pharmacy.dispense.decrease'),
            more: t('inventory.pharmacy.dispense.increase'),
          }}
        />
        <IconButton
          icon={Trash2}
          label={t('inventory.pharmacy.dispense.remove', { name })}
          onClick={onRemove}
        />
      </div>
      {plan?.allocations.map(({ batch_id, batch_no: batch, expiry_date, quantity: taken }) => (
        <p key={batch_id} className="pharmacy-note">
          {expiry_date ? (
            <Trans
              k="inventory.pharmacy.dispense.allocation_expiry"
              params={{ quantity: number(taken), batch, expiry: date(expiry_date) }}
              components={components}
            />
          ) : (
            <Trans
              k="inventory.pharmacy.dispense.allocation"
              params={{ quantity: number(taken), batch }}
              components={components}
            />
          )}
        </p>
      ))}
      {plan !== undefined && plan.shortfall > 0 && (
        <p className="pharmacy-note short" role="alert">
          {t('inventory.pharmacy.dispense.shortfall', { quantity: number(plan.shortfall) })}
        </p>
      )}
    </li>
  );
}
