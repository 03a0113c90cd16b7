import type { Shop } from './shop.ts';

/** Answers every save dialog, and collects the files that were offered. */
export function recordSavedFiles(shop: Shop): { name: string; text: string }[] {
  const saved: { name: string; text: string }[] = [];
  shop.platform.saveFile = async ({ suggestedName, contents }) => {
    saved.push({ name: suggestedName, text: String(contents) });
    return { path: suggestedName };
  };
  return saved;
}
