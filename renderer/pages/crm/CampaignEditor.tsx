/*
 * Edits a marketing campaign in a dialog, or starts a new one when none is given. The form's
 * starting values come from the campaign with fallbacks for a new one, and a single call saves
 * both cases, told apart by the id. The choice of channel decides whether a subject is asked for.
 */
import type { CrmCampaign, CrmSegment } from '../../../main/services/crm/records.ts';
import { CAMPAIGN_CHANNELS } from '../../../shared/crm/crm.ts';
import { call } from '../../core/calls.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { FormDialog, FormGrid, SelectField, TextareaField, TextField, useForm } from '../../kit/index.ts';

type Props = { campaign?: CrmCampaign; segments: readonly CrmSegment[]; onClose: () => void };

export function CampaignEditor({ campaign, segments, onClose }: Props) {
  const { t } = useT();
  // The draft name includes the id, so unfinished edits of two campaigns don't share one name,
  // while new campaigns all use "campaign new". The campaign refers to its segment by uuid but the
  // select works with ids, hence the lookup. If the segment isn't in the list, the first one is
  // taken, and with no segments at all the value is 0.
  const form = useForm({
    draft: `campaign ${campaign?.id ?? 'new'}`,
    initial: {
      name: campaign?.name ?? '',
      segment_id: (segments.find(({ uuid }) => uuid === campaign?.segment_uuid) ?? segments[0])?.id ?? 0,
      channel: campaign?.channel ?? 'whatsapp',
      subject: campaign?.subject ?? '',
      body: campaign?.body ?? '',
    },
    // For a new campaign the id is undefined. The subject is sent whatever the channel, so one
    // typed for email stays in the values after a switch to another channel. A refusal over a
    // missing segment is tied to the segment field.
    save: (values) => call('crm.saveCampaign', { ...values, id: campaign?.id }),
    refusals: { 'errors.crm.segment_missing': 'segment_id' },
    onClose,
  });
  // Each segment's label carries its reachable count, so a segment "Regulars" with 12 reads
  // "Regulars (12)". The {name} placeholder is passed into the hint as a value so that it appears
  // there literally.
  return (
    <FormDialog
      form={form}
      title={campaign?.name ?? t('trades.crm.new_campaign')}
      saveLabel={t('trades.crm.save_draft')}
    >
      <TextField
        {...form.field('name')}
        label={t('trades.crm.campaign_name')}
        maxLength={200}
        required
        autoFocus
      />
      <FormGrid>
        <SelectField
          {...form.field('segment_id')}
          label={t('trades.crm.segment')}
          options={segments.map(({ id, name, reachable }) => ({
            value: id,
            label: `${name} (${number(reachable)})`,
          }))}
        />
        <SelectField
          {...form.field('channel')}
          label={t('trades.crm.channel_label')}
          options={CAMPAIGN_CHANNELS.map((value) => ({ value, label: t(`trades.crm.channel.${value}`) }))}
        />
      </FormGrid>
      {form.values.channel === 'email' && (
        <TextField {...form.field('subject')} label={t('trades.crm.subject')} maxLength={200} />
      )}
      <TextareaField
        {...form.field('body')}
        label={t('trades.crm.message')}
        hint={t('trades.crm.message_hint', { placeholder: '{name}' })}
        rows={6}
        maxLength={5000}
        required
      />
      <p className="muted">{t('trades.crm.consent_only')}</p>
    </FormDialog>
  );
}
