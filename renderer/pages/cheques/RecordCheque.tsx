/*
 * Records a new cheque, received or issued, in a dialog. The cheque either settles the account of
 * a customer or supplier or is booked against a ledger account with a free party name, and the
 * settles toggle switches between the two sets of fields. The form keeps the values of both sets,
 * and its save sends just the set that applies. PayerField serves the received side: it searches
 * for a customer or has one created, and gives the form a Payer.
 */
import { useState } from 'react';
import { type ChequeDirection, DEFAULT_COUNTER_ACCOUNT } from '../../../shared/expenses/statuses.ts';
import { useApp } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomerT } from '../../core/tradeTerms.ts';
import { QuickCustomerDialog, SupplierChoice, useSeesSuppliers } from '../../features/quickCreate/index.ts';
import { RecordedAlready, SpentAlready } from '../../features/receivables/index.ts';
import {
  DateField,
  Field,
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  SelectField,
  TextField,
  ToggleField,
  Typeahead,
  type TypedAmount,
  useDebounced,
  useForm,
} from '../../kit/index.ts';
import { ledgerOptions, PARTY_LABEL } from './labels.tsx';

/**
 * What the form keeps of a customer: the id to send, the name to show in the input and the balance
 * for the hint.
 */
type Payer = { id: number; name: string; account_balance: number };

/**
 * The account types that may stand on the other side of a cheque that settles no account. They are
 * used as a filter, so their order here doesn't order the choices.
 */
const COUNTER_TYPES = {
  received: ['income', 'liability', 'asset'],
  issued: ['expense', 'asset', 'liability'],
} as const;

export function RecordCheque({ direction, onClose }: { direction: ChequeDirection; onClose: () => void }) {
  const { t } = useT();
  const once = useOnce();
  const issued = direction === 'issued';
  const hasSuppliers = useSeesSuppliers();
  // A received cheque can settle a customer's account for anyone who gets here, but an issued one
  // needs sight of the suppliers. When this is false the toggle is hidden and settles starts as
  // false, which leaves just the ledger account route.
  const maySettle = !issued || hasSuppliers;
  // Just an issued cheque is drawn on one of our accounts, so the list isn't requested for a
  // received one.
  const banks = useQuery('cheques.bankAccounts', undefined, { enabled: issued }).data;
  const accounts = useQuery('cheques.ledgerAccounts').data;
  const form = useForm({
    // Every field has a starting value, including those of the route and direction not shown. A
    // blank due date stays an empty string and is sent as such.
    initial: () => ({
      cheque_no: '',
      amount: null as TypedAmount,
      cheque_date: today(),
      due_date: '',
      bank_account_id: null as number | null,
      drawer_bank: '',
      settles: maySettle,
      customer: null as Payer | null,
      supplier_id: null as number | null,
      party_name: '',
      counter_account: DEFAULT_COUNTER_ACCOUNT[direction] as string,
      memo: '',
    }),
    // The fields that depend on the route are taken out first, so that the rest can be spread as
    // they are. If a customer is picked and settles is then turned off, purpose is "other" and the
    // customer's id isn't sent; a party name typed before turning it on is dropped likewise. The
    // amount is converted to minor units here, as the form holds what was typed.
    save: ({ amount, settles, customer, supplier_id, party_name, counter_account, ...fields }) =>
      once('cheques.record', {
        ...fields,
        direction,
        amount: minorUnits(amount),
        ...(settles
          ? { purpose: 'account', customer_id: customer?.id, supplier_id }
          : { purpose: 'other', party_name, counter_account }),
      }),
    done: t('trades.cheques.recorded'),
    failed: t('common.toast.did_not_work'),
    onClose,
  });
  const { cheque_no, amount, settles, customer, supplier_id, counter_account } = form.values;
  // Names whichever party is chosen, in the shape that RecordedAlready takes as props. It is null
  // while neither is chosen, and the notice is then not rendered.
  const party = supplier_id ? { supplierId: supplier_id } : customer && { customerId: customer.id };
  // The last digits tell apart accounts with the same name: "Main" with 1234 reads "Main ··1234".
  // Before the accounts load the list is empty, which leaves the "choose" entry alone.
  const bankOptions = (banks ?? []).map(({ id, name, account_last4 }) => ({
    value: id,
    label: account_last4 ? `${name} ··${account_last4}` : name,
  }));

  // RecordedAlready covers cheques that settle an account, SpentAlready the issued ones that
  // don't. Both are taken away while the form is busy, so neither compares the entry with records
  // while it is itself being saved.
  return (
    <FormDialog
      form={form}
      size="lg"
      title={t(`trades.cheques.record_${direction}`)}
      description={t(`trades.cheques.${direction}_explained`)}
    >
      <FormGrid columns={4}>
        <TextField
          {...form.field('cheque_no')}
          required
          autoFocus
          maxLength={80}
          label={t('trades.cheques.number')}
        />
        <MoneyField {...form.field('amount')} required label={t('trades.cheques.amount')} />
        <DateField {...form.field('cheque_date')} label={t('trades.cheques.cheque_date')} />
        <DateField
          {...form.field('due_date')}
          label={t('trades.cheques.due_date')}
          hint={t('trades.cheques.due_date_hint')}
        />
      </FormGrid>
      {issued ? (
        <SelectField
          {...form.field('bank_account_id')}
          required
          label={t('trades.cheques.from_account')}
          hint={banks?.length === 0 && t('trades.cheques.no_banks_message')}
          options={[{ value: null, label: t('trades.cheques.choose') }, ...bankOptions]}
        />
      ) : (
        <TextField {...form.field('drawer_bank')} maxLength={200} label={t('trades.cheques.drawer_bank')} />
      )}
      {maySettle && (
        <ToggleField
          {...form.field('settles')}
          label={t(issued ? 'trades.cheques.settles_supplier' : 'trades.cheques.settles_customer')}
        />
      )}
      {settles && issued && (
        <Field name="supplier_id" required label={t('trades.cheques.supplier')}>
          <SupplierChoice
            value={supplier_id}
            onChange={(id) => form.set({ supplier_id: id })}
            placeholder={t('trades.cheques.choose')}
          />
        </Field>
      )}
      {settles && !issued && (
        <PayerField value={customer} onChange={(payer) => form.set({ customer: payer })} />
      )}
      {settles && party && !form.busy && (
        <RecordedAlready {...party} kind="cheque" amount={minorUnits(amount)} reference={cheque_no} />
      )}
      {!settles && issued && !form.busy && (
        <SpentAlready kind="cheque" amount={minorUnits(amount)} paidOn={form.values.cheque_date} />
      )}
      {!settles && (
        <FormGrid>
          <TextField
            {...form.field('party_name')}
            required
            maxLength={200}
            label={t(PARTY_LABEL[direction])}
          />
          <SelectField
            {...form.field('counter_account')}
            label={t('trades.cheques.counter_account')}
            options={ledgerOptions(accounts, COUNTER_TYPES[direction], counter_account)}
          />
        </FormGrid>
      )}
      <TextField {...form.field('memo')} maxLength={5000} label={t('trades.cheques.memo')} />
    </FormDialog>
  );
}

/** Finds or creates the customer whose account the cheque pays, and says what they owe. */
function PayerField({ value, onChange }: { value: Payer | null; onChange: (payer: Payer | null) => void }) {
  // The input has two sources: the picked customer's name if there is one, otherwise the typed
  // text.
  const { t } = useT();
  const customerT = useCustomerT();
  const mayCreate = useApp((app) => app.can('customer.manage'));
  const [text, setText] = useState('');
  // Null keeps the creation dialog closed. Otherwise it holds the name typed so far, which the
  // dialog starts with.
  const [newName, setNewName] = useState<string | null>(null);
  // Trimmed and cut to 200 characters, so spaces alone count as nothing typed and start no search.
  const typed = text.trim().slice(0, 200);
  // Follows the typed text after a pause of 200 milliseconds, which spares a request for each key.
  // During the pause q still differs from typed, and the list counts that as loading, so older
  // results don't pass for the answer to the new text.
  const q = useDebounced(typed, 200);
  const found = useQuery('customers.search', { q, limit: 12 }, { enabled: q !== '' });
  // Copies just the three fields of Payer, so whatever else a search result or a newly created
  // customer carries stays out of the form. Both ways of choosing end here.
  const pick = ({ id, name, account_balance }: Payer) => onChange({ id, name, account_balance });

  return (
    <>
      <Field
        name="customer"
        required
        label={t('trades.cheques.customer')}
        hint={value && t('trades.cheques.owes', { amount: money(value.account_balance) })}
        error={found.error || undefined}
      >
        <Typeahead
          value={value?.name ?? text}
          onChange={(next) => {
            // Any edit drops the picked customer. Changing "Anna" to "Ann" must not leave Anna's
            // id in the form, and the text has to be stored because the input falls back to it
            // once the customer is gone.
            setText(next);
            onChange(null);
          }}
          // The list stays closed over a customer who is picked.
          minChars={value ? Number.POSITIVE_INFINITY : 1}
          results={found.data ?? undefined}
          loading={found.loading || q !== typed}
          onPick={pick}
          itemKey={({ id }) => id}
          renderItem={({ name, account_balance }) => `${name} · ${money(account_balance)}`}
          placeholder={t('trades.cheques.find_customer')}
          onCreate={mayCreate ? setNewName : undefined}
          createLabel={(name) => customerT('common.quick_create.new_customer', { name })}
        />
      </Field>
      <QuickCustomerDialog
        open={newName !== null}
        initialName={newName ?? ''}
        onClose={() => setNewName(null)}
        onCreated={pick}
      />
    </>
  );
}
