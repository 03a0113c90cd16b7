/*
 * Holds the four production tabs together with the two overlays that they share. Tabs ask for an
 * overlay through callbacks, while the state stays here, so the planning dialog and the batch
 * drawer work alike from the board, the batch list and the page action. A newly planned batch goes
 * straight into the drawer, because its id is passed to the same setter.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { useMakingT } from '../../features/making/index.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, useAddressFlag, usePageTabs } from '../../kit/index.ts';
import { BatchDrawer } from './BatchDrawer.tsx';
import { Batches } from './Batches.tsx';
import { Boms } from './Boms.tsx';
import { type BatchSeed, NewBatch } from './NewBatch.tsx';
import { Variance } from './Variance.tsx';
import { WipBoard } from './WipBoard.tsx';

/** Batches from plan to shelf, the bills that they are planned from, and how the material compares with the plan. */
export default function ProductionPage() {
  const { t } = useMakingT();
  // Decides whether the page action is offered and whether the board receives onPlan. The action
  // is also absent on the bills tab, where Boms brings its own button.
  const mayManage = useApp((app) => app.can('production.manage'));
  const tabs = usePageTabs([
    { key: 'board', label: t('fashion.atelier.board') },
    { key: 'batches', label: t('fashion.production.batches') },
    { key: 'boms', label: t('fashion.production.boms') },
    { key: 'variance', label: t('fashion.production.variance') },
  ]);
  // The wrapper object separates closed from open without a seed: null shows nothing, {} opens an
  // empty form, and { seed } opens a prefilled one.
  const [planning, setPlanning] = useState<{ seed?: BatchSeed } | null>(null);
  // The batch in the drawer, whichever tab it was opened from. Null means closed.
  const [openId, setOpenId] = useState<number | null>(null);
  // Takes no seed, so the form opens with its own starting values, unlike the board's buttons,
  // which pass a style and pieces.
  const plan = () => setPlanning({});
  useAddressFlag('new', plan);

  return (
    <Page
      title={t('fashion.production.title')}
      description={t('fashion.production.description')}
      tabs={tabs}
      actions={
        <Actions
          items={[
            mayManage &&
              tabs.active !== 'boms' && {
                label: t('fashion.production.new_batch'),
                icon: Plus,
                primary: true,
                onClick: plan,
              },
          ]}
        />
      }
    >
      {tabs.active === 'board' && (
        <WipBoard onOpen={setOpenId} onPlan={mayManage ? (seed) => setPlanning({ seed }) : undefined} />
      )}
      {tabs.active === 'batches' && <Batches onOpen={setOpenId} />}
      {tabs.active === 'boms' && <Boms />}
      {tabs.active === 'variance' && <Variance />}
      {planning && <NewBatch seed={planning.seed} onCreated={setOpenId} onClose={() => setPlanning(null)} />}
      {openId !== null && <BatchDrawer id={openId} onClose={() => setOpenId(null)} />}
    </Page>
  );
}
