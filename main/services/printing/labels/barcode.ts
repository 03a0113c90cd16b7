import type { LabelTemplate } from '../../../../shared/labels/template.ts';
import { type LabelWarning, LEAST_QUIET_ZONE, labelWarning } from '../../../../shared/labels/warnings.ts';
import { type SymbologyKey, symbologyToScan } from '../../../../shared/printing/barcodes/symbologies.ts';
import { roundHalfUp, roundTo } from '../../../../shared/rounding.ts';
import { renderBarcode } from '../../documents/barcode.ts';

export type NoteWarning = (warning: LabelWarning) => void;

/** In millimetres. `margin` stays clear on each side even where the quiet zone is narrower. */
export type BarcodeRoom = { width: number; margin: number; height: number };

const EAN_FAMILY: readonly SymbologyKey[] = ['ean13', 'ean8', 'upca', 'upce'];
const EAN_NOMINAL_MODULE = 0.33;
const SMALLEST_READABLE_MODULE = 0.165;

/** What the width of a barcode depends on: its modules, and the dots that its narrowest bar may have. */
function measure(value: string, { barcode }: LabelTemplate, dpi: number) {
  const dotsPerMm = dpi / 25.4;
  const quietZone = Math.max(LEAST_QUIET_ZONE, roundHalfUp(barcode.quietZone));
  const symbology = symbologyToScan(value, barcode.symbology);
  const { modules } = renderBarcode(value, { ...barcode, symbology });
  const asked = Math.max(1, roundHalfUp(barcode.module * dotsPerMm));
  const least = Math.max(2, Math.ceil(SMALLEST_READABLE_MODULE * dotsPerMm));
  return { dotsPerMm, quietZone, modules, symbology, asked, least };
}

/** The least width at which a barcode can be read, with its quiet zones. */
export function leastBarcodeWidth(value: string, template: LabelTemplate, dpi: number): number {
  const { dotsPerMm, quietZone, modules, asked, least } = measure(value, template, dpi);
  return ((modules + 2 * quietZone) * Math.min(asked, least)) / dotsPerMm;
}

/**
 * The SVG of a barcode whose bars are whole printer dots wide, narrowed a dot at a time until it fits. The value must
 * have passed `barcodeProblem`.
 */
export function drawBarcode(
  value: string,
  template: LabelTemplate,
  room: BarcodeRoom,
  dpi: number,
  note: NoteWarning,
): string {
  const { barcode } = template;
  const { dotsPerMm, quietZone, modules, symbology, asked, least } = measure(value, template, dpi);
  const fits = (module: number, margin = room.margin) =>
    modules * module + 2 * Math.max(quietZone * module, margin) <= room.width + 0.01;

  let dots = asked;
  while (dots > least && !fits(dots / dotsPerMm)) dots -= 1;
  const module = dots / dotsPerMm;

  // The blank edge of the label is quiet zone enough, if nothing narrower can be read.
  if (!fits(module, 0)) {
    const needed = roundTo((modules + 2 * quietZone) * module, 2);
    note(labelWarning('barcode_too_wide', { code: value, needed, width: roundTo(room.width, 2) }));
  } else if (dots < asked) {
    note(labelWarning('barcode_reduced', { from: roundTo(barcode.module, 3), to: roundTo(module, 3) }));
  }
  if (dots < least) note(labelWarning('module_unreadable', { module: roundTo(module, 3) }));
  if (EAN_FAMILY.includes(symbology)) {
    const percent = roundHalfUp((module / EAN_NOMINAL_MODULE) * 100);
    if (percent < 80) note(labelWarning('barcode_undersized', { percent, symbology }));
    if (percent > 200) note(labelWarning('barcode_oversized', { percent, symbology }));
  }
  return renderBarcode(value, { ...barcode, symbology, module, quietZone, height: room.height }).svg;
}
