/*
 * Turns one gift card and the shop's letterhead into a printable HTML page. The card's code serves
 * as page title, as a line in the letterhead and as the content given to the scannable code, while
 * the balance goes into the framed box. The paper width from the settings steers both the page
 * layout and the kind of scannable code, and accountPage assembles the result.
 */
import { paperSpec } from '../../../../shared/printing/paper.ts';
import type { ListedCard } from '../../giftCards/records.ts';
import { wording } from '../docWords.ts';
import { day, letterHead } from '../letter.ts';
import type { Letterhead } from '../letterhead.ts';
import { line, row, table, typed } from '../page.ts';
import { RECEIPT_CODE_CSS, renderReceiptCodeHtml } from '../receipt/code.ts';
import { accountPage, dueBox } from './page.ts';

export type PrintedCard = Pick<ListedCard, 'code' | 'kind' | 'balance' | 'expires_at' | 'customer_name'>;

/** What the holder takes along: the card's code, for eyes and scanners, and what it is worth. */
export function renderGiftCardHtml(ctx: Letterhead & { card: PrintedCard }): string {
  const { card, settings } = ctx;
  const words = wording(ctx);
  const { T, ltr, money } = words;
  // Only the card's code is filled in; the sale fields stay blank because a card has no receipt
  // total, date, branch or cashier.
  const values = { receipt_no: card.code, total: '', date: '', branch: '', cashier: '' };
  const spec = paperSpec(settings.paper_width);
  // Bars of a code as long as ours have no room on the narrow roll.
  const code = renderReceiptCodeHtml({ kind: spec.size === 58 ? 'qr' : 'barcode' }, values, spec);
  // A card without a holder or expiry date puts a falsy entry where the row would be, so neither
  // label appears without a value. RECEIPT_CODE_CSS has to go along as the last argument, because
  // accountPage itself adds no styles for the scannable code.
  return accountPage(
    words,
    card.code,
    settings.paper_width,
    [
      letterHead(ctx, words, T(`sales.gift_cards.kind_label.${card.kind}`), line('strong', ltr(card.code))),
      dueBox(T('sales.gift_cards.issue_modal.value'), money(card.balance)),
      code,
      table('facts', [
        card.customer_name && row(T('sales.gift_cards.column.holder'), typed(card.customer_name)),
        card.expires_at && row(T('sales.gift_cards.column.expires'), day(words, card.expires_at)),
      ]),
      line('muted', T(`sales.gift_cards.sheet.${card.kind}_note`)),
      line('foot muted', settings.footer && typed(settings.footer)),
    ],
    RECEIPT_CODE_CSS,
  );
}
