import { currentT } from '../../../core/language.ts';
import { isHeldUnasked, parkCart } from './held.ts';
import { changeSaleAndPrices } from './prices.ts';
import { openSheet, type Till } from './till.ts';

/**
 * The till of a cashier who was signed out with goods in the cart stays in this window until the same person is back at
 * the same place. It is the till and not its cart, since a payment or a scan that was under way still ends there.
 */
const leftTills = new Map<string, Till>();

export function keepCart(till: Till, place: string): void {
  if (till.getState().sale.lines.length > 0) leftTills.set(place, till);
}

/** For a till that nobody stands at: holds the sale, or keeps what can't be held without asking the cashier. */
export async function putCartAside(till: Till, place: string): Promise<void> {
  keepCart(till, place);
  if (isHeldUnasked(till)) await parkCart(till);
}

export function returnToCart(till: Till, place: string): void {
  const left = leftTills.get(place);
  leftTills.delete(place);
  if (!left || left.getState().sale.lines.length === 0) return;
  const { sale, tenders } = left.getState();
  const carriedAnswers = left.saleFields?.payload() ?? sale.carriedAnswers;
  void changeSaleAndPrices(till, ({ serial }) => ({ ...sale, carriedAnswers, serial: serial + 1 }));
  if (tenders.length > 0) {
    till.setState({ tenders });
    openSheet(till, { kind: 'pay' });
  }
  till.host.notify({ title: currentT().t('pos.till.left_cart'), level: 'info' });
}
