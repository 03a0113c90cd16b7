import { currentT } from '../../../core/language.ts';
import type { Sale } from '../sale/sale.ts';
import type { TillTender } from '../sale/tenders.ts';
import { isHeldUnasked, parkCart } from './held.ts';
import { changeSaleAndPrices } from './prices.ts';
import { openSheet, type Till } from './till.ts';

/** A cart whose cashier was signed out stays in this window until the same person is back at the same place. */
const leftCarts = new Map<string, { sale: Sale; tenders: readonly TillTender[] }>();

export function keepCart(till: Till, place: string): void {
  const { sale, tenders } = till.getState();
  if (sale.lines.length === 0) return;
  const carriedAnswers = till.saleFields?.payload() ?? sale.carriedAnswers;
  leftCarts.set(place, { sale: { ...sale, carriedAnswers }, tenders });
}

/** For a till that nobody stands at: holds the sale, or keeps what can't be held without asking the cashier. */
export async function putCartAside(till: Till, place: string): Promise<void> {
  keepCart(till, place);
  if (isHeldUnasked(till) && (await parkCart(till))) leftCarts.delete(place);
}

export function returnToCart(till: Till, place: string): void {
  const left = leftCarts.get(place);
  if (!left) return;
  leftCarts.delete(place);
  void changeSaleAndPrices(till, ({ serial }) => ({ ...left.sale, serial: serial + 1 }));
  if (left.tenders.length > 0) {
    till.setState({ tenders: left.tenders });
    openSheet(till, { kind: 'pay' });
  }
  till.host.notify({ title: currentT().t('pos.till.left_cart'), level: 'info' });
}
