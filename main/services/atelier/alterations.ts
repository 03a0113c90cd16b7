/*
 * Settles whose garment it is and whether a warranty covers it, then hands the work to createOrder
 * as an order of type alteration. One flag, worked out once, decides the prices, the note and what
 * the caller is told.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { today } from '../settings/clock.ts';
import { readOrder } from './orders.ts';
import type { AtelierAnswers } from './records.ts';
import { createOrder } from './takeOrder.ts';

/** An alteration of an earlier order is for that order's client, and free while its warranty runs. */
export function createAlteration(
  ctx: ServiceContext,
  input: ChannelData<'atelier.alteration'>,
): AtelierAnswers['atelier.alteration'] {
  requireUser(ctx);
  const parent = input.parent_order_id ? readOrder(ctx, input.parent_order_id) : null;
  // The client of the earlier order wins over one named in the input, which counts only where the
  // earlier order gives none.
  const customer_id = parent?.customer_id ?? input.customer_id;
  if (!customer_id) throw invalid(msg('errors.atelier.whose_garment'));
  // The last day of the warranty still counts. Without an earlier order or a warranty date,
  // nothing is covered.
  const under_warranty = (parent?.warranty_until ?? '') >= today(ctx);
  const detail = createOrder(ctx, {
    ...input,
    customer_id,
    order_type: 'alteration',
    notes: under_warranty ? warrantyNote(parent?.order_no ?? '', input.notes) : input.notes,
    lines: input.lines.map((line) => (under_warranty ? { ...line, unit_price: 0 } : line)),
  });
  return { ...detail, under_warranty };
}

function warrantyNote(number: string, notes: string | null | undefined): string {
  if (!notes) return english('finance.memo.under_warranty', { number });
  return english('finance.memo.under_warranty_notes', { number, notes });
}
