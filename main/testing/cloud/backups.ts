/*
 * Stores uploaded backup files in memory and gives them back to the business that sent them. An
 * upload passes through `uploadedFile`, which checks it against its checksum, and a download
 * leaves through `sendFile`, which sends that checksum along. Both helpers are exported and do not
 * depend on the list of copies. Listing and download look only at the copies of the asking
 * business.
 */
import { createHash } from 'node:crypto';

import type { BackupList, StoredBackup } from '../../services/cloud/wire.ts';
import { type CloudRequest, type CloudServer, Refusal } from './server.ts';

export type UploadedFile = { bytes: Buffer; sha256: string };

/** The "file" of a form, refused when it does not match the checksum that came with it. */
export async function uploadedFile(form: FormData): Promise<UploadedFile> {
  const bytes = Buffer.from(await (form.get('file') as File).arrayBuffer());
  const sha256 = createHash('sha256').update(bytes).digest('hex');
  // A form without a checksum is refused too, because null never equals the digest.
  if (sha256 !== form.get('sha256')) throw new Refusal(422, 'checksum', 'The file did not arrive whole');
  return { bytes, sha256 };
}

export function sendFile({ response }: CloudRequest, { bytes, sha256 }: UploadedFile): void {
  // This starts and ends the reply itself, so the server adds no JSON. The checksum is the one
  // taken at upload, so bytes damaged later no longer match it.
  response.writeHead(200, { 'x-backup-sha256': sha256 }).end(bytes);
}

/** Keeps online backups, oldest first. A test may damage their bytes or rename their devices. */
export function backupRoutes(server: CloudServer) {
  const copies: (UploadedFile & { business: string; record: StoredBackup })[] = [];
  const ofBusiness = ({ business }: CloudRequest) => copies.filter((copy) => copy.business === business);

  server.on('POST /api/backups', async ({ form, business, deviceId }) => {
    const fields = await form();
    const file = await uploadedFile(fields);
    // Ids count the copies of all businesses together, so one business may see 1 and 3.
    const record: StoredBackup = {
      id: copies.length + 1,
      file_name: String(fields.get('file_name')),
      created_at: new Date().toISOString(),
      size_bytes: file.bytes.length,
      device_id: deviceId,
      device_name: 'Front till',
      meta: JSON.parse(String(fields.get('meta'))),
    };
    copies.push({ ...file, business, record });
    return { backup: record };
  });
  server.on('GET /api/backups', (request): BackupList => {
    const backups = ofBusiness(request).map(({ record }) => record);
    const used_bytes = backups.reduce((sum, { size_bytes }) => sum + size_bytes, 0);
    // The newest copy goes first. `reverse` works in place, but on the array that `map` made, so
    // `copies` keeps its order.
    return { backups: backups.reverse(), quota_bytes: 100 * 2 ** 20, used_bytes, retention_days: 30 };
  });
  server.on('GET /api/backups/:id', (request) => {
    const copy = ofBusiness(request).find(({ record }) => String(record.id) === request.params.id);
    if (!copy) throw new Refusal(404, 'not_found', 'That copy is no longer kept');
    sendFile(request, copy);
  });
  return { copies };
}
