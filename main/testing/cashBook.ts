/*
 * Plays random cash events in a café and keeps its own count of the real money, to compare with
 * the program's ledger at the end. Money changes place in `drawers`, `safe` and `bank` the moment
 * it physically moves, while the entry in the program may come at once or much later through
 * `unentered`. Expenses entered wrongly wait in `mistyped` until they are put right. `open` has to
 * run first, because the steps use the ids it sets, and `finish` empties the drawers and both
 * queues before it compares anything.
 */
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { findInconsistencies } from './consistency.ts';
import { RandomDays } from './randomDays.ts';
import { openShop, type ShopPerson } from './shop.ts';
import { type Goods, tillOf } from './till.ts';

type Kind = 'expense' | 'supplier' | 'advance' | 'bank' | 'payment' | 'return';
/** Cash that has moved in a drawer. `by_hand` is the movement by which somebody recorded it at the till. */
type Moved = { kind: Kind; amount: number; day: string; shift: number; by_hand?: number; sale?: Sale };
type Sale = Awaited<ReturnType<ReturnType<typeof tillOf>['sell']>>;

const PRICE = 50;
const FLOAT = 10_000;

/**
 * A café with two drawers, whose owner enters much of its cash late, and says truly where it was. What is really in the drawers, in the
 * safe and at the bank is kept beside the program.
 */
export class CashBook extends RandomDays {
  readonly shop = openShop({ type: 'cafe', modules: ['accounting', 'suppliers', 'hr_payroll'] });
  readonly till = tillOf(this.shop);
  /**
   * One open shift per person. `id` is the shift's, and `cash` is what is really there, which
   * wrong change can make less than the program expects.
   */
  readonly drawers = new Map<ShopPerson, { id: number; cash: number }>();
  /** Below 0, the floats came from elsewhere. */
  safe = 0;
  bank = 0;
  /**
   * Oldest first. Each keeps the id of its shift, which may have been counted and closed by the
   * time it is entered.
   */
  unentered: Moved[] = [];
  /** Expenses that were entered wrongly, and what is right. */
  mistyped: { id: number; amount: number }[] = [];
  /**
   * Sales that can still be returned. A return takes the latest one off, so none is refunded
   * twice.
   */
  sales: Sale[] = [];
  coffee!: Goods;
  customer_id!: number;
  supplier_id!: number;
  category_id!: number;

  async open() {
    this.coffee = await this.till.product({ selling_price: PRICE, cost_price: 0, track_stock: false });
    // The debt is far above what the random payments, of at most 2,000 each, can add up to.
    this.customer_id = await this.till.customer({ owed_before: 10_000_000 });
    this.supplier_id = (await this.shop.call('suppliers.save', { name: 'Bakery' })).id;
    this.category_id = (await this.shop.call('expenses.categories'))[0]!.id;
  }

  step() {
    const { sell, takeOut, takeIn, takeFromSafe, count, enterLate, correct } = this;
    return this.takeOneOf([sell, sell, takeOut, takeOut, takeIn, takeFromSafe, count, enterLate, correct]);
  }

  /** Somebody's drawer, which is opened if it has to be. */
  async drawer() {
    const as = this.any(['manager', 'cashier'] as const)!;
    const open = this.drawers.get(as);
    if (open) return { as, drawer: open };
    const { id } = await this.shop.call('cash.openShift', { opening_float: FLOAT }, { as });
    // The float only changes place: with a float of 10,000 and sales of 500, the count brings
    // 10,500 back and the safe is up by 500.
    this.safe -= FLOAT;
    const drawer = { id, cash: FLOAT };
    this.drawers.set(as, drawer);
    return { as, drawer };
  }

  async sell() {
    const { as, drawer } = await this.drawer();
    const quantity = this.random.whole(1, 40);
    const paid = [this.till.pay('cash', quantity * PRICE)];
    this.sales.push(await this.till.sell([this.till.line(this.coffee, quantity)], paid, { as }));
    // Somebody gives wrong change.
    drawer.cash += quantity * PRICE - (this.chance(0.2) ? 10 : 0);
  }

  takeOut() {
    const kind = this.any(['expense', 'supplier', 'advance', 'bank', 'return'] as const)!;
    return this.move(kind, this.random.whole(1, 40) * PRICE);
  }

  /**
   * Negative, because `move` subtracts the amount from the drawer: -600 adds 600 to it.
   */
  takeIn() {
    return this.move('payment', -this.random.whole(1, 40) * PRICE);
  }

  /** It is entered at once, recorded at the till for now, or forgotten. */
  async move(kind: Kind, usual: number) {
    const { as, drawer } = await this.drawer();
    // A return pays back a whole sale, so its total replaces the random amount.
    const sale = kind === 'return' ? this.sales.pop() : undefined;
    const amount = sale?.sale.total ?? usual;
    // Nobody can take out more than the drawer holds. A negative amount passes this check as long
    // as the drawer isn't below zero.
    if ((kind === 'return' && !sale) || drawer.cash < amount) return false;
    drawer.cash -= amount;
    if (kind === 'bank') this.bank += amount;
    const moved: Moved = { kind, amount, day: this.day, shift: drawer.id, ...(sale && { sale }) };
    // 30% are entered at once. Of the other 70%, half get a movement at the till first, and both
    // halves then wait in `unentered`.
    if (this.chance(0.3)) return this.enter(moved);
    if (this.chance(0.5)) {
      const movement = { kind: amount > 0 ? 'cash_out' : 'cash_in', amount: Math.abs(amount) } as const;
      await this.shop.call('cash.movement', { ...movement, reason: `For the ${kind}` }, { as });
      // The newest id is that of the movement just recorded, as long as nothing else is inserted
      // in between.
      moved.by_hand = this.till.value('SELECT MAX(id) FROM cash_movements');
    }
    this.unentered.push(moved);
  }

  /** Takings that were counted go to the bank, or are paid to somebody. */
  async takeFromSafe() {
    // There is no check against what the safe holds, as it may go below 0. This money has left the
    // drawers already, so it is entered at once with the drawer `none`.
    const amount = this.random.whole(1, 40) * PRICE;
    this.safe -= amount;
    if (this.chance(0.5)) {
      this.bank += amount;
      await this.shop.call('finance.bank', { amount, drawer: 'none' });
    } else await this.advance(amount, { drawer: 'none' });
  }

  advance(amount: number, place: Pick<ChannelInput<'workforce.addAdjustment'>, 'drawer'>) {
    const advance = { kind: 'advance', user_id: this.till.personId('cashier'), paid_from: 'cash' } as const;
    return this.shop.call('workforce.addAdjustment', { ...advance, amount, ...place });
  }

  async count() {
    const [as, drawer] = this.any([...this.drawers]) ?? [];
    if (!as || !drawer) return false;
    const { id: shift_id, cash: actual_cash } = drawer;
    const isMistyped = this.chance(0.2);
    await this.shop.call('cash.closeShift', { shift_id, actual_cash: isMistyped ? 1 : actual_cash });
    // The second call replaces the wrong count of 1, so the real cash is what stands in the end
    // and what goes to the safe.
    if (isMistyped) await this.shop.call('cash.closeShift', { shift_id, actual_cash, corrects_count: true });
    this.safe += actual_cash;
    // The person's next sale or movement then opens a new shift with a new float.
    this.drawers.delete(as);
  }

  async enterLate() {
    const moved = this.unentered.shift();
    return moved ? this.enter(moved) : false;
  }

  async correct() {
    const typed = this.mistyped.shift();
    if (!typed) return false;
    // An amount of 0 marks an expense that was entered a second time and has to go.
    if (typed.amount === 0) await this.shop.call('expenses.delete', { id: typed.id });
    else await this.shop.call('expenses.save', { ...this.expense(typed.amount), id: typed.id });
  }

  expense(amount: number) {
    return { category_id: this.category_id, amount, expense_date: this.day };
  }

  /** Where it was, which has to be among the places that are offered. */
  async placeOf({ kind, amount, day, shift, by_hand }: Moved) {
    const isOpen = [...this.drawers.values()].some(({ id }) => id === shift);
    // A movement recorded by hand takes precedence, whether or not its shift is still open.
    // Otherwise shift 7 is wanted as `drawer 7` before its count and as `counted 7` after it.
    const wanted = by_hand ? `by_hand ${by_hand}` : `${isOpen ? 'drawer' : 'counted'} ${shift}`;
    const query = { came_in: amount < 0, day, to_bank: kind === 'bank' };
    const places = await this.shop.call('cash.places', query);
    if (!places.some((place) => `${place.kind} ${place.id}` === wanted)) this.say(`${wanted} isn't offered`);
    if (by_hand) return { moved_by_hand: by_hand };
    return isOpen ? { drawer: shift } : { explains_shortage: shift };
  }

  async enter(moved: Moved): Promise<void> {
    const { shop, till, customer_id, supplier_id } = this;
    const { kind, sale } = moved;
    const place = await this.placeOf(moved);
    const amount = Math.abs(moved.amount);
    const payment_method_id = till.methodId('cash');
    const paid = { amount, payment_method_id, from_drawer: 'drawer' in place, ...place };
    this.log.push(`${kind} ${amount} ${JSON.stringify(place)}`);
    // These are functions so that only the entry of the kind in hand is made.
    const entries = {
      expense: () => this.spend(paid, moved),
      supplier: () => shop.call('suppliers.pay', { ...paid, supplier_id }),
      advance: () => this.advance(amount, place),
      bank: () => shop.call('finance.bank', { amount, ...place }),
      payment: () => shop.call('payments.record', { ...paid, customer_id }),
      // Sales here are of one product at one price, so the total gives the quantity: 600 / 50 is
      // 12.
      return: () => till.refund(sale!, [amount / PRICE], { refund_method_id: payment_method_id, ...place }),
    };
    await entries[kind]();
  }

  /** An expense may be entered twice, or with twice its amount, which somebody corrects later. */
  async spend(paid: { amount: number }, { by_hand }: Moved) {
    const save = async (amount: number) => {
      // The order matters: the amount from `expense` has to override the one in `paid`, or a
      // mistyped amount would be lost.
      await this.shop.call('expenses.save', { ...paid, ...this.expense(amount) });
      return this.till.value('SELECT MAX(id) FROM expenses');
    };
    const { amount } = paid;
    // What was taken out by hand covers no more.
    const mistake = by_hand ? undefined : this.any(['twice', 'mistyped', undefined]);
    // An expense of 200 is saved as 400 and queued with 200, which `correct` saves over it.
    // Entered twice, it is saved as 200 both times, and the second is queued with 0 to be deleted.
    const id = await save(mistake === 'mistyped' ? amount * 2 : amount);
    if (mistake === 'mistyped') this.mistyped.push({ id, amount });
    if (mistake === 'twice') this.mistyped.push({ id: await save(amount), amount: 0 });
  }

  override async finish() {
    // The order matters. Counting first moves all cash to the safe, so that `safe` alone can be
    // compared with the ledger, and entering what is left can add to `mistyped`, which therefore
    // comes last.
    while (this.drawers.size > 0) await this.count();
    while (this.unentered.length > 0) await this.enterLate();
    while (this.mistyped.length > 0) await this.correct();
    const ledger = this.till.ledger();
    const [cash, bank] = [ledger['1000'] ?? 0, ledger['1010'] ?? 0];
    if (cash !== this.safe) this.say(`The ledger has ${cash} in cash, and there are ${this.safe}`);
    if (bank !== this.bank) this.say(`The ledger has ${bank} at the bank, and there are ${this.bank}`);
    this.problems.push(...findInconsistencies(this.shop.db));
  }
}
