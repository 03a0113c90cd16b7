/*
 * Shows one lead in a drawer: its facts, the actions on it, the customer's marketing consent and
 * the activity list. LeadDrawer loads the lead and its activities, and the smaller components get
 * the loaded lead or its customer id as props, so they need no case for a lead that is still
 * loading. The actions, the consent and the activity form require the crm.manage permission, while
 * the facts and the list do not. Changes go out as calls, and what the drawer shows comes from its
 * queries.
 */
import { Check, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { CrmLead } from '../../../main/services/crm/records.ts';
import { isOpenStage } from '../../../shared/crm/crm.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { MarketingConsent } from '../../features/customers/index.ts';
import {
  Badge,
  Button,
  Columns,
  Drawer,
  Loaded,
  ReasonDialog,
  Row,
  Section,
  Stack,
  Stat,
  useAttempt,
  useConfirm,
} from '../../kit/index.ts';
import { ActivityForm } from './ActivityForm.tsx';
import { ActivityList } from './ActivityList.tsx';
import { LeadEditor } from './LeadEditor.tsx';

export function LeadDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('crm.manage'));
  const lead = useQuery('crm.lead', { id });
  // A query of its own, with its own Loaded further down, so the lead's facts need not wait for
  // the activities.
  const activities = useQuery('crm.activities', { lead_id: id });
  return (
    <Drawer title={lead.data?.title ?? ''} width="min(840px, 96vw)" onClose={onClose}>
      <Loaded query={lead}>
        {(loaded) => (
          <Stack>
            <Summary lead={loaded} />
            {mayManage && <LeadActions lead={loaded} onArchived={onClose} />}
            {mayManage && <Consent customerId={loaded.customer_id} />}
            <Section title={t('trades.crm.activity')}>
              <Stack>
                {mayManage && <ActivityForm customerId={loaded.customer_id} leadId={id} />}
                <Loaded query={activities}>{(items) => <ActivityList items={items} />}</Loaded>
              </Stack>
            </Section>
          </Stack>
        )}
      </Loaded>
    </Drawer>
  );
}

/**
 * Won and lost have their own badge tones, and any other stage shows as info. The lost reason
 * appears whenever one is stored, whatever the stage.
 */
function Summary({ lead }: { lead: CrmLead }) {
  const { t } = useT();
  const { stage, lost_reason, notes } = lead;
  return (
    <>
      <Row>
        <Badge tone={stage === 'won' ? 'ok' : stage === 'lost' ? 'bad' : 'info'}>
          {t(`trades.crm.stage.${stage}`)}
        </Badge>
        <bdi className="muted">
          {dotted(lead.lead_no, lead.customer_name, lead.customer_phone, lead.customer_email)}
        </bdi>
      </Row>
      <Columns least={180}>
        <Stat label={t('trades.crm.value')} value={money(lead.value)} />
        <Stat label={t('trades.crm.expected_close')} value={date(lead.expected_close_on)} />
        <Stat label={t('trades.crm.owner')} value={lead.owner_name ?? '—'} />
      </Columns>
      {lost_reason && <p className="crm-text">{t('trades.crm.lost_because', { reason: lost_reason })}</p>}
      {notes && <p className="crm-text">{notes}</p>}
    </>
  );
}

/**
 * An open lead can be marked won or lost. A closed one offers reopening instead, which puts it in
 * 'qualified' and not in the stage it had before. Marking as lost goes through the ReasonDialog,
 * so that the stage and the reason travel in the same call.
 */
function LeadActions({ lead, onArchived }: { lead: CrmLead; onArchived: () => void }) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const confirm = useConfirm();
  // One state serves both dialogs, so the editor and the question for the reason cannot be open
  // together. Null means that neither is.
  const [dialog, setDialog] = useState<'edit' | 'lost' | null>(null);
  const close = () => setDialog(null);
  const { id } = lead;
  const failed = t('common.state.did_not_work');
  // For the stages that need no reason, here 'won' and 'qualified'. Losing a lead has its own call
  // in the ReasonDialog.
  const moveTo = (stage: string) => attempt(() => call('crm.setStage', { id, stage }), { failed });

  async function archive() {
    // Declining the question ends the method here, before the lead is touched and with the drawer
    // still open.
    if (!(await confirm({ title: t('trades.crm.archive_title'), message: t('trades.crm.archive_message') })))
      return;
    await attempt(() => call('crm.archiveLead', { id }), { failed });
    onArchived();
  }

  return (
    <Row>
      <Button onClick={() => setDialog('edit')}>{t('trades.crm.edit_lead')}</Button>
      {isOpenStage(lead.stage) ? (
        <>
          <Button variant="primary" icon={Check} disabled={busy} onClick={() => moveTo('won')}>
            {t('trades.crm.mark_won')}
          </Button>
          <Button variant="danger" disabled={busy} onClick={() => setDialog('lost')}>
            {t('trades.crm.mark_lost')}
          </Button>
        </>
      ) : (
        <Button disabled={busy} onClick={() => moveTo('qualified')}>
          {t('trades.crm.reopen')}
        </Button>
      )}
      <Button className="crm-archive" icon={Trash2} disabled={busy} onClick={archive}>
        {t('trades.crm.archive')}
      </Button>
      {dialog === 'edit' && <LeadEditor lead={lead} onClose={close} />}
      <ReasonDialog
        open={dialog === 'lost'}
        title={t('trades.crm.mark_lost')}
        label={t('trades.crm.lost_reason')}
        confirmLabel={t('trades.crm.mark_lost')}
        onConfirm={(lost_reason) => call('crm.setStage', { id, stage: 'lost', lost_reason })}
        onClose={close}
      />
    </Row>
  );
}

/**
 * Reading the customer takes the customer.view permission, which is separate from the crm.manage
 * that shows this part. Without it the query is disabled. Nothing is rendered as long as there is
 * no customer data, so the drawer simply lacks this part.
 */
function Consent({ customerId }: { customerId: number }) {
  const enabled = useApp((app) => app.can('customer.view'));
  const customer = useQuery('customers.get', { id: customerId }, { enabled }).data;
  return customer && <MarketingConsent customer={customer} />;
}
