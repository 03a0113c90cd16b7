/*
 * Runs custom field definitions, uploaded documents and merging through a test shop, mostly by way
 * of the same channels that the program uses. The helpers saveField and answer make a field and a
 * category that answers it; most tests then change, delete, purge or copy and look at what is left
 * in the answers and in the uploads folder. Two tests open a pair of synced shops, where settle
 * has to run before one computer can see what the other did.
 */
import { readdirSync } from 'node:fs';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { valuesFor } from './answers.ts';
import { exportColumns } from './exportColumns.ts';
import { copyMissingValues, purgeRecord } from './lifecycle.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

type Field = ChannelInput<'customFields.saveDefinition'>;

/**
 * With a uuid among the extra properties this changes that field, without one it makes a new one.
 */
const saveField = (label: string, field: Partial<Field> = {}) =>
  shop.call('customFields.saveDefinition', { module: 'categories', label, field_type: 'text', ...field });

/** Saves a category with answers and returns the key that these are kept under. */
async function answer(custom_fields: Record<string, unknown>): Promise<string> {
  // The channel returns the whole list, so the random name is what finds the new category in it.
  const name = `Category ${Math.random()}`;
  const list = await shop.call('categories.save', { name, custom_fields });
  return list.find((category) => category.name === name)!.uuid!;
}

const choices = (...labels: string[]) => labels.map((label) => ({ label }));

describe('a field', () => {
  it('gets its key from its label, and every label without Latin letters a key of its own', async () => {
    const keys = [];
    // Saved one after another on purpose, because each key depends on the keys already taken.
    for (const label of ['Déjà vu', 'लेबल', '备注', 'ملاحظة']) keys.push((await saveField(label)).field_key);
    // Accents are dropped from Latin letters. A label that leaves nothing falls back to field, and
    // the next ones count on from 2.
    expect(keys).toEqual(['deja_vu', 'field', 'field_2', 'field_3']);
    await expect(saveField('Other', { field_key: 'field_2' })).rejects.toThrow('already stored as “field_2”');
    // Case makes no difference here, accented letters included.
    await expect(saveField('DÉJÀ VU')).rejects.toThrow('already a field called Déjà vu on categories');
  });

  it('is one field on every device, and comes back when it is made again', async () => {
    const first = await saveField('Shelf');
    // A second shop with no link to the first. Equal uuids show that the uuid follows from the
    // field itself and is not random.
    const other = openShop();
    const there = await other.call('customFields.saveDefinition', {
      module: 'categories',
      label: 'Shelf',
      field_type: 'text',
    });
    other.close();
    expect(there.uuid).toBe(first.uuid);
    await shop.call('customFields.deleteDefinition', { uuid: first.uuid });
    // The deleted field is revived under its old uuid.
    expect((await saveField('Shelf')).uuid).toBe(first.uuid);
  });

  it('with a label that makes no key of its own stays apart from another computer’s, and both can be answered', async () => {
    const business = await openSyncedShops(2);
    try {
      const labels = ['لون', 'حجم'];
      const [first] = business.shops as [Shop, Shop];
      // Both computers define and answer their field before the first settle, so neither knows of
      // the other's when it picks a key.
      for (const [index, computer] of business.shops.entries()) {
        const field = { module: 'categories', label: labels[index]!, field_type: 'text' } as const;
        const { field_key } = await computer.call('customFields.saveDefinition', field);
        await computer.call('categories.save', {
          name: `Category ${index}`,
          custom_fields: { [field_key]: 'x' },
        });
      }
      await business.settle();
      const forms = await Promise.all(
        business.shops.map((computer) => computer.call('customFields.form', { module: 'categories' })),
      );
      const keys = forms.map((fields) =>
        Object.fromEntries(fields.map((field) => [field.label, field.field_key])),
      );
      // Both computers have to agree on which label has which key, not merely have the same two
      // keys.
      expect(keys[0]).toEqual(keys[1]);
      expect(Object.keys(keys[0]!).sort()).toEqual(labels.toSorted());
      const [one, other] = labels.map((label) => keys[0]![label]!) as [string, string];
      // One field keeps the plain key and the other gets a suffix of four hexadecimal digits.
      // Which one is which is left open, so the keys are sorted.
      expect([one, other].sort()).toEqual(['field', expect.stringMatching(/^field_[0-9a-f]{4}$/)]);

      const name = 'Both';
      await first.call('categories.save', { name, custom_fields: { [one]: 'red', [other]: 'XL' } });
      const { uuid } = (await first.call('categories.list')).find((category) => category.name === name)!;
      // Answers under the two keys stay apart after the clash is settled.
      expect(valuesFor(first.ctx(), 'categories', uuid)).toEqual({ [one]: 'red', [other]: 'XL' });
    } finally {
      await business.close();
    }
  });

  it('limited to roles that were deleted can be changed, and nobody more sees it', async () => {
    const role = (code: string) => shop.call('roles.save', { code, name: code, permissions: [] });
    for (const code of ['night', 'day']) await role(code);
    const { uuid } = await saveField('Shelf', {
      visible_roles: ['night', 'day'],
      editable_roles: ['night'],
    });
    // Marks the role as deleted directly in the table, so the field still names it.
    const remove = (code: string) =>
      shop.db.prepare(`UPDATE roles SET deleted_at = 'now' WHERE code = ?`).run(code);
    remove('night');
    const rack = await saveField('Rack', {
      uuid,
      visible_roles: ['night', 'day'],
      editable_roles: ['night'],
    });
    // Night drops out of the visible roles because day is left. It stays among the editable roles,
    // where it is the last one and an empty list would open the field to everybody.
    expect(rack).toMatchObject({ visible_roles: ['day'], editable_roles: ['night'] });
    remove('day');
    // Now day is deleted too, but as the last role it stays.
    expect((await saveField('Bay', { uuid, visible_roles: ['day'] })).visible_roles).toEqual(['day']);
  });

  it('never takes the place of a live field that once had its key', async () => {
    const renamed = await saveField('Shelf');
    // The rename frees the key shelf, but the field keeps the uuid it got under that key.
    await saveField('Rack', { uuid: renamed.uuid, field_key: 'rack' });
    const fresh = await saveField('Shelf');
    // A new Shelf would normally get the uuid that the renamed field still holds, as the test
    // above on revived fields shows. It has to get another one, or it would overwrite Rack.
    expect(fresh.uuid).not.toBe(renamed.uuid);
    const fields = await shop.call('customFields.definitions', { module: 'categories' });
    expect(fields.map((field) => field.field_key)).toEqual(['rack', 'shelf']);
  });

  it('changes only in ways that leave its answers whole', async () => {
    const tags = await saveField('Tags', {
      field_type: 'multiselect',
      options: choices('Red', 'Dark red', 'Blue'),
    });
    // One record now uses dark_red, and this is what the refusals below depend on.
    await answer({ tags: ['dark_red'] });
    // Picks options by position, so 0 and 2 are Red and Blue, without the chosen Dark red.
    const options = (...kept: number[]) => kept.map((at) => tags.options[at]!);
    const change = (field: Partial<Field>) =>
      saveField('Tags', { uuid: tags.uuid, field_type: 'multiselect', options: tags.options, ...field });

    await expect(change({ field_type: 'select' })).rejects.toThrow('cannot become a dropdown field');
    await expect(change({ field_key: 'colours' })).rejects.toThrow('internal name cannot change');
    await expect(change({ options: options(0, 2) })).rejects.toThrow('1 record has chosen “Dark red”');
    await expect(shop.call('customFields.deleteDefinition', { uuid: tags.uuid })).rejects.toThrow(
      'Archive it',
    );
    const changed = await change({ options: [{ label: 'Blue!' }, { value: 'dark_red', label: 'Blue' }] });
    // The first choice sent no value and gets blue from its label, as no kept choice holds that
    // value. The second keeps dark_red under a new label, so the stored answer still fits. Red
    // could go because no record had chosen it.
    expect(changed.options).toEqual([
      { value: 'blue', label: 'Blue!' },
      { value: 'dark_red', label: 'Blue' },
    ]);
  });

  // Each row holds a part of the expected message and the input that brings it about. The size
  // 10,241 is one more than 10 times 1,024 KB, and in the last row the cashier may edit a field
  // that only managers see.
  it.each<[string, Partial<Field>]>([
    ['not a valid regular expression', { config: { pattern: '(' } }],
    ['default value does not fit: enter a number', { field_type: 'integer', config: { default_value: 'x' } }],
    ['smallest value cannot be above', { field_type: 'integer', config: { min: 2, max: 1 } }],
    ['shortest answer cannot be longer', { config: { min_length: 5, max_length: 4 } }],
    ['amounts of money', { field_type: 'currency', config: { min: 1.5 } }],
    ['cannot be accepted: exe', { field_type: 'file', config: { file_types: ['.PDF', 'exe'] } }],
    ['at most 10 MB', { field_type: 'file', config: { max_size_kb: 10_241 } }],
    ['Add at least one choice', { field_type: 'radio' }],
    ['“b” is listed twice', { field_type: 'radio', options: choices('B', 'b') }],
    ['no role called pilot', { visible_roles: ['pilot'] }],
    ['cannot see a field', { visible_roles: ['manager'], editable_roles: ['cashier'] }],
  ])('is refused: %s', async (message, field) => {
    await expect(saveField('Field', field)).rejects.toThrow(message);
  });

  it('is managed only by those who may, and its order is theirs', async () => {
    const one = await saveField('One');
    const two = await saveField('Two');
    await shop.call('customFields.archiveDefinition', { uuid: one.uuid, archived: true });
    const order = await shop.call('customFields.reorder', { module: 'categories', uuids: [two.uuid] });
    // Only Two was sent for ordering. The archived field is still returned, after it and marked
    // inactive.
    expect(order.map((field) => [field.label, field.is_active])).toEqual([
      ['Two', true],
      ['One', false],
    ]);
    // A manager may fill in the form, which leaves out the archived field, but may not manage
    // definitions.
    expect(await shop.call('customFields.form', { module: 'categories' }, { as: 'manager' })).toHaveLength(1);
    await expect(
      shop.call('customFields.deleteDefinition', { uuid: two.uuid }, { as: 'manager' }),
    ).rejects.toMatchObject({ code: 'forbidden' });
    const kinds = await shop.call('customFields.modules');
    // The count covers active fields only: there are two, and one is archived.
    expect(kinds.find((kind) => kind.key === 'categories')?.field_count).toBe(1);
    expect(kinds.some((kind) => kind.key === 'repair_jobs')).toBe(false);
  });
});

describe('a document', () => {
  // Content that is accepted under a .png name and refused under .jpg or .txt.
  const PNG = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0]);
  // The data URL names no media type, so only the file name and the bytes can tell what the file
  // is. A field with the key scan has to exist first.
  const upload = (name: string, content: string | Buffer) =>
    shop.call('customFields.upload', {
      module: 'categories',
      field_key: 'scan',
      name,
      data: `data:;base64,${Buffer.from(content).toString('base64')}`,
    });
  // Names of the files on disk, to tell whether content is really gone and not just its answer.
  const stored = () => readdirSync(shop.platform.paths.uploads);

  it.each([
    ['picture.jpg', PNG, 'not really a JPG file'],
    ['notes.txt', PNG, 'not really a TXT file'],
    ['tool.exe', 'MZ', 'Choose a'],
    ['README', 'text', 'Choose a'],
    ['empty.txt', '', 'is empty'],
    ['long.txt', 'x'.repeat(1025), 'larger than 1 KB'],
  ])('is refused when it is not what it says: %s', async (name, content, message) => {
    // The limit is 1 KB, so the text of 1025 characters is one byte too long.
    await saveField('Scan', { field_type: 'file', config: { max_size_kb: 1 } });
    await expect(upload(name, content)).rejects.toThrow(message);
  });

  it('is given back under a name that cannot make it a program', async () => {
    await saveField('Scan', { field_type: 'file' });
    const file = await upload('../bill.txt', 'Paid');
    // The slash becomes an underscore, which leaves a plain file name without a folder.
    expect(file.name).toBe('.._bill.txt');
    // The answer comes back with another name than the upload got, as a changed client could send
    // it.
    const key = await answer({ scan: { ...file, name: '..\\bill.bat' } });
    const saved: unknown[] = [];
    // Stands in for the save dialog and records the suggested name and the contents.
    shop.platform.saveFile = async ({ suggestedName, contents }) => {
      saved.push(suggestedName, String(contents));
      return { path: '/there' };
    };
    const wanted = { module: 'categories', record_key: key, field_key: 'scan' };
    await shop.call('customFields.download', wanted);
    // The name from the upload is used, not the .bat name sent with the answer.
    expect(saved).toEqual(['.._bill.txt', 'Paid']);
    // A name that plain objects inherit must not pass for a field.
    await expect(
      shop.call('customFields.download', { ...wanted, field_key: 'constructor' }),
    ).rejects.toMatchObject({ code: 'not_found' });
  });

  it('goes with its record, also when it was replaced or taken out before', async () => {
    await saveField('Scan', { field_type: 'file' });
    const key = await answer({ scan: await upload('old.png', PNG) });
    const { id } = (await shop.call('categories.list'))[0]!;
    const save = (scan: unknown) =>
      shop.call('categories.save', { id, name: 'Tea', custom_fields: { scan } });
    await save(await upload('new.png', PNG));
    await save(null);
    await save(await upload('newest.png', PNG));
    // Replacing or clearing an answer leaves the earlier file on disk, so old, new and newest are
    // all still there.
    expect(stored()).toHaveLength(3);
    // The result is 1 although three files go, so it does not count files.
    expect(purgeRecord(shop.ctx(), 'categories', key)).toBe(1);
    expect(stored()).toEqual([]);
  });

  it('goes with a record that is deleted for good, and leaves the field free', async () => {
    const { uuid } = await saveField('Scan', { field_type: 'file' });
    await answer({ scan: await upload('id.png', PNG) });
    const { id } = (await shop.call('categories.list'))[0]!;
    // An ordinary delete comes first; the purge after it is what removes the record and its file
    // for good.
    await shop.call('categories.delete', { id });
    await shop.call('records.purge', { entity: 'categories', id, reason: 'Made by mistake' });
    expect(stored()).toEqual([]);
    // A field with answers refuses deletion, so this passes only if the purge took the answers
    // along.
    await shop.call('customFields.deleteDefinition', { uuid });
  });

  it('stays on the other computers, and its record brings the answers back from there', async () => {
    const business = await openSyncedShops(2);
    try {
      const [first, second] = business.shops as [Shop, Shop];
      await first.call('customFields.saveDefinition', {
        module: 'categories',
        label: 'Shelf',
        field_type: 'text',
      });
      const [category] = await first.call('categories.save', { name: 'Tea', custom_fields: { shelf: '4b' } });
      const { id, uuid } = category!;
      await first.call('categories.delete', { id });
      // The second computer has to hear of the deletion first, because it looks for the record
      // among its deleted ones below.
      await business.settle();
      // Purges on the first computer only; the second still holds the deleted record and its
      // answers.
      await first.call('records.purge', { entity: 'categories', id, reason: 'Made by mistake' });
      const [deleted] = await second.call('records.deleted', { entity: 'categories' });
      await second.call('records.restore', { entity: 'categories', id: deleted!.id });
      await business.settle();
      // Checked on both computers, as the first has to get back what it purged.
      for (const computer of business.shops)
        expect(valuesFor(computer.ctx(), 'categories', uuid!)).toEqual({ shelf: '4b' });
    } finally {
      await business.close();
    }
  });

  it('goes with the last record that names it', async () => {
    await saveField('Scan', { field_type: 'file' });
    const first = await answer({ scan: await upload('id.png', PNG) });
    const second = await answer({});
    // The second record has no scan of its own, so it takes over the answer and both now name the
    // same file.
    copyMissingValues(shop.ctx(), 'categories', first, second);
    expect(purgeRecord(shop.ctx(), 'categories', first)).toBe(1);
    // The first record has no answers left, but the file stays because the second still names it.
    expect([valuesFor(shop.ctx(), 'categories', first), stored().length]).toEqual([{}, 1]);
    purgeRecord(shop.ctx(), 'categories', second);
    expect(stored()).toEqual([]);
  });
});

// Merging copies an answer only where the target has none. The price is copied, the shelf differs
// and stays b, and the phone, which the source lacks, is in neither list.
it('fills a merged record with the answers that it lacks and tells where both differ', async () => {
  await saveField('Shelf');
  await saveField('Price', { field_type: 'currency' });
  await saveField('Phone', { field_type: 'phone' });
  const from = await answer({ shelf: 'a', price: 1250 });
  const to = await answer({ shelf: 'b', phone: '+44 20 7946 0958' });
  const merged = copyMissingValues(shop.ctx(), 'categories', from, to);
  expect(merged).toEqual({ copied: ['price'], differing: ['shelf'] });
  // The second key has no record behind it, to show what the export does with a record that has no
  // answers.
  const { columns, cells, csvCells } = exportColumns(shop.ctx(), 'categories', [to, 'unknown'], 2);
  expect(columns.map((column) => column.label)).toEqual(['Shelf', 'Price', 'Phone']);
  // The price is stored as 1250 and shown as 12.50.
  expect([...cells.get(to)!.values()]).toEqual(['b', '12.50', '+44 20 7946 0958']);
  // A spreadsheet of a business that writes "12,50" would take "12.50" for a text, or for a day of December.
  expect(csvCells(to)).toEqual(['b', { amount: '12.50' }, { verbatim: '+44 20 7946 0958' }]);
  // A record without answers still gets one blank cell for each column, so the rows of an export
  // stay aligned.
  expect([...cells.get('unknown')!.values()]).toEqual(['', '', '']);
});
