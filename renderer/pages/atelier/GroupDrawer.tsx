/*
 * Shows one order group in a side drawer: its totals, its notes and a line for each member, plus
 * ways to edit the group and add a member for users with the ordering permission. A single query
 * feeds the drawer, and its loaded summary is spread into the parts, each of which picks out what
 * it needs. Editing happens in a dialog over the drawer, while adding a member is a form that
 * stays in place and is reset after a save. If that save yields a path for the deposit, the user
 * is taken there.
 */
import { Pencil, UserRoundPlus } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { GroupSummary } from '../../../main/services/atelier/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { RecordLink, useRecordLinks } from '../../core/recordLinks.tsx';
import { stageWord, statusWord } from '../../features/atelier/index.ts';
import { type Client, ClientPicker } from '../../features/quickCreate/index.ts';
import {
  Badge,
  Button,
  Columns,
  DateField,
  Drawer,
  Form,
  FormDialog,
  FormGrid,
  Loaded,
  MoneyField,
  minorUnits,
  RecordLines,
  Row,
  SaveButton,
  Section,
  Stack,
  Stat,
  TextareaField,
  TextField,
  type TypedAmount,
  useForm,
  useGuardedClose,
} from '../../kit/index.ts';
import { MeasurementsField } from './MeasurementsField.tsx';
import { useDepositPath } from './useDepositPath.ts';

/**
 * Until the query has answered, `group` is undefined: the title falls back to a general word, and
 * neither the edit button nor the dialog is rendered.
 */
export function GroupDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  // Gates both the edit button in the footer and the form that adds a member; without it the
  // drawer is for reading.
  const mayOrder = useApp((app) => app.can('atelier.order'));
  const query = useQuery('atelier.group', { id });
  const group = query.data?.group;
  // The dialog is mounted only while this is true, so each opening builds its form from the group
  // as it is loaded at that moment.
  const [editing, setEditing] = useState(false);
  const close = useGuardedClose(onClose);
  return (
    <Drawer
      size="lg"
      title={group ? `${group.name} · ${group.group_no}` : t('fashion.groups.col.group')}
      onClose={close}
      footer={
        group &&
        mayOrder && (
          <Button icon={Pencil} onClick={() => setEditing(true)}>
            {t('common.actions.edit')}
          </Button>
        )
      }
    >
      {group && editing && <EditGroupDialog group={group} onClose={() => setEditing(false)} />}
      <Loaded query={query}>
        {(summary) => (
          <Stack>
            <Figures {...summary} />
            {summary.group.notes && <p className="atelier-notes">{summary.group.notes}</p>}
            <Members {...summary} />
            {mayOrder && <AddMember {...summary} />}
          </Stack>
        )}
      </Loaded>
    </Drawer>
  );
}

function EditGroupDialog({ group, onClose }: Pick<GroupSummary, 'group'> & { onClose: () => void }) {
  const { t } = useT();
  const { id, name, event_date, notes } = group;
  // A null date or null notes become empty strings, because the fields hold text. A field left
  // empty is therefore sent as an empty string, not as null.
  const form = useForm({
    initial: { name, event_date: event_date ?? '', notes: notes ?? '' },
    // The id is not something the user edits, so it is joined to the typed values here.
    save: (values) => call('atelier.updateGroup', { id, ...values }),
    done: t('common.toast.saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  return (
    <FormDialog form={form} size="sm" title={group.group_no} canSave={form.values.name.trim() !== ''}>
      <TextField
        {...form.field('name')}
        label={t('fashion.groups.name')}
        maxLength={120}
        required
        autoFocus
      />
      <DateField {...form.field('event_date')} label={t('fashion.atelier.event_date')} />
      <TextareaField {...form.field('notes')} label={t('fashion.atelier.notes')} rows={3} maxLength={2000} />
    </FormDialog>
  );
}

function Figures({ group, totals }: GroupSummary) {
  const { t } = useT();
  // Formatted once because both wordings below take the same three amounts; the wording for a
  // group with a fabric adds the fabric's name and the yards.
  const sums = { total: money(totals.total), paid: money(totals.paid), owing: money(totals.owing) };
  return (
    <Stack gap="s">
      <Columns least={130} gap="s">
        <Stat label={t('fashion.groups.col.members')} value={number(totals.members)} />
        <Stat label={t('fashion.groups.measured')} value={number(totals.measured)} />
        <Stat label={t('fashion.groups.paid_in_full')} value={number(totals.paid_in_full)} />
        <Stat label={t('fashion.atelier.tab.ready')} value={number(totals.ready)} />
      </Columns>
      <p className="muted">
        {group.fabric_name
          ? t('fashion.groups.totals_fabric', {
              ...sums,
              fabric: group.fabric_name,
              yards: number(totals.fabric),
            })
          : t('fashion.groups.totals', sums)}
      </p>
    </Stack>
  );
}

/**
 * A cancelled member keeps its line, but shows the cancelled word instead of a stage and gets no
 * measurement badge. The order number appears only when both the stage and its label are present,
 * and a null balance is shown as zero.
 */
function Members({ members }: GroupSummary) {
  // Kept whole as well as taken apart, because `statusWord` and `stageWord` need the language
  // object and not just `t`.
  const words = useT();
  const { t } = words;
  // Takes the order ids of the whole list in one hook call, since a hook cannot be called once per
  // line when the number of lines may change.
  const orderLink = useRecordLinks(
    'atelier',
    members.map((member) => member.order_id),
  );
  return (
    <RecordLines items={members}>
      {({ name, order_id, order_no, status, stage, stage_label, measured, balance_due }) => (
        <>
          <div>
            <RecordLink to={orderLink(order_id)}>{name}</RecordLink>
            {stage && stage_label && (
              <small>
                <code>{order_no}</code> ·{' '}
                {status === 'cancelled' ? statusWord(words, status) : stageWord(words, stage, stage_label)}
              </small>
            )}
          </div>
          {status !== 'cancelled' && (
            <Badge tone={measured ? 'ok' : 'warn'}>
              {t(measured ? 'fashion.groups.measured' : 'fashion.groups.not_measured')}
            </Badge>
          )}
          <span className="num">{money(balance_due ?? 0)}</span>
        </>
      )}
    </RecordLines>
  );
}

type MemberValues = {
  client: Client | null;
  /**
   * Belongs to the chosen client, so picking another client sets it back to null.
   */
  measurement_version_id: number | null;
  garment_type: string;
  /**
   * Not part of the request that adds the member; it serves to work out where to go afterwards.
   */
  deposit: TypedAmount;
};

function AddMember({ group }: GroupSummary) {
  const { t } = useT();
  const navigate = useNavigate();
  const depositPath = useDepositPath();
  const form = useForm({
    initial: (): MemberValues => ({
      client: null,
      measurement_version_id: null,
      garment_type: '',
      deposit: null,
    }),
    // Adds the member first, because the deposit path is built from the order that the call
    // returns. The assertion on `client` relies on `canSave`, which is false while no client is
    // chosen.
    async save({ client, measurement_version_id, garment_type, deposit }) {
      const { order } = await call('atelier.addGroupMember', {
        group_id: group.id,
        customer_id: client!.id,
        measurement_version_id,
        garment_type,
      });
      return depositPath(order, minorUnits(deposit));
    },
    failed: t('fashion.groups.add_failed'),
    // Receives what `save` returned. The form is emptied in either case, so without a path the
    // drawer is ready for the next member.
    onSaved(till): void {
      form.reset();
      if (till) void navigate(till);
    },
  });
  const { client, garment_type } = form.values;
  // A garment of spaces alone counts as empty; the measurements and the deposit may be left out.
  const canSave = client !== null && garment_type.trim() !== '';
  return (
    <Section title={t('fashion.groups.add_member')}>
      <Form form={form} canSave={canSave}>
        <ClientPicker
          value={client}
          onChange={(chosen) => form.set({ client: chosen, measurement_version_id: null })}
          autoFocus={false}
        />
        {client && <MeasurementsField {...form.field('measurement_version_id')} customerId={client.id} />}
        <FormGrid>
          <TextField
            {...form.field('garment_type')}
            label={t('fashion.atelier.garment')}
            placeholder={t('fashion.groups.garment_placeholder')}
            maxLength={120}
          />
          <MoneyField
            {...form.field('deposit')}
            label={t('fashion.atelier.deposit_asked')}
            hint={t('fashion.atelier.deposit_at_till_hint')}
          />
        </FormGrid>
        <Row>
          <SaveButton form={form} icon={UserRoundPlus} disabled={!canSave}>
            {t('fashion.groups.add_to_group')}
          </SaveButton>
        </Row>
      </Form>
    </Section>
  );
}
