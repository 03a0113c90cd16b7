/*
 * Shows one quote in a drawer and offers what can be done with it. QuoteDetail loads the quote by
 * its id and hands the invoice to the parts below: facts, totals, the actions in the footer and
 * the form that cancels it. What is offered depends on the person's permissions and on whether the
 * effective status still counts as open. The actions and the cancelling share one useAttempt,
 * which is created in QuoteDetail and passed down.
 */
import { Download, FileText, Mail, Pencil, Printer, ShoppingCart } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { Invoice, InvoiceWithItems } from '../../../main/services/quotes/records.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { isOpenStatus } from '../../../shared/quotes/quotes.ts';
import { subtotalOf } from '../../../shared/sales/subtotal.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { CustomFieldsPanel } from '../../features/customFields/index.ts';
import { useRecordTitle } from '../../features/page/index.ts';
import { PrintPreview, usePrintPreview } from '../../features/printPreview/index.ts';
import {
  Actions,
  Button,
  Drawer,
  Field,
  Input,
  List,
  Loaded,
  Row,
  Stack,
  singlePress,
  Totals,
  useAttempt,
  useSavedFile,
  useToast,
} from '../../kit/index.ts';
import { QuoteStatus } from './QuoteStatus.tsx';

/**
 * Counted in characters after trimming, so spaces do not help to reach it.
 */
const SHORTEST_REASON = 3;

/** One `useAttempt` serves the whole drawer, so that every action is disabled while another runs. */
type Attempts = ReturnType<typeof useAttempt>;

/**
 * onEdit gets the quote together with its items, as they were loaded here, so the caller need not
 * fetch them again.
 */
type Props = { id: number; onEdit: (quote: InvoiceWithItems) => void; onClose: () => void };

export function QuoteDetail({ id, onEdit, onClose }: Props) {
  const { t } = useT();
  // This governs the custom fields by itself, whatever the quote's status. The edit button in the
  // footer asks for the same permission but also needs an open quote.
  const mayEdit = useApp((app) => app.can('invoice.create'));
  const mayCancel = useApp((app) => app.can('invoice.cancel'));
  const query = useQuery('invoices.get', { id });
  const attempts = useAttempt();
  // Undefined until the quote has loaded. Until then the drawer has a general title and no footer,
  // so no action can run without an invoice.
  const quote = query.data;
  useRecordTitle(id, quote?.invoice.invoice_no);
  return (
    <Drawer
      size="lg"
      title={quote?.invoice.invoice_no ?? t('sales.invoices.quote')}
      onClose={onClose}
      footer={quote && <QuoteActions invoice={quote.invoice} onEdit={() => onEdit(quote)} {...attempts} />}
    >
      <Loaded query={query}>
        {({ invoice, items }) => (
          <Stack>
            <QuoteFacts invoice={invoice} />
            <List
              label={t('sales.invoices.items')}
              rows={items}
              empty={{ icon: FileText, title: t('sales.invoices.items') }}
              columns={[
                { title: t('sales.invoices.col.item'), field: 'name', sub: (item) => item.note },
                { title: t('sales.invoices.col.qty'), field: 'quantity', as: 'number' },
                { title: t('sales.invoices.col.unit'), field: 'unit_price', as: 'money' },
                { title: t('sales.invoices.col.amount'), field: 'line_total', as: 'money', phone: 'end' },
              ]}
            />
            <QuoteTotals invoice={invoice} items={items} />
            {invoice.note && <p className="quote-note">{invoice.note}</p>}
            <CustomFieldsPanel
              module="invoices"
              recordKey={invoice.uuid}
              refreshKey={invoice.updated_at}
              editable={mayEdit}
              save={(custom_fields) => call('invoices.saveCustomFields', { id, custom_fields })}
            />
            {mayCancel && isOpenStatus(invoice.effective_status) && (
              <CancelQuote invoice={invoice} {...attempts} />
            )}
            <RecordStamp record={invoice} />
          </Stack>
        )}
      </Loaded>
    </Drawer>
  );
}

function QuoteTotals({ invoice, items }: Pick<InvoiceWithItems, 'invoice' | 'items'>) {
  const { t } = useT();
  // taxIncluded decides where the tax stands. Tax that comes on top has its own row before the
  // total, even when it is 0. Tax that is already in the prices follows the total as a remark, and
  // is left out when it is 0.
  const { subtotal, taxIncluded } = subtotalOf(invoice, items);
  return (
    <Totals
      rows={[
        { label: t('sales.invoices.subtotal'), amount: subtotal },
        invoice.discount_total > 0 && {
          label: t('sales.invoices.discount'),
          amount: -invoice.discount_total,
        },
        !taxIncluded && { label: t('sales.invoices.tax'), amount: invoice.tax_total },
        { label: t('sales.invoices.total'), amount: invoice.total, strong: true },
        taxIncluded &&
          invoice.tax_total > 0 && { label: t('printing.receipt.includes_tax'), amount: invoice.tax_total },
      ]}
    />
  );
}

function QuoteFacts({ invoice }: { invoice: Invoice }) {
  const { t } = useT();
  // The cancelled and fulfilled texts go by the stored status, whereas the actions go by
  // effective_status. The line about the due date depends on neither: it needs a balance above 0
  // and a date. Number() turns a null balance into 0 and a missing one into NaN, and neither is
  // above 0.
  const { status, cancel_reason, receipt_no, sale_balance_due, sale_due_date } = invoice;
  return (
    <Stack gap="s">
      <QuoteStatus quote={invoice} />
      <p>
        {t('sales.invoices.summary', {
          customer: invoice.customer_name ?? '',
          issued: date(invoice.issue_date),
          valid: date(invoice.valid_until),
        })}
      </p>
      {status === 'cancelled' && (
        <p>{t('sales.invoices.cancelled_reason', { reason: cancel_reason ?? '' })}</p>
      )}
      {status === 'fulfilled' && <p>{t('sales.invoices.taken_up', { receipt: receipt_no ?? '' })}</p>}
      {Number(sale_balance_due) > 0 && sale_due_date && (
        <p>{t('sales.invoices.due_on', { date: date(sale_due_date) })}</p>
      )}
    </Stack>
  );
}

function QuoteActions({
  invoice,
  onEdit,
  attempt,
  busy,
}: Attempts & { invoice: Invoice; onEdit: () => void }) {
  const { t } = useT();
  const { push } = useToast();
  const navigate = useNavigate();
  const reportSaved = useSavedFile();
  const preview = usePrintPreview();
  const { id, invoice_no } = invoice;
  // Takes the check itself rather than one answer, because mayNow asks it about several
  // permissions.
  const can = useApp((app) => app.can);
  /** A closed quote can only be read. */
  const mayNow = (permission: PermissionCode) => isOpenStatus(invoice.effective_status) && can(permission);

  // The failure is not caught here or in the functions below. It has to reach `attempt`, which is
  // given the message for it.
  const savePdf = async () =>
    reportSaved(await call('invoices.pdf', { id }), { title: t('sales.invoices.pdf_saved') });
  // The preview gets the job's details at once and a function that fetches the HTML, so the
  // document is asked for through the preview and not before it.
  const print = () =>
    preview.showAsync(
      { jobType: 'report', title: invoice_no, reference: invoice_no, source: 'invoice', sourceId: id },
      async () => (await call('invoices.html', { id })).html,
    );
  // The call answers with the recipient, which the message names. It speaks of a queued mail, not
  // of one that has arrived.
  async function send() {
    const { recipient } = await call('invoices.send', { id });
    const title = t('sales.invoices.queued', { recipient });
    push({ level: 'success', title, body: t('sales.invoices.queued_body') });
  }
  async function sell() {
    // A quote that can't be sold is refused here, rather than at the till.
    await call('invoices.toCart', { id });
    // Reached only if the call above succeeded. The till is given just the id in its address; the
    // answer of the call is not passed on.
    await navigate(`/pos?invoice=${id}`);
  }
  // Gives a button its disabled state and its press handler, so that each action differs only in
  // its work and its failure message. Editing goes without it, since onEdit just hands over to the
  // caller, but it still respects `busy`.
  const action = (work: () => Promise<unknown>, failed: string) => ({
    disabled: busy,
    onClick: singlePress(() => attempt(work, { failed })),
  });

  // The PDF and the print are offered for a quote of any status. The other three pass through
  // mayNow and leave `false` in the list when they are not allowed. The preview is drawn next to
  // the actions and exists only while there is a request for it.
  return (
    <>
      <Actions
        items={[
          {
            label: t('sales.invoices.download_pdf'),
            icon: Download,
            ...action(savePdf, t('sales.invoices.pdf_failed')),
          },
          {
            label: t('sales.invoices.print'),
            icon: Printer,
            ...action(print, t('sales.invoices.print_failed')),
          },
          mayNow('invoice.send') && {
            label: t('sales.invoices.email'),
            icon: Mail,
            ...action(send, t('sales.invoices.send_failed')),
          },
          mayNow('invoice.create') && {
            label: t('common.actions.edit'),
            icon: Pencil,
            disabled: busy,
            onClick: onEdit,
          },
          mayNow('invoice.convert') && {
            label: t('sales.invoices.accept_sell'),
            icon: ShoppingCart,
            primary: true,
            ...action(sell, t('sales.invoices.till_failed')),
          },
        ]}
      />
      {preview.request && <PrintPreview {...preview.request} open onClose={preview.hide} />}
    </>
  );
}

function CancelQuote({ invoice, attempt, busy }: Attempts & { invoice: Invoice }) {
  const { t } = useT();
  const [typed, setTyped] = useState('');
  // The trimmed text is both measured and sent. Typing "  ab " gives a reason of 2 characters, so
  // the button stays disabled; "abc" is enough.
  const reason = typed.trim();
  // The `ask` part has the person confirm before the quote is cancelled. The way out is labelled
  // as keeping the quote, because a plain "Cancel" would be ambiguous in this question.
  const cancel = () =>
    attempt(() => call('invoices.cancel', { id: invoice.id, reason }), {
      ask: {
        title: t('sales.invoices.cancel.confirm_title', { number: invoice.invoice_no }),
        message: t('sales.invoices.cancel.confirm_message'),
        confirmLabel: t('sales.invoices.cancel.submit'),
        cancelLabel: t('sales.invoices.cancel.keep'),
      },
      failed: t('sales.invoices.cancel.failed'),
    });
  // The limit of 500 applies to the text as typed, spaces included, so the trimmed reason can't be
  // longer than that.
  return (
    <Field label={t('sales.invoices.cancel.label')} hint={t('sales.invoices.cancel.hint')}>
      <Row className="quote-cancel">
        <Input
          value={typed}
          maxLength={500}
          onChange={(event) => setTyped(event.target.value)}
          placeholder={t('sales.invoices.cancel.placeholder')}
        />
        <Button variant="danger" disabled={busy || reason.length < SHORTEST_REASON} onClick={cancel}>
          {t('sales.invoices.cancel.submit')}
        </Button>
      </Row>
    </Field>
  );
}
