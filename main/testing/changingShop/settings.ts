/*
 * Changes prices, promotions, tax rates and shop settings between sales, so that later steps have
 * to cope with them. The owner makes the calls, and whatever affects a later price is then copied
 * to the books, from which the selling steps work out what they expect. changeRate can go on to
 * chargeOnUntaxed, which gives articles without a tax the rate just saved.
 */
import type { ChangingShop } from '../changingShop.ts';
import { TOGGLED } from './records.ts';

export async function changeGroupPrice(trading: ChangingShop) {
  const article = trading.any(trading.plainArticles())!;
  const price = trading.chance(0.3) ? null : trading.random.whole(40, 2500);
  await trading.call('owner', 'customerGroups.setPrices', {
    product_id: article.id,
    prices: [{ group_id: trading.group, price }],
  });
  // The shop is sent null to have no group price, and the books keep 0 for that.
  article.groupPrice = price ?? 0;
}

/** Begins a promotion, or ends it. */
export async function changeOffer(trading: ChangingShop) {
  const article = trading.any(Object.values(trading.books.articles))!;
  // An article with an offer loses it, and one without gets 1 to 40 per cent.
  const offer = article.offer ? 0 : trading.random.whole(1, 40);
  const name = `Offer: ${article.name}`;
  // The name is built from the article, so a later change finds the same promotion again. The
  // first time there is no id.
  const id = trading.till.value<number | undefined>('SELECT id FROM promotions WHERE name = ?', name);
  // Ending an offer sends 1 instead of a percentage of 0. It is is_active that ends it.
  const percentage = { kind: 'percentage', value: offer || 1, product_id: article.id } as const;
  await trading.when(
    trading.books.modules.promotions,
    trading.call('owner', 'promotions.save', { id, name, ...percentage, is_active: offer > 0 }),
  );
  article.offer = offer;
}

export async function changeRate(trading: ChangingShop) {
  const name = trading.any(Object.keys(trading.books.rates))!;
  const rate = trading.random.pick([0, 5, 7.5, 10, 19, 20.6]);
  const id = trading.till.value('SELECT id FROM tax_rates WHERE name = ?', name);
  await trading.call('owner', 'settings.saveTaxRate', { id, name, rate });
  // Articles refer to their rate by name, so this one entry changes the tax of all that use it.
  trading.books.rates[name] = rate;
  if (trading.chance(0.3)) await chargeOnUntaxed(trading, { id, name, rate });
}

/** The shop registers for this tax. The price of work stays as it was agreed, so the default is taken back. */
async function chargeOnUntaxed(trading: ChangingShop, tax: { id: number; name: string; rate: number }) {
  // The order matters: the tax has to be the default while setDefaultTax runs, and "No Tax"
  // becomes the default again only afterwards. Its id is looked up first because saving it needs
  // one.
  const id = trading.till.value(`SELECT id FROM tax_rates WHERE name = 'No Tax'`);
  await trading.call('owner', 'settings.saveTaxRate', { ...tax, is_default: true });
  await trading.call('owner', 'products.setDefaultTax');
  await trading.call('owner', 'settings.saveTaxRate', { id, name: 'No Tax', rate: 0, is_default: true });
  // Articles that already have a rate keep it. The others also take over whether prices include
  // tax from the shop's present setting.
  for (const article of Object.values(trading.books.articles))
    if (!article.rate) Object.assign(article, { rate: tax.name, inclusive: trading.books.inclusive });
}

export async function changeArticle(trading: ChangingShop) {
  const article = trading.any(trading.plainArticles())!;
  // A copy, so the article in the books keeps its old price and tax if the save fails. It is
  // replaced only after the call.
  const changed = {
    ...article,
    price: trading.random.whole(50, 3000),
    rate: trading.any([null, 'VAT', 'Low'])!,
    inclusive: trading.chance(0.5),
  };
  await trading.call('owner', 'products.save', {
    id: article.id,
    name: article.name,
    selling_price: changed.price,
    cost_price: 20,
    tax_rate_id: changed.rate
      ? trading.till.value('SELECT id FROM tax_rates WHERE name = ?', changed.rate)
      : null,
    tax_inclusive: changed.inclusive,
  } as never);
  trading.books.articles[article.name] = changed;
}

export async function changeSettings(trading: ChangingShop) {
  // Modules take three of the ten places, so they are switched more often than anything else is
  // changed.
  const what = trading.random.pick([
    'inclusive',
    'module',
    'module',
    'module',
    'numbering',
    'timezone',
    'language',
    'type',
    'loyalty',
    'new goods',
  ] as const);
  trading.log.push(what);
  if (what === 'inclusive') {
    trading.books.inclusive = !trading.books.inclusive;
    await trading.call('owner', 'settings.update', { tax_inclusive_pricing: trading.books.inclusive });
  } else if (what === 'module') {
    const key = trading.random.pick([...TOGGLED]);
    const on = !trading.books.modules[key];
    await trading.call('owner', 'settings.update', { modules: { [key]: on } });
    trading.readModules();
  } else if (what === 'numbering') {
    // The keys come from the shop's own list, so only a numbering that exists is changed.
    const key = trading.any((await trading.call('owner', 'settings.listNumbering')).map((row) => row.key))!;
    await trading.call('owner', 'settings.saveNumbering', {
      key,
      prefix: trading.random.pick(['', 'A', 'RCP', 'X-']),
      padding: trading.random.whole(1, 7),
      yearly: trading.chance(0.5),
    });
  } else if (what === 'timezone') {
    await trading.call('owner', 'settings.update', {
      timezone: trading.random.pick(['', 'Africa/Lagos', 'America/Los_Angeles', 'Asia/Kolkata']),
    });
  } else if (what === 'language') {
    await trading.call('owner', 'settings.update', {
      currency_symbol: trading.random.pick(['$', 'USD']),
      locale: trading.random.pick(['en', 'de', 'ar-EG']),
      language: trading.random.pick(['en', 'fr', 'ar']),
    });
  } else if (what === 'type') {
    const type = trading.random.pick([
      'retail',
      'restaurant',
      'pharmacy',
      'repair',
      'grocery',
      'tailoring',
    ] as const);
    const how = trading.random.pick(['business.setType', 'business.addType', 'business.removeType'] as const);
    // The shop may refuse with main_business_type, which is an accepted answer here. Any other
    // error ends the step.
    await trading.call('owner', how, { business_type: type }).catch((error) => {
      if (error.code !== 'main_business_type') throw error;
    });
    trading.log.push(`${how} ${type}`);
    trading.readModules();
  } else if (what === 'loyalty') {
    await trading.call('owner', 'settings.update', {
      loyalty: { enabled: trading.chance(0.5), points_per_currency_unit: trading.random.whole(0, 3) },
    });
  } else if (Object.keys(trading.books.articles).length < 8) {
    // The log grew by one entry above, so its length gives the new article a name that earlier
    // ones don't have. With eight articles or more, "new goods" does nothing.
    await trading.addArticle(`New ${trading.log.length}`, trading.random.whole(100, 900), 'VAT', undefined);
  }
}
