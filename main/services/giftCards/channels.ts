/*
 * Ties each gift card channel to the function that answers it and to the permission it needs.
 * Looking takes customer.view, changing takes customer.manage, and the check at the till takes
 * sale.create. Channels that act on one card by its id are also held to the user's own cards,
 * until a search by code opens another.
 */
import type { ServiceContext } from '../../context.ts';
import { after, done, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { renderGiftCardHtml } from '../documents/account/giftCard.ts';
import { receiptHead } from '../printing/documentPaper.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { exportBatch } from './batchExport.ts';
import { issueBatch } from './batches.ts';
import {
  CARD_TO_OPEN,
  cardHistory,
  issueCard,
  listCards,
  openByCode,
  requireCard,
  saveCardFields,
  topUp,
  voidCard,
} from './cards.ts';
import { checkCode } from './redeem.ts';

export function registerGiftCardHandlers(): void {
  const see = { permission: 'customer.view' } as const;
  const manage = { permission: 'customer.manage' } as const;
  // With once, a repeated request key has no second effect: a top-up of 700 sent twice adds 700.
  const manageOnce = { ...manage, once: true } as const;

  // The till takes anybody's card, so this channel has no own-records guard.
  serve('giftcards.check', { permission: 'sale.create', module: 'pos' }, checkCode);

  serve('giftcards.list', see, (ctx, query) => {
    // The list would show the card for its whole code anyway. This is what lets the user open and
    // load it afterwards.
    if (query?.search) openByCode(ctx, query.search);
    return query?.search || query?.sort ? longRead(ctx, 'giftcards.list', query) : listCards(ctx, query);
  });
  serve('giftcards.history', see, cardHistory);
  serve('giftcards.cardHtml', see, (ctx, { id }) => {
    const card = cardHistory(ctx, { id });
    return { html: renderGiftCardHtml({ ...receiptHead(ctx), card }) };
  });
  serve('giftcards.issue', manageOnce, issueCard);
  const booked = (ctx: ServiceContext, { id }: { id: number }) => requireCard(ctx, id).balance;
  serve('giftcards.topUp', { ...manageOnce, booked }, topUp);
  serve('giftcards.void', { ...manageOnce, booked }, after(voidCard, done));
  serve('giftcards.saveFields', manage, after(saveCardFields, done));
  for (const verb of ['history', 'cardHtml', 'topUp', 'void', 'saveFields'] as const) {
    ownRecordsOnly(`giftcards.${verb}`, CARD_TO_OPEN);
  }

  serve('giftcards.issueBatch', manageOnce, issueBatch);
  serve('giftcards.batches', see, (ctx, query) => longRead(ctx, 'giftcards.batches', query));
  serve('giftcards.batchExport', see, exportBatch);
}
