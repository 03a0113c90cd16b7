import { rawHtml } from '../../../shared/html.ts';
import { DEFAULT_SETTINGS } from '../../../shared/settings/settings.ts';
import { docWords } from './docWords.ts';
import { documentPage, line, PAGES_CSS, pages, previewMargins, typed } from './page.ts';
import { qrSvg } from './qr.ts';

export type TableCard = { name: string; section?: string | null; url: string };

// CSS has no name for A6. Under long names the code gets smaller, so that the card stays on one page.
const CSS = `@page{size:105mm 148mm;margin:8mm}${previewMargins('8mm')}
body{margin:0;font-family:Manrope, system-ui, sans-serif;color:#000;text-align:center;overflow-wrap:anywhere}
.card{display:flex;flex-direction:column;box-sizing:border-box;max-width:89mm;max-height:131mm;margin:0 auto;padding:6mm 4mm}
.business{font-size:12pt;font-weight:800;letter-spacing:.02em}
.name{margin-top:2mm;font-size:30pt;font-weight:900;line-height:1.1}
.name.long{font-size:18pt}
.section{font-size:11pt;color:#555}
.code{flex:0 1 220px;min-height:25mm;margin:5mm 0;position:relative}
.code svg{position:absolute;inset:0;width:100%;height:100%}
.instruction{font-size:11pt;font-weight:700}
.address{margin-top:2mm;font-size:8pt;color:#555}
${PAGES_CSS}`;

/** More characters than two lines of the large type hold. */
const LONG_NAME = 24;

/** One A6 card for each table, with the QR code of its ordering address. */
export function renderTableCards(
  cards: readonly TableCard[],
  business: { name: string; instruction?: string | null },
): string {
  const instruction = business.instruction ?? DEFAULT_SETTINGS.qr_ordering.instruction;
  const drawn = cards.map(({ name, section, url }) =>
    line('card', [
      line('business', typed(business.name)),
      line(name.length > LONG_NAME ? 'name long' : 'name', typed(name)),
      line('section', section && typed(section)),
      line('code', rawHtml(qrSvg(url, { size: 220 }))),
      line('instruction', typed(instruction)),
      line('address', url),
    ]),
  );
  return documentPage(docWords(), { title: 'Table cards', css: CSS, body: pages(drawn) });
}
