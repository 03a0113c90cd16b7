/*
 * Edits the ordered list of production stages: renaming, moving, adding and removing. It keeps no
 * state of its own; every action builds a new array and passes it to onChange, and the parent's
 * form holds the result. The code relies on the first stage standing first and the ready and
 * delivered stages standing last in that order, which the settings page sees to by normalising the
 * list before and after editing.
 */
import { ArrowDown, ArrowUp, Plus, Trash2 } from 'lucide-react';
import {
  DELIVERED_STAGE,
  type FashionStage,
  FIRST_STAGE,
  READY_STAGE,
} from '../../../shared/fashion/stages.ts';
import { useT } from '../../core/language.ts';
import { Button, IconButton, Input, Row } from '../../kit/index.ts';
import './fashionSettings.css';

/**
 * Stages with these codes can be renamed but get no buttons for moving or removing.
 */
const PINNED = [FIRST_STAGE, READY_STAGE, DELIVERED_STAGE];
const MOST_STAGES = 30;

type Props = { stages: FashionStage[]; onChange: (stages: FashionStage[]) => void };

/** A stage keeps its code for good, whatever it is renamed to: the garments in it are found by that code. */
export function StageEditor({ stages, onChange }: Props) {
  const { t } = useT();
  // Tells whether a place may hold a movable stage: not the first, and not one of the last two. In
  // a list of six the free places are 1, 2 and 3. The arrows ask it about the destination, so the
  // stage at 1 cannot go up to 0, and the one at 3 cannot go down to 4.
  const isFree = (place: number) => place > 0 && place < stages.length - 2;
  // Both values are read from the original array, so no temporary copy is needed. The indices must
  // exist, which the disabled arrows ensure by refusing a destination that is not free.
  const swap = (a: number, b: number) => onChange(stages.with(a, stages[b]!).with(b, stages[a]!));

  function add() {
    // Starts from the clock, giving a number from 0 to 99,999, and counts upwards until no stage
    // in the list has the code. If stage_512 and stage_513 are taken, a start at 512 ends at 514.
    // The code must be unique here because it also serves as the React key of the row.
    let number = Date.now() % 100_000;
    while (stages.some(({ code }) => code === `stage_${number}`)) number += 1;
    // Inserting at -2 puts the new stage directly before the last two, so it lands in the last
    // free place and ready and delivered remain at the end.
    onChange(stages.toSpliced(-2, 0, { code: `stage_${number}`, label: t('settings.fashion.new_stage') }));
  }

  return (
    <>
      <ol className="stage-editor">
        {stages.map(({ code, label: name }, place) => (
          <li key={code}>
            <span className="muted num">{place + 1}</span>
            <Input
              aria-label={t('settings.fashion.stage_name', { n: place + 1 })}
              value={name}
              maxLength={60}
              onChange={(event) => onChange(stages.with(place, { code, label: event.target.value }))}
            />
            {!PINNED.includes(code) && (
              <span>
                <IconButton
                  icon={ArrowUp}
                  label={t('settings.fashion.stage_up', { name })}
                  disabled={!isFree(place - 1)}
                  onClick={() => swap(place, place - 1)}
                />
                <IconButton
                  icon={ArrowDown}
                  label={t('settings.fashion.stage_down', { name })}
                  disabled={!isFree(place + 1)}
                  onClick={() => swap(place, place + 1)}
                />
                <IconButton
                  icon={Trash2}
                  label={t('settings.fashion.stage_remove', { name })}
                  onClick={() => onChange(stages.toSpliced(place, 1))}
                />
              </span>
            )}
          </li>
        ))}
      </ol>
      <Row>
        <Button type="button" icon={Plus} disabled={stages.length >= MOST_STAGES} onClick={add}>
          {t('settings.fashion.add_stage')}
        </Button>
      </Row>
    </>
  );
}
