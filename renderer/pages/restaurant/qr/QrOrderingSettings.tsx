/*
 * Draws the settings for ordering at the table, and below them the list of tables with the address
 * of each. The first card edits the same `qr_ordering` section as the order-ahead page, through
 * `useQrOrderingForm`, and its footer can start a sync by hand. The second card reads `qr.tables`
 * and offers the cards for printing. The two cards share the form: printing is disabled while the
 * address field is blank, whether or not that change has been saved.
 */
import { QrCode, RefreshCw } from 'lucide-react';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { storedText } from '../../../core/refusals.ts';
import { SettingsCard, useStartingText } from '../../../features/settings/index.ts';
import {
  Button,
  List,
  SelectField,
  TextField,
  ToggleField,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { PrintCardsButton } from './PrintCardsButton.tsx';
import { useQrOrderingForm } from './useQrOrderingForm.ts';
import './qr.css';

/**
 * Each value also forms a translation key, so 15 is labelled by `settings.qr.poll_15`. A new
 * interval needs its text as well.
 */
const POLL_SECONDS = [15, 30, 60, 300] as const;

export default function QrOrderingSettings() {
  const { t } = useT();
  const { push } = useToast();
  const { attempt, busy } = useAttempt();
  // Decides about the print button alone; the list of addresses is drawn without it.
  const manages = useApp((app) => app.can('restaurant.manage'));
  const form = useQrOrderingForm();
  const codes = useQuery('qr.tables');

  // An `error` in the answer ends this with a warning, and a thrown failure goes to `attempt`. The
  // button also shows as loading while the form is busy, so a sync isn't started in the middle of
  // a save.
  async function syncNow() {
    const { added, published, error } = await call('qr.sync');
    if (error)
      return push({
        title: t('settings.qr.toast.server_unreachable'),
        body: storedText(error),
        level: 'warning',
      });
    // The title tells of orders and the body of the menu, independently: with `added` at 0 and
    // `published` true, the toast says that nothing was waiting and that the menu was published.
    push({
      title:
        added > 0
          ? t('settings.qr.toast.collected', { count: added })
          : t('settings.qr.toast.nothing_waiting'),
      body: published && t('settings.qr.toast.menu_published'),
      level: 'success',
    });
  }

  // Wraps the form's field before it is spread into the text field below. It is a hook, so it has
  // to stay up here, outside any condition.
  const instruction = useStartingText(form.field('instruction'));
  return (
    <>
      <SettingsCard
        title={t('settings.qr.title')}
        description={t('settings.qr.sub')}
        form={form}
        footer={
          <Button
            type="button"
            icon={RefreshCw}
            loading={busy || form.busy}
            disabled={!form.values.enabled}
            onClick={() => attempt(syncNow, { failed: t('settings.qr.toast.could_not_sync') })}
          >
            {t('settings.qr.sync_now')}
          </Button>
        }
      >
        <ToggleField
          {...form.field('enabled')}
          label={t('settings.qr.enabled')}
          hint={t('settings.qr.enabled_hint')}
        />
        <TextField
          {...form.field('base_url')}
          label={t('settings.qr.base_url')}
          hint={t('settings.qr.base_url_hint')}
          placeholder={t('settings.qr.base_url_placeholder')}
          dir="ltr"
          maxLength={300}
        />
        <SelectField
          {...form.field('poll_seconds')}
          label={t('settings.qr.poll')}
          options={POLL_SECONDS.map((value) => ({ value, label: t(`settings.qr.poll_${value}`) }))}
        />
        <TextField {...instruction} label={t('settings.qr.instruction')} maxLength={200} />
        <ToggleField
          {...form.field('auto_accept')}
          label={t('settings.qr.auto_accept')}
          hint={t('settings.qr.auto_accept_hint')}
        />
      </SettingsCard>

      <SettingsCard
        flush
        title={t('settings.qr.codes_title')}
        description={t('settings.qr.codes_sub')}
        action={
          manages && (
            <PrintCardsButton
              channel="qr.tableCards"
              label={t('settings.qr.print_cards')}
              title={t('settings.qr.cards_title')}
              failed={t('settings.qr.toast.could_not_make_cards')}
              disabled={!form.values.base_url.trim()}
            />
          )
        }
      >
        <List
          label={t('settings.qr.codes_title')}
          query={codes}
          rows={codes.data?.tables}
          empty={{ icon: QrCode, title: t('settings.qr.no_tables') }}
          columns={[
            { title: t('settings.qr.column.table'), field: 'name', sub: (table) => table.section },
            {
              title: t('settings.qr.column.address'),
              // A table without a `url` shows the request to set an address instead of an empty
              // cell.
              cell: ({ url }) =>
                url ? (
                  <bdi dir="ltr" className="qr-address">
                    {url}
                  </bdi>
                ) : (
                  t('settings.qr.set_address')
                ),
              // Gives false for a table that has its address, which leaves the cell without a
              // tone.
              tone: ({ url }) => !url && 'muted',
              sort: false,
              phone: 'bare',
            },
          ]}
        />
      </SettingsCard>
    </>
  );
}
