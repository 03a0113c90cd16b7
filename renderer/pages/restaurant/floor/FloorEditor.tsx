/*
 * Shows the tables at their stored positions and lets them be moved. A pointer drag and an arrow
 * key both end in `place`, which works out the new position, shows it at once and sends it to be
 * saved. Positions that were just dropped are laid over the `tables` from the caller, so a tile
 * doesn't jump back while the save is under way.
 */
import { Armchair, Pencil, Plus, Users } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import type { FloorTable, FloorView } from '../../../../main/services/restaurant/records.ts';
import { call } from '../../../core/calls.ts';
import { dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  Button,
  type Drag,
  EmptyState,
  Icon,
  IconButton,
  useAttempt,
  useDerivedState,
  usePointerDrag,
} from '../../../kit/index.ts';

type Position = Pick<FloorTable, 'pos_x' | 'pos_y'>;

const KEY_STEP_PX = 20;
const ARROWS = new Map([
  ['ArrowLeft', { dx: -KEY_STEP_PX, dy: 0 }],
  ['ArrowRight', { dx: KEY_STEP_PX, dy: 0 }],
  ['ArrowUp', { dx: 0, dy: -KEY_STEP_PX }],
  ['ArrowDown', { dx: 0, dy: KEY_STEP_PX }],
]);

type Move = Pick<Drag<FloorTable>, 'item' | 'dx' | 'dy'>;

/**
 * Rounds to whole pixels and stops at the left and top edges: a table at 10 moved by -20 ends at
 * 0, not -10. There is no limit to the right or below.
 */
function positionAfter({ item, dx, dy }: Move): Position {
  return { pos_x: Math.max(0, Math.round(item.pos_x + dx)), pos_y: Math.max(0, Math.round(item.pos_y + dy)) };
}

/** The plan on which tables are placed, by dragging or with the arrow keys. `onEdit(null)` adds a table. */
export function FloorEditor({
  tables,
  sections,
  onEdit,
}: FloorView & { onEdit: (table: FloorTable | null) => void }) {
  const { t, dir } = useT();
  const { attempt } = useAttempt();
  // A dropped table stays where it is until the floor is read again.
  const [dropped, setDropped] = useDerivedState(tables, () => new Map<number, Position>());
  const { drag, grip } = usePointerDrag<FloorTable>({ onDrop: place });

  function place(move: Move) {
    const { id, name, seats, section_id, pos_x, pos_y } = move.item;
    const position = positionAfter(move);
    // A drag that ends where it began, or an arrow key pressed against the edge, saves nothing.
    if (position.pos_x === pos_x && position.pos_y === pos_y) return;
    setDropped((now) => new Map(now).set(id, position));
    void attempt(() => call('restaurant.saveTable', { id, name, seats, section_id, ...position }), {
      failed: t('restaurant.toast.move_table_failed'),
    });
  }

  function nudge(event: KeyboardEvent, item: FloorTable) {
    const step = ARROWS.get(event.key);
    if (!step) return;
    // Keeps the arrow keys from scrolling the page. Other keys have returned by now, so Enter and
    // Space still press the button.
    event.preventDefault();
    place({ item, ...step });
  }

  return (
    <>
      <div className="floor-plan-bar">
        <p>{t('restaurant.plan.hint', { count: sections.length })}</p>
        <Button type="button" variant="primary" icon={Plus} onClick={() => onEdit(null)}>
          {t('restaurant.plan.add_table')}
        </Button>
      </div>
      {/* A room is not mirrored in a right-to-left language. */}
      <div className="floor-plan" dir="ltr">
        {tables.length === 0 && (
          <EmptyState
            icon={Armchair}
            title={t('restaurant.plan.empty_title')}
            message={t('restaurant.plan.empty_message')}
          />
        )}
        {tables.map((stored) => {
          // Handlers get the table with its dropped position, so repeated key presses add up: from
          // 100, two presses to the right give 120 and then 140, even before the floor is read
          // again.
          const table = { ...stored, ...dropped.get(stored.id) };
          const dragged = drag?.item.id === table.id;
          // During a drag the tile is drawn by the same rule as the drop, so it lands where it was
          // last seen.
          const { pos_x: left, pos_y: top } = dragged ? positionAfter(drag) : table;
          return (
            <div
              key={table.id}
              dir={dir}
              className="plan-table"
              data-table-status={table.status}
              data-dragged={dragged || undefined}
              {...grip(table, { left, top })}
            >
              <strong>{table.name}</strong>
              <IconButton
                icon={Pencil}
                label={t('restaurant.plan.edit_table', { name: table.name })}
                onClick={() => onEdit(table)}
                onKeyDown={(event) => nudge(event, table)}
              />
              <small>
                <Icon icon={Users} size={14} />
                {dotted(String(table.seats), table.section_name ?? t('restaurant.floor.default_section'))}
              </small>
            </div>
          );
        })}
      </div>
    </>
  );
}
