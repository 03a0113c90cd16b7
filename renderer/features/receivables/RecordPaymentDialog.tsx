/*
 * Takes a payment from a customer and then offers its receipt. The dialog shows the form until the
 * server has answered, and the recorded payment then replaces it with the closing view. In the
 * form, the customer and the chosen sales decide what is due, which in turn sets the suggested
 * amount. The whole debt, not the chosen sales, limits what can be saved.
 */
import { CircleCheck, Printer } from 'lucide-react';
import { useRef, useState } from 'react';
import type { OpenSale, PaymentDetail } from '../../../main/services/receivables/records.ts';
import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import { useApp } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Checkbox,
  DateField,
  FormDialog,
  FormGrid,
  Icon,
  Loaded,
  Modal,
  MoneyField,
  optionsOf,
  SelectField,
  TableSkeleton,
  TextField,
  type TypedAmount,
  useForm,
  useResetOnChange,
} from '../../kit/index.ts';
import { useCashPlace } from '../cash/index.ts';
import { DebtorSearch } from './DebtorSearch.tsx';
import { OpenSaleSummary } from './OpenSaleSummary.tsx';
import { RecordedAlready } from './RecordedAlready.tsx';
import './receivables.css';
import { usePaymentReceipt } from './usePaymentReceipt.tsx';

type Payer = { id: number; name: string };

export type RecordPaymentDialogProps = {
  /** Without one, the person searches among the customers who owe. */
  customer?: Payer | null;
  /** The sale that is chosen at first; without one, the oldest sales are paid first. */
  saleId?: number | null;
  /** The one sale that may be paid, for somebody who takes no other payments on account. */
  onlySale?: Pick<OpenSale, 'id' | 'balance_due'> | undefined;
  /**
   * Once a payment is recorded, the form no longer calls this; the closing view does.
   */
  onClose: () => void;
  /** The dialog stays open, to offer the receipt. */
  onDone?: (payment: PaymentDetail) => void;
};

/** Takes a payment on a customer's account. Draw it while it is open. */
export function RecordPaymentDialog(props: RecordPaymentDialogProps) {
  // Null while the form is shown. The answer of the server switches to the closing view for good.
  const [payment, setPayment] = useState<PaymentDetail | null>(null);
  if (payment) return <PaymentDone payment={payment} onClose={props.onClose} />;
  return (
    <PaymentForm
      {...props}
      onDone={(recorded) => {
        // The dialog keeps the payment for its own closing view before the host hears of it.
        setPayment(recorded);
        props.onDone?.(recorded);
      }}
    />
  );
}

const dueOn = (sales: readonly { balance_due: number }[]) =>
  sales.reduce((sum, { balance_due }) => sum + balance_due, 0);

/**
 * Each render derives the debt and the suggestion afresh from the account query, the chosen sales
 * and `onlySale`. Only the picked customer, the sale ids and the form's values are kept as state.
 */
function PaymentForm({
  customer: fixed,
  saleId: firstSaleId,
  onlySale,
  onClose,
  onDone,
}: RecordPaymentDialogProps) {
  const { t } = useT();
  const once = useOnce();
  // Methods that are switched off or aren't money can't be chosen. The list is empty until the app
  // has its methods.
  const methods = (useApp((app) => app.payment_methods) ?? []).filter(
    (method) => method.is_active && isMoneyMethod(method),
  );
  // Matters only without a fixed customer, who always goes first.
  const [found, setFound] = useState<Payer | null>(null);
  // Empty means that the oldest sales are paid first. Otherwise the order counts: the first id is
  // sent as `sale_id`, the others as `next_sale_ids`.
  const [saleIds, setSaleIds] = useState<readonly number[]>(firstSaleId ? [firstSaleId] : []);
  const customer = fixed ?? found;
  // With `onlySale` the account isn't fetched, because the debt comes with the prop. The id 0
  // below only fills the parameter while the query is off.
  const enabled = customer !== null && !onlySale;
  const account = useQuery('receivables.customer', { id: customer?.id ?? 0 }, { enabled });
  // Some of what they owe may come from no sale, but from a consignment.
  const { open: sales, balance } = (customer && account.data) || { open: [], balance: 0 };
  const chosen = onlySale ? [onlySale] : sales.filter(({ id }) => saleIds.includes(id));
  // The most that can be paid: the balance of the one sale, or else of the whole account.
  const owed = onlySale?.balance_due ?? balance;
  // Until this is true, an `owed` of 0 only means that the account hasn't loaded, so the amount
  // stays disabled and the debt shows as "…".
  const isKnown = onlySale !== undefined || account.data !== null;
  // A chosen sale that is no longer open may have been paid by this very payment, whose answer got lost. What is owed
  // besides must not take its place.
  const due = saleIds.length > 0 ? dueOn(chosen) : owed;
  // Money that the carrier will hand over isn't suggested when the oldest sales are paid first.
  // With a balance of 500, of which 200 is with the carrier, the suggestion is 300. Once sales are
  // chosen nothing is taken off, so choosing that one sale suggests its full 200.
  const fromCarrier =
    saleIds.length > 0 ? 0 : dueOn(sales.filter(({ carrier_collects }) => carrier_collects));
  // Nothing due gives null, which leaves the field empty instead of showing 0.
  const suggested: TypedAmount = Math.max(due - fromCarrier, 0) || null;

  // A ref and not state, so that `onClose` below sees the change at once, without waiting for a
  // render.
  const recorded = useRef(false);
  // `bookedSoFar` is left undefined until the customer and the debt are known, so that the 0 of an
  // unloaded account doesn't pass for a real balance. Cash is the first choice of method, then
  // whatever comes first, then none.
  const form = useForm({
    bookedSoFar: customer && isKnown ? owed : undefined,
    initial: {
      amount: suggested as TypedAmount,
      payment_method_id: (methods.find(({ kind }) => kind === 'cash') ?? methods[0])?.id ?? null,
      paid_on: today(),
      reference: '',
      place: null as string | null,
    },
    // The sales are named by `saleIds` alone, so a host that gives `onlySale` has to give `saleId`
    // as well. `booked_so_far` is what the form took to be due: the sum of the chosen sales, or
    // the whole debt when none is chosen.
    save: ({ amount, payment_method_id, paid_on, reference }) =>
      once('payments.record', {
        customer_id: customer!.id,
        amount: Number(amount),
        payment_method_id,
        ...said,
        sale_id: saleIds[0],
        next_sale_ids: saleIds.slice(1),
        paid_on,
        reference: reference.trim() || null,
        booked_so_far: due,
      }),
    // Amount, name and balance come from the server's answer, not from what was typed.
    done: ({ amount, customer_name: name, balance_after }) => ({
      title: t('sales.payments.recorded'),
      body: t('sales.payments.recorded_body', { amount: money(amount), name, balance: money(balance_after) }),
    }),
    failed: t('sales.payments.record_failed'),
    onSaved(payment) {
      // Set before anybody is told, so that a close that follows the save doesn't take away the
      // receipt.
      recorded.current = true;
      onDone?.(payment);
    },
    onClose: () => recorded.current || onClose(),
  });
  // Customer 7 with sales 12 and 15 gives the key "7 12,15". The balance isn't part of it, so new
  // figures for the same choice don't overwrite a typed amount from here.
  useResetOnChange(`${customer?.id} ${saleIds}`, () => form.set({ amount: suggested }));
  // An empty or unfinished amount counts as 0, which can't be saved.
  const amount = typeof form.values.amount === 'number' ? form.values.amount : 0;
  const method = methods.find(({ id }) => id === form.values.payment_method_id);
  // Asks for the place of the money only when it is cash. `save` above may use `said` although it
  // is declared here, because it runs on submit, after the render is through.
  const { placeField, said } = useCashPlace({
    ...form.field('place'),
    enabled: method?.kind === 'cash',
    amount,
    cameIn: true,
    atTill: true,
  });
  // Not while saving: if the balance is fetched again meanwhile, a payment of 300 on a debt of 300
  // would be compared with 0 and shown as too much.
  const tooMuch = customer !== null && isKnown && amount > owed && !form.busy;

  function changeCustomer() {
    setFound(null);
    // The ids belong to the customer who was just dropped, and would otherwise be sent with the
    // next one.
    setSaleIds([]);
  }

  // An amount above the chosen sales can still be saved, up to the whole debt: with a sale of 200
  // chosen and 500 owed, 350 passes and 501 doesn't.
  return (
    <FormDialog
      form={form}
      title={t('sales.payments.record_title')}
      saveLabel={t('sales.payments.record')}
      canSave={amount > 0 && amount <= owed && form.values.payment_method_id !== null}
    >
      {customer ? (
        <>
          <div className="payer">
            <div>
              <strong>{customer.name}</strong>
              <span>{isKnown ? t('sales.payments.owes', { amount: money(owed) }) : '…'}</span>
            </div>
            {!fixed && (
              <Button type="button" size="sm" variant="quiet" onClick={changeCustomer}>
                {t('sales.payments.change_customer')}
              </Button>
            )}
          </div>
          {!onlySale && (
            <Loaded query={account} waiting={<TableSkeleton rows={2} cols={2} />}>
              {() => <SaleChoice sales={sales} chosen={saleIds} onChoose={setSaleIds} />}
            </Loaded>
          )}
        </>
      ) : (
        <DebtorSearch onPick={setFound} />
      )}
      <FormGrid>
        <MoneyField
          {...form.field('amount')}
          required
          // Mounted anew with its figure, so that it takes the focus and typing replaces the suggestion.
          key={`${customer?.id} ${isKnown}`}
          autoFocus={customer !== null}
          disabled={!isKnown}
          label={t('sales.payments.amount')}
          error={tooMuch ? t('sales.payments.too_much', { amount: money(owed) }) : undefined}
        />
        <SelectField
          {...form.field('payment_method_id')}
          label={t('sales.payments.method')}
          options={optionsOf(methods)}
        />
        {method?.kind !== 'cash' && !onlySale && (
          <DateField
            {...form.field('paid_on')}
            happened
            max={today()}
            required
            label={t('finance.expenses.field.date')}
          />
        )}
      </FormGrid>
      {placeField}
      <TextField
        {...form.field('reference')}
        maxLength={120}
        label={t('sales.payments.reference')}
        hint={t('sales.payments.reference_hint')}
      />
      {method && customer && !form.busy && (
        <RecordedAlready
          customerId={customer.id}
          kind={method.kind}
          amount={amount}
          reference={form.values.reference}
          paidOn={form.values.paid_on}
        />
      )}
    </FormDialog>
  );
}

type SaleChoiceProps = {
  sales: readonly OpenSale[];
  chosen: readonly number[];
  /**
   * Gets the complete new list, not the change. An empty one goes back to the oldest first.
   */
  onChoose: (ids: readonly number[]) => void;
};

/** One transfer often pays several invoices. */
function SaleChoice({ sales, chosen, onChoose }: SaleChoiceProps) {
  const { t } = useT();
  // A sale that is ticked again goes to the end. From [12, 15], unticking and ticking 12 gives
  // [15, 12], and 15 becomes the first sale of the payment.
  const toggle = (id: number) =>
    onChoose(chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id]);
  // The radio button stands for the empty list, so it is also checked again as soon as the last
  // sale is unticked.
  return (
    <fieldset className="sale-choice">
      <legend>{t('sales.payments.apply_to')}</legend>
      <div>
        <Checkbox
          type="radio"
          checked={chosen.length === 0}
          onChange={() => onChoose([])}
          label={t('sales.payments.oldest_first')}
        />
        {sales.map((sale) => (
          <Checkbox
            key={sale.id}
            checked={chosen.includes(sale.id)}
            onChange={() => toggle(sale.id)}
            label={<OpenSaleSummary sale={sale} />}
          />
        ))}
      </div>
    </fieldset>
  );
}

/**
 * The payment is already booked here, so closing only ends the dialog. The preview is drawn beside
 * the modal, not inside it, and a balance of 0 or less reads as settled.
 */
function PaymentDone({ payment, onClose }: { payment: PaymentDetail; onClose: () => void }) {
  const { t } = useT();
  const receipt = usePaymentReceipt();
  const { amount, receipt_no, customer_name: name, balance_after } = payment;
  return (
    <>
      <Modal
        title={t('sales.payments.recorded')}
        onClose={onClose}
        footer={
          <>
            <Button icon={Printer} onClick={() => receipt.open(payment)}>
              {t('sales.payments.print_receipt')}
            </Button>
            <Button variant="primary" autoFocus onClick={onClose}>
              {t('common.actions.done')}
            </Button>
          </>
        }
      >
        <div className="payment-done">
          <Icon icon={CircleCheck} size={44} />
          <strong>{t('sales.payments.done_title', { amount: money(amount), number: receipt_no })}</strong>
          <p>
            {balance_after > 0
              ? t('sales.payments.done_left', { name, balance: money(balance_after) })
              : t('sales.payments.done_clear', { name })}
          </p>
        </div>
      </Modal>
      {receipt.preview}
    </>
  );
}
