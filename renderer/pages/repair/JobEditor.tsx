/*
 * Holds the two forms for a repair job, one that books a new job and one that corrects an existing
 * one. Both start from `detailsOf` and send their shared fields through `detailsPayload`, so a
 * field added to one of these must be added to the other. The shared inputs are drawn by two
 * components that need nothing of a form but its `field` method. Booking also takes customer,
 * device type, complaint and custom fields; correcting adds diagnosis and labour instead.
 */
import type { JobDetail } from '../../../main/services/repair/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import type { ChosenCustomer } from '../../features/quickCreate/index.ts';
import { negativeAmounts, useBookingEnd, WorkCustomerField } from '../../features/tradeWork/index.ts';
import {
  DateField,
  FormDrawer,
  FormGrid,
  type FormState,
  MoneyField,
  minorUnits,
  Section,
  SelectField,
  TextareaField,
  TextField,
  type TypedAmount,
  toIso,
  toLocal,
  useForm,
} from '../../kit/index.ts';

/**
 * Counted in characters after trimming: " ok " has 2 and keeps the booking from being saved, while
 * "hum" has 3 and passes.
 */
const SHORTEST_FAULT = 3;

/** What is written down at booking and can be corrected later. */
function detailsOf(job?: JobDetail) {
  // Without a job this gives the blank values for a booking. An estimate of 0 becomes null, so the
  // field starts empty rather than showing a zero. The promised moment is converted to local time
  // first and then cut to its first ten characters, the day; cutting before converting could give
  // the wrong day near midnight.
  return {
    brand: job?.brand ?? '',
    model: job?.model ?? '',
    serial_no: job?.serial_no ?? '',
    imei: job?.imei ?? '',
    accessories: job?.accessories ?? '',
    technician_id: job?.technician_id ?? null,
    promised: toLocal(job?.promised_at).slice(0, 10),
    estimate: (job?.estimate || null) as TypedAmount,
  };
}

type Details = ReturnType<typeof detailsOf>;
/**
 * The two forms hold different values beyond the details, so the shared inputs ask for `field`
 * alone and accept either form.
 */
type DetailsForm = Pick<FormState<Details>, 'field'>;

/**
 * The reverse of `detailsOf`: emptied texts go out as null. The form knows only the day of the
 * promise, so every save sets it to 17:00 local time, even if the job had another hour before.
 */
function detailsPayload(values: Details) {
  return {
    brand: values.brand || null,
    model: values.model || null,
    serial_no: values.serial_no || null,
    imei: values.imei || null,
    accessories: values.accessories || null,
    technician_id: values.technician_id,
    promised_at: values.promised ? toIso(`${values.promised}T17:00`) : null,
    estimate: minorUnits(values.estimate),
  };
}

/**
 * `onClose` receives the new job's id after a booking, which lets the page go on to that job;
 * called without an id, it merely closes.
 */
export function NewJobEditor({ onClose }: { onClose: (createdId?: number) => void }) {
  const { t } = useT();
  // Passed to the form as well as read in `save`, so the custom values are sent in the same call
  // that creates the job.
  const customFields = useCustomFields('repair_jobs', null, true);
  const form = useForm({
    draft: 'repair job',
    // Customer and amounts start as null, not as blank text or zero, so "nothing chosen" stays
    // distinct from a real value.
    initial: () => ({
      ...detailsOf(),
      customer: null as ChosenCustomer | null,
      device_type: '',
      complaint: '',
      deposit: null as TypedAmount,
    }),
    check: ({ estimate, deposit }) => negativeAmounts({ estimate, deposit }),
    // The `!` on the customer holds only because `complete` demands one before the form can be
    // saved. Loosening that condition means handling null here.
    save: (values) =>
      call('repair.create', {
        ...detailsPayload(values),
        customer_id: values.customer!.id,
        device_type: values.device_type.trim(),
        complaint: values.complaint.trim(),
        deposit: minorUnits(values.deposit),
        custom_fields: customFields.payload(),
      }),
    customFields,
    done: ({ job_no }) => t('trades.repair.created', { job_no }),
    failed: t('trades.repair.create_failed'),
    ...useBookingEnd('repair_job', onClose),
  });
  // These three are what a booking can't do without. Device type and complaint are judged on
  // trimmed text, the same text that `save` sends, so spaces alone don't count.
  const { customer, device_type, complaint } = form.values;
  const complete =
    customer !== null && device_type.trim() !== '' && complaint.trim().length >= SHORTEST_FAULT;
  return (
    // Serial numbers and IMEIs are scanned, and a scan ends with Enter.
    <FormDrawer
      form={form}
      widthPx={680}
      enterSaves={false}
      canSave={complete}
      title={t('trades.repair.new_title')}
      saveLabel={t('trades.repair.create')}
    >
      <WorkCustomerField {...form.field('customer')} />
      <Section title={t('trades.repair.the_item')}>
        <FormGrid columns={3}>
          <TextField
            {...form.field('device_type')}
            label={t('trades.repair.type')}
            placeholder={t('trades.repair.type_placeholder')}
            maxLength={120}
            required
          />
          <ItemFields form={form} />
        </FormGrid>
      </Section>
      <TextareaField
        {...form.field('complaint')}
        label={t('trades.repair.reported_fault')}
        placeholder={t('trades.repair.fault_placeholder')}
        rows={2}
        maxLength={2000}
        required
      />
      <FormGrid>
        <PlanFields form={form} />
        <MoneyField
          {...form.field('deposit')}
          label={t('trades.repair.deposit_requested')}
          hint={t('trades.deposit_at_till_hint')}
        />
      </FormGrid>
      <CustomFields state={customFields} />
    </FormDrawer>
  );
}

/**
 * Customer, device type and complaint are missing on purpose of scope: they are neither shown here
 * nor part of the update that is sent.
 */
export function JobEditor({ job, onClose }: { job: JobDetail; onClose: () => void }) {
  const { t } = useT();
  const { id, job_no } = job;
  // The id in the draft's name keeps unfinished edits of different jobs apart, and apart from the
  // draft of a new booking. As with the estimate, a labour charge or deposit of 0 opens as an
  // empty field.
  const form = useForm({
    draft: `repair job ${id}`,
    initial: {
      ...detailsOf(job),
      diagnosis: job.diagnosis ?? '',
      labour: (job.labour_charge || null) as TypedAmount,
      deposit: (job.deposit_requested || null) as TypedAmount,
    },
    check: ({ estimate, labour, deposit }) => negativeAmounts({ estimate, labour, deposit }),
    // Sends every field of this form, changed or not, so clearing a field clears it in the job.
    // The job view uses the same call with nothing but custom fields, so the fields can't be
    // assumed to be present each time.
    save: (values) =>
      call('repair.update', {
        ...detailsPayload(values),
        id,
        diagnosis: values.diagnosis.trim() || null,
        labour_charge: minorUnits(values.labour),
        deposit: minorUnits(values.deposit),
      }),
    done: t('trades.repair.updated', { job_no }),
    failed: t('trades.repair.update_failed'),
    onClose,
  });
  // Enter doesn't save here either, since this drawer has the same serial number and IMEI inputs
  // that may be filled by a scanner.
  return (
    <FormDrawer
      form={form}
      widthPx={680}
      enterSaves={false}
      title={t('trades.repair.edit_title', { job_no })}
    >
      <TextareaField
        {...form.field('diagnosis')}
        label={t('trades.repair.diagnosis')}
        rows={3}
        maxLength={500}
        autoFocus
      />
      <FormGrid>
        <PlanFields form={form} job={job} />
        <MoneyField {...form.field('labour')} label={t('trades.repair.labour')} />
        <MoneyField
          {...form.field('deposit')}
          label={t('trades.repair.deposit_requested')}
          hint={t('trades.deposit_at_till_hint')}
        />
      </FormGrid>
      <Section title={t('trades.repair.the_item')}>
        <FormGrid>
          <ItemFields form={form} />
        </FormGrid>
      </Section>
    </FormDrawer>
  );
}

/**
 * Returns a fragment, so the inputs become direct children of the caller's grid and follow its
 * columns: three when booking, the default when editing.
 */
function ItemFields({ form }: { form: DetailsForm }) {
  const { t } = useT();
  return (
    <>
      <TextField {...form.field('brand')} label={t('trades.repair.brand')} maxLength={80} />
      <TextField {...form.field('model')} label={t('trades.repair.model')} maxLength={120} />
      <TextField {...form.field('serial_no')} label={t('trades.repair.serial_number')} maxLength={120} />
      <TextField {...form.field('imei')} label="IMEI" maxLength={40} />
      <TextField
        {...form.field('accessories')}
        label={t('trades.repair.accessories_received')}
        hint={t('trades.repair.accessories_hint')}
        maxLength={500}
      />
    </>
  );
}

function PlanFields({ form, job }: { form: DetailsForm; job?: JobDetail }) {
  const { t } = useT();
  // Until the query has answered this is an empty list. `filter` and `map` build a new array, so
  // the `push` below doesn't alter the query's own data. People who have left are dropped here,
  // and the one assigned to this job is put back below, or the select would have no option for its
  // current value.
  const technicians = (useQuery('repair.technicians').data ?? [])
    .filter(({ has_left }) => !has_left)
    .map(({ id, full_name: name, open_jobs: count }) => ({
      value: id,
      label: t('trades.repair.technician_open', { name, count }),
    }));
  // Whoever started on the job may not hold a technician's role, or no longer.
  if (job?.technician_id && !technicians.some(({ value }) => value === job.technician_id))
    technicians.push({ value: job.technician_id, label: job.technician_name ?? '—' });
  // The option with the value null comes first and is a real choice: it is sent as null and takes
  // the technician off the job.
  return (
    <>
      <SelectField
        {...form.field('technician_id')}
        label={t('trades.repair.assign')}
        options={[{ value: null, label: t('trades.repair.unassigned') }, ...technicians]}
      />
      <DateField {...form.field('promised')} label={t('trades.repair.promised_by')} />
      <MoneyField {...form.field('estimate')} label={t('trades.repair.estimate')} />
    </>
  );
}
