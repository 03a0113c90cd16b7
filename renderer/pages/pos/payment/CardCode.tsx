/*
 * Takes the code of a gift card or voucher, has `giftcards.check` look it up against the amount
 * due, and shows the balance, the expiry date and any forfeit. The answer is not kept here: it
 * goes up through `onCheck` and comes back as `check`, with `applied` worked out by the parent.
 * Every edit of the field sends null up, so a check never outlasts the code it was made for. Enter
 * first checks the code and, once `check` is set, is passed on to the parent.
 */
import { useEffect, useRef, useState } from 'react';

import type { CardCheck } from '../../../../main/services/giftCards/records.ts';
import { call } from '../../../core/calls.ts';
import { date, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { errorMessage } from '../../../core/refusals.ts';
import { Button, Input, Notice } from '../../../kit/index.ts';

type CardCodeProps = {
  kind: string;
  due: number;
  applied: number;
  customerId: number | null;
  check: CardCheck | null;
  onCheck: (check: CardCheck | null) => void;
  /** Enter on a code that is already checked. */
  onEnter: () => void;
};

/** The code of a gift card or voucher. It counts as money only once it is checked. */
export function CardCode({ kind, due, applied, customerId, check, onCheck, onEnter }: CardCodeProps) {
  const { t } = useT();
  const box = useRef<HTMLInputElement>(null);
  const [code, setCode] = useState('');
  const [checking, setChecking] = useState(false);
  const [error, setError] = useState('');
  // An answer counts only for the code that is still in the field.
  const current = useRef<string | null>(null);
  // The cleanup leaves null behind when the field is unmounted. A code is a string, so an answer
  // that arrives later matches nothing and cannot reach the parent's next entry.
  useEffect(() => {
    current.current = code;
    return () => {
      current.current = null;
    };
  }, [code]);

  // A blank code returns before any call. A failed call is turned into null, so it ends in
  // `onCheck(null)` with the message shown under the field.
  async function checkCard() {
    if (!code.trim()) return;
    setChecking(true);
    setError('');
    const answer = await call('giftcards.check', { code: code.trim(), due, customer_id: customerId }).catch(
      (failure) => {
        if (current.current === code) setError(errorMessage(failure));
        return null;
      },
    );
    // This compares the code as typed, with its spaces, although the call was sent the trimmed
    // one.
    if (current.current === code) {
      onCheck(answer);
      // The next card that is scanned replaces it.
      if (document.activeElement === box.current) box.current?.select();
    }
    setChecking(false);
  }

  const label = t(kind === 'voucher' ? 'pos.pay.voucher_code' : 'pos.pay.gift_card_code');
  return (
    <>
      <div className="pay-code">
        <Input
          ref={box}
          autoFocus
          autoComplete="off"
          aria-label={label}
          placeholder={label}
          value={code}
          onChange={(event) => {
            setCode(event.target.value);
            setError('');
            onCheck(null);
          }}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return;
            if (check) onEnter();
            else void checkCard();
          }}
        />
        <Button disabled={checking || !code.trim()} onClick={checkCard}>
          {t(checking ? 'pos.pay.checking' : 'pos.pay.check')}
        </Button>
      </div>
      {error && <Notice tone="bad">{error}</Notice>}
      {check && (
        <p className="pay-note" role="status">
          {t('pos.pay.balance_on', { amount: money(check.card.balance), kind: check.card.kind })}{' '}
          {check.card.expires_at && t('pos.pay.expires', { date: date(check.card.expires_at) })}{' '}
          {applied >= due
            ? t('pos.pay.covers_all', { amount: money(due) })
            : t('pos.pay.covers_part', { applied: money(applied), due: money(due) })}
        </p>
      )}
      {check && check.forfeit > 0 && (
        <Notice tone="warn">{t('pos.pay.forfeit', { amount: money(check.forfeit) })}</Notice>
      )}
    </>
  );
}
