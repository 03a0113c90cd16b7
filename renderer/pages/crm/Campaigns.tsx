/*
 * Lists the CRM campaigns and lets the user create, edit, send or stop them. Two queries feed the
 * screen: the campaigns fill the rows, while the segments supply the reach quoted before sending
 * and the choices in the editor. Sending and stopping share one attempt state, so the row buttons
 * are disabled while either runs. A campaign's status decides its actions: until it is sent it can
 * be edited or sent, and afterwards it can be stopped as long as messages are waiting or failed.
 */
import { Megaphone, Plus, Send } from 'lucide-react';
import type { CrmCampaign } from '../../../main/services/crm/records.ts';
import { call } from '../../core/calls.ts';
import { dateTime, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { PageActions } from '../../features/page/index.ts';
import { Badge, Button, List, useAttempt, useEditedRow, useToast } from '../../kit/index.ts';
import { CampaignEditor } from './CampaignEditor.tsx';

export function Campaigns() {
  const { t } = useT();
  const toast = useToast();
  const { busy, attempt } = useAttempt();
  const campaigns = useQuery('crm.campaigns');
  const { data: segments, loading: counting } = useQuery('crm.segments');
  // Holds 'new' for an editor without a campaign, a campaign for a filled one, and null once the
  // editor is closed.
  const [edited, setEdited] = useEditedRow<CrmCampaign, 'new'>(campaigns.data);
  // Until the segments are counted, the question before sending would say that nobody gets the message.
  const disabled = busy || counting;

  // The reach in the question is looked up in the segments by uuid, because the campaign carries
  // only the segment's identity and name for this. A segment that is not in the list counts as 0.
  function send({ id, name, segment_uuid }: CrmCampaign) {
    const count = segments?.find(({ uuid }) => uuid === segment_uuid)?.reachable ?? 0;
    return attempt(
      async () => {
        // The toast quotes the figures that the call returns, so they can differ from the count in
        // the question, which was worked out before sending.
        const { recipients: sent, skipped } = await call('crm.sendCampaign', { id });
        toast.push({
          level: 'success',
          title: t('trades.crm.sent_title'),
          body: t('trades.crm.sent_body', { sent, skipped }),
        });
      },
      {
        ask: {
          title: t('trades.crm.send_title', { name }),
          message: t('trades.crm.send_message', { count }),
          confirmLabel: t('trades.crm.send'),
          tone: 'primary',
        },
        failed: t('common.state.did_not_work'),
      },
    );
  }

  // Failed messages count along with waiting ones: with 3 waiting and 2 failed, the question
  // speaks of 5. The row action below tests the same sum, so it is offered only when there is
  // something to stop.
  const stop = ({ id, name, waiting, failed }: CrmCampaign) =>
    attempt(() => call('crm.cancelCampaign', { id }), {
      ask: {
        title: t('trades.crm.stop_title', { name }),
        message: t('trades.crm.stop_message', { count: waiting + failed }),
        confirmLabel: t('trades.crm.stop'),
      },
      failed: t('common.state.did_not_work'),
    });

  return (
    <>
      <PageActions>
        <Button variant="primary" icon={Plus} disabled={!segments?.length} onClick={() => setEdited('new')}>
          {t('trades.crm.new_campaign')}
        </Button>
      </PageActions>
      <List
        label={t('trades.crm.tab.campaigns')}
        query={campaigns}
        rows={campaigns.data}
        empty={{
          icon: Megaphone,
          title: t('trades.crm.no_campaigns_title'),
          message: t('trades.crm.no_campaigns_message'),
        }}
        columns={[
          {
            title: t('trades.crm.campaign'),
            field: 'name',
            // Parts that do not apply turn into a falsy value instead of a text. With sent_at
            // empty, 0 waiting and 2 failed, the texts are the channel, the segment name and the
            // failed count.
            sub: ({ channel, segment_name, sent_at, recipients: sent, skipped, waiting, failed }) =>
              dotted(
                t(`trades.crm.channel.${channel}`),
                segment_name ?? '—',
                sent_at && t('trades.crm.sent_summary', { at: dateTime(sent_at), sent, skipped }),
                waiting > 0 && t('settings.notifications.count_waiting', { count: waiting }),
                failed > 0 && t('settings.notifications.count_failed', { count: failed }),
              ),
          },
          {
            title: t('trades.crm.status'),
            field: 'status',
            phone: 'end',
            cell: ({ status }) => (
              <Badge tone={status === 'sent' ? 'ok' : 'neutral'}>{t(`trades.crm.status_${status}`)}</Badge>
            ),
          },
        ]}
        rowActions={(campaign) =>
          campaign.status === 'sent'
            ? [
                campaign.waiting + campaign.failed > 0 && {
                  label: t('trades.crm.stop'),
                  disabled: busy,
                  onClick: () => stop(campaign),
                },
              ]
            : [
                { label: t('common.actions.edit'), disabled, onClick: () => setEdited(campaign) },
                {
                  label: t('trades.crm.send'),
                  icon: Send,
                  primary: true,
                  disabled,
                  onClick: () => send(campaign),
                },
              ]
        }
      />
      {edited && (
        <CampaignEditor
          campaign={edited === 'new' ? undefined : edited}
          segments={segments ?? []}
          onClose={() => setEdited(null)}
        />
      )}
    </>
  );
}
