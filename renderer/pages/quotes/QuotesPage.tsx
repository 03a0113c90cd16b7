/*
 * Lists the quotes under a search and a status filter, and opens one for reading or editing on top
 * of the list. Which quote is being read comes from the URL, while the one being edited is held in
 * local state. The detail hands its quote to setEdited, and the editor is drawn whenever that
 * state is set, so it can stand above an open detail. Closing the editor clears the state and
 * leaves the URL alone.
 */
import { FileText, Plus } from 'lucide-react';
import { useState } from 'react';
import { useLocation, useNavigate, useParams } from 'react-router';
import type { InvoiceWithItems } from '../../../main/services/quotes/records.ts';
import { QUOTE_STATUSES } from '../../../shared/quotes/quotes.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import { Button, filter, List, useFilters } from '../../kit/index.ts';
import { QuoteDetail } from './QuoteDetail.tsx';
import { QuoteEditor } from './QuoteEditor.tsx';
import { QuoteStatus } from './QuoteStatus.tsx';
import './quotes.css';

/**
 * The page size asked for, and the threshold above which the list says that it shows just the
 * newest.
 */
const NEWEST = 100;

export default function QuotesPage() {
  const { t } = useT();
  const { id } = useParams();
  // The query string is carried along when a quote is opened and when it is closed, so that moving
  // between list and detail does not drop it.
  const { search } = useLocation();
  const navigate = useNavigate();
  // Three cases: null keeps the editor closed, 'new' opens it blank, and a quote opens it filled
  // in.
  const [edited, setEdited] = useState<InvoiceWithItems | 'new' | null>(null);

  const filters = useFilters({
    search: filter.search({ placeholder: t('sales.invoices.search_placeholder') }),
    status: filter.select({
      label: t('sales.invoices.col.status'),
      all: t('sales.invoices.status_all'),
      options: QUOTE_STATUSES.map((value) => ({ value, label: t(`sales.invoices.status.${value}`) })),
    }),
  });
  // Keeps the previous rows on screen while a changed filter loads, instead of emptying the list.
  const quotes = useQuery('invoices.list', { ...filters.values, pageSize: NEWEST }, { keepPrevious: true });
  const customColumns = useCustomColumns('invoices', quotes.data?.rows);
  // Counts what matches, not what was fetched. With a total of 240 the note reads 100 of 240, and
  // with 100 or fewer it is not drawn.
  const total = quotes.data?.total ?? 0;
  const mayWrite = useApp((app) => app.can('invoice.create'));
  // Used for the page's action and for the empty list. Without the right to create it yields
  // false, which React draws as nothing.
  const newButton = (label: string) =>
    mayWrite && (
      <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
        {label}
      </Button>
    );

  return (
    <Page
      title={t('sales.invoices.title')}
      description={t('sales.invoices.description')}
      actions={newButton(t('sales.invoices.new_quote'))}
    >
      <List
        label={t('sales.invoices.title')}
        query={quotes}
        rows={quotes.data?.rows}
        filters={filters}
        barEnd={
          total > NEWEST && (
            <span className="muted">{t('sales.invoices.newest_only', { shown: NEWEST, total })}</span>
          )
        }
        onOpen={(quote) => navigate(`/invoices/${quote.id}${search}`)}
        columns={[
          { title: t('sales.invoices.col.number'), field: 'invoice_no', as: 'code' },
          { title: t('sales.invoices.col.customer'), field: 'customer_name', phone: 'bare' },
          { title: t('sales.invoices.col.issued'), field: 'issue_date', as: 'date' },
          { title: t('sales.invoices.col.valid_until'), field: 'valid_until', as: 'date' },
          { title: t('sales.invoices.col.total'), field: 'total', as: 'money', phone: 'end' },
          {
            title: t('sales.invoices.col.status'),
            field: 'effective_status',
            cell: (quote) => <QuoteStatus quote={quote} />,
            phone: 'bare',
          },
          ...customColumns,
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp', phone: 'hidden' },
        ]}
        empty={{
          icon: FileText,
          title: t('sales.invoices.empty_title'),
          message: t('sales.invoices.empty_message'),
          action: newButton(t('sales.invoices.write_one')),
        }}
      />
      {id && (
        <QuoteDetail
          key={id}
          id={Number(id)}
          onEdit={setEdited}
          onClose={() => navigate(`/invoices${search}`)}
        />
      )}
      {edited && <QuoteEditor quote={edited === 'new' ? null : edited} onClose={() => setEdited(null)} />}
    </Page>
  );
}
