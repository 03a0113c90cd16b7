/*
 * Issues many gift cards in one go and then shows what came of it. The form values and the picked
 * customers together decide the card count, the running total and whether saving is allowed, and
 * `batchForm.ts` turns the same two into the request. Saving runs through the approval step, and
 * its result replaces the form with a summary that offers the export. The form, picks and result
 * live in the outer component, so they must be set up before its early returns.
 */
import { Download } from 'lucide-react';
import { useState } from 'react';
import type { BatchIssueResult } from '../../../main/services/giftCards/records.ts';
import { cleanPrefix, DEFAULT_PREFIX, MAX_BATCH } from '../../../shared/giftCards/giftCards.ts';
import { useOnce } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useApproval } from '../../features/authorization/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import {
  Button,
  FormDialog,
  FormGrid,
  type FormState,
  Modal,
  MoneyField,
  Notice,
  NumberField,
  type Picks,
  Segmented,
  SelectField,
  Stack,
  TextField,
  useForm,
  usePicks,
  useResetOnChange,
} from '../../kit/index.ts';
import { type BatchValues, batchRequest, cardCount, INITIAL_BATCH, isComplete } from './batchForm.ts';
import { CustomerChecklist } from './CustomerChecklist.tsx';
import {
  ExpiryField,
  fieldNames,
  GroupField,
  type Groups,
  KindField,
  NoteField,
  PaymentField,
} from './cardFields.tsx';
import { groupOrAnyone } from './cardLabels.tsx';
import { useBatchExport } from './useBatchExport.ts';

/** Issues a batch. It stays mounted with the page: only the result and the picked customers start afresh. */
export function BulkIssueModal({ open, onClose }: { open: boolean; onClose: () => void }) {
  const translator = useT();
  const { t } = translator;
  const sendOnce = useOnce();
  const { withApproval, dialog } = useApproval();
  // Fetched only while the dialog is open; until the groups arrive the list is empty and the group
  // choice is left out of the audience options.
  const groups = useQuery('customerGroups.list', undefined, { enabled: open }).data ?? [];
  const customFields = useCustomFields('gift_cards', null, open);
  const picks = usePicks<{ id: number }>(open);
  // Goes to the card count, the completeness check and the request alike, so all three see the
  // same selection.
  const pickedIds = picks.picked.map(({ id }) => id);
  // Null while the form is being filled in; once set it switches the dialog to the summary. It is
  // cleared whenever `open` changes, or the next opening would show the previous batch again.
  const [result, setResult] = useState<BatchIssueResult | null>(null);
  useResetOnChange(open, () => setResult(null));
  const form = useForm<BatchValues, BatchIssueResult>({
    initial: () => INITIAL_BATCH,
    untracked: fieldNames(INITIAL_BATCH),
    customFields,
    // The request is built inside the approval callback because `authorized_by` is known only
    // there, and it is sent with the batch it approves. The custom fields are read at that moment
    // too, so they carry what was last entered.
    save: (values) =>
      withApproval((authorized_by) =>
        sendOnce('giftcards.issueBatch', {
          ...batchRequest(values, pickedIds),
          custom_fields: customFields.payload(),
          authorized_by,
        }),
      ),
    failed: t('sales.gift_cards.toast.issue_failed'),
    onSaved: setResult,
  });
  // Must stay below the hooks: React needs the same hooks in the same order on each render, open
  // or closed. It also lets the form state live on while nothing is drawn.
  if (!open) return null;
  if (result) return <BatchResult result={result} onClose={onClose} />;

  const { kind, mode, prefix } = form.values;
  // Turns an unset amount into a number: `Number(null)` is 0, and the summary is then hidden
  // because it needs a value above zero.
  const value = Number(form.values.amount);
  const count = cardCount(form.values, pickedIds.length);
  // With a known count the total is the value times the count: 20 cards at 5000 come to 100000 in
  // the same unit. A count of zero or none falls back to the wording for a single card's value, so
  // no total of nothing is shown.
  const summary = count
    ? t('sales.gift_cards.batch.summary', { count, amount: money(value), total: money(value * count) })
    : t('sales.gift_cards.batch.summary_each', { amount: money(value) });
  // The form's own `onClose` would also close the dialog after issuing, before the result is shown.
  const closable = { ...form, close: onClose, requestClose: async () => void (form.busy || onClose()) };
  // The dialog gets `closable`, whose `requestClose` does nothing while the form is busy, so a
  // running issue is not dismissed that way. The fields keep using `form` itself. The approval
  // dialog is drawn beside the form dialog, not inside it, and has to be rendered for
  // `withApproval` to ask anything.
  return (
    <>
      <FormDialog
        form={closable}
        size="lg"
        title={t('sales.gift_cards.batch.title')}
        description={t('sales.gift_cards.batch.description')}
        saveLabel={t('sales.gift_cards.batch.issue')}
        canSave={isComplete(form.values, pickedIds.length)}
        enterSaves={false}
        actions={<strong className="batch-summary num">{value > 0 && <bdi>{summary}</bdi>}</strong>}
      >
        <FormGrid>
          <KindField {...form.field('kind')} />
          <MoneyField
            {...form.field('amount')}
            required
            autoFocus
            label={t('sales.gift_cards.batch.value_each')}
          />
          <PaymentField
            {...form.field('paid')}
            payments={['bank', 'not']}
            hint={mode === 'unassigned' ? t('sales.gift_cards.batch.sold_later') : undefined}
          />
          <ExpiryField {...form.field('expires_at')} />
          <TextField
            name="prefix"
            value={prefix}
            onChange={(typed) => form.set({ prefix: cleanPrefix(typed) })}
            label={t('sales.gift_cards.batch.prefix')}
            hint={t('sales.gift_cards.batch.prefix_hint')}
            placeholder={DEFAULT_PREFIX[kind]}
          />
        </FormGrid>
        <Segmented
          {...form.field('mode')}
          aria-label={t('sales.gift_cards.batch.column.for')}
          options={[
            { value: 'customers', label: t('sales.gift_cards.batch.mode_customers') },
            { value: 'unassigned', label: t('sales.gift_cards.batch.mode_unassigned') },
          ]}
        />
        {mode === 'customers' ? (
          <AudienceFields form={form} groups={groups} picks={picks} />
        ) : (
          <FormGrid>
            <NumberField
              {...form.field('count')}
              required
              min={1}
              max={MAX_BATCH}
              label={t('sales.gift_cards.batch.count')}
              hint={t('sales.gift_cards.batch.count_hint', { max: MAX_BATCH })}
            />
            <SelectField
              {...form.field('groupId')}
              label={t('sales.gift_cards.issue_modal.who')}
              options={[{ id: null, name: null }, ...groups].map(({ id, name }) => ({
                value: id,
                label: groupOrAnyone(translator, name),
              }))}
            />
          </FormGrid>
        )}
        <NoteField {...form.field('note')} />
        <CustomFields state={customFields} />
      </FormDialog>
      {dialog}
    </>
  );
}

type AudienceProps = { form: FormState<BatchValues>; groups: Groups; picks: Picks<{ id: number }> };

/**
 * Asks who receives the cards and how they are told. Choosing 'group' brings up the group field
 * and 'selected' the checklist, while 'all' needs nothing more. Both modes of the parent write to
 * the same `groupId`, so a group chosen in one is still there after switching to the other.
 */
function AudienceFields({ form, groups, picks }: AudienceProps) {
  const { t } = useT();
  // Undefined until the channels have loaded, which leaves both email and SMS disabled with their
  // '_off' labels. The option for no message is always open to choose.
  const canSend = useQuery('receivables.channels').data;
  const { audience } = form.values;
  return (
    <>
      <SelectField
        {...form.field('audience')}
        label={t('sales.gift_cards.batch.who')}
        options={(['selected', 'group', 'all'] as const)
          .filter((value) => value !== 'group' || groups.length > 0)
          .map((value) => ({ value, label: t(`sales.gift_cards.batch.audience_${value}`) }))}
      />
      {audience === 'group' && <GroupField {...form.field('groupId')} groups={groups} />}
      {audience === 'selected' && <CustomerChecklist picks={picks} />}
      <SelectField
        {...form.field('notify')}
        label={t('sales.gift_cards.batch.notify')}
        hint={t('sales.gift_cards.batch.notify_hint')}
        options={[
          { value: null, label: t('sales.gift_cards.batch.notify_none') },
          ...(['email', 'sms'] as const).map((value) => ({
            value,
            disabled: !canSend?.[value],
            label: t(`sales.gift_cards.batch.notify_${value}${canSend?.[value] ? '' : '_off'}`),
          })),
        ]}
      />
    </>
  );
}

/**
 * Reports the outcome of an issued batch. A count of zero leaves its line out: 10 issued, 2
 * skipped and nothing else gives two lines. Unreachable and refused customers are set apart as
 * warnings. Exporting leaves the dialog open, and closing it goes to the parent, which clears the
 * result.
 */
function BatchResult({ result, onClose }: { result: BatchIssueResult; onClose: () => void }) {
  const { t } = useT();
  const { exportBatch, busy } = useBatchExport();
  const { batch_no: batch, issued, skipped, notified, unreachable, refused } = result;
  return (
    <Modal
      size="sm"
      title={t('sales.gift_cards.batch.done_title')}
      onClose={onClose}
      footer={
        <>
          <Button icon={Download} loading={busy} onClick={() => exportBatch(batch)}>
            {t('sales.gift_cards.batch.export')}
          </Button>
          <Button variant="primary" onClick={onClose}>
            {t('common.actions.done')}
          </Button>
        </>
      }
    >
      <Stack gap="s">
        <p>{t('sales.gift_cards.batch.done_body', { count: issued, batch })}</p>
        {skipped > 0 && <p>{t('sales.gift_cards.batch.skipped', { count: skipped })}</p>}
        {notified > 0 && <p>{t('sales.gift_cards.batch.notified', { count: notified })}</p>}
        {unreachable > 0 && (
          <Notice tone="warn">{t('sales.gift_cards.batch.unreachable', { count: unreachable })}</Notice>
        )}
        {refused > 0 && (
          <Notice tone="warn">{t('sales.gift_cards.batch.refused', { count: refused })}</Notice>
        )}
      </Stack>
    </Modal>
  );
}
