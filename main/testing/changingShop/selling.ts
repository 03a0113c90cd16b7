import type { ChangingShop } from '../changingShop.ts';
import type { Line } from '../till.ts';
import type { Card } from './records.ts';

export async function sell(trading: ChangingShop) {
  const percent = trading.chance(0.2) ? 10 : 0;
  const as = trading.who('sale.create', 'pos.use', ...(percent ? ['sale.discount'] : []));
  const names = trading.random
    .shuffle(Object.keys(trading.books.articles))
    .slice(0, trading.random.whole(1, 3))
    .filter((name) => trading.books.shelves[name]! > 5);
  if (names.length === 0) return;
  const sold = names.map((name) => ({ name, quantity: trading.random.whole(1, 4), back: false }));
  const customer = trading.any([null, ...trading.customers])!;
  const lines = await Promise.all(
    sold.map(({ name, quantity }) => trading.lineOf(customer, name, quantity, percent)),
  );
  const priced = sold.map((line) => ({
    ...line,
    ...trading.price(customer, trading.books.articles[line.name]!, line.quantity, percent),
  }));
  const total = priced.reduce((sum, line) => sum + line.total, 0);
  const onCredit = customer !== null && trading.chance(0.5) && as === 'owner';
  const down = onCredit && trading.chance(0.4) ? trading.random.whole(1, total - 1) : 0;
  const card =
    !onCredit && trading.chance(0.3)
      ? (trading.any(trading.books.cards.filter(({ balance }) => balance > 0)) ?? null)
      : null;
  const spent = card ? Math.min(card.balance, total) : 0;
  const result = await trading.call(as, 'sales.checkout', {
    lines,
    payments: onCredit
      ? [...(down ? [trading.till.pay('cash', down)] : []), trading.till.pay('credit', total - down)]
      : [
          ...(spent ? [trading.till.pay('gift_card', spent, { reference: card!.code })] : []),
          ...(total > spent ? [trading.till.pay('cash', total - spent)] : []),
        ],
    ...(customer && { customer_id: customer }),
  });
  if (result.kind !== 'sale') throw new Error('no sale');
  if (result.sale.total !== total)
    trading.say(`${result.sale.receipt_no} cost ${result.sale.total}, not ${total}`);
  trading.note(result.sale.receipt_no);
  const cash = onCredit ? down : total - spent;
  if (onCredit) trading.books.owed[customer!]! += total - down;
  trading.cash(as, cash);
  if (card) card.balance -= spent;
  const points = customer ? trading.pointsOf(customer) - trading.books.points[customer]! : 0;
  if (customer) trading.books.points[customer]! += points;
  for (const { name, quantity } of sold) trading.put(name, -quantity);
  trading.books.tax += priced.reduce((sum, line) => sum + line.tax, 0);
  trading.books.takings += total;
  trading.books.sales.push({
    id: result.sale.id,
    receipt: result.sale.receipt_no,
    as,
    points,
    card,
    spent,
    cash,
    credit: onCredit ? total - down : 0,
    customer,
    lines: priced,
    settled: false,
  });
}

export async function voidSale(trading: ChangingShop) {
  const sold = trading.any(
    trading.books.sales.filter(({ lines, settled }) => !settled && lines.every(({ back }) => !back)),
  );
  if (!sold) return;
  const as = trading.who('sale.void');
  await trading.call(as, 'sales.void', {
    id: sold.id,
    reason: 'Mistake',
    authorized_by: trading.people.find((p) => p.username === as)!.id,
  });
  trading.cash(as, -sold.cash);
  if (sold.credit) trading.books.owed[sold.customer!]! -= sold.credit;
  if (sold.card) sold.card.balance += sold.spent;
  if (sold.customer) trading.books.points[sold.customer]! -= sold.points;
  for (const { name, quantity, tax, total } of sold.lines) {
    trading.put(name, quantity);
    trading.books.tax -= tax;
    trading.books.takings -= total;
  }
  trading.books.sales = trading.books.sales.filter((other) => other !== sold);
}

export async function takeBack(trading: ChangingShop) {
  const sold = trading.any(
    trading.books.sales.filter(({ lines, spent }) => !spent && lines.some(({ back }) => !back)),
  );
  if (!sold) return;
  const onAccount = sold.customer !== null && trading.chance(0.5);
  const due = trading.till.value('SELECT balance_due FROM sales WHERE id = ?', sold.id);
  const as = trading.who('sale.refund', 'sale.view');
  if (as !== sold.as && as !== 'owner' && as !== 'manager') return;
  const index = sold.lines.findIndex(({ back }) => !back);
  const line = sold.lines[index]!;
  const { items } = await trading.call('owner', 'sales.get', { id: sold.id });
  const result = await trading.call(as, 'sales.refund', {
    sale_id: sold.id,
    items: [{ sale_item_id: items[index]!.id, quantity: line.quantity }],
    reason: 'No',
    refund_method_id: trading.till.methodId(onAccount ? 'credit' : 'cash'),
    authorized_by: trading.people.find((p) => p.username === as)!.id,
  });
  if (result.refund_total !== line.total)
    trading.say(`${sold.receipt} gave back ${result.refund_total}, not ${line.total}`);
  line.back = true;
  if (sold.customer) {
    const taken = trading.books.points[sold.customer]! - trading.pointsOf(sold.customer);
    trading.books.points[sold.customer]! -= taken;
    sold.points -= taken;
    if (sold.points !== 0 && sold.lines.every(({ back }) => back))
      trading.say(`${sold.receipt} left ${sold.points} points after everything came back`);
  }
  // Nobody gets money for goods that they haven't paid.
  const paidBack = onAccount ? 0 : Math.max(0, line.total - due);
  trading.cash(as, -paidBack);
  if (sold.customer) trading.books.owed[sold.customer]! -= line.total - paidBack;
  trading.put(line.name, line.quantity);
  trading.books.tax -= line.tax;
}

export async function sellCard(trading: ChangingShop) {
  const amount = trading.random.whole(300, 4000);
  const { id, code } = (await trading.call('owner', 'giftcards.issue', { amount })) as unknown as Card;
  trading.books.cards.push({ id, code, balance: amount });
}

export async function layby(trading: ChangingShop) {
  const on = trading.books.modules.layby;
  const as = trading.who('pos.use', 'sale.create', 'sale.refund', 'sale.price_override');
  const cash = trading.till.methodId('cash');
  const layby = trading.chance(0.6) ? trading.any(trading.books.laybys) : undefined;
  if (!layby) {
    const name = trading.any(Object.keys(trading.books.articles))!;
    const quantity = trading.random.whole(1, 3);
    const customer = trading.any(trading.customers)!;
    const { total } = trading.price(customer, trading.books.articles[name]!, quantity);
    const deposit = trading.random.whole(1, total - 2);
    const { id } = await trading.when(
      on,
      trading.call(as, 'layby.create', {
        lines: [await trading.lineOf(customer, name, quantity)],
        total,
        deposit,
        payment_method_id: cash,
        customer_id: customer,
      }),
    );
    trading.cash(as, deposit);
    trading.books.laybys.push({ id, name, quantity, total, paid: deposit });
    return;
  }
  const left = layby.total - layby.paid;
  if (trading.chance(0.4) && left > 1) {
    const amount = trading.random.whole(1, left - 1);
    await trading.when(on, trading.call(as, 'layby.pay', { id: layby.id, amount, payment_method_id: cash }));
    layby.paid += amount;
    trading.cash(as, amount);
    return;
  }
  if (trading.chance(0.3)) {
    await trading.when(on, trading.call(as, 'layby.cancel', { id: layby.id, reason: 'No' }));
    trading.cash(as, -layby.paid);
    trading.books.laybys = trading.books.laybys.filter((other) => other !== layby);
    return;
  }
  if (trading.books.shelves[layby.name]! < layby.quantity) return;
  const held = await trading.call(as, 'sales.resumeHeld', { id: layby.id });
  const result = await trading.call(as, 'sales.checkout', {
    lines: held.lines as Line[],
    payments: left > 0 ? [trading.till.pay('cash', left)] : [],
    held_sale_id: layby.id,
    customer_id: held.customer?.id,
  });
  if (result.kind !== 'sale') throw new Error('no sale');
  if (result.sale.total !== layby.total) trading.say(`Lay-by cost ${result.sale.total}, not ${layby.total}`);
  trading.note(result.sale.receipt_no);
  trading.cash(as, left);
  trading.put(layby.name, -layby.quantity);
  trading.books.takings += layby.total;
  trading.books.tax += result.sale.tax_total;
  trading.books.laybys = trading.books.laybys.filter((other) => other !== layby);
  trading.readPoints();
  trading.happened(`lay-by collected${on ? '' : ' while off'}`);
}

export async function job(trading: ChangingShop) {
  const on = trading.books.modules.repair;
  const as = trading.any(['owner', 'manager'])!;
  if (!(as in trading.books.drawers) || !trading.people.find((p) => p.username === as)!.works) return;
  if (!trading.may(trading.people.find((p) => p.username === as)!, 'repair.use')) return;
  const job = trading.chance(0.7) ? trading.any(trading.books.jobs) : undefined;
  if (!job) {
    const labour = trading.random.whole(1000, 9000);
    const deposit = trading.random.whole(1, 900);
    const saved = (await trading.when(
      on,
      trading.call(as, 'repair.create', {
        customer_id: trading.any(trading.customers)!,
        device_type: 'Phone',
        complaint: 'Broken',
        deposit,
        deposit_method_id: trading.till.methodId('cash'),
      }),
    )) as unknown as { id: number };
    await trading.call(as, 'repair.update', { id: saved.id, labour_charge: labour });
    trading.cash(as, deposit);
    trading.books.jobs.push({ id: saved.id, labour, deposit });
    return;
  }
  if (on) await trading.call(as, 'repair.setStatus', { id: job.id, status: 'ready' }).catch(() => {});
  const bill = await trading.when(
    on,
    trading.call(as, 'tradeWork.bill', { kind: 'repair_job', id: job.id, part: 'balance' }),
  );
  const due = job.labour - job.deposit;
  if (bill.due !== due) trading.say(`Job asks for ${bill.due}, not ${due}`);
  const result = await trading.call(as, 'sales.checkout', {
    lines: bill.lines as unknown as Line[],
    payments: [trading.till.pay('cash', due)],
    customer_id: bill.customer_id,
  });
  if (result.kind !== 'sale') throw new Error('no sale');
  trading.note(result.sale.receipt_no);
  trading.cash(as, due);
  trading.books.takings += job.labour;
  trading.books.tax += result.sale.tax_total;
  trading.books.jobs = trading.books.jobs.filter((other) => other !== job);
  trading.readPoints();
  trading.happened('job collected');
}
