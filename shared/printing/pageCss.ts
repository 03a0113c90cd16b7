import type { PaperSpec } from './paper.ts';

export const THERMAL_FONT =
  "Consolas, Menlo, 'DejaVu Sans Mono', 'Liberation Mono', 'Courier New', monospace";

/** Colours print as written, and pictures and codes keep hard edges. */
export const CRISP = `*{-webkit-print-color-adjust:exact;print-color-adjust:exact}
img,svg{image-rendering:pixelated;shape-rendering:crispEdges}`;

/** A thermal head has no grey, and thin strokes fade. */
const THERMAL_INK = '*{color:#000 !important}body{font-weight:600}hr{border-color:#000 !important}';

/** The print path sizes the real page to its content. */
export const NOMINAL_ROLL_LENGTH = '297mm';

/** A style-sheet comment that tells the print path what a page was laid out for. `paper.ts` reads them. */
export function marker(
  name: 'paper' | 'printable' | 'placed' | 'dpi' | 'label',
  value: string | number,
): string {
  return `/*zorvaline-${name}:${value}*/`;
}

/** The markers and the page rule of a paper. `printableMm` counts on rolls only. */
export function pageRule(spec: PaperSpec, margin = spec.margin, printableMm?: number | null): string {
  const ownWidth = spec.thermal && printableMm && printableMm !== spec.printableMm ? printableMm : null;
  const markers = marker('paper', spec.size) + (ownWidth ? ` ${marker('printable', ownWidth)}` : '');
  const size = ownWidth ? `${ownWidth}mm ${NOMINAL_ROLL_LENGTH}` : spec.page;
  return `${markers} @page{size:${size};margin:${margin}}${spec.thermal ? `\n${THERMAL_INK}` : ''}`;
}

/** The base style of a plain document. The options are font sizes, such as "12pt". */
export function pageCss(spec: PaperSpec, options: { thermalFont?: string; sheetFont?: string } = {}): string {
  const body = spec.thermal
    ? `font-family:${THERMAL_FONT};font-weight:600;width:${spec.printableMm}mm;margin:0 auto;padding:2mm 0;
font-size:${options.thermalFont ?? (spec.size === 58 ? '8.5pt' : '10pt')};line-height:1.4`
    : `font-family:'Segoe UI', Arial, Helvetica, sans-serif;margin:0;
font-size:${options.sheetFont ?? (spec.size === 'a5' ? '10pt' : '11pt')};line-height:1.45`;
  return `${pageRule(spec)}\n${CRISP}\nbody{color:#000;${body}}`;
}
