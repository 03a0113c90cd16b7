/*
 * Checks how answers to custom fields are saved with a category and read back. Each test opens its
 * own shop, puts field definitions straight into the table with addField, saves through the
 * categories.save channel as owner or manager, and mostly reads the result with answersOf. Row ids
 * matter: the shop starts without categories, so the first one saved is 1 and the next is 2.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type { CustomFieldConfig } from '../../../shared/customFields/definition.ts';
import type { CustomFieldType } from '../../../shared/customFields/types.ts';
import { insertRow } from '../../db/rows.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { valuesFor } from './answers.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

type Extra = { config?: CustomFieldConfig; editable?: string[]; visible?: string[]; active?: boolean };

/**
 * Goes past the checks of saveDefinition, so a test can set up a field exactly as it needs it. The
 * label is the key in capitals, which is why messages below say SHELF or PHONE. The options a and
 * b are there for any type but matter only to choices.
 */
function addField(key: string, type: CustomFieldType = 'text', extra: Extra = {}): void {
  insertRow(shop.ctx(), 'custom_field_definitions', {
    module: 'categories',
    field_key: key,
    label: key.toUpperCase(),
    field_type: type,
    config_json: JSON.stringify(extra.config ?? {}),
    options_json: '[{"value":"a","label":"A"},{"value":"b","label":"B"}]',
    editable_roles_json: JSON.stringify(extra.editable ?? []),
    visible_roles_json: JSON.stringify(extra.visible ?? []),
    is_active: extra.active ?? true,
  });
}

type Category = { id?: number; custom_fields?: Record<string, unknown> };
/**
 * Without an id this makes a category, with one it changes that category. The name can be left out
 * because Tea fills in.
 */
const save = (category: Category, as: 'owner' | 'manager' = 'owner') =>
  shop.call('categories.save', { name: 'Tea', ...category }, { as });

function answersOf(id = 1) {
  const { uuid } = shop.db.prepare<{ uuid: string }>('SELECT uuid FROM categories WHERE id = ?').get(id)!;
  return valuesFor(shop.ctx(), 'categories', uuid);
}

describe('the answers of a record', () => {
  it('are saved, changed one by one and removed with it', async () => {
    addField('shelf');
    addField('tags', 'multiselect');
    addField('organic', 'toggle');
    await save({ custom_fields: { shelf: ' 4b ', tags: ['b', 'a'], organic: false } });
    // The text is trimmed, the tags come back in the order of the options and not as sent, and
    // false counts as an answer.
    expect(answersOf()).toEqual({ shelf: '4b', tags: ['a', 'b'], organic: false });

    const row = () => shop.db.prepare('SELECT id, uuid FROM custom_field_values ORDER BY id').get();
    const before = row();
    // An empty text takes the answer away, while the tags and the toggle, which were not sent,
    // stay.
    await save({ id: 1, custom_fields: { shelf: '' } });
    expect(answersOf()).toEqual({ tags: ['a', 'b'], organic: false });
    await save({ id: 1, custom_fields: { shelf: '5' } });
    // Answering again after clearing uses the same row, with the same id and uuid, instead of
    // adding a second one.
    expect([answersOf().shelf, row()]).toEqual(['5', before]);
  });

  it('stand or fall with the record', async () => {
    // Plain objects inherit a property of this name, so a lookup that does not look at own keys
    // would find something that is no field.
    addField('constructor', 'integer');
    await expect(save({ custom_fields: { constructor: 'many' } })).rejects.toMatchObject({
      code: 'validation',
      message: 'CONSTRUCTOR: Enter a number',
      details: { custom_fields: { constructor: 'Enter a number' } },
    });
    await expect(save({ custom_fields: { to_string: 'x' } })).rejects.toThrow('no custom field “to_string”');
    // Neither refused save left a category behind: record and answers are written together or not
    // at all.
    expect(await shop.call('categories.list')).toEqual([]);
  });

  it('to a field that was deleted meanwhile are ignored', async () => {
    const field = { module: 'categories', label: 'Shelf', field_type: 'text' } as const;
    const { uuid } = await shop.call('customFields.saveDefinition', field);
    await shop.call('customFields.deleteDefinition', { uuid });
    await save({ custom_fields: { shelf: '4b' } });
    expect(answersOf()).toEqual({});
  });

  it('begin with the defaults, in new records only and only where nothing was sent', async () => {
    addField('shelf', 'text', { config: { default_value: 'top' } });
    await save({ custom_fields: {} });
    await save({ custom_fields: { shelf: '' } });
    await save({ id: 2, custom_fields: {} });
    // Record 1 sent nothing for the shelf and got the default. Record 2 sent an empty text, which
    // counts as sent, and its later update did not bring the default in either.
    expect([answersOf(1), answersOf(2)]).toEqual([{ shelf: 'top' }, {}]);
  });

  it('must be given where the field requires one, in updates too', async () => {
    // The record exists before the fields do, so it starts without the answers they require.
    await save({});
    addField('shelf', 'text', { config: { required: true } });
    addField('checked', 'checkbox', { config: { required: true } });
    addField('organic', 'toggle', { config: { required: true } });
    addField('phone', 'phone');
    const refused = (custom_fields: Record<string, unknown>) =>
      save({ id: 1, custom_fields }).then(
        () => 'saved',
        (error: Error) => error.message,
      );
    // A toggle that is off satisfies the requirement; a checkbox has to be ticked.
    expect(await refused({ organic: false })).toBe('Fill in “SHELF”, “CHECKED” before saving');
    expect(await refused({ organic: true, checked: true, phone: '12' })).toBe(
      'PHONE: Enter a phone number: digits, spaces, + and brackets (and 1 more)',
    );
    expect(await refused({ organic: false, checked: true, shelf: 1 })).toBe('saved');
    // The answers stored by the save before satisfy the requirement, so an update need not send
    // them again.
    expect(await refused({})).toBe('saved');
    await save({ id: 1 });
  });

  it('can be changed by nobody whom the field leaves out', async () => {
    addField('margin', 'text', { editable: ['accountant'], config: { required: true } });
    addField('secret', 'text', { visible: ['accountant'] });
    addField('old', 'text', { active: false });
    await save({ custom_fields: { margin: '10', secret: 'x', old: 'gone' } });
    // The answer to the inactive field does not come back, and its being sent did not stop the
    // save.
    expect(answersOf()).toEqual({ margin: '10', secret: 'x' });

    // Sending back the value already stored is no change, so a form may return what it was given.
    await save({ id: 1, custom_fields: { margin: '10' } }, 'manager');
    const forbidden = { code: 'forbidden' };
    await expect(save({ id: 1, custom_fields: { margin: '90' } }, 'manager')).rejects.toMatchObject(
      forbidden,
    );
    await expect(save({ id: 1, custom_fields: { secret: null } }, 'manager')).rejects.toMatchObject(
      forbidden,
    );
    // The manager cannot edit the required margin, so its absence does not stop a new record.
    await save({ custom_fields: {} }, 'manager');
    expect(answersOf()).toEqual({ margin: '10', secret: 'x' });
  });
});
