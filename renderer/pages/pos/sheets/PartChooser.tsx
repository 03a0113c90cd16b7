/*
 * Offers the payable parts of a piece of work and hands the chosen one to `onChoose`, with an
 * amount when it is a deposit. An overpaid item shows a warning in place of the payment controls,
 * while its deposits stay in view below. The payment step keeps two pieces of state, the part and
 * the text of the pad, and derives the rest from them on each render. The button and the pad's
 * Enter key share one function, which does nothing until the entry is acceptable.
 */
import { useState } from 'react';
import type { TradeWorkItem } from '../../../../main/services/tradeWork/records.ts';
import { decimalText } from '../../../../shared/money.ts';
import type { TradeWorkPart } from '../../../../shared/tradeWork/tradeWork.ts';
import { decimals, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { WorkDeposits } from '../../../features/tradeWork/index.ts';
import { Button, classes, Field, Notice, NumberPad, padValue, Segmented } from '../../../kit/index.ts';
import { padKeepsKeys, Readout, Step } from './parts.tsx';

/** `amount`, and what the cashier saw as owed, only for a deposit. */
export type WorkChoice = { item: TradeWorkItem; part: TradeWorkPart; amount?: number; owed?: number };

type Props = { item: TradeWorkItem; busy: boolean; onChoose: (choice: WorkChoice) => void };

/** What can be paid of a piece of work, and the deposits on it, which may have been entered wrongly. */
export function PartChooser(props: Props) {
  const { t } = useT();
  const { kind, id, parts, overpaid } = props.item;
  return (
    <Step>
      {overpaid ? (
        <Notice tone="warn">{t('trades.repair.deposit_too_large', { amount: money(overpaid) })}</Notice>
      ) : (
        parts.length > 0 && <Payment {...props} />
      )}
      <WorkDeposits kind={kind} id={id} closed={false} />
    </Step>
  );
}

/** Which part is paid now and, for a deposit, how much. */
function Payment({ item, busy, onChoose }: Props) {
  const { t } = useT();
  const { kind, id, parts, amount_due } = item;
  // The first part is preselected. `PartChooser` renders this component only when `parts` has an
  // entry, so the fallback serves the type rather than a real case.
  const [part, setPart] = useState(parts[0] ?? 'balance');
  // Null until a key is pressed: what is due is suggested.
  const [text, setText] = useState<string | null>(null);
  // The most a deposit may be comes from the bill, asked for only if a deposit is among the parts.
  // The amount sent is at least 1, even when nothing or less than nothing is due.
  const ceiling = useQuery(
    'tradeWork.bill',
    { kind, id, part: 'deposit', amount: Math.max(1, amount_due) },
    { enabled: parts.includes('deposit'), live: false },
  ).data?.max_amount;

  const deposit = part === 'deposit';
  // `??` replaces null but not an empty string, so clearing the pad leaves it empty instead of
  // bringing the suggestion back. A negative due is suggested as 0.
  const entered = text ?? decimalText(Math.max(0, amount_due), decimals());
  const { amount } = padValue(entered, decimals());
  // A deposit equal to the ceiling passes: with a ceiling of 5000, 5000 is accepted and 5001 is
  // not. Until the ceiling is known, nothing counts as too much.
  const tooMuch = ceiling !== undefined && amount > ceiling;
  const ready = !busy && (!deposit || (amount > 0 && !tooMuch));
  const choose = () => ready && onChoose(deposit ? { item, part, amount, owed: ceiling } : { item, part });

  return (
    <>
      {parts.length > 1 && (
        <div className="sheet-stack" {...padKeepsKeys}>
          <Field label={t('pos.work.how')}>
            <Segmented
              options={parts.map((value) => ({ value, label: t(`pos.work.part.${value}`) }))}
              value={part}
              onChange={setPart}
            />
          </Field>
        </div>
      )}
      {deposit ? (
        <>
          <Readout label={t('pos.work.deposit_amount')} value={money(amount)} dimmed={amount === 0}>
            {ceiling !== undefined && (
              <small role="status" className={classes(tooMuch && 'sheet-warning')}>
                {t(tooMuch ? 'pos.work.deposit_too_much' : 'pos.work.deposit_most', {
                  amount: money(ceiling),
                })}
              </small>
            )}
          </Readout>
          <NumberPad
            size={46}
            value={entered}
            suggested={text === null}
            onChange={setText}
            allowDecimal={decimals() > 0}
            onEnter={choose}
          />
        </>
      ) : (
        <Readout label={t(`pos.work.part.${part}`)} value={part === parts[0] ? money(amount_due) : undefined}>
          <small role="status">{t('pos.work.balance_closes')}</small>
        </Readout>
      )}
      <Button
        type="button"
        variant="primary"
        size="lg"
        block
        autoFocus={!deposit}
        disabled={!ready}
        onClick={choose}
      >
        {t('pos.work.add_to_sale')}
      </Button>
    </>
  );
}
