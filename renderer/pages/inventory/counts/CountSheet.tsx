import { useEffect, useRef, useState } from 'react';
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
import { type Edit, type Edits, expectedAt, figuresOf, likeliestTotal, storedFigures } from './edits.ts';
import { type Figure, readCounted } from './figures.ts';
import { useFigureQuestions } from './useFigureQuestions.tsx';
import { useScannedLine } from './useScannedLine.ts';
import { useWhenCounted } from './useWhenCounted.tsx';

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
  const when = useWhenCounted(id, edits);
  const { whenCounted } = when;
  // Not live: every sale in the shop would read the lines again.
  const query = useQuery(
    'inventory.getCount',
    { id, part: { search: asked, uncounted, page, pageSize: PAGE_SIZE, listed_at: when.listShown } },
    { live: false, keepPrevious: true },
  );
  const { data: count, revalidate } = query;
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
  function expectedOf(line: CountLine) {
    const edit = typed.get(line.id);
    if (!open || (!edit && line.counted_quantity !== null))
      return line.expected_then ?? line.expected_quantity;
    return edit ? when.expectedOf(edit, line) : expectedAt(line, when.list);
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

  async function saveEdits(edits: Edits) {
    const { overtaken } = await saveReadable(edits);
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

  /** The figure that is being typed, and what stood there before. A new one begins where the field is entered or scanned again. */
  const figure = useRef<{ lineId: number; earlier: readonly Figure[] }>(undefined);

  function type(line: CountLine, text: string) {
    const last = edits.get(line.id);
    if (figure.current?.lineId !== line.id)
      figure.current = { lineId: line.id, earlier: last ? figuresOf(last) : storedFigures(line) };
    const scanned = goods.isScanned();
    const edit = {
      line: last?.line ?? line,
      text,
      typedAt: Date.now(),
      list: scanned ? '' : when.listBeingTyped(),
      counted: last?.counted,
      earlier: figure.current.earlier,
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

  /** What somebody's figures most likely stand for who is not there to be asked. */
  const likeliest = (edit: Edit): Edit =>
    figuresOf(edit).length === 0
      ? edit
      : { ...edit, text: String(likeliestTotal(edit, when.expectedOf(edit))) };

  async function saveReadable(edits: Edits) {
    const items = [...edits.values()].flatMap((edit) => {
      const { line, text, typedAt } = edit;
      const counted_quantity = readCounted(text);
      const seen = line.counted_quantity;
      const age = Math.max(0, Date.now() - (Date.parse(whenCounted(edit)) || typedAt));
      return counted_quantity === undefined ? [] : [{ id: line.id, counted_quantity, seen, age }];
    });
    return call('inventory.saveCountItems', { count_id: id, items, part: { pageSize: 1 } });
  }

  // Whoever counts may be among the shelves for longer than a window stays signed in. What only they can answer waits for them.
  useBeforeIdleSignOut(async () => {
    if (!unsaved) return;
    const doubtful = await when.whatIsDoubtful(edits);
    keepBegun(draft, doubtful.size > 0 ? doubtful : undefined);
    const sure = [...edits].filter(([lineId]) => !doubtful.has(lineId));
    await saveReadable(new Map(sure.map(([lineId, edit]) => [lineId, likeliest(edit)])));
  });
  useEffect(() => {
    if (begunOn(draft)) push({ title: t('common.form.draft_back') });
    keepBegun(draft, undefined);
  }, [draft, push, t]);

  const figureQuestions = useFigureQuestions(when.expectedOf);
  /** Answers with the figures as somebody has confirmed them, or null when they go back to them. */
  async function askAbout(typed: Edits): Promise<Edits | null> {
    let edits = typed;
    for (const ask of [when.askWhenCounted, ...figureQuestions]) {
      const answered = await ask(edits);
      if (!answered) return null;
      edits = answered;
      // What was typed meanwhile stays.
      setEdits(
        (now) =>
          new Map(
            [...now].map(([lineId, edit]) => {
              const asked = answered.get(lineId);
              return [lineId, asked?.typedAt === edit.typedAt ? asked : edit];
            }),
          ),
      );
    }
    return edits;
  }

  const save = ({ apply = false } = {}) =>
    attempt(
      async () => {
        if (when.timeMissing) throw new Error(when.timeMissing);
        // The line may be on another page.
        const unreadable = [...typed.values()].find(({ text }) => readCounted(text) === undefined);
        if (unreadable)
          throw new Error(t('inventory.counts.sheet.unreadable', { name: unreadable.line.name }));
        const toSave = await askAbout(typed);
        if (!toSave) return;
        await saveEdits(toSave);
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
            {open && when.listField}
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
                  expectedOf={expectedOf}
                  questionOn={(line) =>
                    when.whenBox(line, typed.get(line.id), (edit) =>
                      setEdits((now) => new Map(now).set(line.id, edit)),
                    )
                  }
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
      {when.whenQuestion}
    </Drawer>
  );
}
