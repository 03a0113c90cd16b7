/*
 * Puts the gift card screens together: a tab for cards, a tab for batches, and the dialogs over
 * them. The page owns which dialog and which card is open, and the children only report clicks and
 * closings. Printing is shared by the issue dialog and the card sheet through one hook, whose
 * preview is drawn last.
 */
import { Layers, Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, usePageTabs } from '../../kit/index.ts';
import { BatchList } from './BatchList.tsx';
import { BulkIssueModal } from './BulkIssueModal.tsx';
import { CardList } from './CardList.tsx';
import { CardSheet } from './CardSheet.tsx';
import { IssueModal } from './IssueModal.tsx';
import { useCardPrint } from './useCardPrint.tsx';
import './giftCards.css';

export default function GiftCardsPage() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('customer.manage'));
  // One value for both dialogs, so they can't be open together. Both stay mounted and are told
  // through `open`, which lets them keep state between openings.
  const [issuing, setIssuing] = useState<'one' | 'batch' | null>(null);
  // Unlike the dialogs, the sheet exists only while an id is set. Its `key` gives each card a
  // fresh sheet, so a half-typed amount can't carry over to another card.
  const [openId, setOpenId] = useState<number | null>(null);
  const { printCard, preview } = useCardPrint();
  const tabs = usePageTabs([
    { key: 'cards', label: t('sales.gift_cards.batch.view_cards') },
    { key: 'batches', label: t('sales.gift_cards.batch.view_batches') },
  ]);
  return (
    <Page
      title={t('sales.gift_cards.title')}
      description={t('sales.gift_cards.description')}
      tabs={tabs}
      actions={
        <Actions
          items={[
            mayManage && {
              label: t('sales.gift_cards.batch.open'),
              icon: Layers,
              onClick: () => setIssuing('batch'),
            },
            mayManage && {
              label: t('sales.gift_cards.issue'),
              icon: Plus,
              primary: true,
              onClick: () => setIssuing('one'),
            },
          ]}
        />
      }
    >
      {tabs.active === 'cards' ? (
        <CardList onOpen={setOpenId} onIssue={mayManage ? () => setIssuing('one') : undefined} />
      ) : (
        <BatchList />
      )}
      <IssueModal open={issuing === 'one'} onClose={() => setIssuing(null)} onPrint={printCard} />
      <BulkIssueModal open={issuing === 'batch'} onClose={() => setIssuing(null)} />
      {openId && <CardSheet key={openId} id={openId} onClose={() => setOpenId(null)} onPrint={printCard} />}
      {preview}
    </Page>
  );
}
