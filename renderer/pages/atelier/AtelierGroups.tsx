/*
 * Lists the atelier's groups and lets those who may order create one. A row opens that group's
 * drawer, and so does a successful creation, because the dialog reports the new id through the
 * same setter. The page holds two pieces of state, whether the dialog is open and which group is
 * shown; the dialog keeps its own form, which starts empty each time because it is mounted on
 * opening.
 */
import { Plus, Users } from 'lucide-react';
import { useState } from 'react';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import { type Client, ClientPicker } from '../../features/quickCreate/index.ts';
import {
  Actions,
  DateField,
  Field,
  FormDialog,
  FormGrid,
  List,
  MoneyField,
  minorUnits,
  NumberField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { type Fabric, FabricPicker } from './FabricPicker.tsx';
import { GroupDrawer } from './GroupDrawer.tsx';

export default function AtelierGroups() {
  const { t } = useT();
  // Without this right the button for a new group is missing, and with it the only way to the
  // dialog from this page.
  const mayOrder = useApp((app) => app.can('atelier.order'));
  const groups = useQuery('atelier.groups', { status: 'all' });
  const [creating, setCreating] = useState(false);
  // Null means that no drawer is open. It holds the id alone, and the drawer is given nothing else
  // about the group.
  const [openId, setOpenId] = useState<number | null>(null);
  return (
    <Page
      title={t('fashion.groups.title')}
      description={t('fashion.groups.description')}
      back="/atelier"
      actions={
        <Actions
          items={[
            mayOrder && {
              label: t('fashion.groups.new'),
              icon: Plus,
              primary: true,
              onClick: () => setCreating(true),
            },
          ]}
        />
      }
    >
      <List
        label={t('fashion.groups.title')}
        query={groups}
        rows={groups.data}
        onOpen={({ id }) => setOpenId(id)}
        empty={{
          icon: Users,
          title: t('fashion.groups.empty_title'),
          message: t('fashion.groups.empty_message'),
        }}
        columns={[
          {
            title: t('fashion.groups.col.group'),
            field: 'name',
            sub: ({ group_no }) => <code>{group_no}</code>,
          },
          { title: t('fashion.groups.col.organiser'), field: 'leader_name' },
          { title: t('fashion.atelier.event'), field: 'event_date', as: 'date' },
          { title: t('fashion.groups.col.members'), field: 'members', as: 'number' },
          { title: t('fashion.atelier.tab.owing'), field: 'owing', as: 'money', phone: 'end' },
        ]}
      />
      {creating && <NewGroupDialog onCreated={setOpenId} onClose={() => setCreating(false)} />}
      {openId && <GroupDrawer id={openId} onClose={() => setOpenId(null)} />}
    </Page>
  );
}

/**
 * What the fields hold while being edited, not what is sent: the date and the length are text, and
 * the organiser and the fabric are whole picked objects of which save takes the ids.
 */
type GroupValues = {
  name: string;
  leader: Client | null;
  event_date: string;
  length: string;
  price: TypedAmount;
  fabric: Fabric | null;
};

/**
 * Asks for a name and an organiser, with everything else optional until a fabric is chosen. From
 * then on a length of at least 0.01 per member is required.
 */
function NewGroupDialog({ onCreated, onClose }: { onCreated: (id: number) => void; onClose: () => void }) {
  const { t } = useT();
  const form = useForm({
    initial: (): GroupValues => ({
      name: '',
      leader: null,
      event_date: '',
      length: '',
      price: null,
      fabric: null,
    }),
    // The leader can be taken as present because canSave holds the save back while it is null. An
    // empty date becomes null, and without a fabric both of its ids are undefined. The typed
    // length is converted here: "2.5" is sent as 2.5, and one that gives no number as 0. The price
    // goes out in minor units.
    save: ({ name, leader, event_date, length, price, fabric }) =>
      call('atelier.createGroup', {
        name,
        leader_customer_id: leader!.id,
        event_date: event_date || null,
        fabric_product_id: fabric?.product_id,
        fabric_variant_id: fabric?.variant_id,
        fabric_per_member: readNumber(length) ?? 0,
        price_per_member: minorUnits(price),
      }),
    failed: t('fashion.groups.create_failed'),
    // Hands the new id to the page, which opens the group's drawer.
    onSaved: ({ id }) => onCreated(id),
    onClose,
  });
  // Read on every render, since the name and the leader decide whether saving is possible and the
  // fabric sets the lower limit of the length.
  const { name, leader, fabric } = form.values;
  return (
    <FormDialog
      form={form}
      title={t('fashion.groups.new')}
      saveLabel={t('fashion.groups.create')}
      canSave={name.trim() !== '' && leader !== null}
      enterSaves={false}
    >
      <TextField
        {...form.field('name')}
        label={t('fashion.groups.name')}
        placeholder={t('fashion.groups.name_placeholder')}
        maxLength={120}
        required
        autoFocus
      />
      <Field name="leader" label={t('fashion.groups.col.organiser')} required group>
        <ClientPicker {...form.field('leader')} autoFocus={false} />
      </Field>
      <FormGrid>
        <DateField {...form.field('event_date')} label={t('fashion.atelier.event_date')} />
        <MoneyField {...form.field('price')} label={t('fashion.atelier.price_each')} />
        <Field label={t('fashion.groups.shared_fabric')} group>
          <FabricPicker {...form.field('fabric')} />
        </Field>
        {/* A group's fabric can't be changed, and one with a fabric but no length could never take a member. */}
        <NumberField
          {...form.field('length')}
          label={t('fashion.groups.fabric_each')}
          min={fabric ? 0.01 : 0}
          max={100}
          required={fabric !== null}
        />
      </FormGrid>
    </FormDialog>
  );
}
