import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { requireUser } from '../../errors.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import type { SavedCsv } from '../../platform/records.ts';
import { audit } from '../audit/audit.ts';
import { saveCsv } from '../settings/saveCsv.ts';

/** Offers the members' contact details as a file. The audit entry stands also when the person cancels the dialog. */
export async function exportSegment(ctx: ServiceContext, id: number): Promise<SavedCsv> {
  requireUser(ctx);
  const file = await longRead(ctx, 'crm.segmentCsv', id);
  audit(ctx, 'crm.segment_exported', 'crm_segment', id, null, { segment: file.name, rows: file.rows });
  const words = file.name.toLowerCase().match(/[a-z0-9]+/g) ?? ['segment'];
  return saveCsv(ctx, msg('shell.files.segment'), words.join('-'), file);
}
