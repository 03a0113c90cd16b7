/*
 * Shows a group of radio buttons for each doubtful line and hands the answer back through
 * `onAnswer`. The choices start empty and only override: a line without one stands at its
 * likeliest reading. Rows are worked out from lines and choices at each render. The label of a
 * reading is both its text and what the buttons at the top match by, when they answer for several
 * lines at once. Saving returns the whole map, including the lines that were not in doubt.
 */
import { useId, useRef, useState } from 'react';
import { dateTime, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button, Checkbox, enterDoes, Modal, Row, Stack, Table } from '../../../kit/index.ts';
import type { Reading, ReadLine } from './readings.ts';

type Lines = ReadonlyMap<number, ReadLine>;
type Props = {
  /** All that is to be saved. */
  lines: Lines;
  /** With the readings that hold, or null when the person goes back to the figures. */
  onAnswer: (lines: Lines | null) => void;
};

/**
 * The kind alone is not enough for a React key: one figure may be read as 'listed' at two moments,
 * such as 11:50 and 12:00.
 */
const keyOf = ({ kind, counted, total }: Reading) => `${kind} ${counted} ${total}`;

/** Lists the figures that may be read in several ways with different stock, and lets the person choose. */
export function DoubtfulLines({ lines, onAnswer }: Props) {
  const { t } = useT();
  const name = useId();
  const [choices, setChoices] = useState<ReadonlyMap<number, Reading>>(new Map());
  // `chosen` must be one of the very objects in `readings`, as the radio buttons compare by
  // identity; an equal copy would leave none of them checked.
  const rows = [...lines].flatMap(([lineId, line]) =>
    line.isDoubtful ? { lineId, ...line, chosen: choices.get(lineId) ?? line.likeliest } : [],
  );
  const saving = useRef<HTMLButtonElement>(null);

  // Joins the parts and leaves out a size of 1: two packs of 10 and four single pieces give "2 ×
  // 10 + 4". As lines are matched by this text, whatever goes into it also decides which readings
  // count as the same.
  function labelOf({ kind, counted, parts = [], offTheShelf = 0 }: Reading): string {
    const figures = parts
      .map(({ quantity, size }) => number(quantity, 6) + (size > 1 ? ` × ${number(size, 6)}` : ''))
      .join(' + ');
    const quantity = number(offTheShelf, 6);
    switch (kind) {
      case 'now':
        return t('inventory.counts.sheet.just_now');
      case 'listed':
        return t('inventory.counts.sheet.listed', { when: dateTime(counted) });
      case 'mistyped':
        return t('inventory.counts.sheet.mistyped', { when: dateTime(counted) });
      case 'packs':
        return t('inventory.counts.sheet.packs', { figures });
      case 'places':
      case 'secondPlace':
        return t('inventory.counts.sheet.places', { figures });
      case 'kept':
      case 'sold':
        return t(`inventory.counts.sheet.${kind}`, { quantity });
    }
  }

  // The sign only picks the wording: -2 becomes the text for 2 missing, and 2 the one for 2 too
  // many.
  function resultOf({ difference }: Reading): string {
    const quantity = number(Math.abs(difference), 6);
    if (difference === 0) return t('inventory.counts.sheet.right');
    return t(`inventory.counts.sheet.${difference < 0 ? 'missing' : 'too_many'}`, { quantity });
  }

  /** What several lines may be. */
  const shared = [
    ...Map.groupBy(
      rows.flatMap(({ readings }) => readings),
      labelOf,
    ),
  ].flatMap(([label, { length }]) => (length > 1 ? label : []));

  function save() {
    const answers = rows.map(
      ({ lineId, chosen, ...line }) => [lineId, { ...line, likeliest: chosen }] as const,
    );
    // Later entries win in a Map, so the answers replace the doubtful lines, which keep their
    // place in the order. Only `likeliest` changes in them; `isDoubtful` stays true.
    onAnswer(new Map([...lines, ...answers]));
  }

  // Enter among the rows moves the focus to the save button instead of saving at once.
  return (
    <Modal
      size="lg"
      title={t('inventory.counts.sheet.readings_title')}
      description={t('inventory.counts.sheet.readings_help')}
      onClose={() => onAnswer(null)}
      footer={
        <>
          <Button onClick={() => onAnswer(null)}>{t('common.actions.back')}</Button>
          <Button ref={saving} variant="primary" autoFocus onClick={save}>
            {t('common.actions.save')}
          </Button>
        </>
      }
    >
      <Stack onKeyDown={enterDoes(() => saving.current?.focus())}>
        {shared.length > 1 && (
          <Row>
            <span className="muted">{t('inventory.counts.sheet.all_lines')}</span>
            {shared.map((label) => (
              <Button
                key={label}
                size="sm"
                onClick={() =>
                  setChoices(
                    new Map([
                      ...choices,
                      ...rows.flatMap(({ lineId, readings }) => {
                        // A line that has no reading with this label keeps the choice it has.
                        const same = readings.find((one) => labelOf(one) === label);
                        return same ? [[lineId, same] as const] : [];
                      }),
                    ]),
                  )
                }
              >
                {label}
              </Button>
            ))}
          </Row>
        )}
        <Table className="doubtful-lines">
          <tbody>
            {rows.map(({ lineId, edit, readings, chosen }) => (
              <tr key={lineId}>
                <td id={`${name}-${lineId}`}>
                  {edit.line.name} ({edit.text})
                </td>
                <td>
                  <div role="radiogroup" aria-labelledby={`${name}-${lineId}`}>
                    {readings.map((reading) => (
                      <Checkbox
                        key={keyOf(reading)}
                        type="radio"
                        name={`${name}-${lineId}`}
                        checked={reading === chosen}
                        label={[labelOf(reading), resultOf(reading)].filter(Boolean).join(': ')}
                        onChange={() => setChoices(new Map(choices).set(lineId, reading))}
                      />
                    ))}
                  </div>
                </td>
              </tr>
            ))}
          </tbody>
        </Table>
      </Stack>
    </Modal>
  );
}
