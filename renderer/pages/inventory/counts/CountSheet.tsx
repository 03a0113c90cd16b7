import { type ComponentProps, useEffect, useRef, useState } from 'react';
import type { CountLine, CountRunState } from '../../../../main/services/inventory/counts/records.ts';
import { useBeforeIdleSignOut } from '../../../core/beforeSignOut.ts';
import { call } from '../../../core/calls.ts';
import { begunOn, keepBegun } from '../../../core/drafts.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { RecordStamp } from '../../../core/people.tsx';
import { useQuery } from '../../../core/queries.ts';
import { ApprovalTrail } from '../../../features/approvals/index.ts';
import { OffTheShelfNotices } from '../../../features/stock/index.ts';
import {
  Button,
  Checkbox,
  Drawer,
  Loaded,
  Notice,
  Pagination,
  ProgressBar,
  Row,
  SearchInput,
  Stack,
  StatusBadge,
  useAttempt,
  useDebounced,
  useGuardedClose,
  useResetOnChange,
  useToast,
} from '../../../kit/index.ts';
import { DocumentFields } from '../DocumentFields.tsx';
import { CountLines, SCANNED } from './CountLines.tsx';
import { DoubtfulLines } from './DoubtfulLines.tsx';
import { type Figure, readCounted } from './figures.ts';
import {
  type Edits,
  expectedOf,
  figuresOf,
  iso,
  levelAt,
  type PaperList,
  type ReadLine,
  readEdits,
  storedFigures,
} from './readings.ts';
import { useHowCounted } from './useHowCounted.tsx';
import { useScannedLine } from './useScannedLine.ts';

type Props = {
  id: number;
  /** From the progress events; it can be newer than the count as it was read. */
  run?: CountRunState;
  runCount: (id: number) => Promise<boolean>;
  onClose: () => void;
};

const PAGE_SIZE = 50;
const SEARCH_AFTER_MS = 200;
const NO_EDITS: Edits = new Map();

/** A list whose time nobody has entered yet is hardly older. */
const oldestList = () => iso(Date.now() - 7 * 86_400_000);
/** How long filling in a list on paper takes at most, about three lines a minute. */
const minutesOfList = (lines: number) => Math.min(Math.max(Math.ceil(lines / 3), 15), 60);

/**
 * Where the counted quantities are typed. Only edited lines are saved, so several people can share one count. Whoever
 * counts what somebody else has counted meanwhile is told, and decides.
 */
export function CountSheet({ id, run, runCount, onClose }: Props) {
  const { t, list } = useT();
  const { push } = useToast();
  const { busy, attempt } = useAttempt();
  const [search, setSearch] = useState('');
  const asked = useDebounced(search.trim(), SEARCH_AFTER_MS);
  const [uncounted, setUncounted] = useState(false);
  const [page, setPage] = useState(1);
  useResetOnChange(`${asked} ${uncounted}`, () => setPage(1));
  /** What was typed and is still to be saved, on this page and on others. */
  const draft = `count ${id}`;
  const [edits, setEdits] = useState(() => begunOn<Edits>(draft) ?? NO_EDITS);
  const counting = useHowCounted(id);
  // Not live: every sale in the shop would read the lines again.
  const query = useQuery(
    'inventory.getCount',
    {
      id,
      part: { search: asked, uncounted, page, pageSize: PAGE_SIZE, moves_since: counting.at || undefined },
    },
    { live: false, keepPrevious: true },
  );
  const { data: count, revalidate } = query;
  const paper: PaperList = { at: counting.at, minutes: minutesOfList(count?.progress.items ?? 0) };
  /** Any typed figure may be from this one. */
  const lastList: PaperList = { ...paper, at: counting.lastList };
  const runStatus = run?.status;
  useEffect(() => {
    if (runStatus) void revalidate();
  }, [runStatus, revalidate]);

  const running = count?.status === 'running' || runStatus === 'running';
  const open = count?.status === 'open' && !running;
  /** Those that can still be saved. */
  const typed = open ? edits : NO_EDITS;
  const textOf = (line: CountLine) => typed.get(line.id)?.text ?? String(line.counted_quantity ?? '');
  /** What there should be of goods that are counted now, or should have been of those that were counted earlier. */
  function expected(line: CountLine) {
    const edit = typed.get(line.id);
    if (!open || (!edit && line.counted_quantity !== null))
      return line.expected_then ?? line.expected_quantity;
    if (edit?.text) return expectedOf({ ...edit, line }, paper);
    return paper.at ? levelAt(line, paper.at) : line.in_stock;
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

  async function saveLines(lines: ReadonlyMap<number, ReadLine>) {
    const { overtaken } = await store(lines);
    // What is counted by now leaves the list, and the rest moves up.
    if (uncounted) setPage(1);
    await revalidate();
    const stored = new Map(
      [...lines].map(([lineId, { likeliest }]) => [lineId, likeliest?.total ?? null] as const),
    );
    for (const line of overtaken) stored.set(line.id, line.counted_quantity);
    const refused = new Set(overtaken.map((line) => line.id));
    // What was refused, or typed while the requests ran, is still to be saved, now over what is stored.
    setEdits((now) => {
      const left = [...now].filter(
        ([lineId, { typedAt }]) => refused.has(lineId) || lines.get(lineId)?.edit.typedAt !== typedAt,
      );
      return new Map(
        left.map(([lineId, { line, ...typed }]) => {
          const counted_quantity = stored.has(lineId) ? stored.get(lineId)! : line.counted_quantity;
          const earlier = refused.has(lineId)
            ? storedFigures({ counted_quantity, counted_at: null })
            : typed.earlier;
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

  /** The figure that is being typed, and what stood there before. A new one begins where the field is entered or scanned again. */
  const figure = useRef<{ lineId: number; earlier: readonly Figure[] }>(undefined);

  function type(line: CountLine, text: string) {
    const last = edits.get(line.id);
    if (figure.current?.lineId !== line.id)
      figure.current = { lineId: line.id, earlier: last ? figuresOf(last) : storedFigures(line) };
    const { earlier } = figure.current;
    const scanned = goods.isScanned();
    const edit = {
      line: last?.line ?? line,
      text,
      typedAt: Date.now(),
      list: paper.at,
      atShelves: counting.isAtShelves(scanned),
      apart: !scanned && counting.isApart() && earlier.length > 0,
      earlier,
      pack: line.code_pieces || 1,
      scanned,
    };
    setEdits((now) => new Map(now).set(line.id, edit));
    // The till may have sold some since the lines were read.
    if (!last) void revalidate();
  }

  const goods = useScannedLine({
    ...{ count, search, setSearch, asked, edits, setEdits },
    onReached: () => {
      figure.current = undefined;
    },
  });

  const store = (lines: ReadonlyMap<number, ReadLine>) =>
    call('inventory.saveCountItems', {
      count_id: id,
      items: [...lines].map(([lineId, { edit, likeliest }]) => ({
        id: lineId,
        counted_quantity: likeliest?.total ?? null,
        seen: edit.line.counted_quantity,
        age: Math.max(0, Date.now() - (likeliest ? Date.parse(likeliest.counted) : edit.typedAt)),
      })),
      part: { pageSize: 1 },
    });

  /** The figures with what has come and gone of their goods lately, and since their lists were filled in. */
  async function withMoves(edits: Edits, list: string): Promise<Edits> {
    const moments = [oldestList(), list, ...[...edits.values()].map((edit) => edit.list)];
    const part = { ids: [...edits.keys()], moves_since: moments.filter(Boolean).sort()[0] };
    const { items } = await call('inventory.getCount', { id, part });
    return new Map(
      items.map((line) => {
        const edit = edits.get(line.id)!;
        const { counted_quantity, counted_at, expected_then } = edit.line;
        return [line.id, { ...edit, line: { ...line, counted_quantity, counted_at, expected_then } }];
      }),
    );
  }

  // Whoever counts may be among the shelves for longer than a window stays signed in. What only they know waits for them.
  useBeforeIdleSignOut(async () => {
    const readable = new Map([...typed].filter(([, { text }]) => readCounted(text) !== undefined));
    if (readable.size === 0) return;
    const lines = [...readEdits(await withMoves(readable, lastList.at), lastList)];
    const waits = ({ edit, isDoubtful, readings, likeliest }: ReadLine) =>
      (counting.missing && !edit.scanned) ||
      (isDoubtful && (likeliest === readings[0] || new Set(readings.map(({ counted }) => counted)).size > 1));
    const left = lines.flatMap(([lineId, line]) =>
      waits(line) ? [[lineId, edits.get(lineId)!] as const] : [],
    );
    keepBegun(draft, left.length > 0 ? new Map(left) : undefined);
    await store(new Map(lines.filter(([, line]) => !waits(line))));
  });
  useEffect(() => {
    if (begunOn(draft)) push({ title: t('common.form.draft_back') });
    keepBegun(draft, undefined);
  }, [draft, push, t]);

  const [question, setQuestion] = useState<ComponentProps<typeof DoubtfulLines> | null>(null);
  /** Answers with the figures as they are to be saved, or null when the person goes back to them. */
  async function read(typed: Edits): Promise<ReadonlyMap<number, ReadLine> | null> {
    const edits = await withMoves(typed, lastList.at);
    const lines = readEdits(edits, lastList);
    if (![...lines.values()].some(({ isDoubtful }) => isDoubtful)) return lines;
    const answer = await new Promise<Parameters<ComponentProps<typeof DoubtfulLines>['onAnswer']>[0]>(
      (onAnswer) => setQuestion({ lines, onAnswer }),
    );
    setQuestion(null);
    return answer;
  }

  const save = ({ apply = false } = {}) =>
    attempt(
      async () => {
        // Whoever scans goods stands in front of them.
        if (counting.missing && [...typed.values()].some(({ text, scanned }) => text && !scanned)) {
          counting.ask();
          throw new Error(counting.missing);
        }
        // The line may be on another page.
        const unreadable = [...typed.values()].find(({ text }) => readCounted(text) === undefined);
        if (unreadable)
          throw new Error(t('inventory.counts.sheet.unreadable', { name: unreadable.line.name }));
        const lines = await read(typed);
        if (!lines) return;
        await saveLines(lines);
        if (!apply) push({ title: t('inventory.counts.toast.saved'), level: 'success' });
        else if (await runCount(id)) onClose();
      },
      { failed: t('inventory.counts.toast.save_failed') },
    );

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
            <Button loading={busy} onClick={() => save()}>
              {t('inventory.counts.sheet.save_progress')}
            </Button>
            <Button
              variant="primary"
              loading={busy}
              disabled={counted === 0}
              onClick={() => save({ apply: true })}
            >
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
            {open && counting.howField}
            <SearchInput
              value={search}
              onChange={setSearch}
              placeholder={t('inventory.counts.sheet.search')}
              inputProps={{ maxLength: 200, ...SCANNED }}
              onKeyDown={({ key }) => {
                if (key === 'Enter') goods.seek();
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
              <div ref={goods.lines} key={page}>
                <CountLines
                  count={count}
                  editable={open}
                  textOf={textOf}
                  expectedOf={expected}
                  onFocus={() => {
                    figure.current = undefined;
                  }}
                  onType={type}
                  onKey={goods.noteKey}
                />
              </div>
            )}
            <Pagination page={page} pageSize={PAGE_SIZE} total={count.found ?? 0} onPage={setPage} />
            <RecordStamp record={count} />
          </Stack>
        )}
      </Loaded>
      {question && <DoubtfulLines {...question} />}
    </Drawer>
  );
}
