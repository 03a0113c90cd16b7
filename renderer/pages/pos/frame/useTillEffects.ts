import { useEffect, useRef } from 'react';
import { useSearchParams } from 'react-router';

import type { CustomerDisplayState } from '../../../../shared/sales/customerDisplay.ts';
import { type AppState, useApp } from '../../../core/app.ts';
import { useBeforeIdleSignOut } from '../../../core/beforeSignOut.ts';
import { call } from '../../../core/calls.ts';
import { lineName } from '../../../core/lineName.ts';
import { useLive } from '../../../core/queries.ts';
import { useUnsavedChanges } from '../../../kit/index.ts';
import { mayLeaveTill } from '../actions/cart.ts';
import {
  forgetCart,
  keepCart,
  putCartAside,
  returnToCart,
  storeCart,
  takeOverCarts,
  tellOfLostCarts,
} from '../actions/leftCart.ts';
import { paidInPart } from '../actions/partPayments.ts';
import { loadPrices } from '../actions/prices.ts';
import { loadShift, offerColleaguesDrawer } from '../actions/register.ts';
import { type Till, type TillState, until } from '../actions/till.ts';
import { loadQuote, loadWork, workInAddress } from '../actions/work.ts';
import { quantitiesIn } from '../sale/sale.ts';
import { afterPaint } from './afterPaint.ts';

/** Keeps the shift and the promotions fresh: after writes, and each minute, so that a happy hour starts on time. */
export function useFreshTill(till: Till, menuReady: boolean): void {
  const refresh = () => Promise.all([loadShift(till), loadPrices(till)]);
  useLive(refresh);
  useEffect(() => void Promise.all([offerColleaguesDrawer(till), loadPrices(till)]), [till]);
  useEffect(() => {
    if (menuReady)
      void until(till, ({ shift }) => shift !== undefined).then(() => till.setState({ ready: true }));
  }, [till, menuReady]);
  // The till's own ways out empty the cart first. This catches the others.
  useUnsavedChanges(
    () => till.getState().sale.lines.length > 0,
    () => mayLeaveTill(till),
  );
}

/** Loads the work or quote that the address names, then takes it out of the address. */
export function useTillLinks(till: Till): void {
  const [address, setAddress] = useSearchParams();
  const link = address.toString();
  const handled = useRef('');
  const open = useRef(false);
  useEffect(() => {
    open.current = true;
    return () => {
      open.current = false;
    };
  }, []);

  useEffect(() => {
    if (handled.current === link) return;
    handled.current = link;
    const parameters = new URLSearchParams(link);
    const work = workInAddress(parameters);
    const quoteId = Number(parameters.get('invoice'));
    if (!work && !quoteId) return;
    void until(till, ({ cartIsBack }) => cartIsBack)
      .then(() => (work ? loadWork(till, work, { fromLink: true }) : loadQuote(till, quoteId)))
      .then(() => {
        if (open.current) setAddress({}, { replace: true });
      });
  }, [till, link, setAddress]);
}

/** Who sells where. The program knows from it whose cart it keeps. */
export function tillPlace({ session }: AppState): string {
  return `${session?.id} ${session?.branch_id} ${session?.outlet_id}`;
}

/** Nobody loses a cart when the person or the place changes under it, at this window or at another one. */
export function useLeftCart(till: Till, place: string): void {
  useBeforeIdleSignOut(() => putCartAside(till, place));
  useEffect(() => {
    const { session: before } = useApp.getState();
    let callOff = () => {};
    const stop = till.subscribe((now, before) => {
      if (now.sale === before.sale && now.tenders === before.tenders && now.busy === before.busy) return;
      callOff();
      // A paid cart must not come back, however soon the page is loaded again.
      if (now.sale.lines.length === 0) storeCart(till, place);
      else callOff = afterPaint(() => storeCart(till, place));
    });
    // Stored once more, since the page may be loaded again before anything else changes.
    const back = returnToCart(till, place);
    let isOver = false;
    void takeOverCarts(till).finally(async () => {
      await back;
      if (isOver) return;
      if (till.getState().sale.lines.length === 0) await returnToCart(till, place);
      till.setState({ cartIsBack: true });
      void tellOfLostCarts(till);
    });
    return () => {
      isOver = true;
      stop();
      callOff();
      forgetCart(till, place);
      const app = useApp.getState();
      const now = tillPlace(app);
      if (now !== place) keepCart(till, hasClosed(before, app.session) ? now : place);
    };
  }, [till, place]);
}

/** Whether the person stays in the branch, but can't come back to their outlet, or had none until now. */
function hasClosed(before: AppState['session'], now: AppState['session']): boolean {
  if (!before || before.id !== now?.id || before.branch_id !== now.branch_id) return false;
  return !now.outlets?.some(({ id }) => id === before.outlet_id);
}

/** A tile's count can wait for the next frame; the cashier looks at the new line. */
export function useTileCounts(till: Till): void {
  useEffect(() => {
    let callOff = () => {};
    const update = () => till.tileCounts.setState(quantitiesIn(till.getState().sale), true);
    const stop = till.subscribe((now, before) => {
      if (now.sale.lines === before.sale.lines) return;
      callOff();
      callOff = afterPaint(update);
    });
    return () => {
      stop();
      callOff();
    };
  }, [till]);
}

/** Late enough not to delay the painting of a scanned line. */
const DISPLAY_AFTER_MS = 80;

/** Tells the customer display about the cart. The thank-you of a paid sale stays for as long as its sheet does. */
export function useCustomerDisplay(till: Till): void {
  useEffect(() => {
    let timer = 0;
    let shown = '';
    const push = (state: CustomerDisplayState) =>
      call('display.push', { ...state, practice: Boolean(till.host.app().training) }).catch(() => {});
    function update() {
      const state = till.getState();
      const next = state.sheet?.kind === 'done' ? null : displayState(state);
      const text = JSON.stringify(next);
      // The same state again would put off the display's slide show.
      if (next && text !== shown) void push(next);
      shown = text;
    }
    const stop = till.subscribe((now, before) => {
      if (now.priced === before.priced && now.sheet === before.sheet && now.tenders === before.tenders)
        return;
      window.clearTimeout(timer);
      timer = window.setTimeout(update, DISPLAY_AFTER_MS);
    });
    return () => {
      stop();
      window.clearTimeout(timer);
      void push({ state: 'idle' });
    };
  }, [till]);
}

function displayState(state: TillState): CustomerDisplayState {
  const { sale, priced } = state;
  const { lines, totals, paidEarlier } = priced;
  if (lines.length === 0) return { state: 'idle' };
  return {
    state: 'cart',
    customer: sale.customer?.name,
    lines: lines.map((line, index) => ({
      name: lineName(line),
      quantity: line.quantity,
      discount: totals.lines[index]?.discount_amount ?? 0,
      total: totals.lines[index]?.line_total ?? 0,
    })),
    discount: totals.discount_total,
    tax: totals.tax_total,
    total: totals.total,
    paid_earlier: paidEarlier + paidInPart(state),
  };
}
