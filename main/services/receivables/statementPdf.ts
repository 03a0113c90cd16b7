/*
 * Offers a finished statement page for saving as a PDF and logs the save, unless the user
 * cancelled.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { audit } from '../audit/audit.ts';
import { offerPdf } from '../documents/pdf.ts';
import type { ReceivableAnswers } from './records.ts';

export async function saveStatements(
  ctx: ServiceContext,
  ids: readonly number[],
  { name, html }: { name: string; html: string },
): Promise<ReceivableAnswers['receivables.statementPdf']> {
  const saved = await offerPdf(msg('customers.receivables.statement_save'), name, html);
  if (!saved.cancelled) {
    // One customer is logged by id. For several the id is null and the count stands in.
    audit(ctx, 'customer.statement_saved', 'customer', ids.length === 1 ? ids[0] : null, null, {
      customers: ids.length,
    });
  }
  return { ...saved, count: ids.length };
}
