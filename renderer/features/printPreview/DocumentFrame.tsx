import { type ComponentProps, useMemo, useRef } from 'react';

import { showWithFonts, withFallbackFonts } from '../../../shared/printing/fallbackFonts.ts';
import { labelPageOfHtml, paperOfHtml } from '../../../shared/printing/paper.ts';
import { classes, useWidth } from '../../kit/index.ts';
import './documentFrame.css';

export const PX_PER_MM = 96 / 25.4;
/** Kept clear on each side of a page of labels. */
const LABEL_BACKDROP_MM = 4;

export type DocumentFrameProps = Pick<ComponentProps<'iframe'>, 'className' | 'style'> & {
  html: string;
  title: string;
  /** The width in pixels at which the page is laid out, before it is scaled to fill the frame. */
  pageWidth?: number;
  /** Makes it a picture, which takes neither the pointer nor the focus. */
  inert?: boolean;
  /** Called with the document once it shows, in its own fonts. */
  onShown?(page: Document): void;
};

/** Shows a finished document. A sheet keeps its paper's width and is scaled down, so that lines break as in print. */
export function DocumentFrame({
  html,
  title,
  pageWidth,
  inert,
  className,
  style,
  onShown,
}: DocumentFrameProps) {
  const box = useRef<HTMLDivElement>(null);
  const width = useWidth(box);
  const page = useMemo(() => ({ source: withFallbackFonts(html), sheetWidth: sheetWidthOf(html) }), [html]);
  const scale = width / (pageWidth ?? Math.max(width, page.sheetWidth)) || 1;
  return (
    <div ref={box} dir="ltr" className={classes('document-frame', className)} style={style} inert={inert}>
      {/* Customers' names are in it: it may run no script and send no form. */}
      <iframe
        sandbox="allow-same-origin"
        srcDoc={page.source}
        title={title}
        scrolling={inert ? 'no' : undefined}
        style={{ width: `${100 / scale}%`, height: `${100 / scale}%`, scale: String(scale) }}
        onLoad={({ currentTarget: { contentDocument: shown } }) => {
          if (shown) void showWithFonts(shown).then(() => onShown?.(shown));
        }}
      />
    </div>
  );
}

/** In pixels. A receipt roll has none: it is shown as it is. */
export function sheetWidthOf(html: string): number {
  const labels = labelPageOfHtml(html);
  if (labels) return (labels.width + 2 * LABEL_BACKDROP_MM) * PX_PER_MM;
  const paper = paperOfHtml(html);
  return paper && !paper.thermal ? paper.widthMm * PX_PER_MM : 0;
}
