/**
 * A computer may have no font for Arabic, Hindi or Chinese, so the program lends its own to the documents it shows. They
 * are no part of a document's HTML: the Chinese font alone has megabytes, and print jobs store their documents.
 */

/** Where the build puts `renderer/theme/documentFonts.css`, below the program's own address. */
export const DOCUMENT_FONTS_FILE = 'assets/documentFonts.css';

export const FALLBACK_FONTS = "'Noto Sans Arabic','Noto Sans Devanagari','Noto Sans SC Variable'";

const NEEDS_FONTS = /[\u0600-\u06ff\u0900-\u097f\u3000-\u9fff]/;

/** A font face is matched whole, because its `font-family` names it and is no list. */
const FONT_LISTS = /@font-face\s*\{[^}]*\}|font-family\s*:(?!\s*inherit)[^;}!]+/g;

/** The document with the shipped fonts at the end of each font list of its style sheets, if its text needs them. */
export function withFallbackFonts(html: string): string {
  if (!NEEDS_FONTS.test(html)) return html;
  const extend = (css: string) =>
    css.replace(FONT_LISTS, (found) => (found.startsWith('@') ? found : `${found},${FALLBACK_FONTS}`));
  return html
    .replace(/<style>[^<]*<\/style>/g, extend)
    .replace(
      '</head>',
      `<link rel="stylesheet" href="/${DOCUMENT_FONTS_FILE}"><style id="until-fonts">html{display:none}</style></head>`,
    );
}

interface LoadedPage {
  fonts: { load(font: string, text: string): Promise<unknown> };
  body: { textContent: string | null };
  getElementById(id: string): { remove(): void } | null;
}

/**
 * Shows a page of `withFallbackFonts` once its fonts are there: words that the browser lays out before stay boxes.
 * It also runs in other pages from its source, so it may use nothing from outside.
 */
export async function showWithFonts(page: LoadedPage): Promise<void> {
  const hidden = page.getElementById('until-fonts');
  if (!hidden) return;
  const families = ['Noto Sans Arabic', 'Noto Sans Devanagari', 'Noto Sans SC Variable'];
  const loads = families.map((family) => page.fonts.load(`16px '${family}'`, page.body.textContent ?? ''));
  await Promise.race([Promise.allSettled(loads), new Promise((resolve) => setTimeout(resolve, 3000))]);
  hidden.remove();
}
