/*
 * Settings page that lists the business's webhooks and lets the user add, pause, test and remove
 * them. The page owns the list query, the draft of a new webhook and the id of the one entry whose
 * deliveries are unfolded. Entries receive their webhook and report toggling back, while their
 * actions call the service directly. The same query also supplies the events that the add dialog
 * offers.
 */
import { Plus, Send, Trash2, Webhook as WebhookIcon } from 'lucide-react';
import { useEffect, useState } from 'react';

import type { Webhook } from '../../../main/services/webhooks/records.ts';
import { call, onEvent } from '../../core/calls.ts';
import { dateTime, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { Button, EmptyState, Loaded, Row, TableSkeleton, Toggle, useAttempt } from '../../kit/index.ts';
import { AddWebhookDialog, NEW_WEBHOOK } from './AddWebhookDialog.tsx';
import { RecentDeliveries } from './RecentDeliveries.tsx';
import './webhooks.css';

/** The web addresses that receive the business's events, and how their deliveries are going. */
export default function WebhookSettings() {
  const { t } = useT();
  const list = useQuery('webhooks.list');
  const { revalidate } = list;
  // An attempted delivery changes the sent, queued and failed figures on the entries, so the list
  // is loaded again. The unfolded deliveries subscribe to the same event for their own query.
  useEffect(() => onEvent('event.webhookAttempted', revalidate), [revalidate]);
  const [adding, setAdding] = useState(false);
  // Kept here, so that it survives closing the dialog.
  const [draft, setDraft] = useState(NEW_WEBHOOK);
  // One id rather than a flag per entry, so opening an entry closes the one that was open.
  // Pressing the open one again sets it to null.
  const [openId, setOpenId] = useState<number | null>(null);
  // Adding stays disabled until the list has loaded, because the events to choose from come with
  // it. The dialog is mounted only while adding is true, so closing it discards its own state,
  // whereas the draft held above stays.
  return (
    <>
      <SettingsCard
        title={t('settings.section.webhooks')}
        description={t('settings.webhooks.description')}
        action={
          <Button
            type="button"
            variant="primary"
            icon={Plus}
            disabled={!list.data}
            onClick={() => setAdding(true)}
          >
            {t('settings.webhooks.add')}
          </Button>
        }
      >
        <Loaded query={list} waiting={<TableSkeleton rows={2} cols={3} />}>
          {({ hooks }) =>
            hooks.length > 0 ? (
              <ul className="settings-entries">
                {hooks.map((hook) => (
                  <WebhookEntry
                    key={hook.id}
                    hook={hook}
                    open={hook.id === openId}
                    onToggle={() => setOpenId(hook.id === openId ? null : hook.id)}
                  />
                ))}
              </ul>
            ) : (
              <EmptyState
                icon={WebhookIcon}
                title={t('settings.webhooks.empty_title')}
                message={t('settings.webhooks.empty_message')}
              />
            )
          }
        </Loaded>
      </SettingsCard>
      {adding && (
        <AddWebhookDialog
          events={list.data?.events ?? []}
          draft={draft}
          onChange={setDraft}
          onClose={() => setAdding(false)}
        />
      )}
    </>
  );
}

/**
 * The entry keeps no copy of the webhook: the switch shows is_active from the list, not the last
 * click.
 */
function WebhookEntry({ hook, open, onToggle }: { hook: Webhook; open: boolean; onToggle: () => void }) {
  const { t } = useT();
  const { attempt } = useAttempt();
  const { id, url } = hook;
  const failed = t('settings.webhooks.could_not');
  // Starts with the last sending, or a note that there was none. Counts appear only above zero: 2
  // queued and 0 failed adds the waiting text and leaves false in the place of the other.
  const state = [
    hook.last_sent_at
      ? t('settings.webhooks.last_sent', { when: dateTime(hook.last_sent_at) })
      : t('settings.webhooks.nothing_sent'),
    hook.queued > 0 && t('settings.webhooks.waiting', { count: hook.queued }),
    hook.failed > 0 && t('settings.webhooks.gave_up', { count: hook.failed }),
  ];

  // The message follows the state asked for: resumed for true, paused for false.
  const setActive = (active: boolean) =>
    attempt(() => call('webhooks.setActive', { id, active }), {
      done: t(active ? 'settings.webhooks.resumed' : 'settings.webhooks.paused'),
      failed,
    });
  const sendTest = () =>
    attempt(() => call('webhooks.ping', { id }), { done: t('settings.webhooks.test_sent'), failed });
  // Asks first and shows the address in the question, so that the user can tell which webhook is
  // about to go.
  const remove = () =>
    attempt(() => call('webhooks.remove', { id }), {
      ask: {
        title: t('settings.webhooks.remove_title'),
        message: t('settings.webhooks.remove_message', { url }),
        confirmLabel: t('common.actions.remove'),
      },
      done: t('settings.webhooks.removed'),
      failed,
    });

  // The deliveries are mounted only while the entry is open, so closed entries neither query them
  // nor listen for their events.
  return (
    <li>
      <p className="settings-entry-name">
        <bdi>{url}</bdi>
      </p>
      <p className="settings-note">
        <bdi>{hook.events.join(', ')}</bdi> · {dotted(...state)}
      </p>
      <Row className="webhook-actions">
        <Toggle label={t('settings.webhooks.on')} checked={hook.is_active === 1} onChange={setActive} />
        <Button type="button" size="sm" icon={Send} className="settings-entry-end" onClick={sendTest}>
          {t('settings.webhooks.send_test')}
        </Button>
        <Button type="button" size="sm" aria-expanded={open} onClick={onToggle}>
          {t(open ? 'settings.webhooks.hide' : 'settings.webhooks.recent')}
        </Button>
        <Button
          type="button"
          size="sm"
          variant="subtle"
          iconOnly
          icon={Trash2}
          aria-label={t('settings.webhooks.remove')}
          onClick={remove}
        />
      </Row>
      {open && <RecentDeliveries id={id} />}
    </li>
  );
}
