import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { CountLine, CountRunState } from '../../../../main/services/inventory/counts/records.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { useBeforeIdleSignOut } from '../../../core/beforeSignOut.ts';
import { call } from '../../../core/calls.ts';
import { daysAgo, today } from '../../../core/dates.ts';
import { clockTime, dateTime, number, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { RecordStamp } from '../../../core/people.tsx';
import { readPreference, savePreference } from '../../../core/preferences.ts';
import { useQuery } from '../../../core/queries.ts';
import { ApprovalTrail } from '../../../features/approvals/index.ts';
import { goodsThatAre, OffTheShelfNotices } from '../../../features/stock/index.ts';
import {
  Button,
  Checkbox,
  type ConfirmOptions,
  DateTimeField,
  Drawer,
  Loaded,
  Notice,
  Pagination,
  ProgressBar,
  Row,
  SCANNER_GAP_MS,
  SearchInput,
  Stack,
  StatusBadge,
  toIso,
  toLocal,
  typeInto,
  useAttempt,
  useBarcodeScanner,
  useConfirm,
  useDebounced,
  useGuardedClose,
  useResetOnChange,
} from '../../../kit/index.ts';
import { DocumentFields } from '../DocumentFields.tsx';
import { CountLines, QUANTITIES, readCounted, SCANNED } from './CountLines.tsx';
import { type Figure, readFigures } from './figures.ts';

type Props = {
  id: number;
  /** From the progress events; it can be newer than the count as it was read. */
  run?: CountRunState;
  runCount: (id: number) => Promise<boolean>;
  onClose: () => void;
};

const PAGE_SIZE = 50;
/** A question about a whole list names its first goods. */
const NAMES_SHOWN = 5;
const SEARCH_AFTER_MS = 200;
/** What follows a key within this time belongs to the same figure. */
const SAME_FIGURE_MS = 60_000;

/**
 * Nobody counts so many shelves so quickly one after the other: such figures come from a list on paper. Whoever has scanned
 * the goods stands in front of them.
 */
const LIST = { figures: 3, apartMs: 8000 };

function areFromList(edits: Edits): boolean {
  const times = [...edits.values()].filter(({ scanned }) => !scanned).map(({ typedAt }) => typedAt);
  return (
    times.length >= LIST.figures &&
    Math.max(...times) - Math.min(...times) < LIST.apartMs * (times.length - 1)
  );
}

/** When the list on paper was filled in that was typed last on this computer, after the id of its count. */
const LIST_STORE = 'zvl.counts.list';

function listOf(countId: number): string {
  const [id, filledIn = ''] = readPreference(LIST_STORE)?.split(' ') ?? [];
  return id === String(countId) ? filledIn : '';
}

/** Whether a figure comes from the list on paper that was filled in then. */
const isOnList = (filledIn: string, countedAt?: number) =>
  countedAt !== undefined && toLocal(new Date(countedAt).toISOString()) === filledIn;

type Edit = {
  line: CountLine;
  text: string;
  typedAt: number;
  /** When the list on paper was filled in that was entered when it was typed. Without one, it is that of the sheet. */
  onPaper: string | undefined;
  /** When the figure was counted that this one replaces, if there was one. */
  countedBefore: number | undefined;
  /** Whether it was counted at the earlier time that its line names, and not just then, if somebody has said so. */
  isEarlier: boolean | undefined;
  /** The figures that stood there before. */
  earlier: readonly Figure[];
  /** How many pieces the scanned code stands for. */
  pack: number;
  scanned: boolean;
};
type Edits = ReadonlyMap<number, Edit>;
const NO_EDITS: Edits = new Map();

/** All figures that were typed over one another, in their order. */
function figuresOf({ earlier, text, pack }: Pick<Edit, 'earlier' | 'text' | 'pack'>): readonly Figure[] {
  const quantity = readCounted(text);
  return typeof quantity === 'number' ? [...earlier, { quantity, pack }] : [];
}

const storedFigures = ({ counted_quantity }: Pick<CountLine, 'counted_quantity'>): readonly Figure[] =>
  counted_quantity === null ? [] : [{ quantity: counted_quantity, pack: 1 }];

/**
 * Where the counted quantities are typed. Only edited lines are saved, so several people can share one count. Whoever
 * counts what somebody else has counted meanwhile is told, and decides.
 */
export function CountSheet({ id, run, runCount, onClose }: Props) {
  const { t, list } = useT();
  const { busy, attempt } = useAttempt();
  const lines = useRef<HTMLDivElement>(null);
  const [search, setSearch] = useState('');
  const asked = useDebounced(search.trim(), SEARCH_AFTER_MS);
  const [uncounted, setUncounted] = useState(false);
  const [page, setPage] = useState(1);
  useResetOnChange(`${asked} ${uncounted}`, () => setPage(1));
  /** When a list on paper was filled in, for the lines that are typed from it, today or tomorrow. */
  const [countedAt, setCountedAt] = useState(() => listOf(id));
  const lacksTime = countedAt !== '' && !countedAt.split('T')[1];
  const onPaper = lacksTime ? '' : countedAt;
  // Not live: every sale in the shop would read the lines again.
  const query = useQuery(
    'inventory.getCount',
    { id, part: { search: asked, uncounted, page, pageSize: PAGE_SIZE, listed_at: toIso(onPaper) } },
    { live: false, keepPrevious: true },
  );
  const { data: count, revalidate } = query;
  const runStatus = run?.status;
  useEffect(() => {
    if (runStatus) void revalidate();
  }, [runStatus, revalidate]);

  /** What was typed and is still to be saved, on this page and on others. */
  const [edits, setEdits] = useState<Edits>(new Map());
  /**
   * Whether that list was entered when the sheet was open before, or some figures have been saved since. Whoever counts on at the
   * shelves easily overlooks it.
   */
  const [listAge, setListAge] = useState<'new' | 'begun' | 'old'>(countedAt ? 'old' : 'new');
  const listTime = useRef<HTMLDivElement>(null);
  /** What somebody has answered when asked. */
  const [fromList, setFromList] = useState<boolean>();
  const confirm = useConfirm();
  const timeWanted = lacksTime ? t('common.date.time_unreadable', { example: clockTime() }) : undefined;
  const running = count?.status === 'running' || runStatus === 'running';
  const open = count?.status === 'open' && !running;
  /** Those that can still be saved. */
  const typed = open ? edits : NO_EDITS;
  const textOf = (line: CountLine) => typed.get(line.id)?.text ?? String(line.counted_quantity ?? '');
  /** What there should be of goods that are counted now, or should have been of those that were counted earlier. */
  function expectedOf(line: CountLine) {
    const { expected_quantity, expected_then = expected_quantity } = line;
    const edit = typed.get(line.id);
    const when = edit && countedWhen(edit);
    if (!open || (edit ? when === edit.countedBefore : line.counted_quantity !== null)) return expected_then;
    const isCountedNow = edit ? when === edit.typedAt : !onPaper;
    if (isCountedNow) return line.in_stock;
    // The time of a list may be entered after its figures.
    const { expected_on_list } = count?.items.find((shown) => shown.id === line.id) ?? line;
    return expected_on_list ?? expected_quantity;
  }
  const unsaved = typed.size > 0;
  /** Typed while somebody else applied the count. */
  const leftOut = count?.status === 'completed' ? [...edits.values()].filter(({ text }) => text !== '') : [];
  const close = useGuardedClose(onClose, () => unsaved || leftOut.length > 0);

  const counted = [...typed.values()].reduce(
    (sum, { line, text }) => sum + Number(text !== '') - Number(line.counted_quantity !== null),
    count?.progress.counted ?? 0,
  );
  const applied = run?.applied ?? count?.progress.applied ?? 0;
  const figures = { counted, total: count?.progress.items ?? 0 };

  /** What a figure lacks though it is kept elsewhere or, below 0, has too much of though it is sold. */
  function offTheShelf({ line, text }: Edit): number {
    const missing = expectedOf(line) - (readCounted(text) ?? expectedOf(line));
    return tidyQuantity(missing > 0 ? Math.min(missing, line.kept) : Math.max(missing, -line.sold));
  }

  /** Only whoever has counted knows what their figures lack. Answers with what is to be saved, if anything. */
  async function askToCorrect(
    edits: Edits,
    correct: (edit: Edit) => Edit,
    question: (differing: readonly Edit[]) => ConfirmOptions,
  ): Promise<Edits | null> {
    const corrected = new Map([...edits].map(([lineId, edit]) => [lineId, correct(edit)] as const));
    const differing = [...edits].flatMap(([lineId, edit]) => (corrected.get(lineId) === edit ? [] : edit));
    if (timeWanted || differing.length === 0) return edits;
    let closed = false;
    const agrees = await confirm({
      ...question(differing),
      tone: 'primary',
      focusCancel: true,
      onClosed: () => {
        closed = true;
      },
    });
    if (closed) return null;
    if (!agrees) return edits;
    setEdits(corrected);
    return corrected;
  }

  /** The question names the figures of each product. */
  const withFigures = (edits: readonly Edit[], figures: (edit: Edit) => readonly string[]) =>
    list(edits.map((edit) => `${edit.line.name} (${figures(edit).join(' + ')})`));

  function askAboutPacks(edits: Edits) {
    const read = (edit: Edit) =>
      readFigures(figuresOf(edit), expectedOf(edit.line), { mayBePacks: true }).parts;
    return askToCorrect(
      edits,
      (edit) => {
        const parts = read(edit);
        if (parts.every(({ size }) => size === 1)) return edit;
        const pieces = parts.map(({ quantity, size }) => ({
          quantity: tidyQuantity(quantity * size),
          pack: 1,
        }));
        return { ...edit, text: String(pieces.at(-1)!.quantity), pack: 1, earlier: pieces.slice(0, -1) };
      },
      (differing) => ({
        title: t('inventory.counts.sheet.packs_title'),
        message: t('inventory.counts.sheet.packs', {
          goods: withFigures(differing, (edit) =>
            read(edit).flatMap(({ quantity, size }) =>
              size > 1 ? `${number(quantity, 6)} × ${number(size, 6)}` : [],
            ),
          ),
        }),
        confirmLabel: t('inventory.counts.sheet.whole_packs'),
        cancelLabel: t('inventory.counts.sheet.as_counted'),
      }),
    );
  }

  /** The goods may lie in several places. */
  function askAboutPlaces(edits: Edits) {
    const read = (edit: Edit) => readFigures(figuresOf(edit), expectedOf(edit.line));
    return askToCorrect(
      edits,
      (edit) => {
        const { total, parts } = read(edit);
        return parts.length > 1 ? { ...edit, text: String(total), earlier: [] } : edit;
      },
      (differing) => ({
        title: t('inventory.counts.sheet.places_title'),
        message: t('inventory.counts.sheet.places', {
          goods: withFigures(differing, (edit) =>
            read(edit).parts.map(({ quantity }) => number(quantity, 6)),
          ),
        }),
        confirmLabel: t('inventory.counts.sheet.add_up'),
        cancelLabel: t('inventory.counts.sheet.counted_again'),
      }),
    );
  }

  /** Whoever changes the time of a list has corrected it, or goes on with another one. */
  const askAboutLists = (edits: Edits) =>
    askToCorrect(
      edits,
      (edit) =>
        onPaper && edit.onPaper && edit.onPaper !== onPaper && countedWhen(edit) !== edit.typedAt
          ? { ...edit, onPaper }
          : edit,
      (differing) => ({
        title: t('inventory.counts.sheet.when_counted'),
        message: list([
          ...differing.slice(0, NAMES_SHOWN).map(({ line }) => line.name),
          ...(differing.length > NAMES_SHOWN ? ['…'] : []),
        ]),
        confirmLabel: dateTime(toIso(onPaper)),
        cancelLabel: list([...new Set(differing.map((edit) => dateTime(countedWhen(edit))))]),
      }),
    );

  const askAboutOffTheShelf = (edits: Edits) =>
    askToCorrect(
      edits,
      (edit) => {
        const lacking = offTheShelf(edit);
        if (lacking === 0) return edit;
        return { ...edit, text: String(tidyQuantity(readCounted(edit.text)! + lacking)), earlier: [] };
      },
      (differing) => {
        const goods = differing.map((edit) => ({
          name: edit.line.name,
          kept: offTheShelf(edit),
          sold: -offTheShelf(edit),
        }));
        const [kept, sold] = [goodsThatAre('kept', goods), goodsThatAre('sold', goods)];
        return {
          title: t('inventory.counts.sheet.correct_title'),
          message: (
            <>
              {kept && <p>{t('inventory.counts.sheet.left_out_kept', { goods: kept })}</p>}
              {sold && <p>{t('inventory.counts.sheet.counted_sold', { goods: sold })}</p>}
            </>
          ),
          confirmLabel: t('inventory.counts.sheet.correct'),
          cancelLabel: t('inventory.counts.sheet.as_counted'),
        };
      },
    );

  async function saveEdits(edits: Edits) {
    if (timeWanted) throw new Error(timeWanted);
    // The line may be on another page.
    const unreadable = [...edits.values()].find(({ text }) => readCounted(text) === undefined);
    if (unreadable) throw new Error(t('inventory.counts.sheet.unreadable', { name: unreadable.line.name }));
    const { overtaken } = await saveReadable(edits);
    if (countedAt) setListAge('begun');
    // What is counted by now leaves the list, and the rest moves up.
    if (uncounted) setPage(1);
    await revalidate();
    const stored = new Map(
      [...edits].map(([lineId, { text }]) => [lineId, readCounted(text) ?? null] as const),
    );
    for (const line of overtaken) stored.set(line.id, line.counted_quantity);
    const refused = new Set(overtaken.map((line) => line.id));
    // What was refused, or typed while the requests ran, is still to be saved, now over what is stored.
    setEdits((now) => {
      const left = [...now].filter(([lineId, edit]) => refused.has(lineId) || edits.get(lineId) !== edit);
      return new Map(
        left.map(([lineId, { line, ...typed }]) => {
          const counted_quantity = stored.has(lineId) ? stored.get(lineId)! : line.counted_quantity;
          const earlier = refused.has(lineId) ? storedFigures({ counted_quantity }) : typed.earlier;
          return [lineId, { ...typed, earlier, line: { ...line, counted_quantity } }];
        }),
      );
    });
    if (overtaken.length === 0) return;
    const goods = overtaken.map(
      ({ name, counted_quantity }) =>
        `${name} (${counted_quantity === null ? '—' : number(counted_quantity)})`,
    );
    throw new Error(t('inventory.counts.sheet.overtaken', { goods: list(goods) }));
  }

  function setList(filledIn: string) {
    // Nobody has said that the figures are from the old one.
    if (listAge === 'old')
      setEdits((now) => new Map([...now].map(([lineId, edit]) => [lineId, { ...edit, onPaper: undefined }])));
    setCountedAt(filledIn);
    setListAge('new');
    savePreference(LIST_STORE, `${id} ${filledIn}`);
  }

  /** What was sold since a list was filled in would be back in stock, and few people think of its time by themselves. */
  async function knowsWhenCounted(): Promise<Edits | null> {
    if (countedAt) return knowsIfOnList();
    if (fromList !== undefined || !areFromList(edits)) return edits;
    const justNow = await confirm({
      title: t('inventory.counts.sheet.when_counted'),
      message: t('inventory.counts.sheet.when_counted_message'),
      confirmLabel: t('inventory.counts.sheet.just_now'),
      cancelLabel: t('inventory.counts.sheet.on_paper'),
      tone: 'primary',
      focusCancel: true,
    });
    setFromList(!justNow);
    if (!justNow) setList(today());
    return justNow ? edits : null;
  }

  /** Whether a figure may have been counted just now, though a list is entered and its line says nothing else. */
  function mayBeNew(edit: Edit): boolean {
    const isDoubtful = edit.scanned || listAge === 'old' || (listAge === 'begun' && !areFromList(edits));
    return isDoubtful && edit.text !== '' && edit.isEarlier === undefined && isFromList(edit);
  }

  async function knowsIfOnList(): Promise<Edits | null> {
    let asked = false;
    const answered = await askToCorrect(
      edits,
      (edit) => (mayBeNew(edit) ? { ...edit, isEarlier: false } : edit),
      () => {
        asked = true;
        return {
          title: t('inventory.counts.sheet.when_counted'),
          message: t('inventory.counts.sheet.same_list', { when: dateTime(toIso(onPaper)) }),
          confirmLabel: t('inventory.counts.sheet.just_now'),
          cancelLabel: t('inventory.counts.sheet.on_that_list'),
        };
      },
    );
    if (asked) setListAge(answered ? 'begun' : 'old');
    if (answered && answered !== edits) {
      setList('');
      setEdits(answered);
    }
    return answered;
  }
  // The day is proposed, and the time is still to be entered.
  useEffect(() => {
    if (fromList) [...(listTime.current?.querySelectorAll('input') ?? [])].at(-1)?.focus();
  }, [fromList]);

  /** When a figure was counted unless that was just then: with its list on paper, or with the figure that it puts right. */
  function earlierTime({ countedBefore, onPaper: filledIn = onPaper }: Edit): number | undefined {
    return filledIn && !isOnList(filledIn, countedBefore) ? Date.parse(toIso(filledIn)!) : countedBefore;
  }

  function countedWhen(edit: Edit): number {
    const { isEarlier = Boolean(edit.onPaper ?? onPaper), typedAt } = edit;
    return (isEarlier && earlierTime(edit)) || typedAt;
  }

  /** Whether it is the first figure that its goods have from a list. */
  const isFromList = (edit: Edit) => ![edit.typedAt, edit.countedBefore].includes(countedWhen(edit));

  /** When the figure was counted that somebody types over. */
  function lastCounted({ counted_quantity, counted_at }: CountLine, last?: Edit): number | undefined {
    if (!last) return counted_quantity !== null && counted_at ? Date.parse(counted_at) : undefined;
    const goesOn = last.text === '' || Date.now() - last.typedAt < SAME_FIGURE_MS;
    return goesOn ? last.countedBefore : countedWhen(last);
  }

  /** The figure that is being typed, and what stood there before. A new one begins where the field is entered or scanned again. */
  const figure = useRef<{ lineId: number; earlier: readonly Figure[] }>(undefined);

  function type(line: CountLine, text: string) {
    const last = edits.get(line.id);
    if (figure.current?.lineId !== line.id)
      figure.current = { lineId: line.id, earlier: last ? figuresOf(last) : storedFigures(line) };
    const edit = {
      // As it was when the typing began: a later count is hidden behind what was typed.
      line: last?.line ?? line,
      text,
      typedAt: Date.now(),
      onPaper: onPaper || undefined,
      countedBefore: lastCounted(line, last),
      earlier: figure.current.earlier,
      pack: line.code_pieces || 1,
      scanned: search !== '' && search === scannedCode.current,
      isEarlier: last?.isEarlier,
    };
    setEdits((now) => new Map(now).set(line.id, edit));
    // The till may have sold some since the lines were read.
    if (!last) void revalidate();
  }

  /** Only the person knows whether a figure is from the list, or puts right what was mistyped, or was counted just then. */
  function askWhenCounted({ id: lineId }: CountLine) {
    const edit = typed.get(lineId);
    const earlier = edit?.text ? earlierTime(edit) : undefined;
    if (!edit || !earlier) return undefined;
    const when = relative(earlier);
    return (
      <Checkbox
        label={
          earlier === edit.countedBefore
            ? t('inventory.counts.sheet.mistyped', { when })
            : t('inventory.counts.sheet.listed', { when })
        }
        checked={countedWhen(edit) === earlier}
        onChange={(isEarlier) => setEdits((now) => new Map(now).set(lineId, { ...edit, isEarlier }))}
      />
    );
  }

  async function saveReadable(edits: Edits) {
    const items = [...edits.values()].flatMap((edit) => {
      const { line, text } = edit;
      const counted_quantity = readCounted(text);
      const seen = line.counted_quantity;
      const age = Math.max(0, Date.now() - countedWhen(edit));
      return counted_quantity === undefined ? [] : [{ id: line.id, counted_quantity, seen, age }];
    });
    return call('inventory.saveCountItems', { count_id: id, items, part: { pageSize: 1 } });
  }

  /** What somebody would most likely say who is not there to be asked: what fits the stock best, and was counted just now. */
  function likeliest(edit: Edit): Edit {
    const figures = figuresOf(edit);
    const { total } = readFigures(figures, expectedOf(edit.line), { mayBePacks: true });
    return {
      ...edit,
      text: figures.length > 0 ? String(total) : edit.text,
      isEarlier: mayBeNew(edit) && !areFromList(edits) ? false : edit.isEarlier,
    };
  }

  // Whoever counts may be among the shelves for longer than a window stays signed in.
  useBeforeIdleSignOut(async () => {
    if (unsaved) await saveReadable(new Map([...edits].map(([lineId, edit]) => [lineId, likeliest(edit)])));
  });

  // Enter in the search, or a scan, leads to the quantity of what it finds.
  const [seeking, setSeeking] = useState(false);
  /** What is typed after a scan before its line is there. In the line before, it would continue that one's figure. */
  const typedAhead = useRef<string>(undefined);
  useEffect(() => {
    function note({ key, target }: globalThis.KeyboardEvent) {
      if (typedAhead.current === undefined || key.length > 1 || target instanceof HTMLInputElement) return;
      typedAhead.current += key;
    }
    window.addEventListener('keydown', note);
    return () => window.removeEventListener('keydown', note);
  }, []);
  const shown = useRef({ count, asked });
  useEffect(() => {
    if (shown.current.count !== count) shown.current = { count, asked };
    if (!seeking || shown.current.asked !== search.trim()) return;
    setSeeking(false);
    // Rows that come after an empty list are drawn a moment later. And a field that was scanned into takes its text back at
    // the end of that key, and would lose the selection.
    window.setTimeout(() => {
      const first = lines.current?.querySelector<HTMLInputElement>(QUANTITIES);
      first?.focus();
      first?.select();
      figure.current = undefined;
      const ahead = typedAhead.current;
      typedAhead.current = undefined;
      if (ahead && first && first === document.activeElement) typeInto(first, ahead);
    });
  });

  const scannedCode = useRef('');
  const lastKeyAt = useRef(0);
  const beforeScan = useRef<{ lineId: number; edit?: Edit }>(undefined);
  function noteKey({ id: lineId }: CountLine, { timeStamp }: KeyboardEvent) {
    if (timeStamp - lastKeyAt.current > SCANNER_GAP_MS)
      beforeScan.current = { lineId, edit: edits.get(lineId) };
    lastKeyAt.current = timeStamp;
  }

  useBarcodeScanner((code) => {
    const before = beforeScan.current;
    // The scanner typed its code into the quantity that had the focus.
    if (before && document.activeElement?.matches(QUANTITIES))
      setEdits((now) => {
        const restored = new Map(now);
        if (before.edit) restored.set(before.lineId, before.edit);
        else restored.delete(before.lineId);
        return restored;
      });
    if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
    typedAhead.current = '';
    scannedCode.current = code;
    setSearch(code);
    setSeeking(true);
  });

  const failed = t('inventory.counts.toast.save_failed');
  async function editsToSave(): Promise<Edits | null> {
    const dated = await knowsWhenCounted();
    const listed = dated && (await askAboutLists(dated));
    const inPieces = listed && (await askAboutPacks(listed));
    const whole = inPieces && (await askAboutPlaces(inPieces));
    return whole ? askAboutOffTheShelf(whole) : null;
  }
  async function save() {
    const toSave = await editsToSave();
    if (toSave) await attempt(() => saveEdits(toSave), { failed, done: t('inventory.counts.toast.saved') });
  }
  async function saveAndRun() {
    const toSave = await editsToSave();
    if (!toSave) return;
    await attempt(
      async () => {
        await saveEdits(toSave);
        if (await runCount(id)) onClose();
      },
      { failed },
    );
  }

  return (
    <Drawer
      size="lg"
      title={count?.count_no ?? t('inventory.counts.sheet.fallback_title')}
      description={count?.warehouse_name}
      onClose={close}
      footer={
        open && (
          <>
            <span className="muted push">{counted === 0 && t('inventory.counts.sheet.need_one')}</span>
            <Button loading={busy} onClick={save}>
              {t('inventory.counts.sheet.save_progress')}
            </Button>
            <Button variant="primary" loading={busy} disabled={counted === 0} onClick={saveAndRun}>
              {t('inventory.counts.sheet.run_now')}
            </Button>
          </>
        )
      }
    >
      <Loaded query={query}>
        {(count) => (
          <Stack>
            <Row>
              <StatusBadge status={running ? 'running' : count.status} />
              {applied > 0 && count.status !== 'completed'
                ? t('inventory.counts.sheet.progress_applied', { ...figures, applied })
                : t('inventory.counts.sheet.progress', figures)}
            </Row>
            <ApprovalTrail area="stock_count" entityId={id} />
            <DocumentFields kind="stock_counts" record={count} />
            {running && (
              <Stack gap="xs">
                <ProgressBar
                  value={applied}
                  max={Math.max(1, run?.counted ?? counted)}
                  label={t('inventory.counts.sheet.applying')}
                />
                <p className="muted">{t('inventory.counts.sheet.applying')}</p>
              </Stack>
            )}
            {!running && count.run_error && (
              <Notice tone="bad">{t('inventory.counts.sheet.run_error', { error: count.run_error })}</Notice>
            )}
            {leftOut.length > 0 && (
              <Notice tone="bad">
                {t('inventory.counts.sheet.left_out', {
                  goods: list(leftOut.map(({ line, text }) => `${line.name} (${text})`)),
                })}
              </Notice>
            )}
            {open && <OffTheShelfNotices goods={count.items} />}
            {open && (
              <div ref={listTime}>
                <DateTimeField
                  label={t('inventory.counts.sheet.counted_at')}
                  hint={t('inventory.counts.sheet.counted_at_hint')}
                  error={timeWanted}
                  happened
                  // Nobody may guess it: what was sold on that day would be missing twice, or come back.
                  defaultTime=""
                  min={daysAgo(100)}
                  max={today()}
                  value={countedAt}
                  onChange={setList}
                />
              </div>
            )}
            <SearchInput
              value={search}
              onChange={setSearch}
              placeholder={t('inventory.counts.sheet.search')}
              inputProps={{ maxLength: 200, ...SCANNED }}
              onKeyDown={({ key }) => {
                if (key === 'Enter') setSeeking(true);
              }}
            />
            <Checkbox
              label={t('inventory.counts.sheet.uncounted')}
              checked={uncounted}
              onChange={setUncounted}
            />
            {count.items.length === 0 && (asked || uncounted) ? (
              <p className="muted" role="status">
                {t('common.state.nothing_matches')}
              </p>
            ) : (
              // Another page starts at its top.
              <div ref={lines} key={page}>
                <CountLines
                  count={count}
                  editable={open}
                  textOf={textOf}
                  expectedOf={expectedOf}
                  questionOn={askWhenCounted}
                  onFocus={() => {
                    figure.current = undefined;
                  }}
                  onType={type}
                  onKey={noteKey}
                />
              </div>
            )}
            <Pagination page={page} pageSize={PAGE_SIZE} total={count.found ?? 0} onPage={setPage} />
            <RecordStamp record={count} />
          </Stack>
        )}
      </Loaded>
    </Drawer>
  );
}
