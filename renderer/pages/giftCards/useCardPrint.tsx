/*
 * Opens the print preview for one card: `printCard` describes the paper and hands over a loader
 * for its HTML, and the returned `preview` is the element that shows it.
 */
import type { GiftCard } from '../../../main/services/giftCards/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { PrintPreview, usePrintPreview } from '../../features/printPreview/index.ts';
import { useAttempt } from '../../kit/index.ts';

/** Shows a card on paper, for its holder to take along, in the print preview. Draw `preview`. */
export function useCardPrint() {
  const { t } = useT();
  const { attempt } = useAttempt();
  const { request, showAsync, hide } = usePrintPreview();

  function printCard({ id, code, kind }: Pick<GiftCard, 'id' | 'code' | 'kind'>) {
    const paper = {
      jobType: 'receipt',
      title: `${t(`sales.gift_cards.kind_label.${kind}`)} ${code}`,
      reference: code,
      source: 'gift_card',
      sourceId: id,
    } as const;
    // Passed on uncalled, so the HTML isn't requested until the preview code runs it.
    const load = async () => (await call('giftcards.cardHtml', { id })).html;
    void attempt(() => showAsync(paper, load), { failed: t('sales.payments.print_failed') });
  }

  // Draws nothing while there is no request, so a page can place `preview` unconditionally.
  return { printCard, preview: request && <PrintPreview {...request} open onClose={hide} /> };
}
