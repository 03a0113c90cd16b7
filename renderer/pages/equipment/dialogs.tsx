/*
 * Holds the forms that schedule a service, log one as done, report a fault, update a repair and
 * record a loss or damage. They share one pattern: useForm keeps the typed values, save turns them
 * into the shape of one call, and onClose is handed to the form. The two that can cost money also
 * go through useCostPlace, which asks where cash comes from when there is cash to pay. The repair
 * dialog stands apart, because its three buttons save the same fields with a different status.
 */
import { useRef } from 'react';
import type { Repair, Schedule } from '../../../main/services/equipment/records.ts';
import type { INCIDENT_KINDS } from '../../../shared/fashion/equipment.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import { BranchField } from '../../features/staff/index.ts';
import {
  Button,
  type FieldBinding,
  Form,
  FormDialog,
  FormGrid,
  Modal,
  MoneyField,
  minorUnits,
  NumberField,
  SelectField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';

/** The dialogs of an asset's drawer. */

type Closable = { onClose: () => void };
type ForAsset = Closable & { assetId: number };
/**
 * The value decides more than the label: useCostPlace asks for a cash place under 'cash' and not
 * under 'bank'.
 */
type PaidFrom = 'cash' | 'bank';

/**
 * A service can fall due by days, by running hours or by both, so the task and at least one
 * interval field must be filled before saving.
 */
export function ScheduleDialog({ assetId, onClose }: ForAsset) {
  const { t } = useT();
  const form = useForm({
    initial: { task: '', days: '', hours: '' },
    // A blank or 0 interval is sent as null, which stands for no interval of that sort. With days
    // "90" and hours left blank, the call gets interval_days 90 and interval_hours null.
    save: ({ task, days, hours }) =>
      call('equipment.saveSchedule', {
        asset_id: assetId,
        task,
        interval_days: readNumber(days) || null,
        interval_hours: readNumber(hours) || null,
      }),
    done: t('fashion.equipment.scheduled'),
    failed: t('common.state.did_not_work'),
    onClose,
  });
  const { task, days, hours } = form.values;
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.equipment.schedule_service')}
      saveLabel={t('fashion.equipment.schedule')}
      canSave={task.trim() !== '' && (days !== '' || hours !== '')}
    >
      <TextField
        {...form.field('task')}
        label={t('fashion.dash.service')}
        placeholder={t('fashion.equipment.service_placeholder')}
        maxLength={120}
        required
        autoFocus
      />
      <FormGrid columns={3}>
        <NumberField
          {...form.field('days')}
          label={t('fashion.equipment.every_days_label')}
          whole
          min={0}
          max={3650}
        />
        <NumberField
          {...form.field('hours')}
          label={t('fashion.equipment.every_hours_label')}
          min={0}
          max={100_000}
        />
      </FormGrid>
    </FormDialog>
  );
}

/**
 * Sends one free text about the asset. Trimming serves the check for a blank text, and the text
 * itself is sent as it was typed.
 */
export function FaultDialog({ assetId, onClose }: ForAsset) {
  const { t } = useT();
  const form = useForm({
    initial: { fault: '' },
    save: ({ fault }) => call('equipment.reportFault', { asset_id: assetId, fault }),
    done: t('fashion.equipment.reported'),
    failed: t('common.state.did_not_work'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.equipment.report_fault')}
      saveLabel={t('fashion.equipment.report')}
      canSave={form.values.fault.trim() !== ''}
    >
      <TextField
        {...form.field('fault')}
        label={t('fashion.production.what_wrong')}
        maxLength={500}
        required
        autoFocus
      />
    </FormDialog>
  );
}

/**
 * Takes a whole field binding as its props, so a form can spread form.field('paid_from') straight
 * into it.
 */
function PaidFromField(field: FieldBinding<PaidFrom>) {
  const { t } = useT();
  return (
    <SelectField
      {...field}
      label={t('fashion.workers.paid_from')}
      options={[
        { value: 'cash', label: t('finance.expenses.cash') },
        { value: 'bank', label: t('fashion.equipment.the_bank') },
      ]}
    />
  );
}

/**
 * The part of a form that useCostPlace reads. A form that is passed to it needs these four values
 * under these names.
 */
type Costs = { cost: TypedAmount; paid_from: PaidFrom; branch_id: number | null; place: string | null };

/**
 * Ties the cash place to a form that has a cost. The field is enabled when the payment is in cash
 * and the cost is above zero, so a free service or one paid by the bank does not ask for a place.
 * It must be called after useForm, as it reads the current values.
 */
function useCostPlace({ values, set }: { values: Costs; set: (values: { place: string | null }) => void }) {
  return useCashPlace({
    name: 'place',
    value: values.place,
    // The place is kept in the form with the other values, so it lives and resets with them.
    onChange: (place) => set({ place }),
    enabled: values.paid_from === 'cash' && minorUnits(values.cost) > 0,
    amount: minorUnits(values.cost),
    branchId: values.branch_id,
  });
}

/**
 * Logs one round of the given schedule. The schedule supplies the id and its last date, and the
 * user supplies the cost, the payment and a note.
 */
export function ServiceDoneDialog({ schedule, onClose }: Closable & { schedule: Schedule }) {
  const { t } = useT();
  const form = useForm({
    initial: {
      cost: null as TypedAmount,
      paid_from: 'cash' as PaidFrom,
      branch_id: null as number | null,
      note: '',
      place: null as string | null,
    },
    // The raw place is taken out of the values, because said carries what the call is told about
    // it. Order matters in the object: cost has to follow the spread values, or the typed amount
    // would replace the one in minor units.
    save: ({ place, ...values }) =>
      call('equipment.logService', {
        ...values,
        maintenance_id: schedule.id,
        last_done_at: schedule.last_done_at,
        cost: minorUnits(values.cost),
        ...said,
      }),
    done: t('fashion.equipment.service_logged'),
    failed: t('common.state.did_not_work'),
    onClose,
  });
  const { placeField, said } = useCostPlace(form);
  return (
    <FormDialog form={form} size="sm" title={t('fashion.equipment.service_done')} description={schedule.task}>
      <MoneyField {...form.field('cost')} label={t('fashion.equipment.what_it_cost')} autoFocus />
      <PaidFromField {...form.field('paid_from')} />
      {placeField}
      <BranchField {...form.field('branch_id')} />
      <TextField {...form.field('note')} label={t('fashion.atelier.note')} maxLength={500} />
    </FormDialog>
  );
}

/**
 * The status that a button of the repair dialog saves. The value 'in_repair' records progress, and
 * the other two are the outcomes of the repair.
 */
type RepairOutcome = 'in_repair' | 'written_off' | 'fixed';

/**
 * Opens with what is already known of the repair. A stored cost of 0 is shown as an empty field,
 * and missing texts become empty strings that go back as null on saving.
 */
export function RepairDialog({ repair, onClose }: Closable & { repair: Repair }) {
  const { t } = useT();
  // A ref and not state, because a click sets the outcome and submits at once. State would change
  // with the next render, and save would still see the earlier choice.
  const outcome = useRef<RepairOutcome>('in_repair');
  const form = useForm({
    initial: {
      technician: repair.technician ?? '',
      vendor: repair.vendor ?? '',
      parts: repair.parts ?? '',
      cost: (repair.cost || null) as TypedAmount,
      paid_from: 'cash' as PaidFrom,
      branch_id: null as number | null,
      place: null as string | null,
    },
    save: ({ technician, vendor, parts, cost, paid_from, branch_id }) =>
      call('equipment.updateRepair', {
        id: repair.id,
        status: outcome.current,
        technician: technician || null,
        vendor: vendor || null,
        parts: parts || null,
        cost: minorUnits(cost),
        paid_from,
        branch_id,
        ...said,
      }),
    done: t('fashion.equipment.repair_updated'),
    failed: t('common.state.did_not_work'),
    onClose,
  });
  const { placeField, said } = useCostPlace(form);
  // Builds the props that the three buttons share. While the form is busy they are all disabled,
  // and the one whose status is being saved shows the loading mark.
  const saveAs = (status: RepairOutcome) => ({
    type: 'button' as const,
    disabled: form.busy,
    loading: form.busy && outcome.current === status,
    // The outcome has to be set before the submit, since save reads it from the ref.
    onClick() {
      outcome.current = status;
      void form.submit();
    },
  });
  return (
    <Modal
      title={dotted(repair.repair_no, repair.fault)}
      onClose={form.requestClose}
      footer={
        <>
          <Button {...saveAs('in_repair')}>{t('fashion.equipment.save_progress')}</Button>
          <span className="push" />
          <Button {...saveAs('written_off')}>{t('fashion.equipment.beyond_repair')}</Button>
          <Button {...saveAs('fixed')} variant="primary">
            {t('fashion.production.fixed')}
          </Button>
        </>
      }
    >
      {/* Enter must not choose between saving, paying and writing off. */}
      <Form form={form} enterSaves={false}>
        <FormGrid>
          <TextField
            {...form.field('technician')}
            label={t('fashion.equipment.technician')}
            maxLength={120}
            autoFocus
          />
          <TextField {...form.field('vendor')} label={t('fashion.equipment.or_vendor')} maxLength={120} />
        </FormGrid>
        <TextField {...form.field('parts')} label={t('fashion.equipment.parts')} maxLength={500} />
        <FormGrid>
          <MoneyField {...form.field('cost')} label={t('fashion.materials.cost')} />
          <PaidFromField {...form.field('paid_from')} />
          <BranchField {...form.field('branch_id')} />
        </FormGrid>
        {placeField}
      </Form>
    </Modal>
  );
}

/**
 * Records what happened to an asset. It starts at 'damaged', the one choice here whose label does
 * not speak of a write-off. The options are written out by hand, so a new entry in INCIDENT_KINDS
 * does not appear until it is added to them.
 */
export function IncidentDialog({ assetId, onClose }: ForAsset) {
  const { t } = useT();
  const form = useForm({
    initial: { kind: 'damaged' as (typeof INCIDENT_KINDS)[number], note: '' },
    save: (values) => call('equipment.incident', { ...values, asset_id: assetId }),
    done: t('fashion.production.recorded'),
    failed: t('common.state.did_not_work'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      danger
      title={t('fashion.equipment.lost_or_damaged')}
      saveLabel={t('fashion.atelier.record')}
    >
      <SelectField
        {...form.field('kind')}
        label={t('fashion.production.what_happened')}
        autoFocus
        options={[
          { value: 'damaged', label: t('fashion.condition.damaged') },
          { value: 'lost', label: t('fashion.equipment.lost_written_off') },
          { value: 'stolen', label: t('fashion.equipment.stolen_written_off') },
        ]}
      />
      <TextField {...form.field('note')} label={t('fashion.atelier.note')} maxLength={500} />
    </FormDialog>
  );
}
