/*
 * Takes purchase orders from draft through approval to delivery, then returns goods, corrects
 * prices and pays the supplier. Each function calls the shop first and changes the books
 * afterwards, so a refused call leaves the model alone. Received orders become deliveries, which
 * `sendBack` and `correctPrice` work on. `books.bills` is what the shop owes the supplier:
 * deliveries raise it, payments and credits lower it, and below zero the supplier owes the shop.
 */
import type { ChangingShop } from '../changingShop.ts';

export async function changeWorkflow(trading: ChangingShop) {
  const role = trading.any([null, 'manager', 'accountant', 'own0'])!;
  // A role that does not exist at the moment is passed over, while null goes on and turns the
  // workflow off.
  if (role && !(role in trading.roles)) return;
  const levels = [{ name: 'First', role_codes: [role ?? 'manager'], permissions: [], min_amount: 0 }];
  await trading.call('owner', 'settings.update', {
    approval_workflows: {
      purchase_order: { enabled: role !== null, min_amount: 0, distinct_approvers: true, levels },
    },
  });
  trading.workflow = role;
  withdrawOrders(trading);
}

/**
 * Without a workflow nobody is left to decide, so waiting orders become drafts again. While one is
 * set they keep waiting, under the level stored in the order.
 */
export function withdrawOrders(trading: ChangingShop) {
  if (trading.workflow) return;
  for (const order of trading.books.orders) if (order.state === 'waiting') order.state = 'draft';
}

export async function buy(trading: ChangingShop) {
  const works = trading.people.filter((one) => one.works);
  // Mostly moves an existing order one stage further; otherwise, or when there is none, a new
  // draft is made.
  const order = trading.chance(0.7) ? trading.any(trading.books.orders) : undefined;
  if (!trading.shop.app.modules().purchasing) return;
  if (!order) {
    const by = trading.any(works.filter((one) => trading.may(one, 'purchase.create')))!.username;
    const name = trading.any(trading.plainArticles())!.name;
    const quantity = trading.random.whole(1, 30);
    const cost = trading.random.whole(5, 900);
    const saved = await trading.call(by, 'purchasing.save', {
      supplier_id: trading.till.value<number>('SELECT id FROM suppliers'),
      items: [{ product_id: trading.books.articles[name]!.id, quantity, unit_cost: cost }],
    });
    trading.books.orders.push({ id: saved.id, name, quantity, cost, by, state: 'draft', level: '' });
    return;
  }
  if (order.state === 'draft') {
    const as = trading.any(works.filter((one) => trading.may(one, 'purchase.approve')))!;
    const { status } = await trading.call(as.username, 'purchasing.setStatus', {
      id: order.id,
      status: 'approved',
    });
    const level = trading.workflow;
    order.level = level ?? '';
    // Whoever approves the draft also settles the level at once if they hold its role or are
    // super_admin, but not for an order they made themselves. Otherwise it waits for somebody
    // else.
    const decides =
      as.username !== order.by && (as.roles.includes(order.level) || as.roles.includes('super_admin'));
    order.state = level && !decides ? 'waiting' : 'approved';
    const free = status === 'approved';
    if (free !== (order.state === 'approved')) trading.say(`Order is ${status} with the workflow ${level}`);
  } else if (order.state === 'waiting') {
    const as = trading.any(works)!;
    const id = trading.till.value(
      `SELECT id FROM approval_requests WHERE area = 'purchase_order' AND entity_id = ? AND status = 'pending'`,
      order.id,
    );
    // The maker of the order is barred even as super_admin, since the workflow asks for distinct
    // approvers.
    const may =
      as.username !== order.by && (as.roles.includes(order.level) || as.roles.includes('super_admin'));
    // A forbidden answer becomes false and can match `may`. Other errors become their message,
    // which equals neither true nor false and is therefore reported.
    const done = await trading.call(as.username, 'approvals.decide', { id, approve: true }).then(
      () => true,
      (error) => (error.code === 'forbidden' ? false : error.message),
    );
    if (done !== may) trading.say(`${as.username} (${as.roles}) decides for ${order.level}: ${done}`);
    if (done) order.state = 'approved';
  } else {
    const as = trading.any(works.filter((one) => trading.may(one, 'purchase.receive')))!;
    const { items } = await trading.call('owner', 'purchasing.get', { id: order.id });
    await trading.call(as.username, 'purchasing.receive', {
      purchase_order_id: order.id,
      items: [{ item_id: items[0]!.id, quantity: order.quantity }],
    });
    const { name, quantity, cost } = order;
    trading.put(name, quantity);
    trading.books.bills += quantity * cost;
    const { id: item, product_id: product } = items[0]!;
    // Keeps the ids of order, item and product, because the order leaves the list on the next line
    // and later returns and corrections need them.
    trading.books.deliveries.push({ order: order.id, item, product, name, quantity, cost, tax: 0 });
    trading.books.orders = trading.books.orders.filter((other) => other !== order);
  }
}

export async function sendBack(trading: ChangingShop) {
  const delivery = trading.any(trading.books.deliveries.filter(({ quantity }) => quantity > 0));
  if (!delivery || !trading.shop.app.modules().purchasing) return;
  const { name, order, item, product } = delivery;
  const quantity = trading.random.whole(1, delivery.quantity);
  // Some of the delivery may have been sold already, and no more can go back than is on the shelf.
  if (quantity > trading.books.shelves[name]!) return;
  await trading.call('owner', 'purchasing.returnToSupplier', {
    supplier_id: trading.till.value<number>('SELECT id FROM suppliers'),
    purchase_order_id: order,
    reason: 'Crushed',
    items: [{ product_id: product, purchase_order_item_id: item, quantity, unit_cost: null as never }],
  });
  // Lowers what is left of the delivery, so later returns and price corrections cover only the
  // goods still kept.
  delivery.quantity -= quantity;
  trading.put(name, -quantity);
  bill(trading, -quantity * delivery.cost, delivery.tax);
}

/** What a supplier bills or credits. Its tax comes off what the shop owes of its own. */
function bill({ books }: ChangingShop, net: number, rate: number) {
  // Rounds the size and puts the sign back, so a credit mirrors its bill. At 7.5 percent, 20 gives
  // 2 and -20 gives -2, whereas Math.round(-1.5) would give -1.
  const tax = Math.sign(net) * Math.round((Math.abs(net) * rate) / 100 + 1e-9);
  books.bills += net + tax;
  books.tax -= tax;
}

export async function correctPrice(trading: ChangingShop) {
  const delivery = trading.any(trading.books.deliveries.filter(({ quantity }) => quantity > 0));
  if (!delivery || !trading.shop.app.modules().purchasing) return;
  const unit_cost = trading.random.whole(5, 900);
  const tax = trading.chance(0.5) ? delivery.tax : trading.random.pick([0, 7.5, 20]);
  if (unit_cost === delivery.cost) return;
  await trading.call('owner', 'purchasing.correctPrices', {
    purchase_order_id: delivery.order,
    reason: 'Credit note',
    items: [{ item_id: delivery.item, unit_cost, tax_rate: tax }],
  });
  const { quantity, cost } = delivery;
  // With the same rate only the difference is billed: 10 pieces from 100 down to 90 at 7.5 percent
  // give -100 net and -8 tax. With a new rate the old amount is credited in full and the new one
  // billed, each rounded by itself.
  if (tax === delivery.tax) bill(trading, quantity * (unit_cost - cost), tax);
  else {
    bill(trading, -quantity * cost, delivery.tax);
    bill(trading, quantity * unit_cost, tax);
  }
  delivery.cost = unit_cost;
  delivery.tax = tax;
}

export async function paySupplier(trading: ChangingShop) {
  const { books } = trading;
  const refund = books.bills < 0;
  // A refund stops at what the supplier owes. A payment may go up to 500 beyond the bills, which
  // makes them negative and allows refunds later.
  const amount = trading.random.whole(1, refund ? -books.bills : books.bills + 500);
  // A discount on taxed goods has some of the tax in it.
  const isTaxed = books.deliveries.some(({ tax }) => tax > 0);
  const discount = refund || isTaxed || trading.chance(0.7) ? 0 : Math.floor(amount / 50);
  const withholding_rate = !refund && trading.chance(0.3) ? 5 : 0;
  const from_drawer = 'owner' in books.drawers && trading.chance(0.5);
  const { payments } = await trading.when(
    books.modules.suppliers,
    trading.call('owner', 'suppliers.pay', {
      supplier_id: trading.till.value<number>('SELECT id FROM suppliers'),
      payment_method_id: trading.till.methodId(from_drawer ? 'cash' : 'transfer'),
      ...{ amount, discount, withholding_rate, from_drawer, refund },
    }),
  );
  const settled = refund ? -amount : amount;
  // Withholding applies after the discount. Paying 1000 with 20 off and 5 percent withheld keeps
  // back 49, so 931 leaves the drawer while the bills fall by 1000.
  const withheld = Math.round(((amount - discount) * withholding_rate) / 100 + 1e-9);
  const cash = from_drawer ? settled - discount - withheld : 0;
  books.bills -= settled;
  // For a refund `cash` is negative, so the drawer gains the amount.
  trading.cash('owner', -cash);
  // The answer holds several payments, and the highest id is taken as the one just made.
  const id = Math.max(...payments.map((payment) => payment.id));
  books.paidToSupplier.push({ id, customer: 0, amount: settled, cash });
}

export async function voidSupplierPayment(trading: ChangingShop) {
  const paid = trading.any(trading.books.paidToSupplier);
  if (!paid || !('owner' in trading.books.drawers)) return;
  await trading.when(
    trading.books.modules.suppliers,
    trading.call('owner', 'suppliers.voidPayment', { id: paid.id }),
  );
  trading.books.bills += paid.amount;
  // A drawer that was counted since has it back itself.
  const drawer = trading.till.value<string>(
    `SELECT s.status FROM cash_movements m JOIN cash_shifts s ON s.id = m.shift_id
     WHERE m.reference_type = 'supplier_payment' AND m.reference_id = ?`,
    paid.id,
  );
  // A payment that did not use the drawer has a `cash` of 0, so it changes nothing here.
  if (drawer === 'open') trading.cash('owner', paid.cash);
  trading.books.paidToSupplier = trading.books.paidToSupplier.filter((other) => other !== paid);
}
