import { useApp } from '../../../core/app.ts';
import { dotted, number } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import { lineName } from '../../../core/lineName.ts';
import { billOf, type Sale } from '../sale/sale.ts';
import type { TillTender } from '../sale/tenders.ts';
import { discardCart } from './cart.ts';
import { isHeldUnasked, parkCart } from './held.ts';
import { asHandedOver, mayBeSold, moneyIn } from './partPayments.ts';
import { changeSaleAndPrices } from './prices.ts';
import { ask, openSheet, type Till } from './till.ts';
import { dropSettledWork } from './work.ts';

type Cart = { sale: Sale; tenders: readonly TillTender[] };

/**
 * The till of a cashier who was signed out with goods in the cart stays in this window until the same person is back at
 * the same place. It is the till and not its cart, since a payment or a scan that was under way still ends there.
 */
const leftTills = new Map<string, Till>();

/** Where a cart was held with nobody there to see it go. */
const heldUnseen = new Set<string>();

export function keepCart(till: Till, place: string): void {
  // Practice ends with the session, and what was paid in it must not pay for a real sale.
  if (till.host.app().training) discardCart(till);
  if (till.getState().sale.lines.length === 0) return;
  leftTills.set(place, till);
  storeCart(till, place);
  // It is held or paid after that, and must not be sold again.
  till.subscribe(() => leftTills.get(place) === till && storeCart(till, place));
}

/** For a till that nobody stands at: holds the sale, or keeps what can't be held without asking the cashier. */
export async function putCartAside(till: Till, place: string): Promise<void> {
  keepCart(till, place);
  if (isHeldUnasked(till) && (await parkCart(till))) heldUnseen.add(place);
}

export async function returnToCart(till: Till, place: string): Promise<void> {
  const left = leftTills.get(place);
  leftTills.delete(place);
  if (heldUnseen.delete(place)) tellOfHeldCart(till);
  const cart = left ? cartOf(left) : storedCart(storageKey(place));
  forgetCart(till, place);
  if (!cart || cart.sale.lines.length === 0) return;
  void changeSaleAndPrices(till, ({ serial }) => ({ ...cart.sale, serial: serial + 1 }));
  if (cart.tenders.length > 0) {
    till.setState({ tenders: cart.tenders });
    openSheet(till, { kind: 'pay' });
  }
  if (mayBeSold(till)) return;
  if (cart.sale.work.length > 0) await dropSettledWork(till);
  if (till.getState().sale.lines.length === 0) return;
  till.host.notify({ title: currentT().t('pos.till.left_cart'), level: 'info' });
}

function tellOfHeldCart(till: Till): void {
  const { t } = currentT();
  till.host.notify({
    title: t('pos.till.left_cart_held'),
    level: 'info',
    actions: [{ label: t('pos.picker.held.title'), onClick: () => openSheet(till, { kind: 'held' }) }],
  });
}

function cartOf({ getState, saleFields }: Till): Cart {
  const { sale, tenders, busy } = getState();
  const carriedAnswers = saleFields?.payload() ?? sale.carriedAnswers;
  // The answer to a payment that is under way can't reach another page or till.
  const unanswered = sale.unanswered || (busy && sale.idempotencyKey !== null);
  return { sale: { ...sale, carriedAnswers, unanswered }, tenders };
}

/** Another version of the program may keep its carts in another form, and another database may know other goods. */
function storageKey(place: string): string {
  const { version, restored_at } = useApp.getState();
  return `${CARTS}${version} ${restored_at} ${place}`;
}

const CARTS = 'zorvaline.cart ';

/**
 * Says what was in the carts of another database, as before a restore or a link, and of another version, until somebody
 * has seen to it. So what it reads keeps its form in every version.
 */
export async function tellOfLostCarts(till: Till): Promise<void> {
  const lost = storedKeys().filter((key) => key.startsWith(CARTS) && !key.startsWith(storageKey('')));
  const carts = lost.map(storedCart).filter((cart) => cart !== null);
  if (carts.length === 0) return;
  const { t, list } = currentT();
  // What is paid on a lay-by or on work counts only once that is opened again.
  const goods = carts.flatMap(({ sale }) =>
    sale.lines.map((line) => {
      const opened = billOf(sale, line)?.ref ?? sale.held?.reference ?? sale.quote?.no;
      return dotted(`${number(line.quantity)} × ${lineName(line)}`, opened);
    }),
  );
  const taken = carts.flatMap(({ tenders }) => moneyIn(tenders));
  const maybeSold = carts.some(({ sale }) => sale.unanswered);
  const isDone = await ask(till, {
    title: t(maybeSold ? 'pos.till.held.maybe_sold' : 'pos.till.lost_cart.title'),
    message: [
      t('pos.till.lost_cart.ring_up', { goods: list(goods) }),
      taken.length > 0 && t('pos.till.layby.give_back', { amount: asHandedOver(taken) }),
    ]
      .filter(Boolean)
      .join(' '),
    confirmLabel: t('common.actions.done'),
    cancelLabel: t('common.actions.close'),
    tone: 'primary',
    focusCancel: true,
  });
  if (isDone) for (const key of lost) store(till, key, null);
}

function storedKeys(): string[] {
  try {
    return Object.keys(sessionStorage);
  } catch {
    return [];
  }
}

/** For a page that is loaded again, as after it has crashed, and for the next start of the program. */
export function storeCart(till: Till, place: string): void {
  const { sale, tenders: taken } = cartOf(till);
  if (sale.lines.length === 0) {
    forgetCart(till, place);
    return;
  }
  // Practice may have ended by then.
  const tenders = till.host.app().training ? [] : taken;
  store(till, storageKey(place), JSON.stringify({ sale, tenders }));
}

function storedCart(key: string): Cart | null {
  try {
    return JSON.parse(sessionStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

export function forgetCart(till: Till, place: string): void {
  store(till, storageKey(place), null);
}

/** In this window, and with the program, which has it after a power cut too. Practice doesn't outlast one. */
function store({ host }: Till, key: string, cart: string | null): void {
  try {
    if (sessionStorage.getItem(key) === cart) return;
    if (cart === null) sessionStorage.removeItem(key);
    else sessionStorage.setItem(key, cart);
  } catch {}
  void host.call('carts.keep', { key, cart: host.app().training ? null : cart }).catch(() => {});
}

/** Takes over the carts that were open when the program ended, as by a power cut. Only the first window gets them. */
export async function takeOverCarts({ host }: Till): Promise<void> {
  const left = await host.call('carts.left').catch(() => ({}));
  const known = storedKeys();
  for (const [key, cart] of Object.entries(left)) {
    if (!known.includes(key)) sessionStorage.setItem(key, cart);
  }
}
