/*
 * Runs the menu options of a restaurant through the shop's channels and through the two service
 * functions that a sale line needs. The first half saves groups and checks what is refused, what
 * an edit keeps and what reaches the sync queue and the till's menu. The second half turns the
 * modifiers sent with a line into priced lines, which then go on to costing and to stock. Both
 * halves build their groups by overriding fields of one sample group, against a new shop and
 * burger for each test.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { stockLevel } from '../../inventory/movements.ts';
import { depleteIngredients, ingredientCost } from './ingredients.ts';
import { resolveModifiers } from './lineModifiers.ts';

let shop: Shop;
let burger: { id: number; name: string };
beforeEach(async () => {
  shop = openShop({ type: 'restaurant' });
  burger = await product('Burger');
});
afterEach(() => shop.close());

type Group = ChannelInput<'restaurant.saveModifierGroup'>;
/**
 * `more` is spread last, so an `id` in it turns the call into an edit of that product, with the
 * sample prices sent again.
 */
const product = (name: string, more = {}) =>
  shop.call('products.save', { name, cost_price: 300, selling_price: 900, ...more });
/**
 * Two options can be chosen, as Mustard is off. With one of them free, choosing both charges 300
 * for Aioli and nothing for Ketchup, the cheaper one.
 */
const sauces: Group = {
  name: 'Sauces',
  max_select: 2,
  free_quantity: 1,
  options: [
    { name: 'Aioli', price: 300 },
    { name: 'Ketchup', price: 200 },
    { name: 'Mustard', price: 200, is_active: false },
  ],
};
/**
 * The channel answers every group, so the saved one is picked out by its name. Two groups of the
 * same name in one test would make this return the first.
 */
const save = async (input: Partial<Group> = {}) => {
  const groups = await shop.call('restaurant.saveModifierGroup', { ...sauces, ...input });
  return groups.find((group) => group.name === (input.name ?? 'Sauces'))!;
};
/**
 * Gives the key of the refusal, or 'saved', so that a save that unexpectedly passes shows up as a
 * plain mismatch.
 */
const refusal = (input: Partial<Group>) =>
  save(input).then(
    () => 'saved',
    (refused) => refused.key,
  );
const extra = { name: 'Extra', price: 0 };

describe('a group of menu options', () => {
  // Each row spoils the sample group in one respect. With `min_select` 3 and `max_select` 0 the
  // complaint is about too few options, not about the limits: a maximum of 0 is not taken as below
  // the minimum, and only two of the three sauces are active. The row with ingredient 1 needs that
  // product to exist, or the missing quantity would not be what is refused.
  it.each<[string, Partial<Group>]>([
    ['errors.modifiers.give_group_name', { name: ' ' }],
    ['errors.modifiers.add_least_one_option_group', { options: [{ name: ' ', price: 1 }] }],
    ['errors.modifiers.o_name_group_twice', { options: [extra, { name: 'EXTRA ', price: 0 }] }],
    ['errors.modifiers.price_o_name_not_valid', { options: [{ name: 'Extra', price: -1 }] }],
    [
      'errors.modifiers.ingredient_o_name_not_catalogue',
      { options: [{ ...extra, ingredient_product_id: 999 }] },
    ],
    [
      'errors.modifiers.say_how_much_ingredient_o_name',
      { options: [{ ...extra, ingredient_product_id: 1 }] },
    ],
    ['business.modifiers.problem.min_over_max', { min_select: 2, max_select: 1 }],
    ['business.modifiers.problem.too_few_options', { min_select: 3, max_select: 0 }],
    [
      'errors.modifiers.only_max_select_ticked_start',
      { max_select: 1, options: sauces.options.map((option) => ({ ...option, is_default: true })) },
    ],
    ['errors.missing.modifier_group', { id: 999 }],
    ['errors.missing.product', { product_ids: [999] }],
  ])('is refused with %s', async (key, input) => {
    expect(await refusal(input)).toBe(key);
    // A refusal must leave nothing behind, not even a group without options.
    expect(await shop.call('restaurant.modifierGroups')).toEqual([]);
  });

  it('uses up no product that is sold by serial number', async () => {
    await shop.call('settings.update', { extra_business_types: ['retail'], modules: { serials: true } });
    const { id } = await product('Power bank', { track_serials: true });
    const uses = { ingredient_product_id: id, ingredient_quantity: 1 };
    expect(await refusal({ options: [{ ...extra, ...uses }] })).toBe(
      'errors.modifiers.ingredient_has_serials',
    );
  });

  it('keeps its ingredient from serial numbers, variants and a recipe, which it could not choose by', async () => {
    await shop.call('settings.update', { extra_business_types: ['retail'], modules: { serials: true } });
    const { id } = await product('Power bank');
    const uses = { ingredient_product_id: id, ingredient_quantity: 1 };
    await save({ options: [{ ...extra, ...uses }] });
    const refused = {
      key: 'errors.catalog.ingredient_of_option',
      params: { name: 'Power bank', option: 'Extra' },
    };
    await expect(product('Power bank', { id, track_serials: true })).rejects.toMatchObject(refused);
    await expect(product('Power bank', { id, product_type: 'bundle' })).rejects.toMatchObject(refused);
    const variant = { product_id: id, name: 'Red' };
    await expect(shop.call('products.saveVariant', variant)).rejects.toMatchObject(refused);
    // Renaming still works, so it was the fields above that were refused and not any edit of an
    // ingredient. The 0 shows that the refused edits wrote nothing.
    expect(await product('Bank', { id })).toMatchObject({ track_serials: 0 });
  });

  it('keeps the ids of the options that come back, and its products unless it names others', async () => {
    const other = await save({ name: 'Bread' });
    const made = await save({ product_ids: [burger.id] });
    const [aioli, ketchup] = made.options;
    // The first id is the group's own and must survive the new name. The second belongs to the
    // Bread group, so here it has to come out as a new option at place 2.
    const options = [
      { id: ketchup!.id, name: 'Catsup', price: 200 },
      { id: other.options[0]!.id, name: 'Relish', price: 100 },
    ];
    const edited = await save({ id: made.id, options });
    expect(edited.options.map(({ id, name, sort_order }) => [id === ketchup!.id, name, sort_order])).toEqual([
      [true, 'Catsup', 1],
      [false, 'Relish', 2],
    ]);
    expect(edited.options.map(({ id }) => id)).not.toContain(aioli!.id);
    // An edit without `product_ids` leaves the links alone, while the empty list on the next line
    // removes them all.
    expect(edited.product_ids).toEqual([burger.id]);
    expect((await save({ id: made.id, product_ids: [] })).product_ids).toEqual([]);
  });

  it('travels inside the products that ask it, in their order', async () => {
    const ids = [(await save({ name: 'A' })).id, (await save({ name: 'B' })).id];
    // Saving the groups and the burger may have queued rows already. Emptying the queue makes the
    // first products row below one that the following calls caused.
    shop.db.exec('DELETE FROM sync_queue');
    const [a, b] = ids as [number, number];
    // `b` is named twice on purpose: its first place counts and the repeat is dropped, which
    // leaves B, A.
    const groups = { product_id: burger.id, group_ids: [b, a, b] };
    const asked = await shop.call('restaurant.setProductModifierGroups', groups);
    expect(asked.map((group) => group.name)).toEqual(['B', 'A']);
    const sent = () =>
      shop.db.prepare<{ payload_json: string }>(
        `SELECT payload_json FROM sync_queue WHERE entity = 'products'`,
      );
    expect(JSON.parse(sent().get()!.payload_json).modifier_groups).toHaveLength(2);

    await shop.call('restaurant.saveModifierGroupOrder', { ids: [b, a] });
    expect((await shop.call('restaurant.modifierGroups')).map((group) => group.name)).toEqual(['B', 'A']);
    await shop.call('restaurant.deleteModifierGroup', { id: b });
    // Deleting a group must also reach the products that ask it, so the queued burger now carries
    // one group instead of two.
    expect(JSON.parse(sent().get()!.payload_json).modifier_groups).toHaveLength(1);
    // A group whose options are all off has nothing to offer. It must vanish from the menu's
    // groups and from the burger's list of ids as well, or the till would hold an id without a
    // group.
    const off = sauces.options.map((option) => ({ ...option, is_active: false }));
    await save({ name: 'Off', options: off, product_ids: [burger.id] });
    const menu = await shop.call('restaurant.modifierMenu', {}, { as: 'cashier' });
    expect(menu.groups.map((group) => group.name)).toEqual(['A']);
    expect(menu.products).toEqual({ [burger.id]: [a] });
  });
});

describe('the modifiers of a line', () => {
  const resolve = (sent: Parameters<typeof resolveModifiers>[2], enforce = true) =>
    resolveModifiers(shop.ctx(), burger, sent, { enforce });

  it('are what the menu offers, at its prices; the cheapest are free', async () => {
    const group = await save({ product_ids: [burger.id], min_select: 1 });
    const [aioli, , mustard] = group.options;
    // The names differ from the menu in case and spaces, and the prices sent are wrong. An option
    // is found by its id or its tidied name, and takes its name and price from the menu. The note
    // without a price matches no option, is kept at 0, comes last and does not count towards the
    // maximum of 2.
    const lines = resolve([
      { name: 'no onions ' },
      { name: ' KETCHUP', price: 1 },
      { name: 'x', price: 1, option_id: aioli!.id },
    ]);
    expect(lines.map(({ name, price }) => [name, price])).toEqual([
      ['Aioli', 300],
      ['Ketchup', 0],
      ['no onions', 0],
    ]);
    // Gives the number of lines, or the last part of the refusal's key.
    const key = (...sent: Parameters<typeof resolve>) => {
      try {
        return resolve(...sent).length;
      } catch (refused) {
        return (refused as { key: string }).key.split('.').at(-1);
      }
    };
    expect(key([{ name: 'Mustard', option_id: mustard!.id }])).toBe('product_name_m_name_no_longer');
    // Unlike 'no onions' above, this unknown name comes with a price, so it is refused instead of
    // being kept as a note.
    expect(key([{ name: 'Gold leaf', price: 5 }])).toBe('product_name_m_name_not_offered');
    expect(key([])).toBe('product_name_problem');
    // Without `enforce` the minimum of 1 is waived, but the same option sent twice is still a
    // problem.
    expect(key([], false)).toBe(0);
    expect(key([{ name: 'Aioli' }, { name: 'aioli' }], false)).toBe('product_name_problem');
  });

  it('cost and use up their ingredients', async () => {
    const units = await shop.call('units.save', { name: 'Sack' });
    const unit = (name: string) => units.find((known) => known.name === name)!.id;
    const cheese = await product('Cheese', { unit_id: unit('Sack'), opening_stock: 2, cost_price: 1000 });
    const salt = await product('Salt', { track_stock: false, cost_price: 100 });
    // Stock and cost are counted in sacks, and a gram is 0.001 of one. The 500 grams of the option
    // are therefore stored as 0.5, beside the 500 as entered.
    await shop.call('productUnits.save', {
      product_id: cheese.id,
      units: [{ unit_id: unit('Gram'), factor: 0.001 }],
      allow_decimals: true,
    });
    const uses = {
      ingredient_product_id: cheese.id,
      ingredient_quantity: 500,
      ingredient_unit_id: unit('Gram'),
    };
    const group = await save({
      product_ids: [burger.id],
      options: [
        { name: 'Cheese', price: 100, ...uses },
        { name: 'Salt', price: 0, ingredient_product_id: salt.id, ingredient_quantity: 1 },
      ],
    });
    expect(group.options[0]).toMatchObject({ ingredient_quantity: 0.5, ingredient_quantity_in_unit: 500 });

    const ctx = shop.ctx();
    const modifiers = resolve([{ name: 'cheese' }, { name: 'salt' }]);
    // Half a sack at 1000 is 500, and one salt adds 100. Salt costs money although its stock is
    // not tracked.
    expect(ingredientCost(ctx, modifiers)).toBe(600);
    const held = () => stockLevel(ctx, cheese.id, shop.warehouseId);
    const sale = { id: 1, receiptNo: 'R-1', warehouseId: shop.warehouseId, allowNegative: false };
    // Three burgers take 3 × 0.5 = 1.5 of the 2 sacks. Two more would need 1 where 0.5 is left,
    // and `allowNegative` is off, so the last call throws.
    depleteIngredients(ctx, { name: 'Burger', quantity: 3, modifiers }, sale);
    expect(held()).toBe(0.5);
    expect(() => depleteIngredients(ctx, { name: 'Burger', quantity: 2, modifiers }, sale)).toThrow();
  });
});
