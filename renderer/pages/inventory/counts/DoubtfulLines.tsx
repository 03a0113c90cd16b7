import { useEffect, useId, useMemo, useRef, useState } from 'react';
import { clockTime, dateTime, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button, Checkbox, enterDoes, Modal, Row, Stack, Table } from '../../../kit/index.ts';
import { type Edits, type PaperList, type Reading, type ReadLine, readEdits } from './readings.ts';
import { ListTimeField, listMoment } from './useListTime.tsx';

type Props = {
  /** All that is to be saved. */
  edits: Edits;
  list: PaperList;
  /** Reads what has come and gone since an earlier moment. */
  readSince: (moment: string) => Promise<Edits>;
  /** With the readings that hold and the time of a list that was entered here, or null when the person goes back to the figures. */
  onAnswer: (answer: { lines: ReadonlyMap<number, ReadLine>; filledIn: string } | null) => void;
};

const keyOf = ({ kind, counted, total }: Reading) => `${kind} ${counted} ${total}`;

/** A time that is entered gives the readings of a list their moment. */
const chosenOf = ({ readings, likeliest }: ReadLine, choice: Reading | undefined) =>
  readings.find((reading) => choice && keyOf(reading) === keyOf(choice)) ??
  readings.find(({ kind }) => kind === choice?.kind) ??
  likeliest;

/** Lists the figures that may be read in several ways with different stock, and lets the person choose. */
export function DoubtfulLines({ edits: typed, list, readSince, onAnswer }: Props) {
  const { t } = useT();
  const name = useId();
  const [edits, setEdits] = useState(typed);
  const [filledIn, setFilledIn] = useState('');
  const [choices, setChoices] = useState<ReadonlyMap<number, Reading>>(new Map());
  const [refused, setRefused] = useState(false);
  const lines = useMemo(
    () => readEdits(edits, { ...list, at: listMoment(filledIn) || list.at }),
    [edits, list, filledIn],
  );
  const doubtful = [...lines].flatMap(([lineId, { isDoubtful }]) => (isDoubtful ? lineId : []));
  /** None may vanish under somebody's finger. */
  const [first] = useState(doubtful);
  const rows = [...new Set([...first, ...doubtful])].map((lineId) => {
    const line = lines.get(lineId)!;
    return { lineId, ...line, chosen: chosenOf(line, choices.get(lineId)) };
  });
  const [asksForTime] = useState(() =>
    rows.some(({ readings }) => readings.some(({ counted }) => counted === '')),
  );
  const timeMissing = rows.some(({ chosen }) => chosen?.counted === '');
  const field = useRef<HTMLDivElement>(null);
  /** Enter leads there first, as a time that is entered changes the differences. */
  const saving = useRef<HTMLButtonElement>(null);
  const focusTime = () => [...(field.current?.querySelectorAll('input') ?? [])].at(-1)?.focus();
  useEffect(() => focusTime(), []);

  function enterTime(filledIn: string) {
    setFilledIn(filledIn);
    setRefused(false);
    const moment = listMoment(filledIn);
    if (moment) void readSince(moment).then(setEdits);
  }

  function labelOf({ kind, counted, parts = [], offTheShelf = 0 }: Reading): string {
    const figures = parts
      .map(({ quantity, size }) => number(quantity, 6) + (size > 1 ? ` × ${number(size, 6)}` : ''))
      .join(' + ');
    const quantity = number(offTheShelf, 6);
    switch (kind) {
      case 'now':
        return t('inventory.counts.sheet.just_now');
      case 'listed':
        return counted
          ? t('inventory.counts.sheet.listed', { when: dateTime(counted) })
          : t('inventory.counts.sheet.on_paper');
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

  function resultOf({ counted, difference }: Reading): string {
    if (!counted) return '';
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
    if (timeMissing) {
      setRefused(true);
      return focusTime();
    }
    const isListed = rows.some(({ chosen }) => chosen?.kind === 'listed');
    // Whoever has counted all of them at the shelf has no list.
    const answered = isListed ? lines : readEdits(edits, list);
    const answers = rows.map(
      ({ lineId, chosen, ...line }) => [lineId, { ...line, likeliest: chosen }] as const,
    );
    onAnswer({ lines: new Map([...answered, ...answers]), filledIn: isListed ? filledIn : '' });
  }

  return (
    <Modal
      size="lg"
      title={t('inventory.counts.sheet.readings_title')}
      description={t('inventory.counts.sheet.readings_help')}
      onClose={() => onAnswer(null)}
      footer={
        <>
          <Button onClick={() => onAnswer(null)}>{t('common.actions.back')}</Button>
          <Button ref={saving} variant="primary" autoFocus={!asksForTime} onClick={save}>
            {t('common.actions.save')}
          </Button>
        </>
      }
    >
      <Stack onKeyDown={enterDoes(() => saving.current?.focus())}>
        {asksForTime && (
          <div ref={field}>
            <ListTimeField
              value={filledIn}
              onChange={enterTime}
              error={refused ? t('common.date.time_unreadable', { example: clockTime() }) : undefined}
            />
          </div>
        )}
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
