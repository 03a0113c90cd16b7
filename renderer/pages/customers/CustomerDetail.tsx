/*
 * Shows one customer in a drawer, from balance and contact details to recent purchases, with the
 * possible actions in the footer. One query loads the customer and supplies the title, the body,
 * the footer and the payment dialog. The paying state opens that dialog, either from the footer
 * without a sale or from an open sale in the account with its id. Deleting and forgetting report
 * back through the same callback, which closes the drawer.
 */
import { HandCoins, Pencil } from 'lucide-react';
import { useState } from 'react';
import type { CustomerDetail as Customer } from '../../../main/services/customers/records.ts';
import { viewScope } from '../../../shared/permissions/visibility.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { MarketingConsent } from '../../features/customers/index.ts';
import { CustomFieldsView } from '../../features/customFields/index.ts';
import { useRecordTitle } from '../../features/page/index.ts';
import { RecordPaymentDialog } from '../../features/receivables/index.ts';
import {
  Button,
  Columns,
  Drawer,
  Facts,
  Loaded,
  Section,
  Stack,
  Stat,
  StatusBadge,
  TableSkeleton,
  useAttempt,
  useSavedFile,
} from '../../kit/index.ts';
import { CustomerAccount } from './CustomerAccount.tsx';
import { ForgetDialog } from './ForgetDialog.tsx';
import { LoyaltyCard } from './LoyaltyCard.tsx';

type Props = { id: number; onClose: () => void; onEdit: (customer: Customer) => void };

/** One customer, their account and points, and what can be done with them. */
export function CustomerDetail({ id, onClose, onEdit }: Props) {
  const { t } = useT();
  const hasLoyalty = useApp((app) => app.moduleOn('loyalty'));
  const mayChange = useApp((app) => app.can('customer.manage'));
  const query = useQuery('customers.get', { id });
  useRecordTitle(id, query.data?.name);
  // Null means the dialog is closed, {} opens it without a chosen sale, and { saleId: 7 } opens it
  // for sale 7. A bare id could not tell the first two apart.
  const [paying, setPaying] = useState<{ saleId?: number } | null>(null);

  // The footer and the payment dialog wait for the customer, as both need the loaded record. A
  // walk-in customer gets neither the consent part nor the account. The dialog is placed beside
  // the drawer, so it does not depend on the drawer's contents.
  return (
    <>
      <Drawer
        size="lg"
        title={query.data?.name ?? t('customers.detail.title_fallback')}
        onClose={onClose}
        footer={
          query.data && (
            <CustomerActions
              customer={query.data}
              onPay={() => setPaying({})}
              onEdit={onEdit}
              onGone={onClose}
            />
          )
        }
      >
        <Loaded query={query} waiting={<TableSkeleton rows={4} cols={2} />}>
          {(customer) => (
            <>
              <Summary customer={customer} />
              {mayChange && !customer.is_walk_in && <MarketingConsent customer={customer} />}
              {!customer.is_walk_in && (
                <CustomerAccount customerId={id} onPay={(saleId) => setPaying({ saleId })} />
              )}
              <CustomFieldsView
                module="customers"
                recordKey={customer.uuid}
                refreshKey={customer.updated_at}
              />
              {hasLoyalty && <LoyaltyCard customer={customer} />}
              {customer.notes && <p className="customer-notes">{customer.notes}</p>}
              <RecentPurchases customerId={id} />
              <RecordStamp record={customer} />
            </>
          )}
        </Loaded>
      </Drawer>
      {paying && query.data && (
        <RecordPaymentDialog customer={query.data} saleId={paying.saleId} onClose={() => setPaying(null)} />
      )}
    </>
  );
}

/** Whether the delete button shows, and the reason while it is disabled. */
function useDeletion({ is_walk_in, name, account_balance }: Customer) {
  const { t } = useT();
  // The hook has to stay on the left of the &&. On the right it would be skipped for a walk-in
  // customer, and the number of hooks could change between renders.
  const offered = useApp((app) => app.can('customer.delete')) && !is_walk_in;
  // A balance of 25 blocks the deletion; 0 or a credit of -25 does not. Including offered keeps
  // the reason hidden from users who do not get the delete button at all.
  const owes = offered && account_balance > 0;
  return {
    offered,
    blocked: owes ? t('customers.delete.owes', { name, amount: money(account_balance) }) : undefined,
  };
}

function Summary({ customer }: { customer: Customer }) {
  const { t, number } = useT();
  // The reason is written out here as well as in the button's title, because a title on a disabled
  // button is easily missed.
  const { blocked } = useDeletion(customer);
  // The sign of the balance decides how it reads: -40 appears as 40 under the credit label, 40
  // appears as owed with a warning tone, and 0 appears as owed without a tone.
  const { account_balance, credit_limit, payment_terms_days: terms, stats } = customer;
  // Missing details show a dash; the address uses || so that an empty text gets one too. A credit
  // limit of 0 reads as no credit. The payment terms are compared with null because 0 days is a
  // real value that a plain truth test would drop.
  return (
    <Stack>
      <Columns least={140}>
        <Stat
          label={t(account_balance < 0 ? 'printing.receipt.credit_used' : 'customers.detail.owes')}
          value={money(Math.abs(account_balance))}
          tone={account_balance > 0 ? 'warn' : undefined}
        />
        <Stat label={t('customers.detail.lifetime_spend')} value={money(stats.total_spent)} />
      </Columns>
      {blocked && <small className="muted">{blocked}</small>}
      <Facts
        items={[
          { label: t('customers.detail.phone'), value: <bdi dir="ltr">{customer.phone ?? '—'}</bdi> },
          { label: t('customers.detail.email'), value: customer.email ?? '—' },
          { label: t('customers.detail.address'), value: customer.address || '—' },
          { label: t('customers.detail.code'), value: customer.code },
          {
            label: t('customers.detail.credit_limit'),
            value: credit_limit ? money(credit_limit) : t('customers.detail.no_credit'),
          },
          { label: t('customers.detail.purchases'), value: number(stats.sales_count) },
          {
            label: t('customers.detail.last_purchase'),
            value: stats.last_sale_at ? dateTime(stats.last_sale_at) : t('customers.detail.never'),
          },
          { label: t('customers.detail.birthday'), value: customer.birthday && date(customer.birthday) },
          {
            label: t('customers.detail.payment_terms'),
            value: terms !== null && t('customers.detail.payment_terms_days', { count: terms }),
          },
        ]}
      />
    </Stack>
  );
}

function RecentPurchases({ customerId }: { customerId: number }) {
  const { t } = useT();
  // Asks for a page of 10 sales, and no further pages are loaded here.
  const history = useQuery('customers.history', { id: customerId, pageSize: 10 });
  // The figures above count everybody's sales.
  const onlyOwn = useApp(({ session }) => viewScope(session, 'sale') === 'own');
  // A user who sees only their own sales gets a note saying so. For them an empty list does not
  // claim that there were no purchases, since colleagues may have sold to this customer. Completed
  // sales carry no badge, so the other statuses stand out.
  return (
    <Section title={t('customers.detail.recent_purchases')}>
      {onlyOwn && <p className="muted">{t('common.scope.own')}</p>}
      <Loaded query={history} waiting={<TableSkeleton rows={2} cols={2} />}>
        {({ rows }) =>
          rows.length === 0 ? (
            !onlyOwn && <p className="muted">{t('customers.detail.no_purchases')}</p>
          ) : (
            <ul className="record-lines">
              {rows.map((sale) => (
                <li key={sale.id}>
                  <div>
                    {sale.receipt_no}
                    <small>{dateTime(sale.created_at)}</small>
                  </div>
                  {sale.status !== 'completed' && <StatusBadge status={sale.status} />}
                  <span className="num">{money(sale.total)}</span>
                </li>
              ))}
            </ul>
          )
        }
      </Loaded>
    </Section>
  );
}

type ActionsProps = Pick<Props, 'onEdit'> & {
  customer: Customer;
  onPay: () => void;
  /** The customer was deleted or forgotten. */
  onGone: () => void;
};

/**
 * Draws the footer buttons, which depend on separate permissions, so that a user may see any mix
 * of them. The customer is already loaded when this renders.
 */
function CustomerActions({ customer, onPay, onEdit, onGone }: ActionsProps) {
  const { t } = useT();
  const { id, name, account_balance } = customer;
  // Needs a positive balance as well as the permission. It also sets the look of the edit button,
  // which steps back to the ghost variant when the payment button is there, leaving one primary
  // button.
  const mayTakePayment = useApp((app) => app.can('customer.credit')) && account_balance > 0;
  const mayHandleData = useApp((app) => app.can('customer.privacy')) && !customer.is_walk_in;
  const mayEdit = useApp((app) => app.can('customer.manage'));
  const deletion = useDeletion(customer);
  // Deleting and exporting have an attempt each, so the loading state of one does not show on the
  // other's button.
  const deleting = useAttempt();
  const exporting = useAttempt();
  const reportSaved = useSavedFile();
  const [forgetting, setForgetting] = useState(false);

  async function remove() {
    // Warns about credit that the customer still has. A balance of -40 adds a sentence with the
    // amount 40 in front of the usual question; at 0 or above this is false, and the trim below
    // removes the space left at the start.
    const credit =
      account_balance < 0 && t('customers.delete.credit', { name, amount: money(-account_balance) });
    const deleted = await deleting.attempt(() => call('customers.delete', { id }), {
      ask: {
        title: t('customers.delete.title', { name }),
        message: `${credit || ''} ${t('customers.delete.message', { name })}`.trim(),
        confirmLabel: t('common.actions.delete'),
      },
      done: t('customers.delete.done', { name }),
      failed: t('customers.delete.failed'),
    });
    // A result that is not truthy leaves the drawer open, so the customer stays on screen unless
    // the deletion went through.
    if (deleted) onGone();
  }

  // The saved file is reported inside the attempt and after the call, so a failed export shows the
  // failure text and no file.
  const exportData = () =>
    exporting.attempt(
      async () =>
        reportSaved(await call('customers.exportData', { id }), { title: t('customers.detail.data_saved') }),
      { failed: t('customers.list.export_failed') },
    );

  // A blocked deletion keeps its button, disabled and with the reason as its title, whereas a
  // deletion that is not offered has no button. The forget dialog exists only while forgetting is
  // set, so it starts afresh each time it is opened.
  return (
    <>
      {deletion.offered && (
        <Button
          variant="danger"
          loading={deleting.busy}
          disabled={Boolean(deletion.blocked)}
          title={deletion.blocked}
          onClick={remove}
        >
          {t('common.actions.delete')}
        </Button>
      )}
      {mayHandleData && (
        <>
          <Button
            loading={exporting.busy}
            title={t('customers.detail.export_data_hint')}
            onClick={exportData}
          >
            {t('customers.detail.their_data')}
          </Button>
          <Button onClick={() => setForgetting(true)}>{t('customers.detail.forget')}</Button>
        </>
      )}
      <span className="push" />
      {mayEdit && (
        <Button variant={mayTakePayment ? 'ghost' : 'primary'} icon={Pencil} onClick={() => onEdit(customer)}>
          {t('common.actions.edit')}
        </Button>
      )}
      {mayTakePayment && (
        <Button variant="primary" icon={HandCoins} onClick={onPay}>
          {t('customers.payment.receive')}
        </Button>
      )}
      {forgetting && (
        <ForgetDialog customer={customer} onClose={() => setForgetting(false)} onDone={onGone} />
      )}
    </>
  );
}
