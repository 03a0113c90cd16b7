/*
 * Collects the tenders for a sale or a deposit, one entry at a time. The parts already added
 * belong to the parent and come in as `tenders`; the chosen method, the credit switch and the
 * current entry are state here. On each render they go through `paymentFigures`, and its results
 * drive the labels, the buttons and the keys. `addPart` hands a longer list to `onTenders` and
 * starts a new entry, while `complete` hands the final list to `onComplete`. Choosing a method or
 * a currency also starts a new entry, so an amount never carries over into another currency.
 */
import {
  Banknote,
  BookUser,
  CreditCard,
  Gift,
  Landmark,
  ScrollText,
  Smartphone,
  Star,
  Ticket,
  Wallet,
  X,
} from 'lucide-react';
import { type ReactNode, useState } from 'react';

import type { CardCheck } from '../../../../main/services/giftCards/records.ts';
import { beforeFigure, decimalText } from '../../../../shared/money.ts';
import { creditOnAccount } from '../../../../shared/receivables/credit.ts';
import type { OtherCurrency } from '../../../../shared/settings/currencies.ts';
import { useApp, useSettings } from '../../../core/app.ts';
import { decimals, money, moneyInput, paidWith } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  Button,
  classes,
  IconButton,
  type IconType,
  Notice,
  NumberPad,
  padValue,
  Sheet,
  singlePress,
  useShortcuts,
} from '../../../kit/index.ts';
import { asHandedOver } from '../actions/partPayments.ts';
import { KeyHint } from '../cart/parts.tsx';
import type { SaleCustomer } from '../sale/sale.ts';
import {
  afterTenders,
  dueIn,
  needsCode,
  type PaymentFigures,
  type PaymentMethod,
  paymentFigures,
  paysAllDue,
  quickCashAbove,
  quickMethod,
  sumOfTenders,
  type TillTender,
  usableMethods,
  withCardsFor,
} from '../sale/tenders.ts';
import { keepFocus } from '../sheets/parts.tsx';
import { useCustomerWord } from '../words.ts';
import { CardCode } from './CardCode.tsx';
import './payment.css';

/**
 * A method of a kind that is not listed here gets the wallet icon.
 */
const GLYPH = new Map<string, IconType>([
  ['cash', Banknote],
  ['card', CreditCard],
  ['mobile', Smartphone],
  ['bank', Landmark],
  ['gift', Gift],
  ['voucher', Ticket],
  ['credit', BookUser],
  ['cheque', ScrollText],
]);

export type PaymentSheetProps = {
  total: number;
  itemCount: number;
  customer: SaleCustomer | null;
  /** Taken earlier on a lay-by, or as deposits on work. */
  prepaid: number;
  deposit: boolean;
  /** The worth of the customer's points, and whether they are spent; 0 offers nothing. */
  points: { worth: number; spent: boolean; onSpend: (spend: boolean) => void };
  /**
   * While this is true, no part is added and nothing is completed, and the shortcuts are off.
   */
  busy: boolean;
  /** The sale's custom fields. */
  details: ReactNode;
  /** The part payments so far. */
  tenders: readonly TillTender[];
  /**
   * Gets the whole new list, not only the part that was added or removed.
   */
  onTenders: (tenders: readonly TillTender[]) => void;
  /**
   * Gets the list to check out with, in which the current entry is already included.
   */
  onComplete: (tenders: readonly TillTender[]) => void;
  onClose: () => void;
};

/** The tender being entered. `round` starts the code field afresh. */
type Entry = {
  pad: string;
  /** Its amount was chosen and not typed. */
  suggested: boolean;
  /**
   * Null stands for the shop's own currency.
   */
  currency: OtherCurrency | null;
  check: CardCheck | null;
  round: number;
  /** Cash for a part that was typed before another method was chosen. */
  cashPart: TillTender | null;
};

/**
 * Spread into the first entry and each later one, so that the text and its `suggested` mark are
 * cleared together.
 */
const NO_AMOUNT = { pad: '', suggested: false };

/** In two columns, so that nothing scrolls on a low screen: what is owed and how, then the amount. */
export function PaymentSheet(props: PaymentSheetProps) {
  const { total, customer, prepaid, deposit, points, busy, onTenders, onComplete } = props;
  // Everything below reads this list and not `props.tenders`, so the lists sent to `onTenders` and
  // `onComplete` build on it as well.
  const tenders = withCardsFor(total - prepaid, props.tenders);
  const { t } = useT();
  const word = { customer: useCustomerWord() };
  const settings = useSettings();
  // Until the app has its payment methods the list is empty and `method` is undefined, which the
  // code below allows for.
  const methods = usableMethods(useApp((app) => app.payment_methods) ?? [], deposit);
  const [methodId, setMethodId] = useState<number>();
  const [usesCredit, setUsesCredit] = useState(false);
  const [entry, setEntry] = useState<Entry>({
    ...NO_AMOUNT,
    currency: null,
    check: null,
    round: 0,
    cashPart: null,
  });

  const usual = settings.pos.default_payment_method_id;
  // The cashier's choice comes first, then the shop's default, then the first usable method. A
  // chosen method that is no longer usable falls back the same way.
  const method =
    methods.find(({ id }) => id === methodId) ?? methods.find(({ id }) => id === usual) ?? methods[0];
  // What is left before the current entry and before any credit is spent: a total of 10000 with
  // 2000 prepaid and tenders of 3000 leaves 5000.
  const toPay = total - prepaid - sumOfTenders(tenders);
  // A deposit cannot be paid from credit, and without a customer there is no account to take it
  // from.
  const credit = deposit || !customer ? 0 : creditOnAccount(customer);
  // The account is open to a named customer if the shop sells on credit, or if the customer's own
  // credit covers the rest. With 5000 to pay, a credit of 5000 is enough even where the shop
  // allows no debt.
  const creditAllowed = !deposit && customer !== null && (settings.credit.allow || toPay <= credit);
  // True only for credit that falls short, such as 2000 of 5000. Credit for the whole amount goes
  // through the account method instead.
  const paysPart = credit > 0 && credit < toPay;
  // The switch may stay on while it has no effect. It counts only as long as the credit covers
  // just a part and the chosen method pays all the rest, so changing to cash drops it to 0 and
  // changing back restores it.
  const fromCredit = usesCredit && paysPart && paysAllDue(method) ? credit : 0;
  // Credit that is being spent leaves an amount for the account to settle, so it has to be let
  // through even when `creditAllowed` is false. With 2000 of 5000 taken from credit, the method
  // pays 3000 and the rest is no debt.
  const mayLeaveRest = creditAllowed || fromCredit > 0;
  const { pad, currency, cashPart } = entry;
  // Worked out anew on each render from the untouched answer in `entry.check`, so adding or
  // removing a part is taken into account without asking again.
  const check = entry.check && afterTenders(entry.check, tenders);
  // Counted in the entry's currency. `due` and `applied` are in the shop's own money, so the three
  // cannot be compared directly once another currency is chosen.
  const typed = padValue(pad, decimals()).amount;
  const card = check && { ...check.card, applicable: check.applicable };
  const taken = { total, prepaid, tenders, fromCredit };
  const figures = paymentFigures({ ...taken, method, typed, currency, card, creditAllowed: mayLeaveRest });
  // The result line at the bottom shows the change only when `shortfall` is 0.
  const { due, paid, applied, shortfall, change } = figures;
  const isCash = method?.kind === 'cash';
  // Other currencies are taken as cash only, and never for a deposit. If this is false, the filter
  // below leaves an empty list and the row of currencies disappears.
  const takesOthers = isCash && !deposit && settings.currencies.enabled;
  const currencies = settings.currencies.list.filter(({ code }) => takesOthers && code !== settings.currency);

  // Merges into the latest state, so several edits in one handler build on each other in the order
  // they are made.
  const edit = (changed: Partial<Entry>) => setEntry((now) => ({ ...now, ...changed }));
  // The new `round` is the key of `CardCode`, so that field is mounted again, empty and focused,
  // and an answer still on its way to the old one is dropped.
  const startEntry = (next: OtherCurrency | null) =>
    edit({ ...NO_AMOUNT, currency: next, check: null, round: entry.round + 1, cashPart: null });
  const isOffered = ({ kind }: PaymentMethod) => kind !== 'credit' || creditAllowed;

  function chooseMethod(next: PaymentMethod) {
    // Cash that was typed but not added is kept aside. With 5000 due and 2000 typed, choosing a
    // card sets the 2000 aside while the card still stands at 5000. Adding a part then records the
    // cash and leaves 3000 for the card; completing at once charges the card 5000 and leaves the
    // cash out. Going on to a third method carries the same part along.
    const typedPart = isCash && figures.canAddPart && shortfall > 0 ? figures.allTenders.at(-1) : cashPart;
    setMethodId(next.id);
    // This has to come before the edit below, since it sets `cashPart` to null and would wipe out
    // the part just kept.
    startEntry(null);
    // Whoever changes to a card may mean it for everything, or for what the cash leaves.
    if (typedPart && next.kind !== 'cash' && !needsCode(next)) edit({ cashPart: typedPart });
  }

  // Cash set aside can be added even if the method now chosen allows no part of its own.
  const canAddPart = figures.canAddPart || cashPart !== null;

  function addPart() {
    if (busy || !canAddPart) return;
    // With cash set aside, only that is added. The current method has not been paid yet and stays
    // out of the list.
    onTenders(cashPart ? [...tenders, cashPart] : figures.allTenders);
    // The currency stays, so further notes of the same kind can be counted in. The amount, the
    // check and the cash set aside are cleared.
    startEntry(currency);
  }

  function complete() {
    // Tested here as well as on the button, since Enter in the code field or on the number pad
    // gets here without it.
    if (!busy && figures.canComplete) onComplete(figures.allTenders);
  }

  /** Too little never goes on account by Enter alone. */
  const onEnter = () => (shortfall > 0 ? addPart() : complete());

  function stepMethod(event: KeyboardEvent, step: number) {
    const offered = methods.filter(isOffered);
    // The index wraps at both ends. Of four methods, a step on from index 3 gives 4 % 4 = 0, the
    // first, and a step back from index 0 gives -1, which `at` reads as the last. With none
    // offered the remainder is NaN, `at` finds nothing and the guard below returns.
    const next = offered.at((offered.findIndex(({ id }) => id === method?.id) + step) % offered.length);
    // In the code field, which takes the focus by itself, the arrows go on through the methods while it is empty.
    if (!next || (event.target as Element).matches('.pay-details *, input:not(:placeholder-shown)')) return;
    // Only after the guard, so that in a filled field and in the details the arrows still move the
    // caret.
    event.preventDefault();
    chooseMethod(next);
  }

  // Pays what is due before the current entry, whatever is typed, checked or set aside. With 5000
  // due and 2000 on the pad it records 5000 in cash. If nothing is due, the parts go through as
  // they are, and without a usable cash method nothing happens.
  function payRestInCash() {
    const cash = quickMethod(methods, 'cash');
    if (cash) onComplete(due > 0 ? [...tenders, { method: cash, amount: due }] : tenders);
  }

  // In a right-to-left layout the methods run the other way, so the right arrow has to step back
  // through the list.
  const across = document.dir === 'rtl' ? -1 : 1;
  useShortcuts(
    {
      // A key that is held down repeats, and only its first press may complete the sale.
      F8: (event) => event.repeat || complete(),
      F9: payRestInCash,
      ArrowRight: (event) => stepMethod(event, across),
      ArrowLeft: (event) => stepMethod(event, -across),
      Enter(event) {
        // Buttons and fields deal with Enter themselves. Without this test, Enter in the code
        // field would check the card and also add a part or complete the sale.
        if (event.defaultPrevented || (event.target as Element).matches('button, input, select, textarea'))
          return;
        event.preventDefault();
        onEnter();
      },
    },
    !busy,
  );

  return (
    <Sheet
      placement="side"
      widthPx={760}
      title={t(deposit ? 'pos.pay.deposit_title' : 'pos.pay.title')}
      description={t('pos.pay.summary', {
        count: props.itemCount,
        customer: customer?.name ?? t('pos.pay.walk_in', word),
      })}
      onClose={props.onClose}
      footer={
        <div className="pay-actions">
          <Button size="lg" disabled={busy || !canAddPart} {...keepFocus} onClick={addPart}>
            {t('pos.pay.add_partial')}
          </Button>
          <Button size="lg" variant="primary" disabled={busy || !figures.canComplete} onClick={complete}>
            <CompleteLabel {...figures} deposit={deposit} onAccount={mayLeaveRest && applied > 0} />
            <KeyHint>F8</KeyHint>
          </Button>
        </div>
      }
    >
      <div className="pay">
        <div>
          <div className="pay-due">
            <span>{t(deposit ? 'pos.pay.deposit_due' : 'pos.pay.amount_due')}</span>
            <small>
              {paid > 0
                ? t('pos.pay.paid_of', { paid: money(paid), total: money(total) })
                : t('pos.pay.total', { total: money(total) })}
            </small>
            <strong className="num">{money(due)}</strong>
          </div>
          <fieldset className="pay-methods" aria-label={t('pos.pay.title')}>
            {methods.map((offered) => (
              <Button
                key={offered.id}
                icon={GLYPH.get(offered.kind) ?? Wallet}
                aria-pressed={offered === method}
                disabled={!isOffered(offered)}
                {...keepFocus}
                onClick={() => chooseMethod(offered)}
              >
                {offered.name}
              </Button>
            ))}
          </fieldset>
          {points.worth > 0 && (
            <Button
              icon={Star}
              aria-pressed={points.spent}
              // A part that is already paid may be more than what is left without the points.
              disabled={busy || tenders.length > 0}
              {...keepFocus}
              onClick={() => points.onSpend(!points.spent)}
            >
              {t('pos.pay.spend_points', { amount: money(points.worth) })}
            </Button>
          )}
          {/* Below the methods: above them, a part payment would push its delete button under the next press. */}
          <TenderRows tenders={tenders} owed={total - prepaid} disabled={busy} onChange={onTenders} />
          {/* The account pays all that is due, and would leave the customer with a debt. */}
          {paysPart && paysAllDue(method) && (
            <Button
              icon={BookUser}
              aria-pressed={usesCredit}
              disabled={busy}
              {...keepFocus}
              onClick={() => setUsesCredit(!usesCredit)}
            >
              {t('pos.pay.spend_credit', { amount: money(credit) })}
            </Button>
          )}
          {paysPart && !paysAllDue(method) && (
            <Notice tone="info">
              {t('pos.pay.use_credit', { credit: money(credit), rest: money(toPay - credit) })}
            </Notice>
          )}
          {figures.creditBlocked && <Notice tone="warn">{t('pos.pay.select_customer', word)}</Notice>}
          {shortfall > 0 && applied > 0 && !mayLeaveRest && (
            <Notice tone="warn">{t('pos.pay.not_covered', { ...word, amount: money(shortfall) })}</Notice>
          )}
          <div className="pay-details">{props.details}</div>
        </div>

        <div>
          {method && needsCode(method) && (
            <CardCode
              key={entry.round}
              kind={method.kind}
              due={due}
              applied={applied}
              customerId={customer?.id ?? null}
              check={check}
              onCheck={(answer) => edit({ check: answer })}
              onEnter={onEnter}
            />
          )}
          {currencies.length > 0 && (
            <fieldset className="pay-row" aria-label={t('pos.pay.currency_handed')}>
              {[null, ...currencies].map((offered) => (
                <Button
                  key={offered?.code ?? ''}
                  aria-pressed={offered?.code === currency?.code}
                  {...keepFocus}
                  onClick={() => startEntry(offered)}
                >
                  {offered?.code ?? (settings.currency || t('pos.pay.home_currency'))}
                </Button>
              ))}
            </fieldset>
          )}
          <Amount method={method} currency={currency} typed={typed} due={due} applied={applied} />
          {cashPart && (
            <Notice tone="warn">
              {t('pos.pay.cash_not_included', {
                amount: asHandedOver([cashPart]),
                action: t('pos.pay.add_partial'),
              })}
            </Notice>
          )}
          {isCash && !currency && (
            <div className="pay-row">
              {[due, ...quickCashAbove(due, settings.pos.quick_cash_amounts)].map((amount) => (
                <Button
                  key={amount}
                  variant="quiet"
                  className={classes(amount !== due && 'num')}
                  {...keepFocus}
                  onClick={() => edit({ pad: decimalText(amount, decimals()), suggested: true })}
                >
                  {amount === due ? t('pos.pay.exact') : money(amount)}
                </Button>
              ))}
            </div>
          )}
          {isCash && (
            <NumberPad
              value={pad}
              suggested={entry.suggested}
              onChange={(text) => busy || edit({ pad: text, suggested: false })}
              allowDecimal={decimals() > 0}
              onEnter={onEnter}
            />
          )}
          <p className={classes('pay-result', shortfall > 0 ? 'short' : 'covered')} role="status">
            {t(shortfall > 0 ? 'pos.pay.still_to_pay' : 'pos.pay.change')}
            <strong className="num">{money(shortfall || change)}</strong>
          </p>
        </div>
      </div>
    </Sheet>
  );
}

/**
 * The order of the tests decides the label: a deposit first, then a shortfall that goes on
 * account, then change, then the plain wording. The cashier thus reads on the button itself what
 * will be owed or handed back.
 */
function CompleteLabel({
  shortfall,
  change,
  deposit,
  onAccount,
}: PaymentFigures & { deposit: boolean; onAccount: boolean }) {
  const translator = useT();
  const { t } = translator;
  const saleT = useApp((app) => app.saleT);
  const amount = money(change);
  if (deposit)
    return change > 0 ? t('pos.pay.deposit_complete_change', { amount }) : t('pos.pay.deposit_complete');
  // A shortfall that may not go on account is not named here and falls through to the line below.
  if (shortfall > 0 && onAccount) return t('pos.pay.complete_on_account', { amount: money(shortfall) });
  return change > 0 ? t('pos.pay.complete_change', { amount }) : saleT(translator, 'pos.pay.complete');
}

type TenderRowsProps = {
  tenders: readonly TillTender[];
  owed: number;
  disabled: boolean;
  onChange: (tenders: readonly TillTender[]) => void;
};

/**
 * `toSpliced` makes a new list, so the parent's readonly one is left as it was until the parent
 * takes the new one.
 */
function TenderRows({ tenders, owed, disabled, onChange }: TenderRowsProps) {
  const { t } = useT();
  return tenders.map((tender, index) => {
    // What was still owed after this part and those before it. With 10000 owed and parts of 4000
    // and 6000, the first row shows 6000 left and the second is covered. Removing a part changes
    // the figures of the rows after it.
    const left = owed - sumOfTenders(tenders.slice(0, index + 1));
    return (
      <div key={index} className="pay-tender">
        <span>
          <strong>{paidWith(tender.method.name, tender)}</strong>
          <small>{left > 0 ? t('pos.pay.still_owed', { amount: money(left) }) : t('pos.pay.covered')}</small>
        </span>
        <strong className="num">{money(tender.amount)}</strong>
        <IconButton
          icon={X}
          label={t('pos.pay.remove')}
          disabled={disabled}
          onClick={singlePress(() => onChange(tenders.toSpliced(index, 1)))}
        />
      </div>
    );
  });
}

type AmountProps = {
  method: PaymentMethod | undefined;
  currency: OtherCurrency | null;
  /**
   * In the chosen currency, unlike `due` and `applied`, which are in the shop's own money.
   */
  typed: number;
  due: number;
  applied: number;
};

/**
 * Shows one amount and, where it needs explaining, a note. The label, the currency of the figure
 * and the note all depend on the method and on `currency`.
 */
function Amount({ method, currency, typed, due, applied }: AmountProps) {
  const { t } = useT();
  const row = (label: string, value: string, note?: string) => (
    <>
      <p className="pay-amount">
        {label} <output className="num">{value}</output>
      </p>
      {note && <p className="pay-note">{note}</p>}
    </>
  );
  if (!method) return row(t('pos.pay.amount'), money(applied));
  // No amount is typed for these methods, so what is applied is shown. A method that needs a code
  // gets no note about settling in full, since a card may cover only part.
  if (method.kind !== 'cash') {
    const named = { method: method.name, amount: money(applied) };
    return row(
      t('pos.pay.method_amount', named),
      money(applied),
      needsCode(method) ? '' : t('pos.pay.settles_full', named),
    );
  }
  // Cash in the shop's own currency needs no rate or conversion, so the rows below are for foreign
  // cash alone.
  if (!currency) return row(t('pos.pay.cash_tendered'), money(applied));
  const { code, symbol, rate } = currency;
  // What is due, expressed in the foreign currency, so that the cashier can tell the customer how
  // much to hand over. The note puts it next to the rate and the worth of what was typed.
  const foreign = beforeFigure(symbol) + moneyInput(dueIn(currency, due));
  const worth = t('pos.pay.worth', { amount: money(applied), rate: String(rate), due: money(due), foreign });
  return row(t('pos.pay.foreign_tendered', { code }), beforeFigure(symbol) + moneyInput(typed), worth);
}
