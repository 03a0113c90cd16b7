/*
 * Holds the choice of where wages are paid from and gives the caller the fields, a text of the
 * choice, a readiness flag and the function that posts the payroll. The state lives here, while
 * the cash place hook supplies the drawers and the values that are sent with the call. The caller
 * has to check `isReady` itself, since `pay` doesn't.
 */
import { useState } from 'react';
import type { PaidFrom } from '../../../shared/hr/payroll/terms.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { date, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import { DateInput, Select, SelectField } from '../../kit/index.ts';
import { useCashPlace } from '../cash/index.ts';
import './wagesPaid.css';

/** Asks where wages are paid from, and on which day, and pays them. An open drawer pays today, and others tell the day. */
export function useWagesPaid(amount: number, texts: { bank: string; cash: string }) {
  const { t } = useT();
  const [paid_from, setPaidFrom] = useState<PaidFrom>('bank');
  const [paid_on, setPaidOn] = useDatedState(today);
  const [place, setPlace] = useState<string | null>(null);
  const isCash = paid_from === 'cash';
  const {
    choice: drawers,
    placeName,
    said,
  } = useCashPlace({
    value: place,
    onChange: setPlace,
    enabled: isCash,
    amount,
    alwaysAsk: true,
  });
  // A bank payment always needs a day; cash needs one when no drawer is used. Otherwise `pay`
  // sends null, even though `paid_on` still holds a day.
  const asksDay = !isCash || said.drawer === 'none';
  const pay = (id: number) =>
    call('payroll.post', { id, paid_from, paid_on: asksDay ? paid_on : null, ...said });
  const choice = (
    <>
      <Select
        className="wages-paid"
        aria-label={t('hr.payroll.paid_from')}
        value={paid_from}
        onChange={({ target }) => setPaidFrom(target.value === 'cash' ? 'cash' : 'bank')}
      >
        <option value="bank">{texts.bank}</option>
        <option value="cash">{texts.cash}</option>
      </Select>
      {isCash && (
        <SelectField {...drawers} className="wages-paid drawers" aria-label={t('sales.cash.place.out')} />
      )}
      {asksDay && (
        <span className="wages-paid">
          <DateInput
            aria-label={t('hr.payroll.paid_on')}
            value={paid_on}
            onChange={setPaidOn}
            happened
            max={today()}
          />
        </span>
      )}
    </>
  );
  // Without a drawer, the refusal says what is missing.
  const isChosen = !isCash || drawers.value !== null || drawers.options.length === 0;
  // A day that isn't asked for can't hold up the payment, even when it is empty.
  const isReady = isChosen && (!asksDay || paid_on !== '');
  // A part that doesn't apply is passed as false: for a bank payment that is the place, for cash
  // from a drawer it is the day.
  const paidFrom = dotted(isCash ? texts.cash : texts.bank, isCash && placeName, asksDay && date(paid_on));
  return { choice, pay, paidFrom, isReady };
}
