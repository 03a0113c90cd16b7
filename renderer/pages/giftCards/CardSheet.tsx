/*
 * Opens one gift card in a drawer with its balance, custom fields and movements, and lets a
 * manager top it up, take value off or cancel it. One history query feeds both the body and the
 * footer actions. Each change to the balance passes through the approval step and carries the
 * balance the user was looking at. The custom fields are edited separately in their own component.
 */
import { Ban, Printer, Ticket } from 'lucide-react';
import { useState } from 'react';
import type { CardHistory, GiftCard, GiftCardTransaction } from '../../../main/services/giftCards/records.ts';
import { english } from '../../../shared/i18n/english.ts';
import { useApp } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { date, money, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { useApproval } from '../../features/authorization/index.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import {
  Button,
  Columns,
  Drawer,
  FormDialog,
  List,
  Loaded,
  MoneyInput,
  minorUnits,
  Notice,
  Section,
  Select,
  SelectField,
  Stack,
  Stat,
  type TypedAmount,
  useAttempt,
  useForm,
  useGuardedClose,
} from '../../kit/index.ts';
import { CardDetails } from './CardDetails.tsx';
import { type CardPayment, useCardPayments } from './cardFields.tsx';
import { CardStatusBadge } from './cardLabels.tsx';

/** Stored as the card's note, which every reader sees in their own language. */
const CANCEL_REASON = english('finance.memo.card_cancelled');

type Props = { id: number; onClose: () => void; onPrint: (card: GiftCard) => void };

/**
 * Until the card has loaded, the title is a general one and there is no footer. The actions need
 * the right to manage, loaded data and a card that is not void, so a cancelled card can't be
 * topped up, printed or cancelled again from here. The body is open to users without that right.
 */
export function CardSheet({ id, onClose, onPrint }: Props) {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('customer.manage'));
  const query = useQuery('giftcards.history', { id });
  // Closes through a guard instead of calling `onClose` directly, so that the kit can step in
  // before the drawer goes.
  const close = useGuardedClose(onClose);
  const { data } = query;
  return (
    <Drawer
      size="lg"
      title={data?.code ?? t('sales.gift_cards.sheet.title')}
      onClose={close}
      footer={
        mayManage &&
        data &&
        data.status !== 'void' && <CardActions card={data} onPrint={() => onPrint(data)} />
      }
    >
      <Loaded query={query}>
        {(card) => (
          <Stack>
            <Columns least={140}>
              <Stat label={t('sales.gift_cards.column.balance')} value={money(card.balance)} tone="accent" />
              <Stat label={t('sales.gift_cards.column.issued_for')} value={money(card.initial_balance)} />
              <Stat
                label={t('sales.gift_cards.column.status')}
                value={<CardStatusBadge status={card.status} />}
              />
            </Columns>
            <Notice icon={card.kind === 'voucher' ? Ticket : undefined}>
              {t(`sales.gift_cards.sheet.${card.kind}_note`)}
              {card.issued_by_name &&
                ` ${t('sales.gift_cards.sheet.issued_by', { name: card.issued_by_name })}`}
            </Notice>
            <CardDetails card={card} mayManage={mayManage} />
            <Movements movements={card.transactions} />
            <RecordStamp record={card} />
          </Stack>
        )}
      </Loaded>
    </Drawer>
  );
}

/**
 * Lists the card's movements in the order they arrive, without sorting them.
 */
function Movements({ movements }: { movements: readonly GiftCardTransaction[] }) {
  const { t } = useT();
  const title = t('sales.gift_cards.history.title');
  return (
    <Section title={title}>
      <List
        label={title}
        rows={movements}
        empty={{ icon: Ticket, title }}
        columns={[
          {
            title: t('sales.gift_cards.history.column.what'),
            cell: ({ type }) => t(`sales.gift_cards.history.type.${type}`),
            // Notes pass through `storedText`, since some are stored as language-neutral texts,
            // such as the reason for a cancellation; a movement without a note has no second line.
            sub: ({ note }) => note && storedText(note),
          },
          {
            title: t('sales.gift_cards.history.column.where'),
            // Prefers the receipt, then the user who made the movement, and shows a dash only when
            // both are missing.
            cell: (row) => row.receipt_no ?? row.user_name ?? '—',
          },
          {
            title: t('sales.gift_cards.history.column.amount'),
            field: 'amount',
            as: 'money',
            // Asks for a sign only above zero. A movement of 2000 is marked as added, while a
            // negative amount is passed on as it is.
            cell: ({ amount }) => money(amount, { sign: amount > 0 }),
            // Only amounts below zero get the 'bad' tone; zero counts as 'ok'.
            tone: ({ amount }) => (amount < 0 ? 'bad' : 'ok'),
            phone: 'end',
          },
          { title: t('sales.gift_cards.history.column.balance_after'), field: 'balance_after', as: 'money' },
          {
            title: t('sales.gift_cards.history.column.when'),
            field: 'created_at',
            cell: (row) => date(row.created_at),
            sub: (row) => time(row.created_at),
          },
        ]}
      />
    </Section>
  );
}

type ActionProps = { card: CardHistory; onPrint: () => void };

/**
 * Offers the changes to a loaded card. Cancelling and printing are there for either kind, but
 * topping up and taking off only for 'gift'. Both use the same amount and payment choice, so
 * switching between them needs no new input.
 */
function CardActions({ card, onPrint }: ActionProps) {
  const { id, kind, balance } = card;
  const { t } = useT();
  const sendOnce = useOnce();
  const { attempt, busy } = useAttempt();
  const [typed, setTyped] = useState<TypedAmount>(null);
  const payments = useCardPayments();
  const [paid, setPaid] = useState<CardPayment>('cash');
  const [cancelling, setCancelling] = useState(false);
  const { withApproval, dialog } = useApproval();
  // Compared with `balance` in the same unit. At a balance of 5000, typing 2000 allows both
  // buttons, while 6000 allows only the top-up, as no more can be taken off than the card holds.
  // The buttons test `!(amount > 0)`, which also holds for NaN, so a value that is no number stays
  // blocked.
  const amount = minorUnits(typed);

  // Serves both directions: `amount` is positive either way and `takes_off` says which way it
  // goes. A call without arguments tops up, so the plain button needs no options.
  async function topUp({ takes_off = false } = {}) {
    // Runs with the approver's id when one was needed and without it otherwise. `booked_so_far` is
    // the balance from the render in which the button was pressed, not one read again at sending.
    const send = (authorized_by?: number) =>
      sendOnce('giftcards.topUp', {
        id,
        amount,
        paid,
        takes_off,
        authorized_by,
        booked_so_far: balance,
      });
    // Approval happens inside the attempt, so the wait for it counts as busy and keeps the buttons
    // from starting a second change.
    const toppedUp = await attempt(() => withApproval(send), {
      done: t(takes_off ? 'sales.gift_cards.sheet.taken_off' : 'sales.gift_cards.sheet.topped_up'),
      failed: t(`sales.gift_cards.sheet.${takes_off ? 'take_off_failed' : 'top_up_failed'}`),
    });
    // Clears the amount only after success; otherwise it stays in the field for another try.
    if (toppedUp) setTyped(null);
  }
  return (
    <>
      <Button variant="danger" icon={Ban} disabled={busy} onClick={() => setCancelling(true)}>
        {t('sales.gift_cards.sheet.cancel_card')}
      </Button>
      <Button icon={Printer} onClick={onPrint}>
        {t('sales.gift_cards.print')}
      </Button>
      <span className="push" />
      {kind === 'gift' && (
        <div className="card-top-up">
          <Select
            aria-label={t('sales.gift_cards.payment')}
            value={paid}
            onChange={({ target }) => setPaid(target.value as typeof paid)}
          >
            {payments.map((payment) => (
              <option key={payment} value={payment}>
                {t(`sales.gift_cards.paid.${payment}`)}
              </option>
            ))}
          </Select>
          <MoneyInput
            value={typed}
            onChange={setTyped}
            aria-label={t('sales.gift_cards.sheet.top_up_amount')}
            placeholder={t('sales.gift_cards.sheet.top_up_placeholder')}
          />
          <Button
            disabled={busy || !(amount > 0 && amount <= balance)}
            onClick={() => topUp({ takes_off: true })}
            title={t('sales.gift_cards.sheet.take_off_hint')}
          >
            {t('sales.gift_cards.sheet.take_off')}
          </Button>
          <Button variant="primary" loading={busy} disabled={!(amount > 0)} onClick={() => topUp()}>
            {t('sales.gift_cards.sheet.top_up')}
          </Button>
        </div>
      )}
      {cancelling && <CancelCard card={card} onClose={() => setCancelling(false)} />}
      {dialog}
    </>
  );
}

/**
 * The first choice means no money is returned. It exists only in the form and is sent as
 * undefined.
 */
const PAID_BACK = ['not', 'cash', 'bank'] as const;

/**
 * Confirms a cancellation and settles what happens to the remaining balance. With nothing left on
 * the card the question is hidden, `paid_back` keeps its starting value 'not', and no repayment is
 * sent.
 */
function CancelCard({ card: { id, code, balance }, onClose }: { card: CardHistory; onClose: () => void }) {
  const { t } = useT();
  const sendOnce = useOnce();
  const { withApproval, dialog } = useApproval();
  // `save` uses `said`, which is declared further down. That works because it runs only on saving,
  // after the render has finished. The two can't simply change places, since the cash hook needs
  // the form's `place` field and values.
  const form = useForm({
    initial: { paid_back: 'not' as (typeof PAID_BACK)[number], place: null as string | null },
    bookedSoFar: balance,
    save: ({ paid_back }) =>
      withApproval((authorized_by) =>
        sendOnce('giftcards.void', {
          id,
          reason: CANCEL_REASON,
          paid_back: paid_back === 'not' ? undefined : paid_back,
          authorized_by,
          ...said,
          booked_so_far: balance,
        }),
      ),
    done: t('sales.gift_cards.sheet.cancelled'),
    failed: t('sales.gift_cards.sheet.cancel_failed'),
    onClose,
  });
  // Takes part only when the money goes back in cash; for 'bank' or 'not' it is disabled. While it
  // still has an open question the dialog can't be saved. Its `said` is spread into the request
  // before `booked_so_far`, which therefore can't be overridden by it.
  const { placeField, said, isOpenQuestion } = useCashPlace({
    ...form.field('place'),
    amount: balance,
    enabled: form.values.paid_back === 'cash',
    givesBack: { type: 'gift_card', id },
  });
  return (
    <>
      <FormDialog
        form={form}
        size="sm"
        danger
        enterSaves={false}
        title={t('sales.gift_cards.sheet.cancel_title', { code })}
        description={t('sales.gift_cards.sheet.cancel_message', { amount: money(balance) })}
        saveLabel={t('sales.gift_cards.sheet.cancel_card')}
        cancelLabel={t('sales.gift_cards.sheet.keep_card')}
        canSave={!isOpenQuestion}
      >
        {balance > 0 && (
          <SelectField
            {...form.field('paid_back')}
            label={t('sales.gift_cards.sheet.money_back')}
            options={PAID_BACK.map((value) => ({ value, label: t(`sales.gift_cards.paid_back.${value}`) }))}
          />
        )}
        {placeField}
      </FormDialog>
      {dialog}
    </>
  );
}
