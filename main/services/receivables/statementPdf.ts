import type { ServiceContext } from '../../context.ts';
import { audit } from '../audit/audit.ts';
import { offerPdf } from '../documents/pdf.ts';
import type { ReceivableAnswers } from './records.ts';

/** `title` is the save dialog's. */
export async function saveStatements(
  ctx: ServiceContext,
  ids: readonly number[],
  { title, name, html }: { title: string; name: string; html: string },
): Promise<ReceivableAnswers['receivables.statementPdf']> {
  const saved = await offerPdf(title, name, html);
  if (!saved.cancelled) {
    audit(ctx, 'customer.statement_saved', 'customer', ids.length === 1 ? ids[0] : null, null, {
      customers: ids.length,
    });
  }
  return { ...saved, count: ids.length };
}
