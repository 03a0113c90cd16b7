/*
 * Lays out one body per garment and joins them into a single printable document.
 * `renderWorkOrders` makes the wording kit once and passes it to `workOrderBody` for each garment,
 * which takes the order's details from `orderLines` and the garment's from `garmentBox`. The work
 * order code ties a sheet together: it appears as a QR code, as a barcode and as text, and again
 * on the tag at the foot. Optional details that are missing produce no wording of their own.
 */
import { type HtmlContent, html, rawHtml } from '../../../../shared/html.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { barcodeProblem } from '../../../../shared/printing/barcodes/symbologies.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import { renderBarcode } from '../barcode.ts';
import { columnTable } from '../columns.ts';
import { type DocumentDates, type DocWords, docWords } from '../docWords.ts';
import { dotted, line, pages, typed } from '../page.ts';
import { type Measurement, measurementGrid } from './measurementCard.ts';
import { bold, head, heading, page, priorityLabel, qrCode } from './page.ts';

type Text = string | null;

/** One garment line of an order. */
export type WorkOrderInput = {
  house: { name: string };
  order: {
    order_no: string;
    /** The group member, where the line is for one. */
    customer_name: string;
    /**
     * Completes a translation key, so a new type needs a message under
     * `printing.fashion.order_type` to be worded in each language.
     */
    order_type: string;
    priority: string;
    /**
     * Written with its time, while `event_date` is written as a day only.
     */
    expected_at?: Text;
    occasion?: Text;
    /**
     * Printed only beside an `occasion`; without one the date is dropped as well.
     */
    event_date?: Text;
    designer_name?: Text;
  };
  line: {
    work_order_code: string;
    garment_type: string;
    style_description?: Text;
    quantity: number;
    fabric: string | null;
    lining?: Text;
    interlining?: Text;
    trims?: Text;
    embellishments?: Text;
  };
  /**
   * Null or an empty `values` leaves out the heading together with the grid.
   */
  measurements?: { unit: string; version_no: number; values: readonly Measurement[] } | null;
  /**
   * One table row each, in the order given. The worker and date cells stay blank on paper.
   */
  stages: readonly { label: string }[];
  /** What the fittings found to change. */
  adjustments?: readonly string[];
  /** A data address from `inlineImage`: a document can't read a stored file. */
  sketch?: Text;
};

/** Each garment gets a sheet of its own, which goes through the workshop with it. */
export function renderWorkOrders(
  workOrders: readonly WorkOrderInput[],
  paper?: PaperSize | null,
  t?: Translator | null,
  dates?: DocumentDates,
): string {
  const words = docWords(t, dates);
  const [first] = workOrders;
  // A single garment is titled by its own code. Several take the order number of the first, so a
  // batch is expected to come from one order. An empty list still gets a title, with an empty
  // number.
  const title =
    first && workOrders.length === 1
      ? words.T('printing.fashion.work_order', { code: first.line.work_order_code })
      : words.T('printing.fashion.work_orders', { order_no: first?.order.order_no ?? '' });
  return page(words, title, pages(workOrders.map((workOrder) => workOrderBody(workOrder, words))), paper);
}

function workOrderBody(input: WorkOrderInput, words: DocWords): HtmlContent {
  const { house, order, measurements, stages, sketch } = input;
  const { T, ltr } = words;
  // The check below trims the code because `renderBarcode` trims before its own check and throws
  // on a problem. With both judging the same text, a code that can't be drawn is printed as plain
  // text and doesn't stop the whole document.
  const code = input.line.work_order_code;
  // A number prefix with an accent or in Arabic has no Code 128.
  const barcode = barcodeProblem(code.trim(), 'code128')
    ? line('barcode strong', ltr(code))
    : line('barcode', rawHtml(renderBarcode(code, { symbology: 'code128' }).svg));

  // The order here is the order on paper. The barcode is made once and placed twice, under the
  // head and in the tag, so the two can't differ.
  return [
    head(
      house,
      [heading(T('printing.fashion.work_order', { code: ltr(code) })), orderLines(order, words)],
      qrCode(code, 84),
    ),
    barcode,
    garmentBox(input.line, words),
    line('box', sketch && html`<img class="sketch" src="${sketch}" alt="">`),
    measurements &&
      measurements.values.length > 0 && [
        heading(T('printing.fashion.measurements_version', { version: measurements.version_no })),
        measurementGrid(measurements, words),
      ],
    input.adjustments?.map((adjustments) => line('box strong', T('fashion.atelier.adjust', { adjustments }))),
    heading(T('printing.fashion.stages')),
    columnTable('stages', stages, [
      { heading: T('printing.fashion.col.stage'), cell: ({ label }) => ['☐ ', typed(label)] },
      { heading: T('printing.fashion.col.worker'), cell: () => null },
      { heading: T('printing.fashion.col.date'), cell: () => null },
    ]),
    line('box tag', [line('row', html`<b>${ltr(code)}</b> ${typed(order.customer_name)}`), barcode]),
  ];
}

function orderLines(order: WorkOrderInput['order'], words: DocWords): HtmlContent {
  const { t, T, ltr, date, dateTime } = words;
  const { order_type, expected_at, occasion, event_date, designer_name } = order;
  // The raw type goes along as substitute wording, with its underscores opened up: `made_to_order`
  // becomes "made to order".
  const type = t.tk(`printing.fashion.order_type.${order_type}`, {}, order_type.replaceAll('_', ' '));
  // The label is put in capitals before it goes into the sentence, so the translated words around
  // it keep their own case and weight.
  const priority = bold(
    (priority) => T('printing.fashion.priority', { priority }),
    priorityLabel(words, order.priority).toUpperCase(),
  );
  // Up to four muted lines. The number and name are set apart by `ltr` and `typed`, as they may
  // run against the direction of the document's language.
  return [
    dotted(ltr(order.order_no), typed(order.customer_name), type),
    dotted(priority, expected_at && T('printing.fashion.due', { date: dateTime(expected_at) })),
    occasion &&
      dotted(typed(occasion), event_date && T('printing.fashion.event', { date: date(event_date) })),
    designer_name && T('printing.fashion.designer', { name: designer_name }),
  ].map((text) => line('muted', text));
}

function garmentBox(garment: WorkOrderInput['line'], { T }: DocWords): HtmlContent {
  const { fabric, lining, interlining, trims, embellishments } = garment;
  // Fabric, lining and interlining share one line; trims and embellishments get a line each below.
  const materials = dotted(
    fabric && T('printing.fashion.fabric', { fabric }),
    lining && T('printing.fashion.lining', { lining }),
    interlining && T('printing.fashion.interlining', { interlining }),
  );
  return line('box', [
    line('strong', html`${garment.quantity} × ${typed(garment.garment_type)}`),
    line('style', garment.style_description && typed(garment.style_description)),
    line('muted', materials),
    line('muted', trims && T('printing.fashion.trims', { trims })),
    line('muted', embellishments && T('printing.fashion.embellishment', { embellishment: embellishments })),
  ]);
}
