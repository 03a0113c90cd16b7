/*
 * Draws the sale for the customer in one of three forms: a welcome when the till is quiet, a
 * thank-you once paid, and otherwise the basket with its totals. The state comes in whole from the
 * parent, and its optional parts get their defaults where they are used. Nothing here can change
 * the sale.
 */
import { useEffect, useRef } from 'react';
import { type CustomerDisplayState, isQuiet } from '../../../shared/sales/customerDisplay.ts';
import { useApp } from '../../core/app.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { BrandMark, Notice } from '../../kit/index.ts';

type Props = { shown: CustomerDisplayState };

export function SaleView({ shown }: Props) {
  const { t } = useT();
  // `||` rather than `??`, so that an empty name also falls through to the next source and finally
  // to the welcome text.
  const business = useApp((app) => app.organization?.name || app.settings?.business_name);
  return (
    <main className="display">
      <header>
        <BrandMark placement="header" size={52} />
        <div>
          <h1>{business || t('pos.display.welcome')}</h1>
          {shown.customer && <p>{t('pos.display.serving', { customer: shown.customer })}</p>}
        </div>
      </header>
      {shown.practice && !isQuiet(shown) && (
        <Notice tone="warn">
          <strong>{t('pos.display.practice')}</strong>
        </Notice>
      )}
      {isQuiet(shown) ? (
        <Welcome />
      ) : shown.state === 'paid' ? (
        <Thanks shown={shown} />
      ) : (
        <Basket shown={shown} />
      )}
    </main>
  );
}

/**
 * Stands in for the basket while there is no sale to show, and needs nothing from the state.
 */
function Welcome() {
  const { t } = useT();
  return (
    <div className="display-message">
      <h2>{t('pos.display.welcome')}</h2>
      <p>{t('pos.display.scan_hint')}</p>
    </div>
  );
}

/**
 * The amount falls back from what was paid to the total, then to 0. Change appears only when above
 * 0, so an exact payment shows no line for it.
 */
function Thanks({ shown: { paid, total, change = 0 } }: Props) {
  const { t } = useT();
  return (
    <div className="display-message thanks">
      <h2>{t('pos.display.thank_you')}</h2>
      <p>{t('pos.display.paid', { amount: money(paid ?? total ?? 0) })}</p>
      {change > 0 && <strong className="num">{t('pos.display.change', { amount: money(change) })}</strong>}
    </div>
  );
}

/**
 * Without an earlier payment the total is the emphasised row. With one, the emphasis moves to the
 * amount due: a total of 100 with 30 paid earlier lists 100, -30 and then 70. The amount due stops
 * at 0 when more was paid than the sale costs.
 */
function Basket({ shown: { lines = [], discount = 0, tax = 0, total = 0, paid_earlier = 0 } }: Props) {
  const { t } = useT();
  const list = useRef<HTMLOListElement>(null);
  // Nobody can scroll this screen, so it follows the line that was added last.
  useEffect(() => {
    // With no lines the index is -1, which finds no element, and the optional call does nothing.
    list.current?.children[lines.length - 1]?.scrollIntoView({ block: 'end' });
  }, [lines]);

  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a region that scrolls must be reachable by keyboard */}
      <ol ref={list} className="display-lines" aria-label={t('pos.display.items')} tabIndex={0}>
        {lines.map((line, place) => (
          <li key={place}>
            <span>{line.name}</span>
            {line.quantity !== 1 && <small className="num">× {number(line.quantity)}</small>}
            {(line.discount ?? 0) > 0 && <small className="num saving">{money(-(line.discount ?? 0))}</small>}
            <strong className="num">{money(line.total)}</strong>
          </li>
        ))}
      </ol>
      <dl className="display-totals">
        {discount > 0 && <Sum className="saving" label={t('pos.display.you_save')} amount={discount} />}
        {tax > 0 && <Sum label={t('pos.display.tax')} amount={tax} />}
        <Sum
          className={paid_earlier > 0 ? undefined : 'total'}
          label={t('pos.display.total')}
          amount={total}
        />
        {paid_earlier > 0 && (
          <>
            <Sum label={t('pos.till.confirm_payment.paid_earlier')} amount={-paid_earlier} />
            <Sum
              className="total"
              label={t('pos.pay.amount_due')}
              amount={Math.max(0, total - paid_earlier)}
            />
          </>
        )}
      </dl>
    </>
  );
}

/**
 * One label and amount in the totals list. The sign is the caller's business: an earlier payment
 * is passed in as a negative amount.
 */
function Sum({ label, amount, className }: { label: string; amount: number; className?: string }) {
  return (
    <div className={className}>
      <dt>{label}</dt>
      <dd className="num">{money(amount)}</dd>
    </div>
  );
}
