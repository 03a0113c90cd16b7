/*
 * Lists sales page by page, with summary tiles above and CSV exports for those who may export. One
 * set of filter values feeds the list, the summary and both exports, so they describe the same
 * selection. The tiles write back to the payment filter, which changes everything that reads those
 * values. Pressing Enter in the search field goes another way: the text is looked up as a receipt
 * number and, if a sale is found, its page opens.
 */
import { Download, Receipt } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { SaleListRow } from '../../../main/services/sales/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { daysAgo, today } from '../../core/dates.ts';
import { money, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import {
  otherReceipts,
  PAYMENT_STATUSES,
  PaymentStatusBadge,
  saleStatus,
} from '../../features/receivables/index.ts';
import {
  type Action,
  Actions,
  filter,
  List,
  useAttempt,
  useFilters,
  usePages,
  useSavedFile,
  useToast,
} from '../../kit/index.ts';
import { SalesSummaryTiles } from './SalesSummaryTiles.tsx';
import './sales.css';

/**
 * Each value is sent as the filter and also ends a translation key, as in
 * sales.list.status_voided. A value added here needs its text as well.
 */
const STATUSES = ['completed', 'voided', 'refunded', 'partially_refunded'] as const;

/**
 * Voided sales stay in the list but count for nothing: the page total, the total column and the
 * payment column all ask this.
 */
const isVoided = (sale: SaleListRow) => sale.status === 'voided';

export default function SalesPage() {
  const translator = useT();
  const { t } = translator;
  const navigate = useNavigate();
  const termT = useApp((app) => app.termT);
  const mayExport = useApp((app) => app.can('reports.export'));
  const openReceipt = useReceiptLookup();

  // The period starts 30 days back, so an older sale is missing from the list until the first date
  // is moved. The lookup on Enter doesn't use the period and can still find it.
  const filters = useFilters({
    search: filter.search({ placeholder: t('sales.list.search_placeholder'), onEnter: openReceipt }),
    ...filter.period(
      { from: daysAgo(30), to: today() },
      { from: t('sales.list.from'), to: t('sales.list.to') },
    ),
    status: filter.select({
      label: t('sales.list.status'),
      all: t('sales.list.status_all'),
      options: STATUSES.map((value) => ({ value, label: t(`sales.list.status_${value}`) })),
    }),
    payment: filter.select({
      label: t('sales.list.payment'),
      all: t('sales.list.payment_all'),
      options: [
        { value: 'owing', label: t('sales.list.payment_owing') },
        { value: 'due', label: t('sales.list.payment_due') },
        ...PAYMENT_STATUSES.map((value) => ({ value, label: t(`sales.payment_status.${value}`) })),
      ],
    }),
  });
  const sales = usePages('sales', 'sales.list', filters.values);
  // The last summary stays while a changed filter loads. Without that the tiles would vanish and
  // the list would jump up and down at each change.
  const summary = useQuery('sales.summary', filters.values, { keepPrevious: true }).data;
  const customColumns = useCustomColumns('sales', sales.rows);
  // These are hooks, so both must run on each render, whatever the user's rights are. The right to
  // export only decides whether the buttons are shown.
  const exports = [useExport('sales', filters.values), useExport('lines', filters.values)];

  const title = t('sales.list.title', { sales: termT(translator, 'sales', 'Sales') });
  // Adds up the rows of the page in view, not of the whole selection. Totals of 100, 40 and 60
  // with the 40 voided give 160, and an empty page gives 0.
  const pageTotal = sales.rows.reduce((sum, sale) => sum + (isVoided(sale) ? 0 : sale.total), 0);

  return (
    <Page
      title={title}
      description={t('sales.list.description')}
      actions={mayExport && <Actions items={exports} />}
    >
      {summary && (
        <SalesSummaryTiles
          summary={summary}
          payment={filters.values.payment}
          onPayment={(chosen) => filters.set({ payment: chosen })}
        />
      )}
      <List
        {...sales}
        label={title}
        filters={filters}
        onOpen={(sale) => navigate(`/sales/${sale.id}`)}
        totalsLabel={t('sales.list.this_page')}
        columns={[
          { title: t('sales.list.col_receipt'), field: 'receipt_no', as: 'code' },
          {
            title: t('sales.list.col_when'),
            field: 'created_at',
            as: 'date',
            sub: (sale) => time(sale.created_at),
            phone: 'bare',
          },
          {
            title: termT(translator, 'customer', 'Customer'),
            field: 'customer_name',
            // A sale without a customer's name is shown as a walk-in.
            cell: (sale) => sale.customer_name ?? t('sales.list.walk_in'),
            phone: 'bare',
          },
          { title: t('sales.list.col_cashier'), field: 'cashier_name', phone: 'hidden' },
          { title: t('sales.list.col_items'), field: 'item_count', as: 'number', phone: 'hidden' },
          {
            title: t('sales.list.col_total'),
            field: 'total',
            as: 'money',
            // The amount of a voided sale stays readable but is struck through, so that the column
            // can be seen to agree with its total.
            cell: (sale) =>
              isVoided(sale) ? <s className="muted">{money(sale.total)}</s> : money(sale.total),
            total: money(pageTotal),
            phone: 'end',
          },
          { title: t('sales.list.col_status'), field: 'status', as: 'status' },
          {
            title: t('sales.list.col_payment'),
            // A voided sale gets no payment badge, since nothing is to be paid for it any more.
            cell: (sale) => !isVoided(sale) && <PaymentStatusBadge status={saleStatus(sale)} />,
            // The balance is named only where something is left to pay: with a balance of 30 the
            // 30 stands under the badge, and with 0 there is no second line.
            sub: (sale) =>
              !isVoided(sale) &&
              sale.balance_due > 0 &&
              t('sales.list.balance_short', { amount: money(sale.balance_due) }),
            phone: 'bare',
          },
          ...customColumns,
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
        ]}
        empty={{ icon: Receipt, title: t('sales.list.empty_title'), message: t('sales.list.empty_message') }}
      />
    </Page>
  );
}

/** Opens the sale whose receipt number was typed or scanned, whatever the list's filters are. */
function useReceiptLookup(): (code: string) => void {
  const { t } = useT();
  const { push } = useToast();
  const { attempt } = useAttempt();
  const navigate = useNavigate();

  // The code goes to the call as it was typed, and is trimmed only for the warning. No match is an
  // ordinary outcome with its own toast, while a call that fails is left to the attempt around
  // this function.
  async function open(code: string) {
    const sale = await call('sales.byReceiptNo', { code });
    if (sale) {
      // The page changes first and the hint about other receipts follows, so the hint appears over
      // the sale it belongs to. When otherReceipts gives nothing, no toast is pushed.
      await navigate(`/sales/${sale.id}`);
      const others = otherReceipts(sale, navigate);
      if (others) push(others);
    } else push({ level: 'warning', title: t('sales.list.receipt_not_found'), body: code.trim() });
  }
  // The search field expects a function that returns nothing, so the promise is dropped here. Its
  // failure isn't lost, because attempt has the message for it.
  return (code) => void attempt(() => open(code), { failed: t('sales.list.lookup_failed') });
}

/**
 * Builds one export action. Both kinds use the same call and filters, and differ in the lines
 * flag, which is true only for 'lines'. The same word picks the button's label and the text of the
 * report. Each use has its own attempt, so a running export shows as loading on its own button.
 */
function useExport(
  what: 'sales' | 'lines',
  query: { search: string; from?: string; to?: string; status?: string; payment?: string },
): Action {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const reportSaved = useSavedFile();

  async function exportCsv() {
    // The filters are spread in as they stand when the button is pressed, so the file covers the
    // whole selection and not only the page in view.
    const saved = await call('sales.exportCsv', { ...query, lines: what === 'lines' });
    const body = t(`sales.list.exported_${what}`, { count: saved.rows });
    reportSaved(saved, { title: t('sales.list.exported'), body });
  }
  return {
    label: t(`sales.list.export_${what}`),
    icon: Download,
    loading: busy,
    onClick: () => attempt(exportCsv, { failed: t('sales.list.export_failed') }),
  };
}
