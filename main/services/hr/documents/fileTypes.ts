import { beginsLike } from '../../media/signatures.ts';

const MEDIA_TYPES = {
  pdf: 'application/pdf',
  png: 'image/png',
  jpg: 'image/jpeg',
  webp: 'image/webp',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  doc: 'application/msword',
};

/** What a file is by its contents, whatever its name says; null unless it is a PDF, a Word document or a picture. */
export function sniffDocument(bytes: Buffer): { ext: string; mime: string } | null {
  const [ext, mime] = Object.entries(MEDIA_TYPES).find(([ext]) => beginsLike(ext, bytes)) ?? [];
  if (!ext || !mime) return null;
  // Both Word formats are containers that other programs use too.
  if (ext === 'docx' && !hasZipEntryIn(bytes, 'word/')) return null;
  if (ext === 'doc' && !bytes.includes('WordDocument', 0, 'utf16le')) return null;
  return { ext, mime };
}

const DIRECTORY_ENTRY = Buffer.from([0x50, 0x4b, 0x01, 0x02]);
const NAME_OFFSET = 46;

function hasZipEntryIn(zip: Buffer, folder: string): boolean {
  for (let at = zip.indexOf(DIRECTORY_ENTRY); at >= 0; at = zip.indexOf(DIRECTORY_ENTRY, at + 1)) {
    if (zip.toString('latin1', at + NAME_OFFSET, at + NAME_OFFSET + folder.length) === folder) return true;
  }
  return false;
}
