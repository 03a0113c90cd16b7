/*
 * Draws what lies over the till: the payment sheet, the summary of a finished sale and the
 * confirmation of a payment. The till's state decides which of them is open, and their answers go
 * to the actions for checkout, printing and closing. The custom fields live outside the payment
 * sheet, so closing it loses no answers.
 */
import { useEffect, useEffectEvent, useLayoutEffect } from 'react';

import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { complete } from './actions/checkout.ts';
import { printReceipt } from './actions/printing.ts';
import { closeSheet } from './actions/till.ts';
import { ConfirmPaymentSheet } from './payment/ConfirmPaymentSheet.tsx';
import { DoneSheet } from './payment/DoneSheet.tsx';
import { PaymentSheet } from './payment/PaymentSheet.tsx';
import { isDepositCart, itemCount } from './sale/sale.ts';
import { useTill, useTillState } from './tillContext.ts';

/** Draws the open sheet, feeds it from the till and hands its answers to the till's actions. */
export function TillSheets() {
  const till = useTill();
  const sheet = useTillState((state) => state.sheet);
  const confirmation = useTillState((state) => state.confirmation);
  const serial = useTillState(({ sale }) => sale.serial);
  // The serial as key mounts the fields anew with the next sale, which drops the answers of the
  // last one.
  return (
    <>
      <SaleFields key={serial} paying={sheet?.kind === 'pay'} />
      {sheet?.kind === 'done' && (
        <DoneSheet
          done={sheet.done}
          onPrint={(again) => printReceipt(till, sheet.done.result, { again })}
          onClose={() => closeSheet(till)}
        />
      )}
      {confirmation && <ConfirmPaymentSheet summary={confirmation.summary} onDecide={confirmation.decide} />}
    </>
  );
}

/** Holds the answers to the sale's custom fields for as long as the sale lasts. They show in the payment sheet. */
function SaleFields({ paying }: { paying: boolean }) {
  const till = useTill();
  const fields = useCustomFields('sales', null);
  // Runs after every render and before the paint, so the till's actions find the current answers.
  useLayoutEffect(() => {
    till.saleFields = fields;
  });
  // As an effect event it reads the latest sale and fields without being a dependency. Otherwise
  // each typed answer could bring the carried ones back over it.
  const takeCarriedAnswers = useEffectEvent(() => {
    for (const [key, answer] of Object.entries(till.getState().sale.carriedAnswers)) fields.setValue(key, answer);
  });
  // Waits until the fields are loaded.
  useEffect(() => {
    if (!fields.loading) takeCarriedAnswers();
  }, [fields.loading]);
  return paying && <Payment details={<CustomFields state={fields} />} />;
}

/**
 * While a payment runs, `busy` keeps the sheet from being closed.
 */
function Payment({ details }: { details: React.ReactNode }) {
  const till = useTill();
  const { sale, priced, busy } = useTillState((state) => state);
  return (
    <PaymentSheet
      total={priced.totals.total}
      itemCount={itemCount(sale)}
      customer={sale.customer}
      prepaid={sale.held?.paid ?? 0}
      deposit={isDepositCart(sale)}
      busy={busy}
      details={details}
      onComplete={(tenders) => complete(till, tenders)}
      onClose={() => busy || closeSheet(till)}
    />
  );
}
