/*
 * Loads one supplier and lays out its figures, details, items and documents, with buttons to pay,
 * take a refund, edit or delete. One query feeds the whole page: the heading and the actions read
 * its data directly, while the body is drawn through Loaded. The sign of balance steers the
 * actions: above 0 the supplier is owed money, below 0 there is credit with them. The actions keep
 * track of which dialog is open and hand it the loaded supplier.
 */
import { HandCoins, Pencil } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { SupplierHistory } from '../../../main/services/purchasing/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { CustomFieldsView } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import { Button, Columns, Facts, Loaded, Stack, Stat, TitledCard, useAttempt } from '../../kit/index.ts';
import { PaySupplierDialog } from './PaySupplierDialog.tsx';
import { SupplierEditor } from './SupplierEditor.tsx';
import { SuppliedItems, SupplierDocuments } from './SupplierHistory.tsx';
import { termsText } from './termsText.ts';

/**
 * Shared by the parts below, which take a loaded record and so need no case for missing data.
 */
type Props = { supplier: SupplierHistory };

/** One supplier: what is owed, what was bought and the latest documents. */
export function SupplierDetail({ id }: { id: number }) {
  const { t } = useT();
  // Without this right none of the buttons are drawn, paying and refunding included.
  const mayManage = useApp((app) => app.can('supplier.manage'));
  const query = useQuery('suppliers.get', { id });
  // Undefined until the supplier has loaded. Until then the title falls back to a general word and
  // the actions wait, so the buttons never meet a missing record.
  const { data } = query;
  return (
    <Page
      title={data?.name ?? t('purchasing.col.supplier')}
      description={dotted(data?.code, data?.contact_person)}
      back="/suppliers"
      backLabel={t('purchasing.suppliers.all')}
      actions={data && mayManage && <SupplierActions supplier={data} />}
    >
      <Loaded query={query}>
        {(supplier) => (
          <Stack>
            <Figures supplier={supplier} />
            <Details supplier={supplier} />
            <SuppliedItems items={supplier.items} />
            <SupplierDocuments supplier={supplier} />
          </Stack>
        )}
      </Loaded>
    </Page>
  );
}

function SupplierActions({ supplier }: Props) {
  const { t } = useT();
  const navigate = useNavigate();
  // most_refund comes with the record and is not worked out from balance here; the refund button
  // is drawn only when it is above 0.
  const { id, name, balance, most_refund } = supplier;
  // One value serves all three dialogs, so two can never be open together; null means none.
  const [dialog, setDialog] = useState<'pay' | 'refund' | 'edit' | null>(null);
  const deleting = useAttempt();

  async function remove() {
    // A balance of -50 adds a sentence to the question that names a credit of 50, with the sign
    // turned. At 0 there is no such sentence, and trim removes the space left before the message.
    const credit = balance < 0 && t('purchasing.suppliers.delete_credit', { name, amount: money(-balance) });
    const deleted = await deleting.attempt(() => call('suppliers.delete', { id }), {
      ask: {
        title: t('purchasing.suppliers.delete_title', { name }),
        message: `${credit || ''} ${t('purchasing.suppliers.delete_message')}`.trim(),
        confirmLabel: t('common.actions.delete'),
      },
      done: t('purchasing.suppliers.deleted', { name }),
      failed: t('purchasing.suppliers.delete_failed'),
    });
    // Goes to the list only if attempt gives a true result; otherwise the user stays on this
    // supplier.
    if (deleted) void navigate('/suppliers');
  }

  // With nothing owed, the same dialog serves for paying in advance. Deleting is barred while
  // balance is above 0, with the reason in the button's title; a credit does not bar it and is
  // only mentioned in the question.
  return (
    <>
      <Button variant={balance > 0 ? 'primary' : 'ghost'} icon={HandCoins} onClick={() => setDialog('pay')}>
        {t(balance > 0 ? 'purchasing.pay.open' : 'purchasing.pay.in_advance')}
      </Button>
      {most_refund > 0 && (
        <Button icon={HandCoins} onClick={() => setDialog('refund')}>
          {t('purchasing.refund.open')}
        </Button>
      )}
      <Button icon={Pencil} onClick={() => setDialog('edit')}>
        {t('common.actions.edit')}
      </Button>
      <Button
        variant="danger"
        loading={deleting.busy}
        disabled={balance > 0}
        title={balance > 0 ? t('purchasing.suppliers.delete_blocked') : undefined}
        onClick={remove}
      >
        {t('common.actions.delete')}
      </Button>
      {dialog === 'pay' && <PaySupplierDialog supplier={supplier} onClose={() => setDialog(null)} />}
      {dialog === 'refund' && (
        <PaySupplierDialog supplier={supplier} mostRefund={most_refund} onClose={() => setDialog(null)} />
      )}
      {dialog === 'edit' && <SupplierEditor supplier={supplier} onClose={() => setDialog(null)} />}
    </>
  );
}

/**
 * Only a debt gets the warning tone; a balance of 0 or a credit keeps the plain one. The note on
 * returned goods is left out when their value is 0.
 */
function Figures({ supplier }: Props) {
  const { t } = useT();
  const { balance, summary, items } = supplier;
  return (
    <Columns least={160}>
      <Stat
        label={t('purchasing.suppliers.we_owe')}
        value={money(balance)}
        tone={balance > 0 ? 'warn' : undefined}
        foot={termsText(supplier)}
      />
      <Stat
        label={t('purchasing.col.ordered')}
        value={money(summary.ordered_value)}
        foot={t('purchasing.suppliers.order_counts', { count: summary.orders, open: summary.open_orders })}
      />
      <Stat
        label={t('purchasing.col.received')}
        value={money(summary.received_value)}
        foot={t('purchasing.suppliers.product_count', { count: items.length })}
      />
      <Stat
        label={t('purchasing.orders.paid')}
        value={money(summary.paid)}
        foot={summary.returned > 0 && t('purchasing.suppliers.returned', { amount: money(summary.returned) })}
      />
    </Columns>
  );
}

function Details({ supplier }: Props) {
  const { t } = useT();
  const { summary } = supplier;
  // An empty string gets the dash just as null does. bdi keeps a value written in the other
  // direction from disturbing the text around it. The phone number is forced left to right
  // instead, so that its parts keep their order in a right-to-left language.
  const text = (value: string | null) => <bdi>{value || '—'}</bdi>;
  return (
    <TitledCard title={t('purchasing.suppliers.details')}>
      <Columns gap="l" least={320}>
        <Facts
          items={[
            { label: t('purchasing.suppliers.code'), value: text(supplier.code) },
            { label: t('purchasing.suppliers.contact_person'), value: text(supplier.contact_person) },
            { label: t('purchasing.suppliers.phone'), value: <bdi dir="ltr">{supplier.phone || '—'}</bdi> },
            { label: t('purchasing.suppliers.email'), value: text(supplier.email) },
            { label: t('purchasing.suppliers.address'), value: text(supplier.address) },
          ]}
        />
        <Facts
          items={[
            { label: t('purchasing.suppliers.tax_id'), value: text(supplier.tax_id) },
            { label: t('purchasing.suppliers.terms'), value: termsText(supplier) },
            { label: t('purchasing.suppliers.since'), value: date(summary.first_order) },
            { label: t('purchasing.suppliers.last_order'), value: date(summary.last_order) },
          ]}
        />
      </Columns>
      <CustomFieldsView module="suppliers" recordKey={supplier.uuid} refreshKey={supplier.updated_at} />
      <RecordStamp record={supplier} />
    </TitledCard>
  );
}
