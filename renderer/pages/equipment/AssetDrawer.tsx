/*
 * Shows one asset in a drawer, with its condition, meter, service schedules, repairs and past
 * holders. A single query supplies all of it, and the parts below receive their slice as props.
 * Actions that need more input open a dialog beside the drawer; handing over and reading the meter
 * happen in place. The right to manage is read once at the top and passed down, mostly by leaving
 * out a callback, which removes the matching button.
 */
import { Plus, TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type {
  EquipmentAsset,
  EquipmentDetail,
  Repair,
  Schedule,
} from '../../../main/services/equipment/records.ts';
import { isOpenRepair } from '../../../shared/fashion/equipment.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dateTime, dotted, money, number, titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { CustomFieldsPanel } from '../../features/customFields/index.ts';
import {
  Badge,
  Button,
  Drawer,
  Form,
  FormGrid,
  Loaded,
  NumberField,
  openRow,
  Row,
  SaveButton,
  Section,
  Stack,
  useAttempt,
  useEditedRow,
  useForm,
  useGuardedClose,
} from '../../kit/index.ts';
import { FaultDialog, IncidentDialog, RepairDialog, ScheduleDialog, ServiceDoneDialog } from './dialogs.tsx';
import { HolderField } from './HolderField.tsx';
import { conditionTone, conditionWord, typeWord } from './words.ts';
import './equipment.css';

export function AssetDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  // Reporting a fault does not depend on this; the other actions in the drawer do.
  const mayManage = useApp((app) => app.can('equipment.manage'));
  const detail = useQuery('equipment.get', { id });
  // Holds the finished dialog element, so one dialog at a time can be open through it. Its props
  // are fixed at the click: a service dialog keeps the schedule it was opened with even if the
  // list behind it changes.
  const [dialog, setDialog] = useState<ReactNode>(null);
  // Repairs are tracked apart from `dialog`, by a hook that is given the currently loaded list.
  const [repaired, setRepaired] = useEditedRow(detail.data?.repairs);
  const close = () => setDialog(null);
  // Shared by the dialogs that concern the asset as a whole. Those for a schedule or a repair get
  // that record instead.
  const forAsset = { assetId: id, onClose: close };
  const asset = detail.data?.asset;
  // Undefined until the asset has loaded, which also keeps the footer away. An asset with an open
  // repair offers no second report; that repair is updated from the list instead.
  const mayReport = asset && !asset.open_repair;

  return (
    <>
      <Drawer
        size="lg"
        title={asset?.name ?? t('fashion.equipment.equipment')}
        onClose={useGuardedClose(onClose)}
        footer={
          asset &&
          (mayReport || mayManage) && (
            <>
              {mayReport && (
                <Button icon={TriangleAlert} onClick={() => setDialog(<FaultDialog {...forAsset} />)}>
                  {t('fashion.equipment.report_fault')}
                </Button>
              )}
              {mayManage && (
                <Button onClick={() => setDialog(<IncidentDialog {...forAsset} />)}>
                  {t('fashion.equipment.lost_or_damaged')}
                </Button>
              )}
            </>
          )
        }
      >
        <Loaded query={detail}>
          {(loaded) => (
            <div>
              <Summary asset={loaded.asset} mayManage={mayManage} />
              <Section
                title={t('fashion.equipment.services')}
                hint={loaded.maintenance.length === 0 && t('fashion.equipment.no_schedule')}
                action={
                  mayManage && (
                    <Button size="sm" icon={Plus} onClick={() => setDialog(<ScheduleDialog {...forAsset} />)}>
                      {t('fashion.equipment.schedule_service')}
                    </Button>
                  )
                }
              >
                <Schedules
                  schedules={loaded.maintenance}
                  onDone={
                    mayManage
                      ? (schedule) => setDialog(<ServiceDoneDialog schedule={schedule} onClose={close} />)
                      : undefined
                  }
                />
              </Section>
              <Section
                title={t('fashion.equipment.repairs')}
                hint={loaded.repairs.length === 0 && t('fashion.equipment.never_repaired')}
              >
                <Repairs repairs={loaded.repairs} onOpen={mayManage ? setRepaired : undefined} />
              </Section>
              <Histories {...loaded} />
            </div>
          )}
        </Loaded>
      </Drawer>
      {dialog}
      {repaired && <RepairDialog repair={repaired} onClose={() => setRepaired(null)} />}
    </>
  );
}

/**
 * The top of the drawer. Without the right to manage, the holder field disappears and the custom
 * fields become read-only, while the meter can still be read in.
 */
function Summary({ asset, mayManage }: { asset: EquipmentAsset; mayManage: boolean }) {
  const words = useT();
  const { t } = words;
  // `busy` locks the holder field, so that a second handover cannot be started while one is being
  // saved.
  const { busy, attempt } = useAttempt();
  const failed = t('common.state.did_not_work');
  // A small form of its own, so that a meter reading is saved without touching anything else in
  // the drawer.
  const meter = useForm({
    initial: () => ({ hours: '' }),
    // An empty reading never gets this far, since both the form and its button are blocked; 0
    // stands in only for text that gives no number.
    save: ({ hours }) => call('equipment.hours', { asset_id: asset.id, hours: readNumber(hours) ?? 0 }),
    done: t('fashion.equipment.meter_read'),
    failed,
    // Empties the field for the next reading, which also disables the button again. The written
    // return type lets TypeScript work out the type of `meter` although this function refers to
    // it.
    onSaved: (): void => meter.reset(),
  });
  // Saves as soon as another holder is picked, with no button in between. Null is passed on as it
  // is and means that nobody is chosen.
  const handOver = (user_id: number | null) =>
    attempt(() => call('equipment.assign', { asset_id: asset.id, user_id }), {
      done: t('fashion.equipment.handed_over'),
      failed,
    });

  return (
    <Stack className="asset-summary">
      <Row>
        <Badge tone={conditionTone(asset.condition)}>{conditionWord(words, asset.condition)}</Badge>
        <span>{dotted(typeWord(words, asset.type_label), asset.serial_no)}</span>
      </Row>
      <p className="muted">
        {dotted(
          t('fashion.equipment.bought_for', {
            date: date(asset.purchase_date),
            cost: money(asset.cost),
            worth: money(asset.book_value),
          }),
          asset.warranty_until && t('fashion.equipment.warranty_to', { date: date(asset.warranty_until) }),
        )}
      </p>
      <CustomFieldsPanel
        module="fixed_assets"
        recordKey={asset.uuid}
        editable={mayManage}
        save={(custom_fields) => call('equipment.update', { id: asset.id, custom_fields })}
      />
      <FormGrid>
        {mayManage && (
          <HolderField
            value={asset.assigned_user_id}
            holderName={asset.assigned_name}
            disabled={busy}
            onChange={handOver}
          />
        )}
        <Form form={meter} canSave={meter.values.hours !== ''}>
          <div className="field-bar">
            <NumberField
              {...meter.field('hours')}
              className="wide"
              label={t('fashion.equipment.meter', { hours: number(asset.run_hours) })}
              placeholder={t('fashion.equipment.new_reading')}
              min={0}
              max={1_000_000}
            />
            <SaveButton form={meter} variant="ghost" disabled={meter.values.hours === ''} />
          </div>
        </Form>
      </FormGrid>
    </Stack>
  );
}

/**
 * Renders nothing for an empty list, as the section around it already shows a hint. A schedule
 * that is due gets a badge in place of its next date or hours. Without `onDone` the rows are for
 * reading only.
 */
function Schedules({ schedules, onDone }: { schedules: Schedule[]; onDone?: (schedule: Schedule) => void }) {
  const words = useT();
  const { t } = words;
  if (schedules.length === 0) return null;
  return (
    <ul className="asset-rows">
      {schedules.map((schedule) => (
        <li key={schedule.id}>
          <div>
            <strong>{schedule.task}</strong>
            <small>{intervalText(words, schedule)}</small>
          </div>
          {schedule.due ? (
            <Badge tone="warn">{t('fashion.col.due')}</Badge>
          ) : (
            <span>{nextText(words, schedule)}</span>
          )}
          {onDone && (
            <Button size="sm" onClick={() => onDone(schedule)}>
              {t('common.actions.done')}
            </Button>
          )}
        </li>
      ))}
    </ul>
  );
}

/**
 * A schedule may run by calendar days, by running hours, or by both. With 90 days and 500 hours
 * the text names both limits.
 */
function intervalText({ t }: Translator, { interval_days: days, interval_hours: hours }: Schedule): string {
  if (days && hours) return t('fashion.equipment.every_days_or_hours', { days, hours });
  // Reached when at least one limit is missing. A missing value and 0 count alike here, so a
  // schedule without days is described by its hours, and by 0 if it has none either.
  return days
    ? t('fashion.equipment.every_days', { count: days })
    : t('fashion.equipment.every_hours', { count: hours ?? 0 });
}

/**
 * Called only for a schedule that is not due yet.
 */
function nextText({ t }: Translator, { due_at, hours_left }: Schedule): string {
  // The date wins: a schedule that has both a date and hours left mentions only the date.
  if (due_at) return t('fashion.equipment.next', { date: date(due_at) });
  // Compared with null on purpose, since 0 hours left is a real answer and must not turn into an
  // empty text.
  return hours_left === null ? '' : t('fashion.equipment.hours_left', { count: hours_left });
}

/**
 * Only an open repair can be opened, and only when `onOpen` is given; the row and its button
 * follow the same condition, so a closed repair is plain text. The badge warns while a repair is
 * open, turns good for 'fixed' and bad for any other ending. The vendor is named if there is one,
 * otherwise the technician, and downtime is mentioned only when above 0.
 */
function Repairs({ repairs, onOpen }: { repairs: Repair[]; onOpen?: (repair: Repair) => void }) {
  const { t, tk } = useT();
  if (repairs.length === 0) return null;
  return (
    <ul className="asset-rows">
      {repairs.map((repair) => (
        <li key={repair.id} {...(onOpen && isOpenRepair(repair) && openRow(() => onOpen(repair)))}>
          <div>
            <strong>{dotted(repair.repair_no, repair.fault)}</strong>
            <small>
              {dotted(
                dateTime(repair.reported_at),
                repair.reported_by_name,
                repair.vendor ?? repair.technician,
                repair.downtime_hours > 0 &&
                  t('fashion.equipment.hours_down', { hours: repair.downtime_hours }),
              )}
            </small>
          </div>
          <Badge tone={isOpenRepair(repair) ? 'warn' : repair.status === 'fixed' ? 'ok' : 'bad'}>
            {tk(`fashion.repair_status.${repair.status}`, undefined, titleCase(repair.status))}
          </Badge>
          <span className="num">{money(repair.cost)}</span>
          {onOpen && isOpenRepair(repair) && (
            <Button size="sm" onClick={() => onOpen(repair)}>
              {t('fashion.equipment.update_repair')}
            </Button>
          )}
        </li>
      ))}
    </ul>
  );
}

/**
 * Each of the two lists brings its own section and heading, and an asset without entries shows
 * neither. A service that cost nothing leaves the amount out. A holder who has not returned the
 * asset gets "now" as the end of the period, and an entry without a user name shows a dash.
 */
function Histories({ log, assignments }: EquipmentDetail) {
  const { t } = useT();
  return (
    <>
      {log.length > 0 && (
        <Section title={t('fashion.equipment.service_history')}>
          <ul className="asset-rows">
            {log.map((line) => (
              <li key={line.id}>
                <div>
                  {dotted(date(line.done_at), line.task, line.cost > 0 && money(line.cost), line.user_name)}
                  {line.note && <small>{line.note}</small>}
                </div>
              </li>
            ))}
          </ul>
        </Section>
      )}
      {assignments.length > 0 && (
        <Section title={t('fashion.equipment.who_had_it')}>
          <ul className="asset-rows">
            {assignments.map(({ id, user_name, assigned_at, returned_at }) => (
              <li key={id}>
                <div>{user_name ?? '—'}</div>
                <span>
                  {t('fashion.workers.period', {
                    from: date(assigned_at),
                    to: returned_at ? date(returned_at) : t('fashion.equipment.now'),
                  })}
                </span>
              </li>
            ))}
          </ul>
        </Section>
      )}
    </>
  );
}
