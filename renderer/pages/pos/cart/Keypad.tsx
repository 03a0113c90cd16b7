/*
 * Draws a digit pad for the quantity of the next item, with a fourth column of keys that pay at
 * once. Clicks on the pad and the keys reported by useKeypadKeys both end in typeQuantity, which
 * edits a text in the sale, and the status line above the pad reads that text back. The pay keys
 * leave it alone and go straight to payNow.
 */
import { Delete, X } from 'lucide-react';
import { Fragment, useRef } from 'react';

import { quickCashFor } from '../../../../shared/money.ts';
import { useApp } from '../../../core/app.ts';
import { decimalMark, decimals, money, swapMarks } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { applyPadKey, Button, IconButton, type PadKey, useKeypadKeys } from '../../../kit/index.ts';
import { payNow } from '../actions/checkout.ts';
import { stillDue } from '../actions/partPayments.ts';
import { changeSale, type Till } from '../actions/till.ts';
import { quickMethod } from '../sale/tenders.ts';
import { useNothingToActOn, useTill, useTillState } from '../tillContext.ts';
import { KeyHint } from './parts.tsx';

/**
 * Keypad puts the pay key of the same index at the end of each row, so a fifth row would need a
 * fifth pay key. The first key of a row is also its React key and must not repeat.
 */
const ROWS: readonly (readonly PadKey[])[] = [
  ['7', '8', '9'],
  ['4', '5', '6'],
  ['1', '2', '3'],
  ['.', '0', 'back'],
];
const HOLD_MS = 120;
const LONGEST_QUANTITY = 6;

export function typeQuantity(till: Till, key: PadKey): void {
  changeSale(till, (sale) => {
    // Once a quantity was tried, the next key starts afresh, while back still edits the old text.
    // With a tried 12, pressing 3 gives 3; the flag is then cleared, so a 4 after it gives 34.
    const before = sale.quantityTried && key !== 'back' ? '' : sale.typedQuantity;
    // The limit counts characters, the decimal mark included: 123.45 is full, and a further digit
    // is cut off.
    const typedQuantity = applyPadKey(before, key).slice(0, LONGEST_QUANTITY);
    return { ...sale, typedQuantity, quantityTried: false };
  });
}

/** Digits for the next item's quantity, beside the keys that pay in one step. */
export function Keypad() {
  const { t } = useT();
  const till = useTill();
  const keys = useRef<HTMLDivElement>(null);
  // Listening stops while a sheet is open or the till is busy, so that keys meant for a sheet
  // don't also change the quantity.
  const listening = useTillState(({ sheet, busy }) => sheet === null && !busy);
  useKeypadKeys(keys, (key) => typeQuantity(till, key), { enabled: listening, hold: HOLD_MS });
  const labels: Partial<Record<PadKey, string>> = {
    '.': t('pos.layouts.keypad.decimal'),
    back: t('pos.layouts.keypad.backspace'),
  };
  const payKeys = [
    <ExactKey key="exact" />,
    <QuickCash key="first" place={0} />,
    <QuickCash key="second" place={1} />,
    <CardKey key="card" />,
  ];
  // The direction is fixed so that 7, 8, 9 keep their order in a language written from right to
  // left. The decimal key shows the local mark but still passes a point to typeQuantity.
  return (
    <div>
      <TypedQuantity />
      <div ref={keys} className="till-keypad" dir="ltr">
        {ROWS.map((row, index) => (
          <Fragment key={row[0]}>
            {row.map((key) => (
              <Button
                key={key}
                className="num"
                data-pad-key={key}
                aria-label={labels[key]}
                icon={key === 'back' ? Delete : undefined}
                tabIndex={-1}
                onClick={() => typeQuantity(till, key)}
              >
                {key === '.' ? decimalMark() : key !== 'back' && key}
              </Button>
            ))}
            {payKeys[index]}
          </Fragment>
        ))}
      </div>
    </div>
  );
}

function TypedQuantity() {
  const { t } = useT();
  const till = useTill();
  const quantity = useTillState(({ sale }) => sale.typedQuantity);
  return (
    <div className="keypad-status" role="status">
      {quantity ? (
        <>
          <strong>{t('pos.layouts.keypad.next_item', { quantity: swapMarks(quantity) })}</strong>
          <IconButton
            icon={X}
            label={t('pos.layouts.keypad.clear_quantity')}
            onClick={() => typeQuantity(till, 'clear')}
          />
        </>
      ) : (
        t('pos.layouts.keypad.hint')
      )}
    </div>
  );
}

function ExactKey() {
  const { t } = useT();
  const till = useTill();
  return (
    <Button
      variant="quiet"
      className="pays"
      disabled={useNothingToActOn()}
      onClick={() => payNow(till, 'cash')}
    >
      <span>
        {t('pos.pay.exact')} <KeyHint>F9</KeyHint>
      </span>
    </Button>
  );
}

function QuickCash({ place }: { place: number }) {
  const { t } = useT();
  const till = useTill();
  const idle = useNothingToActOn();
  // The place picks one of the amounts suggested for what is still due. When there are fewer
  // suggestions the result is undefined, and the key shows a dash and is disabled.
  const amount = useTillState((state) => quickCashFor(stillDue(state), decimals())[place]);
  return (
    <Button
      variant="quiet"
      className="pays"
      aria-label={amount ? t('pos.layouts.keypad.cash_amount', { amount: money(amount) }) : undefined}
      disabled={idle || !amount}
      onClick={() => payNow(till, 'cash', amount)}
    >
      <span className="num">{amount ? money(amount) : '—'}</span>{' '}
      {amount && <small>{t('pos.layouts.keypad.cash')}</small>}
    </Button>
  );
}

function CardKey() {
  const { t } = useT();
  const till = useTill();
  // Without a card method the name is undefined and only the wording changes: the key still calls
  // payNow with card.
  const method = useApp((app) => quickMethod(app.payment_methods ?? [], 'card')?.name);
  return (
    <Button
      variant="quiet"
      className="pays"
      title={method ? t('pos.layouts.keypad.pay_by', { method }) : t('pos.layouts.keypad.other_payment')}
      disabled={useNothingToActOn()}
      onClick={() => payNow(till, 'card')}
    >
      <span>{method ?? t('pos.layouts.keypad.other')}</span>{' '}
      <small>{t(method ? 'pos.layouts.keypad.or_transfer' : 'pos.layouts.keypad.payment')}</small>
    </Button>
  );
}
