/*
 * Shows money received and paid back as a filtered list, with totals per payment method above it.
 * One set of filter values drives the list, the totals and the CSV export, so a change of filter
 * reaches all three. The loaded rows also supply the ids for links to sales and invoices, which
 * the row click and the document column use. Rights decide who sees the export, record and void
 * actions. The record and void dialogs open from local state, and the receipt hook brings its own
 * preview.
 */
import { Download, HandCoins, Printer, Undo2, Wallet } from 'lucide-react';
import { useState } from 'react';
import { Link, useNavigate } from 'react-router';
import type { PaymentListRow, PaymentPage } from '../../../main/services/receivables/records.ts';
import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { daysAgo, today } from '../../core/dates.ts';
import { hasTimeOfPayment, money, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { RecordLink, useRecordLinks } from '../../core/recordLinks.tsx';
import { storedText } from '../../core/refusals.ts';
import { Page } from '../../features/page/index.ts';
import { RecordPaymentDialog, usePaymentReceipt } from '../../features/receivables/index.ts';
import {
  Actions,
  Badge,
  Button,
  Columns,
  filter,
  List,
  Stat,
  Tag,
  useAddressFlag,
  useAttempt,
  useFilters,
  usePages,
  useSavedFile,
} from '../../kit/index.ts';
import './sales.css';
import { VoidPaymentDialog } from './VoidPaymentDialog.tsx';

const KINDS = ['sale', 'account', 'refund'] as const;
/**
 * Needs an entry for each kind a row can have, since the table cell looks up its tone without a
 * fallback. The same holds for STATUS_TONES and the status column.
 */
const KIND_TONES = { sale: 'neutral', account: 'info', refund: 'warn' } as const;
const STATUSES = ['received', 'refunded', 'voided'] as const;
const STATUS_TONES = { received: 'ok', refunded: 'warn', voided: 'bad' } as const;

/** Tenders of sales, payments on account and refunds, in one list. */
export default function PaymentsPage() {
  const { t } = useT();
  const navigate = useNavigate();
  const mayExport = useApp((app) => app.can('reports.export'));
  const mayRecord = useApp((app) => app.can('customer.credit'));
  const [recording, setRecording] = useState(false);
  // Holds the whole row and not a mere flag, because the void dialog needs the payment it is
  // about. Null means that the dialog is closed.
  const [voiding, setVoiding] = useState<PaymentListRow | null>(null);
  // An address can open the record dialog directly. The right is tested here too, because the
  // check around the button doesn't cover this way in.
  useAddressFlag('record', () => setRecording(mayRecord));
  const receipt = usePaymentReceipt();
  const methods = useApp((app) => app.payment_methods) ?? [];
  // The element type includes null so that a row's payment_method_id can be looked up as it is.
  // Null itself is never added, so a row without a method is not found in either set.
  const moneyMethods = new Set<number | null>(methods.filter(isMoneyMethod).map(({ id }) => id));
  /** Whoever knows the number of a card could pay with it. */
  const withoutCards = new Set<number | null>(
    methods.filter(({ kind }) => ['cash', 'bank', 'mobile', 'cheque'].includes(kind)).map(({ id }) => id),
  );
  const exporting = useAttempt();
  const reportSaved = useSavedFile();
  // The customer filter has no visible control in the bar, so the page offers a button at the end
  // of the bar that sets it back to undefined.
  const filters = usePaymentFilters();
  const payments = usePages('payments', 'payments.list', filters.values);
  // Comes with the same answer as the rows. Until the first answer arrives it is undefined and the
  // tiles are not drawn; a count of 0 hides them too.
  const totals = payments.query.data?.totals;

  const rows = payments.query.data?.rows ?? [];
  // Takes the sale ids of all loaded rows at once and returns a lookup for a single id. The lookup
  // can come back empty, so open() tests the result before it navigates.
  const saleLink = useRecordLinks(
    'sales',
    rows.map((row) => row.sale_id),
  );
  const invoiceLink = useRecordLinks(
    'invoices',
    rows.map((row) => row.invoice_id),
  );

  /** Nobody knows whom to ask again for what a walk-in customer paid. */
  const isVoidable = ({ kind, customer_name, payment_method_id, amount, status }: PaymentListRow) =>
    amount > 0 &&
    status === 'received' &&
    (kind === 'account' || (customer_name !== null && moneyMethods.has(payment_method_id)));

  // Sends the filter values without any page position. Errors are not caught here: the attempt
  // around the call in the button reports them and supplies the loading state.
  async function exportCsv() {
    const saved = await call('payments.exportCsv', filters.values);
    const body = t('sales.payments.exported_rows', { count: saved.rows });
    reportSaved(saved, { title: t('sales.payments.exported'), body });
  }

  // The sale comes first and the customer is the fallback. A tender with a sale link opens the
  // sale, a payment on account without one opens the customer, and a row with neither does nothing
  // when clicked.
  function open({ sale_id, customer_id }: PaymentListRow) {
    const sale = saleLink(sale_id);
    if (sale) void navigate(sale);
    else if (customer_id) void navigate(`/customers/${customer_id}`);
  }

  return (
    <Page
      title={t('sales.payments.title')}
      description={t('sales.payments.description')}
      actions={
        <Actions
          items={[
            mayExport && {
              label: t('sales.payments.export'),
              icon: Download,
              loading: exporting.busy,
              onClick: () => exporting.attempt(exportCsv, { failed: t('sales.payments.export_failed') }),
            },
            mayRecord && {
              label: t('sales.payments.record_title'),
              icon: HandCoins,
              primary: true,
              onClick: () => setRecording(true),
            },
          ]}
        />
      }
    >
      {totals && totals.count > 0 && (
        <MethodTotals
          totals={totals}
          withVoided={!filters.values.status && (filters.values.kind ?? 'sale') === 'sale'}
        />
      )}
      <List
        {...payments}
        label={t('sales.payments.title')}
        filters={filters}
        barEnd={
          filters.values.customerId !== undefined && (
            <Button onClick={() => filters.set({ customerId: undefined })}>
              {t('sales.payments.clear_customer')}
            </Button>
          )
        }
        rowKey={(row) => row.key}
        onOpen={open}
        labels={{ actions: t('sales.payments.col.actions') }}
        rowActions={(row) => [
          row.kind === 'account' && {
            label: t('sales.payments.reprint', { number: row.document_no ?? '' }),
            icon: Printer,
            iconOnly: true,
            // A payment on account is reprinted under its document number; a missing number is
            // passed on as empty text.
            onClick: () => receipt.open({ id: row.id, receipt_no: row.document_no ?? '' }, true),
          },
          mayRecord &&
            isVoidable(row) && {
              label: t('sales.payments.void.action', { number: row.document_no ?? '' }),
              icon: Undo2,
              iconOnly: true,
              onClick: () => setVoiding(row),
            },
        ]}
        columns={[
          {
            title: t('sales.payments.col.when'),
            field: 'created_at',
            as: 'date',
            // Where the stored moment doesn't tell a time of payment this gives false, and the
            // date stands alone instead of above a misleading hour.
            sub: (row) => hasTimeOfPayment(row.created_at) && time(row.created_at),
            phone: 'bare',
          },
          {
            title: t('sales.payments.col.kind'),
            field: 'kind',
            cell: ({ kind }) => <Tag tone={KIND_TONES[kind]}>{t(`sales.payments.kind.${kind}`)}</Tag>,
            phone: 'bare',
          },
          {
            title: t('sales.payments.col.document'),
            field: 'document_no',
            as: 'code',
            main: true,
            // The link is looked up by the invoice's id, while the number is just the text shown.
            // Rows without an invoice number get no second line.
            sub: (row) =>
              row.invoice_no && <RecordLink to={invoiceLink(row.invoice_id)}>{row.invoice_no}</RecordLink>,
          },
          {
            title: t('sales.payments.col.customer'),
            field: 'customer_name',
            // A row without a customer name is shown as a walk-in. isVoidable reads a null name
            // the same way, so the two should change together.
            cell: ({ customer_id, customer_name }) =>
              customer_name ? (
                <Link to={`/customers/${customer_id}`}>{customer_name}</Link>
              ) : (
                <span className="muted">{t('sales.list.walk_in')}</span>
              ),
            phone: 'bare',
          },
          {
            title: t('sales.payments.col.method'),
            field: 'method',
            // Post-dated cheques are often for the same amount.
            sub: ({ payment_method_id, reference }) =>
              withoutCards.has(payment_method_id) && reference && <bdi>{storedText(reference)}</bdi>,
            phone: 'bare',
          },
          { title: t('sales.payments.col.cashier'), field: 'cashier_name', phone: 'hidden' },
          {
            title: t('sales.payments.col.status'),
            field: 'status',
            cell: ({ status }) => (
              <Badge tone={STATUS_TONES[status]}>{t(`sales.payments.status.${status}`)}</Badge>
            ),
            phone: 'bare',
          },
          {
            title: t('sales.payments.col.amount'),
            field: 'amount',
            as: 'money',
            // Negative amounts stand out in the "bad" tone. Zero and positive amounts give false,
            // which sets no tone.
            tone: (row) => row.amount < 0 && 'bad',
            phone: 'end',
          },
        ]}
        empty={{
          icon: Wallet,
          title: t('sales.payments.empty_title'),
          message: t('sales.payments.empty_message'),
        }}
      />
      {recording && <RecordPaymentDialog onClose={() => setRecording(false)} />}
      {voiding && <VoidPaymentDialog payment={voiding} onClose={() => setVoiding(null)} />}
      {receipt.preview}
    </Page>
  );
}

/**
 * Builds the filters together with the lists they choose from. The period starts 30 days back, so
 * on 31 May it runs from 1 May to 31 May. Methods of the kind "credit" are not offered. Methods
 * and users may still be undefined while the app's data loads and are passed on like that.
 */
function usePaymentFilters() {
  const { t } = useT();
  const methods = useApp((app) => app.payment_methods);
  const users = useApp((app) => app.users);
  const branches = useQuery('branches.list').data ?? [];
  return useFilters({
    search: filter.search({ placeholder: t('sales.payments.search') }),
    ...filter.period(
      { from: daysAgo(30), to: today() },
      { from: t('sales.payments.from'), to: t('sales.payments.to') },
    ),
    kind: filter.select({
      label: t('sales.payments.kind'),
      all: t('sales.payments.kind_all'),
      options: KINDS.map((value) => ({ value, label: t(`sales.payments.kind.${value}`) })),
    }),
    paymentMethodId: filter.record({
      label: t('sales.payments.method'),
      param: 'method',
      all: t('sales.payments.method_all'),
      records: methods?.filter(({ kind }) => kind !== 'credit'),
      name: (method) => method.name,
    }),
    userId: filter.record({
      label: t('sales.payments.cashier'),
      param: 'cashier',
      all: t('sales.payments.cashier_all'),
      records: users,
      name: (user) => user.full_name,
    }),
    branchId: filter.record({
      label: t('sales.payments.branch'),
      param: 'branch',
      all: t('sales.payments.branch_all'),
      records: branches,
      // With fewer than two branches there is nothing to choose, so the filter is hidden. It is
      // hidden while the branches load as well, because the list is empty until then.
      name: (branch) => branch.name,
      hidden: branches.length < 2,
    }),
    status: filter.select({
      label: t('sales.payments.status'),
      all: t('sales.payments.status_all'),
      options: STATUSES.map((value) => ({ value, label: t(`sales.payments.status.${value}`) })),
    }),
    // Only links set it, such as "/payments?customer=7".
    customerId: filter.record({
      label: t('sales.payments.col.customer'),
      param: 'customer',
      all: '',
      records: [],
      name: String,
      hidden: true,
    }),
  });
}

/**
 * One tile for the whole and one per method, where an amount without a method name gets a label of
 * its own. The page asks for the note on voided payments when no status is filtered and the kind
 * is unset or "sale"; with any other filter on these two the note is left out.
 */
function MethodTotals({ totals, withVoided }: { totals: PaymentPage['totals']; withVoided: boolean }) {
  const { t } = useT();
  return (
    <Columns
      least={150}
      gap="s"
      role="group"
      aria-label={t('sales.payments.by_method')}
      className="figure-tiles"
    >
      <Stat
        label={t('sales.payments.total_count', { count: totals.count })}
        tone="info"
        value={money(totals.amount)}
        foot={withVoided && t('sales.payments.with_voided')}
      />
      {totals.by_method.map(({ method, amount }) => (
        <Stat key={method} label={method || t('sales.payments.no_method')} value={money(amount)} />
      ))}
    </Columns>
  );
}
