/*
 * Turns stored orders and measurements into the HTML of the client's slip, the tailors' work
 * orders and the measurement card. Each builder gathers its records, takes language, currency and
 * house details from houseLetterhead, and hands plain data to a renderer. The slip is given an
 * order already read, while the other two read their records by id.
 */
import { fashionStageLabel } from '../../../shared/fashion/labels.ts';
import { DELIVERED_STAGE, FIRST_STAGE } from '../../../shared/fashion/stages.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { ServiceContext } from '../../context.ts';
import { notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { type MeasurementCardInput, renderMeasurementCard } from '../documents/atelier/measurementCard.ts';
import { renderOrderSlip } from '../documents/atelier/orderSlip.ts';
import { renderWorkOrders, type WorkOrderInput } from '../documents/atelier/workOrders.ts';
import { qty } from '../documents/format.ts';
import { inlineImage } from '../documents/inlineImage.ts';
import { businessContact, letterhead } from '../documents/letterhead.ts';
import { uploads } from '../media/uploads.ts';
import { documentPaper } from '../printing/documentPaper.ts';
import { getProfile } from './measurements/profiles.ts';
import { getVersion } from './measurements/versions.ts';
import { getOrder } from './orders.ts';
import type { AtelierOrder, AtelierOrderDetail, OrderLineDetail } from './records.ts';

/** The business as the atelier's documents name it, with their language and currency. */
export function houseLetterhead(ctx: ServiceContext, order?: AtelierOrder) {
  const { t, organization, settings, currency } = letterhead(ctx, order);
  const { name, branch_line } = organization;
  return { t, currency, house: { name, branch_line, ...businessContact(organization, settings) } };
}

/** The client's copy of an order. */
export function slipHtml(
  ctx: ServiceContext,
  { order, handover, customer, lines, payments }: AtelierOrderDetail,
): string {
  const { t, house, currency } = houseLetterhead(ctx, order);
  const garments = lines.map((line) => ({
    ...line,
    fabric: line.fabric_source === 'customer' ? t.t('printing.fashion.client_own_fabric') : line.fabric_name,
  }));
  return renderOrderSlip(
    { house, order, handover, customer, lines: garments, payments, currency },
    documentPaper(ctx, 'fashion'),
    t,
  );
}

/** One sheet for each garment, or for the one named. */
export function workOrdersHtml(
  ctx: ServiceContext,
  { order_id, line_id }: ChannelData<'atelier.workOrder'>,
): string {
  const { order, lines, stages, fittings } = getOrder(ctx, order_id);
  const { t, house, currency } = houseLetterhead(ctx, order);
  // The checklist leaves out the first stage and delivery. It is built once and shared by the
  // sheets, since stages belong to the order and not to a line.
  const checklist = stages
    .filter(({ code }) => code !== FIRST_STAGE && code !== DELIVERED_STAGE)
    .map((stage) => ({ label: fashionStageLabel(t, stage) }));
  // Tailors can't open the order, where the fittings are.
  const signedOff = fittings.findLastIndex(({ signed_off }) => signed_off);
  // findLastIndex gives -1 when no fitting is signed off, and the clamp to 0 then keeps them all,
  // where slice(-1) would keep just the last. With the third of three signed off, the list starts
  // at index 2. Fittings without adjustments add no entry.
  const adjustments = fittings.slice(Math.max(0, signedOff)).flatMap((fitting) => fitting.adjustments || []);
  // Without a line_id each line gets a sheet. An id from another order matches nothing and leaves
  // the list empty.
  const sheets = lines
    .filter(({ id }) => !line_id || id === line_id)
    .map((line): WorkOrderInput => {
      // A line's own measurements win over the order's, just as its member name does below. With
      // neither, the sheet gets null.
      const versionId = line.measurement_version_id ?? order.measurement_version_id;
      return {
        house,
        order: { ...order, customer_name: line.member_name ?? order.customer_name },
        line: { ...line, fabric: fabricText(t, order, line, currency.locale) },
        measurements: versionId ? getVersion(ctx, versionId) : null,
        stages: checklist,
        adjustments,
        // The path came with a request, so it must not lead to any picture on this computer.
        sketch: line.sketch_path && inlineImage(uploads().pathOf(line.sketch_path)),
      };
    });
  return renderWorkOrders(sheets, null, t, currency);
}

/** An alteration needs none. */
function fabricText(
  t: Translator,
  order: AtelierOrder,
  line: OrderLineDetail,
  locale?: string,
): string | null {
  // A null or zero length comes back unchanged, and the Boolean filters below then drop it, so "0
  // yd" is never printed.
  const yards = (length: number | null) => length && `${qty(length, locale)} yd`;
  // Lace of 4 yards with no colour gives "Lace, 4 yd" inside the translated phrase.
  if (line.fabric_source === 'customer') {
    const details = [line.customer_fabric_desc, line.customer_fabric_colour, yards(line.customer_fabric_qty)];
    return t.t('printing.fashion.client_own', { fabric: details.filter(Boolean).join(', ') });
  }
  // Name and length are joined from whichever is known. An empty result falls through to null for
  // an alteration, or else to the phrase for fabric still to be chosen.
  return (
    [line.fabric_name, yards(line.fabric_qty)].filter(Boolean).join(' · ') ||
    (order.order_type === 'alteration' ? null : t.t('printing.fashion.to_be_chosen'))
  );
}

/**
 * The lookup runs from version to profile to customer, so the version id alone settles whose card
 * is printed. No order is involved, so the letterhead is asked for without one.
 */
export function measurementCardHtml(ctx: ServiceContext, versionId: number): string {
  const version = getVersion(ctx, versionId);
  const profile = getProfile(ctx, version.profile_id);
  const client = ctx.db
    .prepare<MeasurementCardInput['client']>('SELECT name, code, phone FROM customers WHERE id = ?')
    .get(profile.customer_id);
  if (!client) throw notFound(msg('errors.missing.client'));
  const { t, house, currency } = houseLetterhead(ctx);
  const card = {
    house,
    client,
    profile: profile.label,
    garment: profile.template_name,
    version,
    values: version.values,
  };
  return renderMeasurementCard(card, documentPaper(ctx, 'fashion'), t, currency);
}
