/*
 * Shows one cheque in a drawer and offers the steps it can still take. ChequeDrawer loads the
 * cheque by id and hands the record to ChequeFacts for its history, to ledgerNote for a sentence
 * on its bookkeeping, and, while the cheque is open, to ChequeActions. The actions combine the
 * user's permissions with the cheque's own state to decide which buttons appear. Depositing and
 * clearing are sent at once, whereas bouncing and voiding first pass through one shared reason
 * dialog, and voiding also goes through approval.
 */
import { Ban, Check, Landmark } from 'lucide-react';
import { useState } from 'react';
import type { Cheque } from '../../../main/services/banking/records.ts';
import { awaitsBank, canDeposit, isOpenCheque } from '../../../shared/expenses/statuses.ts';
import { useApp } from '../../core/app.ts';
import { sendWithApproval } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { date, dateTime, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { useAuthorization } from '../../features/authorization/index.ts';
import {
  Button,
  Columns,
  DateField,
  Drawer,
  Facts,
  Loaded,
  optionsOf,
  ReasonDialog,
  Row,
  SelectField,
  Stack,
  Stat,
  TableSkeleton,
  useAttempt,
} from '../../kit/index.ts';
import { ChequeBadge, PARTY_LABEL } from './labels.tsx';
import './cheques.css';

/** One cheque: where it stands, and its next steps. */
export function ChequeDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  // The drawer is given just an id and reads the record itself, so the list that opens it need not
  // hold every detail.
  const query = useQuery('cheques.get', { id });
  // The title shows the loading text until the query has data. The note about a payment being
  // taken back later needs a received cheque with a payment that isn't voided yet. A cheque that
  // is no longer open keeps its facts but gets no buttons.
  return (
    <Drawer
      size="lg"
      title={
        query.data
          ? t('trades.cheques.cheque_n', { number: query.data.cheque_no })
          : t('common.state.loading')
      }
      onClose={onClose}
    >
      <Loaded query={query} waiting={<TableSkeleton rows={5} cols={2} />}>
        {(cheque) => (
          <Stack>
            <Row>
              <ChequeBadge cheque={cheque} />
              <span className="muted">{t(`trades.cheques.direction.${cheque.direction}`)}</span>
            </Row>
            <Columns least={150} className="cheque-figures">
              <Stat label={t('trades.cheques.amount')} value={money(cheque.amount)} />
              <Stat label={t(PARTY_LABEL[cheque.direction])} value={cheque.party_name} />
              <Stat label={t('trades.cheques.due')} value={date(cheque.due_date)} />
            </Columns>
            <ChequeFacts cheque={cheque} />
            <p className="muted">{t(ledgerNote(cheque))}</p>
            {cheque.direction === 'received' && cheque.payment_id !== null && !cheque.payment_voided && (
              <p className="muted">{t('trades.cheques.taken_back_later')}</p>
            )}
            {isOpenCheque(cheque) && <ChequeActions cheque={cheque} />}
            <RecordStamp record={cheque} />
          </Stack>
        )}
      </Loaded>
    </Drawer>
  );
}

/**
 * Puts the cheque's details and its dated steps into one list of facts. Each step's value comes
 * from its own timestamp rather than from the current status, so a cheque that was deposited and
 * then bounced has a value for both.
 */
function ChequeFacts({ cheque }: { cheque: Cheque }) {
  const { t } = useT();
  // A step that hasn't happened has a null time, and null is then the value itself, so its notes
  // are left out too. With a time, the notes follow it: a bounce gives its time and then its
  // reason.
  const step = (at: string | null, ...notes: (string | null)[]) => at && dotted(dateTime(at), ...notes);
  // Built for every cheque but used just in the cancelled step, so the dash for a missing approver
  // can't appear on a cheque that wasn't cancelled.
  const approvedBy = t('trades.cheques.approved_by', { name: cheque.approved_by_name ?? '—' });
  return (
    <Facts
      items={[
        { label: t('trades.cheques.cheque_date'), value: date(cheque.cheque_date) },
        { label: t('trades.cheques.drawer_bank'), value: cheque.drawer_bank },
        { label: t('trades.cheques.bank_account'), value: cheque.bank_account_name },
        { label: t('trades.cheques.memo'), value: cheque.memo },
        {
          label: t('trades.cheques.recorded_by'),
          value: `${cheque.recorded_by_name ?? '—'} · ${dateTime(cheque.created_at)}`,
        },
        { label: t('trades.cheques.status.deposited'), value: step(cheque.deposited_at) },
        { label: t('trades.cheques.status.cleared'), value: step(cheque.cleared_at) },
        { label: t('trades.cheques.status.bounced'), value: step(cheque.bounced_at, cheque.bounce_reason) },
        {
          label: t('trades.cheques.status.cancelled'),
          value: step(cheque.cancelled_at, cheque.cancel_reason, approvedBy),
        },
      ]}
    />
  );
}

/**
 * Picks the translation key of the sentence on how the cheque stands in the ledger. The two
 * directions are split because a received cheque changes its note on clearing, while an issued one
 * has the booked note from the start.
 */
function ledgerNote({ direction, status }: Cheque) {
  // Clearing is the one status that changes the note here: pending, deposited and bounced received
  // cheques all get the open one.
  if (direction === 'received')
    return status === 'cleared'
      ? 'trades.cheques.ledger_received_cleared'
      : 'trades.cheques.ledger_received_open';
  // An issued cheque has the same note before and after it clears. Any other status, such as
  // bounced or cancelled, gives the reversed note.
  return status === 'pending' || status === 'cleared'
    ? 'trades.cheques.ledger_issued_booked'
    : 'trades.cheques.ledger_issued_reversed';
}

/**
 * Offers the next steps of an open cheque. It relies on ChequeDrawer to render it just for open
 * ones, as the void button checks the permission and not the status.
 */
function ChequeActions({ cheque }: { cheque: Cheque }) {
  const { t } = useT();
  const { id } = cheque;
  // Banking steps (deposit, clear, bounce) and voiding hang on separate permissions, so a user may
  // see either group without the other.
  const mayBank = useApp((app) => app.can('cheque.reconcile'));
  const mayVoid = useApp((app) => app.can('cheque.record'));
  const { busy, attempt } = useAttempt();
  const { authorize, dialog } = useAuthorization();
  // Gates the account picker, the deposit button and the query for accounts together, so the three
  // can't disagree.
  const deposits = mayBank && canDeposit(cheque);
  // The accounts are asked for just when a deposit is possible, so without one there is no
  // request.
  const banks = useQuery('cheques.bankAccounts', undefined, { enabled: deposits }).data;
  // Null until an account is chosen, which keeps the deposit button disabled. The click handler
  // tests it again, which also narrows the type to a number for the call.
  const [bankId, setBankId] = useState<number | null>(null);
  // Opens both ways out of the bank's hands: marking the cheque cleared and marking it bounced.
  const clears = mayBank && awaitsBank(cheque);
  // One that was written is posted by the date on it.
  const asksDay = clears && cheque.direction === 'received';
  // The field for this day is shown just for received cheques, yet the value is sent for both
  // directions. For an issued cheque it is therefore the day on which this component was mounted.
  const [cleared_on, setClearedOn] = useState(today());
  // Says which question the single reason dialog is putting; null means that it is closed. The
  // title, explanation and call that follow depend on it.
  const [asking, setAsking] = useState<'bounce' | 'void' | null>(null);
  // The payment that was posted with it is taken back on this day.
  const [endedOn, setEndedOn] = useState(today());
  const failed = t('common.toast.did_not_work');

  // Sends the void through approval, which supplies authorized_by to the call. The promise is
  // returned so that the reason dialog can follow the outcome.
  function voidCheque(reason: string) {
    const words = {
      title: t('trades.cheques.void_approval_title'),
      message: t('trades.cheques.void_approval_message'),
    };
    return sendWithApproval(authorize, words, (authorized_by) =>
      call('cheques.void', { id, reason, voided_on: endedOn, authorized_by }),
    );
  }

  // While nothing is being asked this falls to the bounce wording, which doesn't matter because
  // the dialog is closed then.
  const reasonLabel = t(asking === 'void' ? 'trades.cheques.void' : 'trades.cheques.mark_bounced');
  // The dialog's date field appears just for issued cheques; for received ones endedOn keeps its
  // starting day and is still sent. The approval dialog must stay in this tree, since a void may
  // need it after the reason is given.
  return (
    <>
      {deposits && (
        <SelectField
          label={t('trades.cheques.deposit_into')}
          hint={banks?.length === 0 && t('trades.cheques.no_banks_message')}
          value={bankId}
          onChange={setBankId}
          options={optionsOf(banks, t('trades.cheques.choose'))}
        />
      )}
      {asksDay && (
        <DateField
          label={t('trades.cheques.cleared_on')}
          value={cleared_on}
          onChange={setClearedOn}
          happened
          max={today()}
        />
      )}
      <Row>
        {deposits && (
          <Button
            variant="primary"
            icon={Landmark}
            loading={busy}
            disabled={bankId === null}
            onClick={() =>
              bankId && attempt(() => call('cheques.deposit', { id, bank_account_id: bankId }), { failed })
            }
          >
            {t('trades.cheques.deposit')}
          </Button>
        )}
        {clears && (
          <>
            <Button
              variant="primary"
              icon={Check}
              loading={busy}
              disabled={asksDay && !cleared_on}
              onClick={() => attempt(() => call('cheques.clear', { id, cleared_on }), { failed })}
            >
              {t('trades.cheques.mark_cleared')}
            </Button>
            <Button variant="danger" disabled={busy} onClick={() => setAsking('bounce')}>
              {t('trades.cheques.mark_bounced')}
            </Button>
          </>
        )}
        {mayVoid && (
          <Button
            variant="quiet"
            className="push"
            icon={Ban}
            disabled={busy}
            onClick={() => setAsking('void')}
          >
            {t('trades.cheques.void')}
          </Button>
        )}
      </Row>
      <ReasonDialog
        open={asking !== null}
        title={t('trades.cheques.cheque_n', { number: cheque.cheque_no })}
        label={t('trades.cheques.reason')}
        confirmLabel={reasonLabel}
        failed={failed}
        onConfirm={(reason) =>
          asking === 'void' ? voidCheque(reason) : call('cheques.bounce', { id, reason, bounced_on: endedOn })
        }
        onClose={() => setAsking(null)}
      >
        <Stack>
          {asking && <span>{t(`trades.cheques.${asking}_explained`)}</span>}
          {cheque.direction === 'issued' && (
            <DateField
              label={t('finance.expenses.field.date')}
              value={endedOn}
              onChange={setEndedOn}
              happened
              max={today()}
            />
          )}
        </Stack>
      </ReasonDialog>
      {dialog}
    </>
  );
}
