/*
 * Runs the till's store and actions against a shop in the same process, with recorders and
 * scripted replies in place of the screen. Calls go through `wire.carry` to `shop.call`, and what
 * the till would show or ask collects in `seen`. The flags of `cashier` and the function in `wire`
 * are read at the moment of use, so a test can change them between steps. The app's store is a
 * module-wide one, so opening another till overwrites its state.
 */
import type { Shop, ShopPerson } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { useApp } from '../core/app.ts';
import type { call } from '../core/calls.ts';
import type { ConfirmOptions, ToastMessage } from '../kit/index.ts';
import { loadPrices } from '../pages/pos/actions/prices.ts';
import { loadShift } from '../pages/pos/actions/register.ts';
import { createTill } from '../pages/pos/actions/till.ts';

export type TestTill = Awaited<ReturnType<typeof openTill>>;

/** The till's store and actions without a window, on a real shop. The cashier says yes unless a test changes that. */
export async function openTill(shop: Shop, as: ShopPerson = 'owner') {
  // A round trip through JSON leaves no object shared between till and shop, and drops properties
  // that are undefined. A bare undefined is passed by, because `JSON.parse` would throw on it.
  const copy = (value: unknown) => (value === undefined ? undefined : JSON.parse(JSON.stringify(value)));
  const seen = {
    toasts: [] as ToastMessage[],
    questions: [] as ConfirmOptions[],
    approvals: 0,
    paths: [] as string[],
  };
  const cashier = { agrees: true, confirmsPayment: true, getsApproval: true };
  /** Stands between the till and the main process, to delay or lose an answer. */
  const wire = { carry: (_channel: string, send: () => Promise<unknown>) => send() };
  const send = ((channel: never, payload: unknown) =>
    wire.carry(channel, async () => copy(await shop.call(channel, copy(payload), { as })))) as typeof call;

  // The bootstrap has to be in the store first: `moduleOn` below is asked of that state.
  useApp.setState(await shop.call('app.bootstrap', undefined, { as }));
  const menu = useApp.getState().moduleOn('restaurant')
    ? await shop.call('restaurant.modifierMenu', {})
    : null;
  const till = createTill({
    app: useApp.getState,
    call: send,
    sendOnce: send,
    notify: (message) => void seen.toasts.push(message),
    playCue() {},
    async confirm(question) {
      seen.questions.push(question);
      return cashier.agrees;
    },
    async authorize({ permission }) {
      seen.approvals += 1;
      return cashier.getsApproval ? tillOf(shop).approval(permission) : null;
    },
    navigate: (path) => void seen.paths.push(path),
    hasModifiers: (productId) => Boolean(menu?.products[productId]?.length),
    askingDrawer: (send) => send('ask'),
    previewSlips() {},
  });
  // Answers a payment confirmation as soon as it appears in the state; null stands for a cashier
  // who declines.
  till.subscribe(({ confirmation }) =>
    confirmation?.decide(cashier.confirmsPayment ? { print: false } : null),
  );
  // Shift and prices are both loaded before `ready` is set, so the caller never receives a till
  // that is still loading.
  await Promise.all([loadShift(till), loadPrices(till)]);
  till.setState({ ready: true });

  return {
    till,
    seen,
    cashier,
    wire,
    menu,
    /** "2 × Tea" for each line. */
    cart: () => till.getState().priced.lines.map(({ quantity, name }) => `${quantity} × ${name}`),
    total: () => till.getState().priced.totals.total,
    lastToast: () => seen.toasts.at(-1),
    done() {
      const { sheet } = till.getState();
      return sheet?.kind === 'done' ? sheet.done : undefined;
    },
  };
}
