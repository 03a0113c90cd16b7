/*
 * Shows a customer's balance by age, their open sales, the statement and reminder buttons, the
 * reminder opt-out and the messages sent so far. Two queries with the same customer id supply the
 * data: the section waits for the account, while the message history is added whenever it arrives.
 * Taking a payment is left to the parent, which receives the sale's id through onPay.
 */
import type { PaymentReminder } from '../../../main/services/receivables/records.ts';
import { DEBT_BUCKETS } from '../../../shared/receivables/credit.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useRecordLinks } from '../../core/recordLinks.tsx';
import { OpenSaleSummary } from '../../features/receivables/index.ts';
import { Badge, Button, Row, Section, Stack, Tag, Toggle, useAttempt } from '../../kit/index.ts';
import { AccountActionButtons } from './AccountActionButtons.tsx';

type Props = { customerId: number; onPay: (saleId: number) => void };

/** What a customer owes and since when, and the statements and reminders sent to them. */
export function CustomerAccount({ customerId: id, onPay }: Props) {
  const { t } = useT();
  const mayTakePayment = useApp((app) => app.can('customer.credit'));
  const mayManage = useApp((app) => app.can('customer.manage'));
  const account = useQuery('receivables.customer', { id }).data;
  const sent = useQuery('receivables.reminders', { id }).data;
  // Runs with an empty list until the account is there, because hooks must be called in the same
  // order on every render. For the same reason the early return comes after the last hook.
  const saleLink = useRecordLinks('sales', account?.open.map((sale) => sale.id) ?? []);
  const { attempt } = useAttempt();
  if (!account) return null;

  // The toggle takes its state from the account query and no copy is kept here, so a failed call
  // leaves nothing to roll back.
  const setOptOut = (opt_out: boolean) =>
    attempt(() => call('receivables.setOptOut', { id, opt_out }), {
      failed: t('customers.receivables.action_failed'),
    });

  // The age bands need a positive balance. A balance of exactly 0 or an opt-out disables the
  // reminder button but leaves statements available. Taking payments and changing the opt-out
  // depend on two different permissions, so a user may see one without the other.
  return (
    <Section title={t('customers.receivables.title')}>
      {account.balance > 0 && (
        <dl className="ageing">
          {DEBT_BUCKETS.map((band) => (
            <div key={band}>
              <dt>{t(`customers.receivables.age.${band}`)}</dt>
              <dd className="num">{money(account.ageing[band])}</dd>
            </div>
          ))}
        </dl>
      )}
      {account.open.length > 0 && (
        <ul className="record-lines" aria-label={t('customers.receivables.open_sales')}>
          {account.open.map((sale) => (
            <li key={sale.id}>
              <OpenSaleSummary sale={sale} to={saleLink(sale.id)} />
              {mayTakePayment && (
                <Button
                  size="sm"
                  aria-label={`${t('customers.receivables.pay')} ${sale.receipt_no}`}
                  onClick={() => onPay(sale.id)}
                >
                  {t('customers.receivables.pay')}
                </Button>
              )}
            </li>
          ))}
        </ul>
      )}
      <Row>
        <AccountActionButtons
          ids={[id]}
          disabledReminder={account.balance === 0 || account.reminders_opt_out}
        />
      </Row>
      {mayManage && (
        <Toggle
          checked={account.reminders_opt_out}
          onChange={setOptOut}
          label={t('customers.receivables.opt_out')}
          hint={t('customers.receivables.opt_out_hint')}
        />
      )}
      {sent && <SentMessages messages={sent} />}
    </Section>
  );
}

/**
 * Messages still queued or being sent share the warning tone, since neither has gone out yet. A
 * new outbox status needs an entry here, or its badge would get no tone.
 */
const OUTBOX_TONE = { queued: 'warn', sending: 'warn', sent: 'ok', failed: 'bad' } as const;

/**
 * An empty history gets its own text, which differs from a history that has not loaded: in that
 * case the parent leaves this part out. The recipient is isolated as left-to-right so that a phone
 * number or email address keeps its order inside right-to-left text. A message without an outbox
 * status simply has no badge.
 */
function SentMessages({ messages }: { messages: readonly PaymentReminder[] }) {
  const { t } = useT();
  return (
    <Stack gap="xs">
      <h4>{t('customers.receivables.history')}</h4>
      {messages.length === 0 ? (
        <p className="muted">{t('customers.receivables.history_empty')}</p>
      ) : (
        <ul className="record-lines">
          {messages.map(({ id, created_at, kind, channel, recipient, outbox_status: status }) => (
            <li key={id}>
              <div>
                {dateTime(created_at)}
                <small>
                  {t(`customers.receivables.${channel}`)} · <bdi dir="ltr">{recipient}</bdi>
                </small>
              </div>
              <Tag tone={kind === 'auto' ? 'info' : 'neutral'}>{t(`customers.receivables.kind.${kind}`)}</Tag>
              {status && (
                <Badge tone={OUTBOX_TONE[status]}>{t(`customers.receivables.outbox.${status}`)}</Badge>
              )}
            </li>
          ))}
        </ul>
      )}
    </Stack>
  );
}
