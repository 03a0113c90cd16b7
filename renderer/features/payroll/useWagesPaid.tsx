import { useState } from 'react';
import type { PaidFrom } from '../../../shared/hr/payroll/terms.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { date, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import { DateInput, Select } from '../../kit/index.ts';
import { useDrawerOfCash } from '../cash/index.ts';
import './wagesPaid.css';

/** Asks where wages are paid from, and on which day, and pays them. A drawer pays today. */
export function useWagesPaid(texts: { bank: string; drawer: string }) {
  const { t } = useT();
  const [paid_from, setPaidFrom] = useState<PaidFrom>('bank');
  const [paid_on, setPaidOn] = useDatedState(today);
  const { sayingDrawer, drawerQuestions } = useDrawerOfCash('finance.expenses.cash');
  const isCash = paid_from === 'cash';
  const pay = (id: number) =>
    sayingDrawer((said) =>
      call('payroll.post', { id, paid_from, paid_on: isCash ? null : paid_on, ...said }),
    );
  const choice = (
    <>
      <Select
        className="wages-paid"
        aria-label={t('hr.payroll.paid_from')}
        value={paid_from}
        onChange={({ target }) => setPaidFrom(target.value === 'cash' ? 'cash' : 'bank')}
      >
        <option value="bank">{texts.bank}</option>
        <option value="cash">{texts.drawer}</option>
      </Select>
      {!isCash && (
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
      {drawerQuestions}
    </>
  );
  const paidFrom = isCash ? texts.drawer : dotted(texts.bank, date(paid_on));
  return { choice, pay, paidFrom, isReady: isCash || paid_on !== '' };
}
