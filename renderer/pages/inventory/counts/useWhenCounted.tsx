import { type ComponentProps, useEffect, useRef, useState } from 'react';
import type { CountLine } from '../../../../main/services/inventory/counts/records.ts';
import { call } from '../../../core/calls.ts';
import { daysAgo, today } from '../../../core/dates.ts';
import { clockTime, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { readPreference, savePreference } from '../../../core/preferences.ts';
import {
  Button,
  Checkbox,
  DateTimeField,
  Form,
  Modal,
  SaveButton,
  toIso,
  toLocal,
  useForm,
} from '../../../kit/index.ts';
import {
  type Edit,
  type Edits,
  expectedAt,
  expectedWhenTyped,
  likeliestTotal,
  mayBeEarlier,
  replacedSince,
  wasRightSince,
  whenListed,
  whenMistyped,
} from './edits.ts';

/** When the list on paper was filled in that was typed last on this computer, after the id of its count. */
const LIST_STORE = 'zvl.counts.list';

function lastListOf(countId: number): string {
  const [id, filledIn = ''] = readPreference(LIST_STORE)?.split(' ') ?? [];
  return id === String(countId) ? filledIn : '';
}

const hasTime = (filledIn: string) => Boolean(filledIn.split('T')[1]);

/** A list whose time nobody has entered yet is hardly older. */
const oldestList = () => toIso(`${daysAgo(7)}T00:00`);
/** Long enough to look for the next line, and too short to go and count a shelf. */
const PAUSE_MS = 30_000;
/** The question names the first of its goods. */
const NAMES_SHOWN = 5;

const isUnsure = ({ text, counted, scanned }: Edit) => text !== '' && counted === undefined && !scanned;

/** Said of figures that replace others in place of a moment. */
const MISTYPED = 'mistyped';

type Question = { edits: Edits; list: string; answer: (moment: string | null) => void };

/**
 * Figures are compared with the stock of the moment at which somebody looked at the shelf: just now, or when a list on paper was
 * filled in, whose time is entered above the lines. Where that makes a difference, each line says so, and what may have been
 * counted at another moment is asked about before it is saved.
 */
export function useWhenCounted(countId: number, edits: Edits) {
  const { t } = useT();
  const [entered, setEntered] = useState(() => ({ filledIn: lastListOf(countId), at: 0 }));
  const { filledIn } = entered;
  const timeMissing =
    filledIn && !hasTime(filledIn) ? t('common.date.time_unreadable', { example: clockTime() }) : undefined;
  const list = (!timeMissing && toIso(filledIn)) || '';
  /** Who has finished a list may empty its time before the figures are saved. */
  const listShown = list || [...edits.values()].find((edit) => edit.list)?.list;
  const [question, setQuestion] = useState<Question | null>(null);
  /** When the last figure of the list was typed, or its time. */
  const listTypedAt = useRef(0);

  function enter(filledIn: string) {
    setEntered({ filledIn, at: Date.now() });
    savePreference(LIST_STORE, `${countId} ${filledIn}`);
    listTypedAt.current = Date.now();
  }

  /** The list from which a figure is surely typed: nobody has been at the shelves since the last one. */
  function listBeingTyped(): string {
    if (!list || Date.now() - listTypedAt.current > PAUSE_MS) return '';
    listTypedAt.current = Date.now();
    return list;
  }

  /**
   * The time of the list from which a figure comes, or '' where somebody has just counted: whoever scans goods most likely stands in
   * front of them. Their line may have been read again since the typing began.
   */
  const listOf = (edit: Edit, line = edit.line) =>
    edit.counted ?? (edit.scanned ? '' : list || edit.list || whenMistyped(edit, line));

  const whenCounted = (edit: Edit, line = edit.line) =>
    whenListed({ line, text: edit.text }, listOf(edit, line));

  /** What there should have been of the goods of a figure when it was counted. */
  function expectedOf(edit: Edit, line = edit.line): number {
    const counted = whenCounted(edit, line);
    return counted ? expectedAt(line, counted) : expectedWhenTyped({ ...edit, line });
  }

  /** Reads anew what there is of the goods, and what there should have been at that moment. */
  async function compare(edits: Edits, moment: string | undefined): Promise<Edits> {
    const part = { ids: [...edits.keys()], listed_at: moment || undefined };
    const { items } = await call('inventory.getCount', { id: countId, part });
    const compared = items.map((line) => {
      const edit = edits.get(line.id)!;
      const { counted_quantity, counted_at, expected_then } = edit.line;
      return [line.id, { ...edit, line: { ...line, counted_quantity, counted_at, expected_then } }] as const;
    });
    return new Map([...edits, ...compared]);
  }

  /** A figure that fits changes nothing, whenever it was counted. */
  function differs(edit: Edit): boolean {
    const expected = expectedOf(edit);
    return likeliestTotal(edit, expected) !== expected;
  }

  /** What may be from another list than the one that is entered, or counted since, where something has come or gone. */
  function whatMayBeNewer(edits: Edits): Edits {
    const isOnList = (edit: Edit) => edit.list === listOf(edit);
    const moved = [...edits].filter(
      ([, edit]) => (edit.list && !isOnList(edit)) || edit.line.expected_on_list !== edit.line.in_stock,
    );
    const differing = moved.filter(([, edit]) => differs(edit));
    // Few goods are missing. Where many figures are those of a later moment, somebody types the next list under the old time.
    const later = differing.filter(([, edit]) => wasRightSince(edit)).length;
    const isNextList = later > 1 && later * 3 > moved.length;
    return new Map(differing.filter(([, edit]) => isNextList || !isOnList(edit)));
  }

  /** Figures that may be from a list, however slowly somebody types it, and those that replace others. */
  async function whatMayBeEarlier(edits: Edits): Promise<Edits> {
    if (edits.size === 0) return edits;
    const firstTypedAt = Math.min(...[...edits.values()].map(({ typedAt }) => typedAt));
    const lately = await compare(edits, oldestList());
    const sinceTyping = await compare(edits, new Date(firstTypedAt).toISOString());
    const isDoubtful = ([lineId, edit]: readonly [number, Edit]) => {
      const now = sinceTyping.get(lineId)!;
      return differs(edit) && !wasRightSince(now) && (replacedSince(edit) || mayBeEarlier(edit, now));
    };
    return new Map([...lately].filter(isDoubtful));
  }

  /** The figures whose moment only the person knows, and makes a difference. */
  async function whatIsDoubtful(edits: Edits): Promise<Edits> {
    const unsure = [...edits].filter(([, edit]) => isUnsure(edit));
    if (!list) return whatMayBeEarlier(new Map(unsure.filter(([, edit]) => !edit.list)));
    // Whoever enters the time of a list last means all that was typed before.
    const mayBeNew = unsure.some(([, { typedAt }]) => typedAt > entered.at);
    return whatMayBeNewer(new Map(mayBeNew ? unsure : []));
  }

  /** Answers with the figures as they are to be saved, or null when the person goes back to them. */
  async function askWhenCounted(typed: Edits): Promise<Edits | null> {
    const edits = await compare(typed, listShown);
    const doubtful = await whatIsDoubtful(edits);
    if (doubtful.size === 0) return edits;
    const typedAs = new Set([...doubtful.values()].flatMap((edit) => edit.list || []));
    const counted = await new Promise<string | null>((answer) =>
      setQuestion({ edits: doubtful, list: typedAs.size > 0 ? '' : list, answer }),
    );
    setQuestion(null);
    if (counted === null) return null;
    if (counted === MISTYPED) {
      const corrected = [...doubtful].flatMap(([lineId, edit]) => {
        const counted = replacedSince(edit);
        return counted ? [[lineId, { ...edit, counted }] as const] : [];
      });
      // The others may be from a list.
      return askWhenCounted(new Map([...edits, ...corrected]));
    }
    // Whoever has changed the time of a list has corrected it, or gone on with another one.
    if (counted && [...typedAs].every((filledIn) => filledIn === list)) enter(toLocal(counted));
    // They have gone on at the shelves.
    if (!counted && [...edits.values()].every((edit) => !edit.list)) enter('');
    // Where no list was entered, all that was typed by hand is from the same one.
    const meant = list ? [...doubtful] : [...edits].filter(([, edit]) => isUnsure(edit) && !edit.list);
    const said = new Map(meant.map(([lineId, edit]) => [lineId, { ...edit, counted }] as const));
    return new Map([...edits, ...(await compare(said, counted))]);
  }

  /** Says in a line when it was counted, and lets the person change that. */
  function whenBox(line: CountLine, edit: Edit | undefined, onChange: (edit: Edit) => void) {
    const known = edit?.counted || list || edit?.list;
    const earlier = known || (line.counted_quantity !== null && line.counted_at);
    if (!edit?.text || !earlier || expectedAt(line, earlier) === line.in_stock) return undefined;
    const when = relative(earlier);
    return (
      <Checkbox
        label={
          earlier === line.counted_at
            ? t('inventory.counts.sheet.mistyped', { when })
            : t('inventory.counts.sheet.listed', { when })
        }
        checked={listOf(edit, line) === earlier}
        onChange={(isEarlier) => onChange({ ...edit, counted: isEarlier ? earlier : '' })}
      />
    );
  }

  return {
    ...{ list, listShown, listBeingTyped, timeMissing, whenCounted, expectedOf, askWhenCounted, whenBox },
    whatIsDoubtful: async (typed: Edits) => whatIsDoubtful(await compare(typed, listShown)),
    listField: (
      <ListField
        hint={t('inventory.counts.sheet.counted_at_hint')}
        error={timeMissing}
        value={filledIn}
        onChange={enter}
      />
    ),
    whenQuestion: question && <WhenCounted {...question} />,
  };
}

type ListFieldProps = Pick<
  ComponentProps<typeof DateTimeField>,
  'name' | 'hint' | 'error' | 'value' | 'onChange'
>;

function ListField(props: ListFieldProps) {
  const { t } = useT();
  return (
    <DateTimeField
      {...props}
      label={t('inventory.counts.sheet.counted_at')}
      happened
      // Nobody may guess it: what was sold on that day would be missing twice, or come back.
      defaultTime=""
      min={daysAgo(100)}
      max={today()}
    />
  );
}

function WhenCounted({ edits, list, answer }: Question) {
  const { t, list: join } = useT();
  const form = useForm({
    initial: { filledIn: toLocal(list) },
    untracked: ['filledIn'],
    check: ({ filledIn }) => ({
      filledIn: !hasTime(filledIn) && t('common.date.time_unreadable', { example: clockTime() }),
    }),
    save: async ({ filledIn }) => answer(toIso(filledIn)!),
  });
  // Whoever has entered a time and goes on with Tab and Enter means that time.
  const isOtherTime = form.values.filledIn !== toLocal(list);
  const field = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!list) [...(field.current?.querySelectorAll('input') ?? [])].at(-1)?.focus();
  }, [list]);
  const names = [...edits.values()].map(({ line, text }) => `${line.name} (${text})`);
  const [replaced] = list ? [] : [...edits.values()].map(replacedSince).filter(Boolean).sort();
  return (
    <Modal
      size={replaced ? 'md' : 'sm'}
      title={t('inventory.counts.sheet.when_counted')}
      description={join(names.length > NAMES_SHOWN ? [...names.slice(0, NAMES_SHOWN), '…'] : names)}
      onClose={() => answer(null)}
      footer={
        <>
          <Button disabled={isOtherTime} onClick={() => answer('')}>
            {t('inventory.counts.sheet.just_now')}
          </Button>
          {replaced && (
            <Button disabled={isOtherTime} onClick={() => answer(MISTYPED)}>
              {t('inventory.counts.sheet.mistyped', { when: relative(replaced) })}
            </Button>
          )}
          <SaveButton form={form} autoFocus={list !== ''}>
            {t('inventory.counts.sheet.on_paper')}
          </SaveButton>
        </>
      }
    >
      <Form form={form}>
        <p>{t('inventory.counts.sheet.when_counted_message')}</p>
        <div ref={field}>
          <ListField {...form.field('filledIn')} />
        </div>
      </Form>
    </Modal>
  );
}
