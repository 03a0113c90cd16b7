/*
 * Loads the store connections and lays out the settings page around one selected store. The query
 * result feeds the store chips, the panel, the receiver card and the editor, while local state
 * records which store is selected and which row, if any, is being edited. Saving in the editor
 * hands an id back to the selection, so the panel follows the saved store.
 */
import { Globe, Plus, ShoppingBag, TriangleAlert } from 'lucide-react';
import { useState } from 'react';

import type { WooConnectionSummary } from '../../../main/services/onlineStore/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Card, Chips, EmptyState, Notice, Row, useEditedRow } from '../../kit/index.ts';
import { ConnectionEditor } from './ConnectionEditor.tsx';
import { ConnectionPanel } from './ConnectionPanel.tsx';
import { ReceiverCard } from './ReceiverCard.tsx';
import { useSyncRefresh } from './useSyncRefresh.ts';
import './onlineStore.css';

/** The business's WooCommerce stores: how each one's sync is going, and what needs a person. */
export default function OnlineStoreSettings() {
  const { t } = useT();
  // Without this right the page still shows stores and their panels, but not the connect buttons
  // or the receiver card.
  const mayManage = useApp((app) => app.can)('ecommerce.manage');
  const { data, loading, revalidate } = useQuery('woo.connections');
  useSyncRefresh(revalidate, 15_000);
  const [selectedId, setSelectedId] = useState<number | null>(null);
  const [editing, setEditing] = useEditedRow<WooConnectionSummary, 'new'>(data?.connections);
  // Shown for the first load only: later refreshes already have data, so the page stays up. The
  // return has to come after the hooks above, since React needs them called in the same order on
  // each render.
  if (loading && !data) return <Card>{t('common.state.loading')}</Card>;

  const connections = data?.connections ?? [];
  // Falls back to the first store when nothing is selected or the selected id is not in the list,
  // for example after that store is gone. With ids 3 and 7 and a selection of 9, store 3 is shown;
  // with no stores it is undefined and the empty state appears.
  const current = connections.find(({ id }) => id === selectedId) ?? connections[0];
  // The keys matter. Keying the panel by store id remounts it on a switch, so a test result or
  // open tab does not carry over to another store. The receiver card remounts when the stored host
  // or port changes, which restarts its form from the new values; a refresh with the same pair
  // keeps what is being typed.
  return (
    <>
      {data?.secure_storage === false && (
        <Notice tone="warn" icon={TriangleAlert}>
          <strong>{t('settings.online_store.no_secure_storage')}</strong>
          <p>{t('settings.online_store.no_secure_storage_hint')}</p>
        </Notice>
      )}
      {current ? (
        <>
          <Row>
            <Chips
              aria-label={t('settings.online_store.stores')}
              options={connections.map(({ id, name }) => ({ value: id, label: name, icon: Globe }))}
              value={current.id}
              onChange={setSelectedId}
            />
            {mayManage && (
              <Button type="button" size="sm" icon={Plus} onClick={() => setEditing('new')}>
                {t('settings.online_store.connect_another')}
              </Button>
            )}
          </Row>
          <ConnectionPanel key={current.id} connection={current} onEdit={() => setEditing(current)} />
        </>
      ) : (
        <Card>
          <EmptyState
            icon={ShoppingBag}
            title={t('settings.online_store.empty_title')}
            message={t('settings.online_store.empty_message')}
            action={
              mayManage && (
                <Button type="button" variant="primary" onClick={() => setEditing('new')}>
                  {t('settings.online_store.connect')}
                </Button>
              )
            }
          />
        </Card>
      )}
      {mayManage && data && (
        <ReceiverCard key={`${data.receiver.host}:${data.receiver.port}`} receiver={data.receiver} />
      )}
      {editing && data && (
        <ConnectionEditor
          connection={editing === 'new' ? null : editing}
          cashOnDelivery={data.cash_on_delivery}
          onSaved={setSelectedId}
          onClose={() => setEditing(null)}
        />
      )}
    </>
  );
}
