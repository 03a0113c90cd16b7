/*
 * Shows the outcome of a finished checkout, be it a sale or a deposit: the total, the change, what
 * is left on gift cards, what went on account, and a warning when the checkout had been saved
 * earlier. The amounts are read from `done` and not changed here, while printing, closing and the
 * delivery dialog are reported through callbacks. A practice sale shows no print button, gift
 * balance or delivery. The button for the next customer holds the focus and gets it back before
 * printing or a delivery starts, so that Enter goes on to the next sale.
 */
import { Check, Printer, Truck } from 'lucide-react';
import { useRef, useState } from 'react';

import type { DepositReceipt, TillCheckoutResult } from '../../../../main/services/sales/records.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { knowsWhatIsLeft } from '../../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../../core/app.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { DeliveryDialog } from '../../../features/deliveries/index.ts';
import { Button, FitText, Icon, Modal, Notice, useAttempt } from '../../../kit/index.ts';
import { totalOf } from '../actions/finish.ts';
import type { DoneSale } from '../actions/till.ts';
import { KeyHint } from '../cart/parts.tsx';
import type { SaleCustomer } from '../sale/sale.ts';
import { useCustomerWord } from '../words.ts';
import './payment.css';

type DoneSheetProps = {
  done: DoneSale;
  onPrint: () => Promise<void>;
  /**
   * Called with true when the delivery dialog opens and with false when it closes.
   */
  onDelivering: (delivering: boolean) => void;
  onClose: () => void;
};

/** What was taken and what to hand back. Enter, or the next scan, starts the next sale. */
export function DoneSheet({ done, onPrint, onDelivering, onClose }: DoneSheetProps) {
  const { result, customer, earlier } = done;
  // Undefined both when nothing was saved earlier and when the earlier checkout agrees with the
  // cart, so the red notice needs both.
  const mismatch = earlier?.mismatch;
  const translator = useT();
  const { t } = translator;
  const word = { customer: useCustomerWord() };
  // Read once per render and not subscribed to: a change of rights or modules does not redraw the
  // sheet by itself. Only `synced` below does that.
  const { saleT, can, moduleOn } = useApp.getState();
  // Sync has to be switched on and online as well. In any other case, also while there is no sync
  // state, the sheet says that the sale is saved locally.
  const synced = useApp(({ sync }) => Boolean(sync?.enabled && sync.online));
  const printing = useAttempt();
  // The button's click handler looks at `event.detail`, which is 0 for a press by keyboard, 1 for
  // a single click and 2 for the second click of a double one. The first two close the sheet and
  // the last is ignored.
  const next = useRef<HTMLButtonElement>(null);

  // Only a sale can be practice. A deposit has no `training` to look at, so the kind is tested
  // first.
  const practice = result.kind === 'sale' && result.training;
  const sale = result.kind === 'sale' ? result.sale : null;
  const total = money(totalOf(result));
  // For a deposit there is no sale and no amount to format, but `owed` is used only below a test
  // that `sale.balance_due` is above 0.
  const owed = { amount: money(sale?.balance_due) };
  const title = saleT(translator, practice ? 'pos.done.title_practice' : 'pos.done.title');

  function print() {
    // Enter brings the next customer, not a second copy.
    next.current?.focus();
    // The promise is not awaited. `printing.busy` shows the progress on the button instead.
    void printing.attempt(onPrint);
  }

  function deliver(delivering: boolean) {
    // The focus comes back to it, since the button goes once the delivery is booked.
    if (delivering) next.current?.focus();
    onDelivering(delivering);
  }

  return (
    <Modal
      title={sale ? title : t('pos.done.deposit_title')}
      description={t(synced && !practice ? 'pos.done.synced' : 'pos.done.saved_locally', {
        receipt: result.receipt_no,
      })}
      onClose={onClose}
      footer={
        <div className="pay-actions">
          {can('sale.print') && !practice && (
            <Button size="lg" icon={Printer} loading={printing.busy} onClick={print}>
              {t('pos.done.print')}
            </Button>
          )}
          {/* The second half of a double press on Confirm must not hide the change. */}
          <Button
            ref={next}
            size="lg"
            variant="primary"
            autoFocus
            onClick={(event) => event.detail > 1 || onClose()}
          >
            {t('pos.done.next', word)}
            <KeyHint>{t('pos.done.next_key')}</KeyHint>
          </Button>
        </div>
      }
    >
      <div className="done">
        <p className="done-total">
          <span>
            <Icon icon={Check} size={24} />
          </span>
          <strong className="num">{total}</strong>
        </p>
        {result.kind === 'deposit' && <DepositLines deposit={result.deposit} />}
        {result.change_due > 0 && (
          <p className="done-change" role="alert">
            {t('pos.done.change_due')}
            <FitText size={104} minSize={28} className="num">
              {money(result.change_due)}
            </FitText>
          </p>
        )}
        {!practice &&
          done.tenders.map(
            ({ reference, card, amount }) =>
              card?.kind === 'gift' && (
                <p key={reference} className="pay-note">
                  {t('pos.pay.balance_on', { amount: money(card.balance - amount), kind: 'gift' })}
                </p>
              ),
          )}
        {earlier && (
          <Notice tone="warn">
            {t('pos.till.checkout.saved_earlier', {
              payments: translator.list(paymentsOf(translator, result)),
            })}
          </Notice>
        )}
        {mismatch && (
          <Notice tone="bad">
            {t('pos.till.checkout.mismatch', { charged: total, cart: money(mismatch.cartTotal) })}{' '}
            {mismatch.notCharged.length > 0 &&
              t('pos.till.checkout.not_charged', { items: mismatch.notCharged.join(', ') })}
          </Notice>
        )}
        {sale && sale.balance_due > 0 && (
          <Notice tone="warn">
            {customer
              ? t('pos.done.on_account_named', { ...owed, name: customer.name })
              : t('pos.done.on_account', { ...owed, ...word })}
          </Notice>
        )}
        {practice && <Notice tone="warn">{t('pos.done.practice_note')}</Notice>}
        {sale && !practice && moduleOn('delivery') && (
          <Delivery saleId={sale.id} contact={customer} onDelivering={deliver} />
        )}
      </div>
    </Modal>
  );
}

/** As they are on record, which need not be what the cashier has chosen since. */
function paymentsOf({ t }: Translator, result: TillCheckoutResult): string[] {
  // A sale carries its payments on the result itself, a deposit on the receipt inside it.
  const { payments } = result.kind === 'sale' ? result : result.deposit;
  // Also what the customer's credit has settled, which is no payment and not owed either.
  const onAccount = payments.reduce((left, { amount }) => left - amount, totalOf(result));
  // Points may have paid for everything.
  if (payments.length === 0 && onAccount <= 0) return [money(0)];
  // With a total of 10000 and payments of 6000 and 1500, the list names both payments and ends
  // with 2500 on account. When the payments reach the total, nothing is added for the account.
  // With no payments and something left, the account is the only entry.
  return [
    ...payments.map(({ method_name, amount }) => `${method_name} ${money(amount)}`),
    ...(onAccount > 0 ? [`${t('pos.till.confirm_payment.on_account')} ${money(onAccount)}`] : []),
  ];
}

/**
 * What is still owed appears only on lines that pass `knowsWhatIsLeft`. The others show just the
 * amount paid, so that a missing figure is not taken for a settled debt.
 */
function DepositLines({ deposit }: { deposit: DepositReceipt }) {
  const { t } = useT();
  return (
    <div>
      <p className="pay-note">{t('pos.done.deposit_receipt', { receipt: deposit.receipt_no })}</p>
      {deposit.lines.map((line) => (
        <div key={line.id} className="pay-tender">
          <span>
            <strong>{line.ref}</strong>
            <small>{t('pos.done.deposit_line', { amount: money(line.amount) })}</small>
          </span>
          {knowsWhatIsLeft(line) && (
            <span className="end">
              <small>{t('pos.done.still_owing')}</small>
              <strong className="num">{money(line.owing_after)}</strong>
            </span>
          )}
        </div>
      ))}
    </div>
  );
}

type DeliveryProps = { saleId: number; contact: SaleCustomer | null } & Pick<DoneSheetProps, 'onDelivering'>;

/**
 * `booked` is never set back while this is mounted, so one sale gets one booking from this sheet.
 * The notice then takes the place of both the button and the dialog.
 */
function Delivery({ saleId, contact, onDelivering }: DeliveryProps) {
  const { t } = useT();
  const [open, setOpen] = useState(false);
  const [booked, setBooked] = useState(false);

  // Opening and closing both go through here, so that the parent's idea of whether a delivery is
  // being entered follows `open`.
  function show(opened: boolean) {
    setOpen(opened);
    onDelivering(opened);
  }

  if (booked) return <Notice tone="ok">{t('pos.done.delivery_created')}</Notice>;
  return (
    <>
      <Button icon={Truck} onClick={() => show(true)}>
        {t('pos.done.deliver')}
      </Button>
      {open && (
        <DeliveryDialog
          saleId={saleId}
          contact={contact}
          onBooked={() => setBooked(true)}
          onClose={() => show(false)}
        />
      )}
    </>
  );
}
