/*
 * Switches between the ticket list and the day's runs, and adds the editor for a new ticket or the
 * drawer of an open one. What is open comes from useWorkAddress, and both tabs open tickets
 * through its `show`: 'new' starts one, an id opens one, no argument closes.
 */
import { Plus } from 'lucide-react';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { useWorkAddress } from '../../features/tradeWork/index.ts';
import { Actions, usePageTabs } from '../../kit/index.ts';
import { TicketEditor } from './editor/TicketEditor.tsx';
import { Runs } from './Runs.tsx';
import { TicketDrawer } from './TicketDrawer.tsx';
import { TicketsTab } from './TicketsTab.tsx';

export default function LaundryPage() {
  const { t } = useT();
  const { creating, openId, show } = useWorkAddress('/laundry');
  const tabs = usePageTabs([
    { key: 'tickets', label: t('trades.laundry.view.tickets') },
    { key: 'runs', label: t('trades.laundry.view.runs') },
  ]);
  // One element serves both the page header and the list's empty state.
  const newTicket = (
    <Actions
      items={[{ label: t('trades.laundry.new'), icon: Plus, primary: true, onClick: () => show('new') }]}
    />
  );
  return (
    <Page
      title={t('trades.laundry.title')}
      description={t('trades.laundry.description')}
      tabs={tabs}
      actions={newTicket}
    >
      {tabs.active === 'tickets' ? (
        <TicketsTab onOpen={show} emptyAction={newTicket} />
      ) : (
        <Runs onOpen={show} />
      )}
      {creating && <TicketEditor onClose={show} />}
      {openId && <TicketDrawer key={openId} id={openId} onClose={() => show()} />}
    </Page>
  );
}
