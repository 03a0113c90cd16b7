import type { Page } from 'puppeteer-core';
import { RECEIVE_FUNCTION } from '../bridge/pos.ts';

/** The page's next answer that has this field gets lost, or comes this much later, as at the edge of a Wi-Fi. */
export async function troubleNextAnswer(page: Page, field: string, lateMs?: number): Promise<void> {
  await page.evaluate(`{
    const parse = JSON.parse;
    JSON.parse = (text, revive) => {
      const message = parse(text, revive);
      if (message?.kind !== 'answer' || message.data?.${field} === undefined) return message;
      JSON.parse = parse;
      if (${lateMs === undefined}) return { ...message, ok: false };
      setTimeout(() => ${RECEIVE_FUNCTION}(text), ${lateMs});
      return { kind: 'event' };
    };
  }`);
}
