/*
 * Draws a board of jobs, an event history and a reorderable list, all labelled from the same list
 * of stage names. Two separate states drive it: one gives the stage of each job, the other the
 * order of the list's rows. The arrows on a card change only the first; the grips and the Up and
 * Down buttons change only the second, through one shared function.
 */
import { ArrowDown, ArrowLeft, ArrowRight, ArrowUp } from 'lucide-react';
import { useState } from 'react';
import { money } from '../../core/formatting.ts';
import {
  Board,
  BoardCard,
  Card,
  Columns,
  CopyButton,
  EventHistory,
  IconButton,
  moveItem,
  ProgressBar,
  Row,
  Stack,
  StatusBadge,
  useReorder,
} from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/** Work that moves through stages, and what it leaves behind. */
export function WorkSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // The index is the job and the value its stage: jobs 0 and 1 start in the first column, jobs 2,
  // 3 and 4 in the second, job 5 in the fourth. The board derives its columns from this, so a job
  // can't stand in two at once.
  const [stageOf, setStageOf] = useState([0, 0, 1, 1, 1, 3]);
  // Holds stage indexes in the order they are drawn. Rows are keyed by stage, not by place, so a
  // row keeps its identity when it moves.
  const [order, setOrder] = useState([0, 1, 2, 3]);
  // Takes places in the list, not stage numbers, and passes them on unchecked: Up on the first row
  // asks for place -1.
  const move = (from: number, to: number) => setOrder(moveItem(order, from, to));
  const reorder = useReorder(move);

  // Builds the button that shifts a job by one stage, with -1 for back and 1 for onward. A target
  // without a name in the stage list disables the button, so a job can't leave the board. Job 0
  // starts at stage 0, so its back button aims at -1, finds no name, takes the general label and
  // is disabled. The click handler uses `with`, which copies the array; changing it in place would
  // give React the same reference and no new drawing.
  const stepButton = (job: number, by: number) => {
    const stage = stageOf[job]! + by;
    return (
      <IconButton
        icon={by > 0 ? ArrowRight : ArrowLeft}
        label={w.stages[stage] ?? w.status}
        disabled={!w.stages[stage]}
        onClick={() => setStageOf(stageOf.with(job, stage))}
      />
    );
  };

  return (
    <Specimen title="Stages, history and order">
      <Board
        label={w.status}
        columns={w.stages.map((title, stage) => ({
          key: String(stage),
          title,
          highlighted: stage === 1,
          items: stageOf.flatMap((at, job) => (at === stage ? job : [])),
        }))}
        itemKey={(job) => job}
        card={(job) => (
          <BoardCard
            title={`ORD-0001${job}`}
            aside={job === 2 && <StatusBadge status="overdue" />}
            tone={job === 2 ? 'bad' : undefined}
            onOpen={() => {}}
            actions={
              <>
                {stepButton(job, -1)}
                {stepButton(job, 1)}
              </>
            }
          >
            <span>{w.people[job]}</span>
            <span className="num">{money(4500 * (job + 1))}</span>
          </BoardCard>
        )}
      />
      <Columns least={300}>
        <Card>
          <EventHistory
            label={w.status}
            events={w.stages.map((title, place) => ({
              key: place,
              title,
              by: w.people[place],
              at: `2026-03-1${place}T09:30:00Z`,
              note: place === 1 && w.notesValue,
              tone: place === 3 ? 'ok' : undefined,
            }))}
          />
        </Card>
        <Card>
          <ol data-order>
            {order.map((stage, index) => (
              <li key={stage} {...reorder.row(index)}>
                <Row gap="xs">
                  {reorder.grip(index, w.more)}
                  {w.stages[stage]}
                  <span className="push" />
                  <IconButton icon={ArrowUp} label="Up" onClick={() => move(index, index - 1)} />
                  <IconButton icon={ArrowDown} label="Down" onClick={() => move(index, index + 1)} />
                </Row>
              </li>
            ))}
          </ol>
        </Card>
        <Card>
          <Stack>
            <ProgressBar label={w.status} value={3} max={8} />
            <ProgressBar label={w.status} value={92} colour="warn" />
            <Row>
              <code>6001240100011</code>
              <CopyButton text="6001240100011" />
            </Row>
          </Stack>
        </Card>
      </Columns>
    </Specimen>
  );
}
