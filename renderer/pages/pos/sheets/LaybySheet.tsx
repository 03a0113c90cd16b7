/*
 * Takes one payment towards a lay-by, either the deposit that starts it or a later instalment, and
 * lists the payments made so far. The form holds amount, method and date; from the amount and what
 * is left to pay the component works out whether saving is allowed. A valid payment is handed to
 * the caller through onSubmit, and the sheet stays open until the caller removes it.
 */
import { Undo2 } from 'lucide-react';
import type { LaybyInstalment } from '../../../../main/services/sales/records.ts';
import { isMoneyMethod } from '../../../../shared/settings/paymentMethods.ts';
import { dateTime, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  Chips,
  DateField,
  Drawer,
  Field,
  Form,
  IconButton,
  MoneyField,
  Notice,
  SaveButton,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';
import './sheets.css';

/**
 * The kinds a lay-by can be paid with. A method of another kind is left out even when it is active
 * and counts as money.
 */
const LAYBY_KINDS = ['cash', 'card', 'bank', 'mobile'];

export type LaybyPayment = { amount: number; payment_method_id: number; due_date: string | null };

export type LaybySheetProps = {
  /** "start" takes the deposit that lays the cart by, "pay" an instalment. */
  mode: 'start' | 'pay';
  total: number;
  paid: number;
  methods: readonly { id: number; code: string; name: string; kind: string; is_active: number | boolean }[];
  busy: boolean;
  payments?: readonly LaybyInstalment[];
  /**
   * Without it the payments are listed with no undo button.
   */
  onVoid?: (payment: LaybyInstalment) => void;
  onSubmit: (payment: LaybyPayment) => void;
  onClose: () => void;
};

export function LaybySheet(props: LaybySheetProps) {
  const { mode, total, paid, methods, busy, payments = [], onVoid, onSubmit, onClose } = props;
  const { t } = useT();
  const starting = mode === 'start';
  // A method has to pass all three tests. The first that does is preselected below; when none
  // does, the method stays null and nothing can be saved.
  const offered = methods.filter(
    (method) => method.is_active && isMoneyMethod(method) && LAYBY_KINDS.includes(method.kind),
  );
  const form = useForm({
    initial: { amount: null as TypedAmount, method: offered[0]?.id ?? null, due_date: '' },
    untracked: ['amount', 'method', 'due_date'],
    // The till asks the cashier first and closes the sheet itself, so what was typed stays.
    async save({ amount, method, due_date }) {
      // This narrows the types and leaves the range to the ready flag below. An empty date becomes
      // null, which is also what an instalment sends, as the date field is drawn only in start
      // mode.
      if (typeof amount === 'number' && method !== null) {
        onSubmit({ amount, payment_method_id: method, due_date: due_date || null });
      }
      return false;
    },
  });

  // An amount that is empty or not a number counts as 0, which keeps the button off and gives its
  // label a figure to show.
  const amount = typeof form.values.amount === 'number' ? form.values.amount : 0;
  const left = total - paid;
  // The payment must leave something owing. With a total of 100 and 30 paid, 70 is left: 69 can be
  // saved, while 70 or more turns the button off and brings up the notice about paying off. The
  // same flag goes to the button and to the form, so keep the two together.
  const ready = !busy && amount > 0 && amount < left && form.values.method !== null;

  return (
    <Drawer
      touch
      size="sm"
      title={t(`pos.layby.title_${mode}`)}
      description={t('pos.layby.summary', { total: money(total), paid: money(paid), left: money(left) })}
      onClose={onClose}
      footer={
        <SaveButton form={form} block disabled={!ready}>
          {t(starting ? 'pos.layby.take_deposit' : 'pos.layby.take', { amount: money(amount) })}
        </SaveButton>
      }
    >
      <Form form={form} canSave={ready}>
        <MoneyField
          {...form.field('amount')}
          autoFocus
          className="layby-amount"
          label={t(starting ? 'pos.layby.deposit' : 'pos.layby.amount')}
        />
        <Field name="method" label={t('pos.layby.paid_by')}>
          <Chips
            options={offered.map(({ id, name }) => ({ value: id, label: name }))}
            value={form.values.method}
            onChange={(method) => form.set({ method })}
          />
        </Field>
        {starting && (
          <DateField
            {...form.field('due_date')}
            label={t('pos.layby.collect_by')}
            hint={t('pos.layby.optional')}
          />
        )}
        {amount > 0 && amount >= left && <Notice tone="warn">{t('pos.layby.pays_off')}</Notice>}
      </Form>
      {payments.length > 0 && (
        <ul className="sheet-rows" aria-label={t('sales.payments.title')}>
          {payments.map((payment) => (
            <li key={payment.id} className="sheet-row">
              <span className="sheet-row-text">
                {dateTime(payment.created_at)}
                <small>{payment.method_name}</small>
              </span>
              <strong className="num">{money(payment.amount)}</strong>
              {/* The only one is given back by calling the lay-by off. */}
              {onVoid && payments.length > 1 && (
                <IconButton
                  icon={Undo2}
                  label={t('sales.payments.void.action', { number: money(payment.amount) })}
                  disabled={busy}
                  onClick={() => onVoid(payment)}
                />
              )}
            </li>
          ))}
        </ul>
      )}
    </Drawer>
  );
}
