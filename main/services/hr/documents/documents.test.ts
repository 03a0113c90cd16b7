/*
 * Exercises the HR document channels through `shop.call`, against a shop opened anew for each
 * test. Calls without a third argument run as a user who may handle confidential documents; a
 * clerk is passed where permissions matter. The checks look at two places that have to agree: what
 * the channels return, and which files lie in the uploads folder. Sample contents are built from
 * signature bytes, because the type is decided by contents and not by name.
 */
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';

import { MAX_DOCUMENT_BYTES } from '../../../../shared/hr/people.ts';
import type { PermissionCode } from '../../../../shared/permissions/catalog.ts';
import { clerkWith, hire, openHrShop, SMALL_PDF } from '../../../testing/hr.ts';
import { recordSavedFiles } from '../../../testing/savedFiles.ts';
import type { Shop } from '../../../testing/shop.ts';
import { inlineImage } from '../../documents/inlineImage.ts';

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => shop.close());

/**
 * The folder may not exist before the first upload, so a missing one counts as empty. The tests of
 * refused uploads depend on this.
 */
const files = () => (existsSync(shop.platform.paths.uploads) ? readdirSync(shop.platform.paths.uploads) : []);
const upload = (bytes: Buffer) =>
  shop.call('hr.addDocument', {
    kind: 'other',
    title: 'Paper',
    file_name: 'paper.pdf',
    data: bytes.toString('base64'),
  });
/**
 * The fill text repeats up to the exact size, so the signature stands at the start: `pdfOf(10)` is
 * `%PDF%PDF%P`.
 */
const pdfOf = (size: number) => Buffer.alloc(size, '%PDF');
/** The start of a ZIP file and one entry of its directory. */
const zipWith = (name: string) =>
  Buffer.from(`PK\x03\x04 word/ PK\x01\x02${'\0'.repeat(42)}${name}`, 'latin1');

it.each([
  ['a PDF of the largest size', pdfOf(MAX_DOCUMENT_BYTES), 'pdf'],
  ['a Word file', zipWith('word/document.xml'), 'docx'],
  ['a photo', Buffer.from([0xff, 0xd8, 0xff, 0xe0]), 'jpg'],
])('stores %s by what it is, and gives it back unchanged', async (_, bytes, ext) => {
  const { id } = await upload(bytes);
  // Twelve random bytes make the 24 hex digits. The name given by the user leaves no trace in the
  // stored one.
  expect(files()).toEqual([expect.stringMatching(new RegExp(`^hr-[0-9a-f]{24}\\.${ext}$`))]);
  const opened = await shop.call('hr.openDocument', { id });
  expect('base64' in opened && Buffer.from(opened.base64, 'base64').equals(bytes)).toBe(true);
  // Null is expected for the photo too: the `hr-` prefix keeps a stored document from being shown
  // the way other uploaded images are.
  expect(inlineImage(join(shop.platform.paths.uploads, files()[0]!))).toBeNull();
});

it('saves a copy under the ending of what it is, so that nothing runs when it is opened', async () => {
  const saved = recordSavedFiles(shop);
  // A misleading second ending, a path with an upper-case ending, and no name at all, where the
  // title stands in. The title ends in ".1" to show that this is not cut off as if it were an
  // ending.
  for (const file_name of ['cv.pdf.hta', '..\\Ada’s CV.PDF', null]) {
    const document = { kind: 'other', title: 'Contract 2.1', file_name, data: SMALL_PDF };
    const { id } = await shop.call('hr.addDocument', document);
    await shop.call('hr.openDocument', { id, save: true });
  }
  expect(saved.map(({ name }) => name)).toEqual(['cv.pdf.pdf', '.._Ada’s CV.pdf', 'Contract 2.1.pdf']);
});

it.each([
  ['one byte too many', pdfOf(MAX_DOCUMENT_BYTES + 1), 'errors.hr.document_too_big'],
  ['a text named like a PDF', Buffer.from('Dear Sir'), 'errors.hr.document_type'],
  ['a ZIP that is no document', zipWith('setup.exe'), 'errors.hr.document_type'],
])('refuses %s and leaves no file', async (_, bytes, key) => {
  await expect(upload(bytes)).rejects.toMatchObject({ key });
  expect(files()).toEqual([]);
});

// The columns are permissions, titles listed and titles opened. The two lists differ on purpose:
// plain staff see "all!" without being able to open it, while their own confidential papers are
// not even listed.
it.each<[PermissionCode[], string[], string[]]>([
  [['sale.create'], ['all', 'all!', 'own'], ['all', 'own']],
  [['hr.view'], ['all', 'other', 'own', 'own!'], ['all', 'other', 'own']],
  [
    ['hr.documents', 'hr.sensitive'],
    ['all', 'all!', 'other', 'other!', 'own', 'own!'],
    ['all', 'all!', 'other', 'other!', 'own', 'own!'],
  ],
])('a holder of %j lists %j and opens %j (! is confidential)', async (permissions, listed, opened) => {
  const reader = await clerkWith(shop, ...permissions);
  const couldOpen: string[] = [];
  for (const [owner, user_id] of [
    ['all', null],
    ['other', await hire(shop)],
    ['own', reader.id],
  ] as const) {
    for (const title of [owner, `${owner}!`]) {
      const { id } = await shop.call('hr.addDocument', {
        user_id,
        kind: 'id',
        title,
        data: SMALL_PDF,
        confidential: title !== owner,
      });
      // A refusal for any other reason than missing permission fails the test here, instead of
      // passing as "could not open".
      await shop.call('hr.openDocument', { id }, reader).then(
        () => couldOpen.push(title),
        (refusal) => expect(refusal.code).toBe('forbidden'),
      );
    }
  }
  expect((await shop.call('hr.documents', {}, reader)).map(({ title }) => title).sort()).toEqual(listed);
  expect(couldOpen).toEqual(opened);
});

it('lets only those who may read confidential documents add or remove them', async () => {
  // This clerk manages documents but lacks `hr.sensitive`, so both refusals come from the
  // confidential flag.
  const clerk = await clerkWith(shop, 'hr.documents');
  const document = { kind: 'medical', title: 'Note', data: SMALL_PDF, confidential: true };
  await expect(shop.call('hr.addDocument', document, clerk)).rejects.toMatchObject({ code: 'forbidden' });
  const { id } = await shop.call('hr.addDocument', document);
  await expect(shop.call('hr.removeDocument', { id }, clerk)).rejects.toMatchObject({ code: 'forbidden' });
  await shop.call('hr.removeDocument', { id });
  expect(files()).toEqual([]);
});

it('says so when the file is on another computer, and still removes the document', async () => {
  const { id } = await upload(pdfOf(10));
  // Deleting the folder imitates a computer that received the row but not the file. Removal has to
  // cope with the file being gone already.
  rmSync(shop.platform.paths.uploads, { recursive: true });
  await expect(shop.call('hr.openDocument', { id })).rejects.toMatchObject({
    key: 'errors.hr.document_file_missing',
  });
  await shop.call('hr.removeDocument', { id });
  expect(await shop.call('hr.documents')).toEqual([]);
});
