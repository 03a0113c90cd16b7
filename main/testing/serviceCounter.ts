import { percentOf, roundMoney } from '../../shared/money.ts';
import { tidyQuantity } from '../../shared/quantity.ts';
import { randomFrom } from '../../shared/testing/random.ts';
import type { CheckoutResult } from '../services/sales/records.ts';
import { updateSettings } from '../services/settings/settings.ts';
import { findInconsistencies } from './consistency.ts';
import { openShop, type Shop } from './shop.ts';
import { type Goods, type Line, type Till, tillOf } from './till.ts';
import { addLaundryService } from './trades/laundry.ts';

/** A garment of a ticket or a part of a repair. `back` came back for its money before the rest did. */
type Piece = { price: number; quantity: number; back: number; goods?: Goods };
type Work = {
  kind: 'laundry_ticket' | 'repair_job';
  id: number;
  customer_id: number;
  pieces: Piece[];
  /** The labour of a repair, or the surcharge of an express ticket. */
  extra: number;
  extraBack: boolean;
  discount: number;
  deposit: number;
  state: 'open' | 'sold' | 'cancelled';
};
type Sold = { work: Work; result: CheckoutResult; cash: number; owed: number; refunded: number };

/** What the program says, and what the plain sums do. */
type Figure = [what: string, program: number | undefined, sums: number];

const OPENING_STOCK = 500;
const PRICES = { Wash: 801, Press: 333 };
const EXPRESS_PERCENT = 50;

/**
 * A shop that washes and repairs. What each piece of work costs and holds, what customers owe, the drawer and the
 * shelves are kept beside the program by plain sums.
 */
export class ServiceCounter {
  readonly shop: Shop = openShop({ type: 'repair' });
  readonly till: Till = tillOf(this.shop);
  readonly random;
  readonly log: string[] = [];
  readonly shelves = new Map<Goods, number>();
  readonly accounts = new Map<number, number>();
  services: Record<string, number> = {};
  works: Work[] = [];
  sales: Sold[] = [];
  drawer = 0;

  constructor(seed: number) {
    this.random = randomFrom(seed);
  }

  chance = (odds: number) => this.random.draw() < odds;
  any = <T>(values: readonly T[]): T | undefined => values[this.random.whole(0, values.length - 1)];
  open = (kind?: Work['kind']) =>
    this.any(this.works.filter((work) => work.state === 'open' && (!kind || work.kind === kind)));
  put = (goods: Goods, quantity: number) => this.shelves.set(goods, this.shelves.get(goods)! + quantity);
  owe = (customer: number, amount: number) =>
    this.accounts.set(customer, this.accounts.get(customer)! + amount);

  async start(): Promise<void> {
    const { shop, till } = this;
    updateSettings(shop.ctx(), { extra_business_types: ['laundry'], modules: { laundry: true } });
    await till.openShifts(['owner']);
    for (const [name, price] of Object.entries(PRICES))
      this.services[name] = await addLaundryService(shop, name, { price });
    for (const selling_price of [1501, 77])
      this.shelves.set(await till.product({ opening_stock: OPENING_STOCK, selling_price }), OPENING_STOCK);
    for (let n = 0; n < 3; n++) this.accounts.set(await till.customer(), 0);
  }

  priceOf({ pieces, extra, discount }: Work): number {
    return pieces.reduce((sum, piece) => sum + roundMoney(piece.price * piece.quantity), extra - discount);
  }

  private begin(kind: Work['kind'], id: number, customer_id: number, work: Partial<Work>) {
    const nothing = { pieces: [], extra: 0, extraBack: false, discount: 0, deposit: 0 };
    this.works.push({ kind, id, customer_id, ...nothing, state: 'open', ...work });
  }

  async takeLaundryIn(): Promise<void> {
    const { random } = this;
    const customer_id = this.any([...this.accounts.keys()])!;
    const items = Array.from({ length: random.whole(1, 4) }, () => {
      const service = random.pick(['Wash', 'Press'] as const);
      const quantity = this.chance(0.3) ? random.whole(1, 9000) / 1000 : random.whole(1, 4);
      return { garment_name: service, service_id: this.services[service], quantity };
    });
    const pieces = items.map((item) => ({
      price: PRICES[item.garment_name],
      quantity: item.quantity,
      back: 0,
    }));
    const subtotal = pieces.reduce((sum, piece) => sum + roundMoney(piece.price * piece.quantity), 0);
    const extra = this.chance(0.4) ? percentOf(subtotal, EXPRESS_PERCENT) : 0;
    const discount = this.chance(0.5) ? random.whole(0, Math.min(subtotal, 300)) : 0;
    const ticket = { customer_id, items, discount, express: extra > 0 };
    const { id } = await this.shop.call('laundry.create', ticket);
    this.begin('laundry_ticket', id, customer_id, { pieces, extra, discount });
  }

  async bookRepairIn(): Promise<void> {
    const customer_id = this.any([...this.accounts.keys()])!;
    const job = { customer_id, device_type: 'Phone', complaint: 'No picture' };
    const { id } = await this.shop.call('repair.create', job);
    const extra = this.random.whole(1, 5000);
    await this.shop.call('repair.update', { id, labour_charge: extra });
    this.begin('repair_job', id, customer_id, { extra });
  }

  /** Some parts are free, under warranty, beside others of the same product that are charged. */
  async fitPart(): Promise<void> {
    const job = this.open('repair_job');
    if (!job) return;
    const goods = this.any([...this.shelves.keys()])!;
    const quantity = this.random.whole(1, 3);
    const price = this.chance(0.3) ? 0 : goods.selling_price;
    await this.shop.call('repair.addPart', {
      job_id: job.id,
      product_id: goods.id,
      quantity,
      unit_price: price,
    });
    job.pieces.push({ price, quantity, back: 0, goods });
    this.put(goods, -quantity);
  }

  async takeDeposit(): Promise<void> {
    const work = this.open();
    const left = work ? this.priceOf(work) - work.deposit : 0;
    if (!work || left <= 0) return;
    const amount = this.chance(0.5) ? left : this.random.whole(1, left);
    const { kind, id } = work;
    const { lines } = await this.shop.call('tradeWork.bill', { kind, id, part: 'deposit', amount });
    const payments = [this.till.pay('cash', amount)];
    await this.shop.call('sales.checkout', { lines: lines as Line[], payments });
    work.deposit += amount;
    this.drawer += amount;
  }

  async handOver(): Promise<void> {
    const work = this.open();
    if (!work || work.deposit > this.priceOf(work)) return;
    const { kind, id, customer_id } = work;
    const { lines, due } = await this.shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    const owed = this.chance(0.3) ? due : 0;
    const payments = due > 0 ? [this.till.pay(owed > 0 ? 'credit' : 'cash', due)] : [];
    const result = await this.till.sell(lines as Line[], payments, { customer_id });
    this.drawer += due - owed;
    this.owe(customer_id, owed);
    this.sales.push({ work, result, cash: due - owed, owed, refunded: 0 });
    work.state = 'sold';
  }

  async voidSale(): Promise<void> {
    const sold = this.any(this.sales.filter(({ refunded }) => refunded === 0));
    if (!sold || sold.work.pieces.some(({ back }) => back > 0) || sold.work.extraBack) return;
    await this.till.voidSale(sold.result.sale.id);
    this.drawer -= sold.cash;
    this.owe(sold.work.customer_id, -sold.owed);
    this.reopen(sold);
  }

  private reopen(sold: Sold): void {
    sold.work.state = 'open';
    this.sales = this.sales.filter((other) => other !== sold);
  }

  /** Whatever came back alone stays refunded; the rest is charged again once it came back too. */
  async takeBack(): Promise<void> {
    const sold = this.any(this.sales);
    if (!sold) return;
    const { work, result } = sold;
    const { items } = await this.shop.call('sales.get', { id: result.sale.id });
    const left = items.map((item) => tidyQuantity(item.quantity - item.returned_quantity));
    const back = left.map((quantity) => (this.chance(0.6) ? quantity : 0));
    if (!back.some(Boolean)) return;
    const { refund_total } = await this.till.refund(result, back);

    const whole = back.every((quantity, place) => quantity === left[place]);
    const held = whole ? Math.min(work.deposit, result.sale.total - sold.refunded) : 0;
    const offAccount = Math.min(sold.owed, refund_total - held);
    sold.owed -= offAccount;
    sold.refunded += refund_total;
    this.owe(work.customer_id, -offAccount);
    this.drawer -= refund_total - held - offAccount;
    if (whole) {
      this.leaveOutReturned(work, held);
      this.reopen(sold);
      return;
    }
    const extraAt = work.extra === 0 ? -1 : work.kind === 'repair_job' ? 0 : items.length - 1;
    if (back[extraAt]) work.extraBack = true;
    const ofPieces = back.filter((_, place) => place !== extraAt);
    for (const [place, piece] of work.pieces.entries()) {
      piece.back = tidyQuantity(piece.back + ofPieces[place]!);
      if (piece.goods) this.put(piece.goods, ofPieces[place]!);
    }
  }

  private leaveOutReturned(work: Work, held: number): void {
    const before = this.priceOf(work) + work.discount;
    for (const piece of work.pieces) piece.quantity = tidyQuantity(piece.quantity - piece.back);
    work.pieces = work.pieces.filter(({ quantity }) => quantity > 0).map((piece) => ({ ...piece, back: 0 }));
    if (work.extraBack) Object.assign(work, { extra: 0, extraBack: false });
    work.deposit = held;
    const gross = this.priceOf(work) + work.discount;
    const share = roundMoney((work.discount * gross) / (before || 1));
    // The last cent goes to the customer, who paid for the rest already.
    work.discount = Math.min(share, gross - held);
  }

  async cancel(): Promise<void> {
    const work = this.open();
    if (!work || this.chance(0.5)) return;
    const { id, kind, deposit, pieces } = work;
    const refund = this.chance(0.5);
    if (kind === 'repair_job') await this.shop.call('repair.setStatus', { id, status: 'cancelled', refund });
    else await this.shop.call('laundry.cancel', { id, refund });
    if (refund) this.drawer -= deposit;
    for (const { goods, quantity } of pieces) if (goods) this.put(goods, quantity);
    work.state = 'cancelled';
  }

  /** What the program says where the plain sums say something else. */
  async differences(): Promise<string[]> {
    const { shop, till, works } = this;
    const open = works.filter(({ state }) => state === 'open');
    const total = (amounts: Iterable<number>) => [...amounts].reduce((sum, amount) => sum + amount, 0);
    const ledger = till.ledger();
    const figures: Figure[] = [
      ['The drawer', await till.expectedCash(), this.drawer],
      ['Deposits in the ledger', 0 - (ledger[2200] ?? 0), total(open.map(({ deposit }) => deposit))],
      ['Debts in the ledger', ledger[1100] ?? 0, total(this.accounts.values())],
    ];
    for (const [goods, left] of this.shelves) figures.push([goods.name, till.stock(goods), left]);
    for (const [id, owed] of this.accounts) {
      const balance = till.value('SELECT account_balance FROM customers WHERE id = ?', id);
      figures.push([`The account of customer ${id}`, balance, owed]);
    }
    for (const work of open) {
      const { kind, id, deposit } = work;
      const stored =
        kind === 'repair_job'
          ? await shop.call('repair.get', { id })
          : await shop.call('laundry.get', { id });
      figures.push([`The price of ${kind} ${id}`, stored.total, this.priceOf(work)]);
      figures.push([`The deposit of ${kind} ${id}`, stored.deposit, deposit]);
    }
    return figures.flatMap(([what, program, sums]) =>
      program === sums ? [] : `${what}: ${program}, not ${sums}`,
    );
  }

  async trade(steps: number): Promise<string[]> {
    await this.start();
    const acts = [
      'takeLaundryIn',
      'takeLaundryIn',
      'bookRepairIn',
      'fitPart',
      'fitPart',
      'fitPart',
      'takeDeposit',
      'takeDeposit',
      'handOver',
      'handOver',
      'handOver',
      'voidSale',
      'takeBack',
      'takeBack',
      'takeBack',
      'cancel',
    ] as const;
    for (let step = 0; step < steps; step++) {
      const act = this.random.pick(acts);
      this.log.push(act);
      await this[act]();
      const problems = await this.differences();
      if (problems.length > 0) return problems;
    }
    return findInconsistencies(this.shop.db).map((problem) => JSON.stringify(problem));
  }
}
