/*
 * Lets a manager choose a waiter, tick the tables that this waiter looks after and save them as
 * one list. The floor plan and the assignments load separately, and the plan appears once both are
 * there. Ticks show the stored assignments until the manager changes one; from then on a local
 * list for that waiter takes over until it is saved. The answer to a save replaces the loaded
 * assignments, so the cards show the new holders without another request. Each card can also call
 * the waiters of its table, and a dialog passes tables from one waiter to another.
 */
import { ArrowLeftRight, Bell } from 'lucide-react';
import { useState } from 'react';
import type { FloorTable, FloorView } from '../../../../main/services/restaurant/records.ts';
import type { WaiterAssignment, WaiterDetail } from '../../../../main/services/waiters/records.ts';
import { ASSIGNMENT_ROLES, type AssignmentRole, closesAccount } from '../../../../shared/waiters/waiters.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Button,
  Card,
  Checkbox,
  classes,
  Loaded,
  Row,
  SelectField,
  Tag,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { useWaiterEvent } from '../useWaiterEvent.ts';
import { HandOver } from './HandOver.tsx';
import { NoWaiters } from './Team.tsx';

/** Who looks after which table. */
export function Assignments({ waiters }: { waiters: readonly WaiterDetail[] }) {
  const floor = useQuery('restaurant.floor');
  const assignments = useQuery('waiters.assignments');
  useWaiterEvent(assignments.revalidate);
  // Waiters whose employment status closes their account cannot be given tables. Splitting off the
  // first one proves to the compiler that the list passed on is not empty, which TablePlan and
  // HandOver rely on.
  const [first, ...others] = waiters.filter((waiter) => !closesAccount(waiter.employment_status));
  if (!first) return <NoWaiters />;
  return (
    <Loaded query={floor}>
      {(plan) => (
        <Loaded query={assignments}>
          {(held) => (
            <TablePlan floor={plan} held={held} onSaved={assignments.setData} waiters={[first, ...others]} />
          )}
        </Loaded>
      )}
    </Loaded>
  );
}

type TablePlanProps = {
  floor: FloorView;
  /**
   * The assignments of all waiters, not only of the chosen one, because each card names everyone
   * who holds its table.
   */
  held: readonly WaiterAssignment[];
  waiters: readonly [WaiterDetail, ...WaiterDetail[]];
  onSaved: (held: WaiterAssignment[]) => void;
};

function TablePlan({ floor, held, waiters, onSaved }: TablePlanProps) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  // Null until the manager chooses. The id is looked up anew on each render, so if the chosen
  // waiter leaves the list the first one takes over.
  const [pickedId, setPickedId] = useState<number | null>(null);
  const [role, setRole] = useState<AssignmentRole>('primary');
  // The changed ticks together with the waiter they belong to. If waiter 3 holds tables 4 and 5
  // and the manager ticks 7, this becomes waiter 3 with 4, 5 and 7. Choosing waiter 8 then shows
  // that waiter's stored tables, and going back to 3 shows the three ticks again, unless a tick
  // made for 8 has replaced them.
  const [unsaved, setUnsaved] = useState<{ user_id: number; table_ids: number[] } | null>(null);
  const [handingOver, setHandingOver] = useState(false);

  const { user_id } = waiters.find((waiter) => waiter.user_id === pickedId) ?? waiters[0];
  // Derived on each render instead of copied into state: newly loaded assignments show at once for
  // a waiter without changes, and do not overwrite ticks that are still unsaved.
  const table_ids =
    unsaved?.user_id === user_id
      ? unsaved.table_ids
      : held.filter((hold) => hold.user_id === user_id).map((hold) => hold.table_id);
  // Starts from the list now on screen, so the first tick takes over all stored tables and changes
  // just one of them.
  const tick = (id: number, on: boolean) =>
    setUnsaved({ user_id, table_ids: on ? [...table_ids, id] : table_ids.filter((other) => other !== id) });
  const save = () =>
    attempt(
      async () => {
        // Mode 'replace' goes with the full list, not with the differences, so table_ids must also
        // hold the tables that did not change. One role goes with the whole list.
        onSaved(await call('waiters.assign', { user_id, table_ids, mode: 'replace', role }));
        // Reached only after a successful call. After a failure the ticks stay, and the manager
        // can save again.
        setUnsaved(null);
      },
      { done: t('restaurant.waiters.assigned'), failed: t('restaurant.waiters.save_failed') },
    );

  // Tells which tables have no section on this plan. With sections 1 and 2, a table whose section
  // is null or 9 falls into the last group, so no table vanishes from the page. Groups without
  // tables are left out.
  const sectionIds = new Set<number | null>(floor.sections.map((section) => section.id));
  const groups = [...floor.sections, { id: null, name: t('restaurant.waiters.no_section') }]
    .map(({ id, name }) => ({
      id,
      name,
      tables: floor.tables.filter(({ section_id }) => (id ? section_id === id : !sectionIds.has(section_id))),
    }))
    .filter(({ tables }) => tables.length > 0);

  return (
    <>
      <Card className="waiters-bar">
        <SelectField
          label={t('restaurant.waiters.waiter')}
          value={user_id}
          onChange={setPickedId}
          options={waiters.map((waiter) => ({
            value: waiter.user_id,
            label: `${waiter.full_name} (${waiter.code})`,
          }))}
        />
        <SelectField
          label={t('restaurant.waiters.as')}
          value={role}
          onChange={setRole}
          options={ASSIGNMENT_ROLES.map((value) => ({ value, label: t(`restaurant.waiters.role.${value}`) }))}
        />
        <Button type="button" variant="primary" loading={busy} onClick={save}>
          {t('restaurant.waiters.save_tables', { count: table_ids.length })}
        </Button>
        <Button type="button" icon={ArrowLeftRight} onClick={() => setHandingOver(true)}>
          {t('restaurant.waiters.hand_over')}
        </Button>
        <p>{t('restaurant.waiters.assign_hint')}</p>
      </Card>
      {groups.map(({ id, name, tables }) => (
        <section key={id ?? 'none'} className="waiters-section">
          <h2>{name}</h2>
          <div className="waiters-tables">
            {tables.map((table) => (
              <TableCard
                key={table.id}
                table={table}
                holders={held.filter((hold) => hold.table_id === table.id)}
                ticked={table_ids.includes(table.id)}
                onTick={(on) => tick(table.id, on)}
              />
            ))}
          </div>
        </section>
      ))}
      {handingOver && <HandOver waiters={waiters} onClose={() => setHandingOver(false)} />}
    </>
  );
}

/**
 * The holders come from the stored assignments, while the tick belongs to the chosen waiter and
 * may be unsaved, so the two can differ until the next save.
 */
type TableCardProps = {
  table: FloorTable;
  holders: readonly WaiterAssignment[];
  ticked: boolean;
  onTick: (on: boolean) => void;
};

function TableCard({ table, holders, ticked, onTick }: TableCardProps) {
  const { t } = useT();
  const { push } = useToast();
  const { attempt, busy } = useAttempt();

  // A call that reaches nobody is no error, so the count decides between success and warning. It
  // can be 0 although the button shows only for tables with a holder. Errors are left to attempt,
  // which wraps this function.
  async function callWaiters() {
    const { delivered_to: count } = await call('waiters.callWaiter', {
      table_id: table.id,
      priority: 'high',
    });
    if (count > 0) push({ title: t('restaurant.waiters.called', { count }), level: 'success' });
    else push({ title: t('restaurant.waiters.nobody_to_call'), level: 'warning' });
  }

  return (
    <Card padded={false} className={classes('waiters-table', ticked && 'ticked')}>
      <Checkbox label={table.name} checked={ticked} onChange={onTick} />
      {holders.length > 0 && (
        <Button
          type="button"
          variant="subtle"
          size="sm"
          icon={Bell}
          disabled={busy}
          aria-label={t('restaurant.waiters.call_table', { table: table.name })}
          onClick={() => attempt(callWaiters, { failed: t('restaurant.waiters.save_failed') })}
        >
          {t('restaurant.waiters.call')}
        </Button>
      )}
      <Row gap="xs">
        {holders.map((hold) => (
          <Tag key={hold.id} tone={hold.role === 'cover' ? 'info' : 'accent'} title={hold.full_name}>
            {hold.code ?? hold.full_name}
            {hold.role === 'cover' && ` · ${t('restaurant.waiters.role.cover')}`}
            {hold.on_floor && (
              <span role="img" aria-label={t('restaurant.waiters.on_floor')}>
                {' ●'}
              </span>
            )}
          </Tag>
        ))}
        {holders.length === 0 && <small>{t('restaurant.waiters.nobody')}</small>}
      </Row>
    </Card>
  );
}
