/*
 * Shows the total, how it is paid and what is left over, and waits for one decision. Going back,
 * closing and Escape all send null through `onDecide`, while confirming sends the choice about the
 * receipt. A key listener on the window takes Enter and Escape before anything in the sheet sees
 * them, and the focus rests on the confirm button so that the space bar presses it.
 */
import { Printer } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';

import { money, paidWith } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button, Checkbox, Icon, Modal } from '../../../kit/index.ts';
import type { PaymentDecision, PaymentSummary } from '../actions/till.ts';
import { KeyHint } from '../cart/parts.tsx';
import { sumOfTenders } from '../sale/tenders.ts';
import './payment.css';

type ConfirmPaymentProps = { summary: PaymentSummary; onDecide: (decision: PaymentDecision | null) => void };

/** The last look before money is taken. Enter never confirms, since a scanner sends it too; the space bar does. */
export function ConfirmPaymentSheet({ summary, onDecide }: ConfirmPaymentProps) {
  const { t } = useT();
  const { total, prepaid, tenders, customer, canPrint } = summary;
  // Without `canPrint` this starts as false and the checkbox is not drawn, so the decision then
  // says not to print.
  const [print, setPrint] = useState(canPrint && summary.printByDefault);
  const [confirmed, setConfirmed] = useState(false);
  const confirmButton = useRef<HTMLButtonElement>(null);
  // Above 0 it is change, below 0 it goes on account. With a total of 5000 and 1000 prepaid,
  // tenders of 4500 give 500 in change, and tenders of 3000 give -1000, shown as 1000 on account.
  const over = prepaid + sumOfTenders(tenders) - total;

  // `confirmed` is never set back, so a second press sends no second decision. Another try needs
  // the sheet to be mounted anew.
  function confirm() {
    if (confirmed) return;
    setConfirmed(true);
    onDecide({ print });
  }

  // The listener runs in the capture phase, before the focused button gets the key.
  // `preventDefault` keeps Enter from clicking that button, and `stopPropagation` keeps both keys
  // from handlers further in.
  useEffect(() => {
    function onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'Enter' && event.key !== 'Escape') return;
      event.preventDefault();
      event.stopPropagation();
      if (event.key === 'Escape') onDecide(null);
    }
    window.addEventListener('keydown', onKeyDown, { capture: true });
    // The capture flag has to match the one used when adding, or the listener would stay on the
    // window after the sheet is gone.
    return () => window.removeEventListener('keydown', onKeyDown, { capture: true });
  }, [onDecide]);

  return (
    <Modal
      size="sm"
      title={t('pos.till.confirm_payment.title')}
      description={customer && t('pos.till.confirm_payment.customer', { name: customer })}
      onClose={() => onDecide(null)}
      footer={
        <div className="pay-actions">
          <Button size="lg" onClick={() => onDecide(null)}>
            {t('pos.till.confirm_payment.back')}
          </Button>
          <Button
            ref={confirmButton}
            size="lg"
            variant="primary"
            autoFocus
            aria-busy={confirmed}
            onClick={confirm}
          >
            {t('pos.till.confirm_payment.confirm')}
            <KeyHint>{t('pos.till.confirm_payment.confirm_key')}</KeyHint>
          </Button>
        </div>
      }
    >
      <div className="pay-confirm">
        <div className="pay-due">
          <span>{t('pos.till.confirm_payment.total')}</span>
          <strong className="num">{money(total)}</strong>
        </div>
        <ul aria-label={t('pos.till.confirm_payment.paid_by')}>
          {prepaid > 0 && <Line label={t('pos.till.confirm_payment.paid_earlier')} amount={prepaid} />}
          {tenders.map((tender, index) => (
            <Line key={index} label={paidWith(tender.method.name, tender)} amount={tender.amount} />
          ))}
        </ul>
        {over !== 0 && (
          <p className={`pay-result ${over > 0 ? 'covered' : 'short'}`}>
            {t(over > 0 ? 'pos.till.confirm_payment.change' : 'pos.till.confirm_payment.on_account')}
            <strong className="num">{money(Math.abs(over))}</strong>
          </p>
        )}
        {canPrint && (
          <Checkbox
            checked={print}
            onChange={(print) => {
              setPrint(print);
              // The space bar is to confirm now, not to change this back.
              confirmButton.current?.focus();
            }}
            label={
              <span className="pay-print">
                <Icon icon={Printer} /> {t('pos.till.confirm_payment.print_receipt')}
              </span>
            }
          />
        )}
      </div>
    </Modal>
  );
}

function Line({ label, amount }: { label: string; amount: number }) {
  return (
    <li>
      {label} <strong className="num">{money(amount)}</strong>
    </li>
  );
}
