/*
 * Lets a cashier pick one piece of open trade work and one part of it to charge. The sheet has two
 * views in one drawer: a searchable list while no item is picked, and the parts of one work once
 * it is. A tap on a row and a typed or scanned reference both end in `pick`, which hands the
 * choice back at once when `onlyPart` finds a part and otherwise switches to the part view. The
 * same query feeds both views, so the parts on show follow the data and not the row as it was
 * tapped.
 */
import { ArrowLeft, ClipboardList } from 'lucide-react';
import { useRef, useState } from 'react';
import type { TradeWorkItem } from '../../../../main/services/tradeWork/records.ts';
import { mayBePrintedAs } from '../../../../shared/business/numbering.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { TRADE_WORK_KINDS } from '../../../../shared/tradeWork/tradeWork.ts';
import { call } from '../../../core/calls.ts';
import { date, dotted, money, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { storedText } from '../../../core/refusals.ts';
import {
  Button,
  Drawer,
  EmptyState,
  Icon,
  Loaded,
  pressCue,
  SearchInput,
  TableSkeleton,
  useDebounced,
  useDerivedState,
} from '../../../kit/index.ts';
import { onlyPart } from '../actions/work.ts';
import { PartChooser, type WorkChoice } from './PartChooser.tsx';
import { ArrowKeys, onEnter } from './parts.tsx';

export type WorkSheetProps = {
  /** Opens on the parts of this work instead of the list. */
  initial?: TradeWorkItem | null;
  /** What the list is searched for first. */
  search?: string;
  /**
   * While true, the rows and the footer button are disabled and Enter in the search box does
   * nothing.
   */
  busy: boolean;
  /**
   * Gets the work together with one part, either straight from `pick` or from the part chooser.
   */
  onChoose: (choice: WorkChoice) => void;
  onClose: () => void;
};

/** Finds the tickets, jobs and orders that wait for money, and asks which part of one is charged. */
export function WorkSheet({ initial = null, search: asked = '', busy, onChoose, onClose }: WorkSheetProps) {
  const translator = useT();
  const { t } = translator;
  // Null shows the list. When the sheet was opened with `initial`, the footer button closes it;
  // otherwise the button sets this back to null and the list returns.
  const [item, setItem] = useDerivedState(initial, () => initial);
  const [text, setText] = useState(asked);
  // The list waits for a pause of 200 ms in the typing. Enter does not, as it reads `text` itself.
  const search = useDebounced(text.trim(), 200);
  const box = useRef<HTMLInputElement>(null);
  // A picked work is searched by its own reference, so that its row is in the answer whatever was
  // typed before. Blank text becomes undefined, which asks for the list without a search.
  const query = { search: item?.ref ?? (search || undefined), limit: 50 };
  // The picked work is looked up again by kind and id together. Until its row is in the data, the
  // item as picked stands in. Without an item nothing matches and `current` stays null, which
  // keeps the list on screen.
  const work = useQuery('tradeWork.open', query, { keepPrevious: true });
  // A deposit may be voided here, which changes what is to pay.
  const current = work.data?.find(({ kind, id }) => kind === item?.kind && id === item.id) ?? item;

  // Work for which `onlyPart` gives nothing is kept as the item, and the part chooser then asks.
  function pick(picked: TradeWorkItem) {
    const part = onlyPart(picked);
    if (part) onChoose({ item: picked, part });
    else setItem(picked);
  }

  // Asks the main process directly instead of reading the list. A failed call counts as nothing
  // found, so the list simply stays for a choice by hand.
  async function pickTypedReference() {
    const typed = text.trim();
    if (!typed || busy) return;
    // A scanner's Enter comes before the list has been searched.
    const found = await call('tradeWork.open', { search: typed, limit: 5 }).catch(() => []);
    // Taking two entries is enough to tell a single candidate from several.
    const [match, another] = found.filter(({ ref }) => mayBePrintedAs(ref, typed));
    // Only letter case may differ: "ab-12" picks "AB-12", while "12" picks nothing even if it is
    // the one candidate. Without a match this is false as well.
    const isTyped = match?.ref.toLowerCase() === typed.toLowerCase();
    // The call takes time. If the sheet was closed or the list gave way to the parts meanwhile,
    // the box has left the page and a late answer must not choose anything.
    if (isTyped && !another && box.current?.isConnected) pick(match);
  }

  return (
    <Drawer
      touch
      title={item?.ref ?? t('pos.work.title')}
      description={
        current
          ? dotted(
              current.customer_name,
              current.title && storedText(current.title),
              statusOf(translator, current.status),
            )
          : t('pos.work.description')
      }
      onClose={onClose}
      footer={
        item && (
          <Button type="button" block disabled={busy} onClick={initial ? onClose : () => setItem(null)}>
            <Icon icon={ArrowLeft} className="mirrored" />
            {t(initial ? 'common.actions.cancel' : 'pos.work.back')}
          </Button>
        )
      }
    >
      {current ? (
        <PartChooser
          key={`${current.kind}:${current.id}:${current.parts.join()}`}
          item={current}
          busy={busy}
          onChoose={onChoose}
        />
      ) : (
        <ArrowKeys>
          <div className="sheet-search">
            <SearchInput
              ref={box}
              autoFocus
              value={text}
              onChange={setText}
              placeholder={t('pos.work.search')}
              onKeyDown={onEnter(pickTypedReference)}
            />
          </div>
          <Loaded query={work} waiting={<TableSkeleton rows={4} cols={2} />}>
            {(items) => <WorkList items={items} searched={search !== ''} busy={busy} onPick={pick} />}
          </Loaded>
        </ArrowKeys>
      )}
    </Drawer>
  );
}

/** An atelier's work is at one of its stages, and a table's order at one of its own. */
function statusOf({ has, tk }: Translator, status: string): string {
  // The order counts: a status that has words in several groups takes those of the first.
  const groups = ['pos.work.status', 'business.fashion_stage', 'restaurant.status'];
  const words = groups.find((group) => has(`${group}.${status}`));
  // A status without words in any group is shown as it is stored, with spaces for underscores:
  // "in_progress" reads "in progress".
  return words ? tk(`${words}.${status}`) : status.replaceAll('_', ' ');
}

/**
 * `searched` tells an empty search from having no open work at all, which get different texts.
 */
type WorkListProps = {
  items: readonly TradeWorkItem[];
  searched: boolean;
  busy: boolean;
  onPick: (item: TradeWorkItem) => void;
};

function WorkList({ items, searched, busy, onPick }: WorkListProps) {
  const translator = useT();
  const { t } = translator;
  if (items.length === 0) {
    return (
      <EmptyState
        icon={ClipboardList}
        title={t(searched ? 'pos.work.none_found' : 'pos.work.empty_title')}
        message={t(searched ? 'pos.work.none_found_body' : 'pos.work.empty_body')}
      />
    );
  }
  const byKind = Map.groupBy(items, (item) => item.kind);
  // Sections follow the fixed order of the kinds, not that of the answer, and a kind without work
  // gets no heading. Within a section the rows keep the order they came in.
  return TRADE_WORK_KINDS.filter((kind) => byKind.has(kind)).map((kind) => (
    <section key={kind} className="sheet-section">
      <h3>{t(`pos.work.kind.${kind}`)}</h3>
      <div className="sheet-rows">
        {byKind.get(kind)?.map((item) => (
          <button
            key={item.id}
            type="button"
            className="sheet-row"
            disabled={busy}
            {...pressCue}
            onClick={() => onPick(item)}
          >
            <span className="sheet-row-text">
              <strong>{item.ref}</strong>
              <span>{dotted(item.customer_name, item.phone) || storedText(item.title)}</span>
              <small>{dotted(statusOf(translator, item.status), item.at && whenText(item.at))}</small>
            </span>
            <span className="sheet-row-end">
              <strong className="num">{money(item.amount_due)}</strong>
              <small className="accent">
                {item.parts.map((part) => t(`pos.work.part.${part}`)).join(' / ')}
              </small>
            </span>
          </button>
        ))}
      </div>
    </section>
  ));
}

/** `relative` knows only the past: work that is due next week would read "just now". */
/** A preorder is due on a day, other work at a moment. */
const whenText = (at: string) =>
  at.length === 10 || new Date(at).getTime() > Date.now() ? date(at) : relative(at);
