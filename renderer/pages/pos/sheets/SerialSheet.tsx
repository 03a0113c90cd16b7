/*
 * Collects the serial numbers of the units being sold and hands them over once the right number is
 * chosen. Tiles and the entry field work on the same list of picks, and both add through `pick`,
 * which keeps to the wanted count. The available units come from a query, and on each render the
 * picks are checked against its latest answer, so what is shown and handed over is always the
 * filtered list.
 */
import { Barcode } from 'lucide-react';
import { useState } from 'react';
import { fitsVariant, normaliseSerial } from '../../../../shared/inventory/serials.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Button,
  ChoiceTile,
  ChoiceTiles,
  Drawer,
  EmptyState,
  Input,
  playCue,
  TableSkeleton,
} from '../../../kit/index.ts';
import { ArrowKeys, keepFocus, onEnter } from './parts.tsx';

export type SerialSheetProps = {
  product: { id: number; name: string };
  variantId?: number | null;
  /** The serial numbers already in the cart. */
  taken: readonly string[];
  /** The numbers of the parked cart, the quote or the orders in the cart, for which some may have been sent. */
  sentFor: readonly string[];
  /** How many must be chosen; any number where absent. The newest choice then replaces the oldest. */
  wanted?: number;
  /**
   * Gets the numbers in the order they were chosen: exactly `wanted` of them, or at least one
   * where `wanted` is absent.
   */
  onChoose: (serials: string[]) => void;
  onClose: () => void;
};

/** Which units of a serialised product leave the shop: tapped, typed or scanned one after the other. */
export function SerialSheet({
  product,
  variantId,
  taken,
  sentFor,
  wanted,
  onChoose,
  onClose,
}: SerialSheetProps) {
  const { t } = useT();
  const units = useQuery('serials.available', {
    product_id: product.id,
    for_sale: true,
    sent_for: [...sentFor],
  });
  // Undefined until the first change, which is different from an empty list: someone who unpicks
  // everything does not get the preselection back.
  const [touched, setPicked] = useState<string[]>();
  const [text, setText] = useState('');
  const [problem, setProblem] = useState('');
  const free = (units.data ?? []).filter(
    (unit) => fitsVariant(unit, variantId) && !taken.includes(unit.serial),
  );
  const inStock = free.map((unit) => unit.serial);
  // Units offered here whose status is not `in_stock`; they serve as the preselection.
  const sent = free.filter((unit) => unit.status !== 'in_stock').map((unit) => unit.serial);
  // With 3 wanted and 2 sent, both are preselected and one is still missing. Where no number is
  // wanted, nothing is preselected.
  const picked = touched ?? sent.slice(0, wanted ?? 0);
  // A unit sold at another till meanwhile loses its tile, and could not be unpicked.
  const chosen = picked.filter((serial) => inStock.includes(serial));
  // Units marked `elsewhere` get no tile, but they remain in `inStock`, so typing or scanning one
  // is accepted. Once chosen it gets a tile, by which it can be unpicked.
  const offered = free
    .filter(({ serial, elsewhere }) => !elsewhere || chosen.includes(serial))
    .map((unit) => unit.serial);

  // An empty string means the number may be added. The basket is checked first: numbers in the
  // cart are missing from `inStock` and would be reported as not on the shelf, and chosen ones are
  // in it and would be added twice.
  function whyRefused(serial: string): string {
    if (taken.includes(serial) || chosen.includes(serial))
      return t('pos.serial.already_in_basket', { serial });
    if (inStock.includes(serial)) return '';
    return t('pos.serial.not_on_shelf', { serial, product: product.name || t('pos.serial.this_product') });
  }

  // Without a wanted count, this is 1 while nothing is chosen and 0 afterwards. The footer button
  // works only at exactly 0.
  const missing = wanted === undefined ? Number(chosen.length === 0) : wanted - chosen.length;
  // With 2 wanted and A and B chosen, picking C drops A and leaves B and C. Without a wanted count
  // the list simply grows.
  const pick = (serial: string) =>
    setPicked([...(missing > 0 || !wanted ? chosen : chosen.slice(1)), serial]);

  function addTyped() {
    const serial = normaliseSerial(text);
    // While the units load, the list is empty and every number would be refused. The text stays in
    // the field for another try.
    if (!serial || units.loading) return;
    const refusal = whyRefused(serial);
    if (!refusal) pick(serial);
    playCue(refusal ? 'error' : 'scan');
    setProblem(refusal);
    // Emptied after a refusal too, so that the next scan does not run on from the refused number.
    setText('');
  }

  const toggle = (serial: string) =>
    chosen.includes(serial) ? setPicked(chosen.filter((other) => other !== serial)) : pick(serial);

  return (
    <Drawer
      touch
      title={product.name || t('pos.serial.choose_unit_title')}
      description={t('pos.serial.description')}
      onClose={onClose}
      footer={
        <Button
          type="button"
          variant="primary"
          block
          disabled={missing !== 0}
          onClick={() => onChoose(chosen)}
        >
          {missing === 0
            ? t('pos.serial.add_count', { count: chosen.length })
            : t('pos.serial.choose_units', { count: missing })}
        </Button>
      }
    >
      <ArrowKeys {...keepFocus}>
        <div className="sheet-search">
          <div className="sheet-entry">
            <Input
              autoFocus
              className="sheet-code"
              aria-label={t('pos.serial.scan_or_type')}
              placeholder={t('pos.serial.scan_or_type')}
              autoComplete="off"
              value={text}
              onChange={(event) => {
                setText(event.target.value);
                setProblem('');
              }}
              onKeyDown={onEnter(addTyped)}
            />
            <Button type="button" disabled={!text.trim()} onClick={addTyped}>
              {t('pos.serial.add')}
            </Button>
          </div>
          <p role="alert" className="serial-problem">
            {problem}
          </p>
        </div>
        {units.loading && <TableSkeleton rows={4} cols={2} />}
        {!units.loading && offered.length === 0 && (
          <EmptyState
            icon={Barcode}
            title={t('pos.serial.empty_title')}
            message={t('pos.serial.empty_message')}
          />
        )}
        <ChoiceTiles least={200}>
          {offered.map((serial, place) => (
            <ChoiceTile
              key={serial}
              className="num serial-tile"
              label={serial}
              // One stop for Tab, however many units there are; the arrow keys reach the others.
              tabIndex={place === 0 ? 0 : -1}
              pressed={chosen.includes(serial)}
              onClick={() => toggle(serial)}
            />
          ))}
        </ChoiceTiles>
      </ArrowKeys>
    </Drawer>
  );
}
