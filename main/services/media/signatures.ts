const ZIP = [0x50, 0x4b, 0x03, 0x04];
const OLE = [0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1];
const JPEG = [0xff, 0xd8, 0xff];

/** How files of a type begin, by extension; null stands for any byte. */
const SIGNATURES: ReadonlyMap<string, readonly (number | null)[]> = new Map([
  ['png', [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]],
  ['jpg', JPEG],
  ['jpeg', JPEG],
  ['gif', [0x47, 0x49, 0x46, 0x38]],
  ['webp', [0x52, 0x49, 0x46, 0x46, null, null, null, null, 0x57, 0x45, 0x42, 0x50]],
  ['bmp', [0x42, 0x4d]],
  ['pdf', [0x25, 0x50, 0x44, 0x46]],
  ['docx', ZIP],
  ['xlsx', ZIP],
  ['doc', OLE],
  ['xls', OLE],
]);

/** Whether a file's first bytes are those of its type; false for types that begin in no way of their own. */
export function beginsLike(extension: string, bytes: Uint8Array): boolean {
  return SIGNATURES.get(extension)?.every((byte, place) => byte === null || byte === bytes[place]) ?? false;
}
