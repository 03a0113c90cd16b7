/*
 * Builds the list of products to print labels for, with a search field on top and one row of
 * controls per line. The lines belong to the parent: each control passes an updater function to
 * onChange, which works on the lines as they are at that moment and finds its own line by key. The
 * first search result is also reported upwards through onFirstResult, separately from what is
 * picked.
 */
import { Minus, Plus, X } from 'lucide-react';
import { type Dispatch, memo, type SetStateAction } from 'react';

import { priceShown } from '../../../shared/catalogue/goods.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { ProductPicker } from '../../features/catalogue/index.ts';
import { Button, IconButton, Select, TitledCard } from '../../kit/index.ts';
import { CountInput } from './CountInput.tsx';
import { addLine, type LabelLine, lineOf, splitIntoVariants, totalCopies, withCopies } from './labelLines.ts';
import { useProductWord } from './words.ts';

/**
 * Being a state setter, it accepts a function of the current lines. The rows rely on this: they
 * don't receive the whole list, and a change can arrive after an await.
 */
type ChangeLines = Dispatch<SetStateAction<LabelLine[]>>;
type LineProps = { line: LabelLine; onChange: ChangeLines };
type Props = {
  lines: readonly LabelLine[];
  /** Whether the labels say which batch the goods are from, or when that expires. */
  showsBatch: boolean;
  onChange: ChangeLines;
  /**
   * Gets undefined when a search has no results, which clears the product reported before.
   */
  onFirstResult: (productId: number | undefined) => void;
};

export function ChosenCard({ lines, showsBatch, onChange, onFirstResult }: Props) {
  const { t } = useT();
  const product = useProductWord();
  const count = totalCopies(lines);
  return (
    <TitledCard
      title={t('products.labels.chosen.title')}
      sub={count > 0 ? t('products.labels.chosen.count', { count }) : t('products.labels.chosen.none')}
    >
      <ProductPicker
        wholeProduct
        minChars={2}
        limit={20}
        placeholder={t('products.labels.chosen.search', { product })}
        detail={(row) =>
          `${row.barcode || t('products.labels.chosen.no_barcode')} · ${money(priceShown(row))}`
        }
        onPick={(pick) => onChange((now) => addLine(now, lineOf(pick.product, pick.variant)))}
        onResults={([first]) => onFirstResult(first)}
      />
      {lines.length === 0 ? (
        <p className="label-note">{t('products.labels.chosen.hint')}</p>
      ) : (
        <ul className="label-lines">
          {lines.map((line) => (
            <ChosenLine key={line.key} line={line} showsBatch={showsBatch} onChange={onChange} />
          ))}
        </ul>
      )}
    </TitledCard>
  );
}

/** Memoised: there may be 500, and the page renders on every move of a box. */
const ChosenLine = memo(function ChosenLine({
  line,
  showsBatch,
  onChange,
}: LineProps & { showsBatch: boolean }) {
  const { t } = useT();
  const { key, id, name, copies } = line;
  // Takes the new total, not a difference. The buttons pass copies - 1 or copies + 1, and
  // withCopies decides what becomes of a number out of range.
  const setCopies = (count: number) => onChange((now) => withCopies(now, key, count));

  // Replaces a line for the whole product by one line per variant. The variants are fetched first,
  // and the split is applied to the lines as they are when the answer comes, so edits made
  // meanwhile are kept. A failed call gives null and leaves the list as it was.
  async function eachSize() {
    const product = await call('products.get', { id }).catch(() => null);
    if (product) onChange((now) => splitIntoVariants(now, key, product.variants));
  }

  // Runs on each keystroke, so half-typed text must not disturb the line. Text that is no number,
  // or a fraction such as 2.5, keeps the last count, while CountInput goes on showing what was
  // typed until it loses the focus.
  function typeCopies(text: string) {
    const typed = readNumber(text);
    if (typed !== null && Number.isInteger(typed)) setCopies(typed);
  }

  return (
    <li>
      <bdi className="label-line-name">{name}</bdi>
      {showsBatch && line.track_batches === 1 && <BatchChoice line={line} onChange={onChange} />}
      <div className="label-line-controls">
        {!line.variant_id && (
          <Button
            size="sm"
            variant="subtle"
            aria-label={t('products.labels.chosen.each_size_aria', { name })}
            onClick={eachSize}
          >
            {t('products.labels.chosen.each_size')}
          </Button>
        )}
        <IconButton
          icon={Minus}
          label={t('products.labels.chosen.fewer', { name })}
          onClick={() => setCopies(copies - 1)}
        />
        <CountInput
          aria-label={t('products.labels.chosen.copies_of', { name })}
          value={copies}
          onType={typeCopies}
        />
        <IconButton
          icon={Plus}
          label={t('products.labels.chosen.more', { name })}
          onClick={() => setCopies(copies + 1)}
        />
        <IconButton
          icon={X}
          label={t('products.labels.chosen.remove', { name })}
          onClick={() => onChange((now) => now.filter((other) => other.key !== key))}
        />
      </div>
    </li>
  );
});

/** Today's bread gets its own date, though some of yesterday's is left. */
function BatchChoice({ line, onChange }: LineProps) {
  const { t } = useT();
  const { key, id, variant_id, name, batch_id } = line;
  // Without this permission the query is not run, the batch list stays empty and no choice is
  // shown.
  const enabled = useApp((app) => app.can('inventory.view'));
  const batches = useQuery('products.batches', { productId: id }, { enabled }).data?.rows ?? [];
  // A batch without a variant suits each variant: for variant 7, (null ?? 7) === 7 keeps it,
  // whereas a batch of variant 8 is dropped. A line for the whole product keeps all batches.
  const own = batches.filter((batch) => !variant_id || (batch.variant_id ?? variant_id) === variant_id);
  // With one batch or none there is nothing to choose between.
  if (own.length < 2) return null;
  return (
    <Select
      aria-label={t('products.labels.chosen.batch_of', { name })}
      value={batch_id ?? ''}
      onChange={({ target }) => {
        // The first option has an empty value, and Number('') is 0, so it becomes undefined: no
        // particular batch is chosen.
        const chosen = Number(target.value) || undefined;
        onChange((now) => now.map((other) => (other.key === key ? { ...other, batch_id: chosen } : other)));
      }}
    >
      <option value="">{t('products.labels.chosen.first_batch')}</option>
      {own.map(({ id, batch_no, expiry_date }) => (
        <option key={id} value={id}>
          {dotted(expiry_date && date(expiry_date), batch_no)}
        </option>
      ))}
    </Select>
  );
}
