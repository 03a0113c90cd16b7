import type { Shop } from './shop.ts';

/** Answers the shop's save dialogs and lists what was saved. A "PDF" here is the HTML that it was made from. */
export function recordSavedPdfs(shop: Shop): { name: string; html: string }[] {
  const saved: { name: string; html: string }[] = [];
  shop.platform.renderPdf = async (html) => Buffer.from(html);
  shop.platform.saveFile = async ({ suggestedName, contents }) => {
    saved.push({ name: suggestedName, html: String(contents) });
    return { path: suggestedName };
  };
  return saved;
}
