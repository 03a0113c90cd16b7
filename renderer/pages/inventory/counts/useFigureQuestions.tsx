import { tidyQuantity } from '../../../../shared/quantity.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { goodsThatAre } from '../../../features/stock/index.ts';
import { type ConfirmOptions, useConfirm } from '../../../kit/index.ts';
import { type Edit, type Edits, figuresOf, fromSecondPlace } from './edits.ts';
import { readCounted, readFigures } from './figures.ts';

/** Asks what typed figures stand for: packs, goods in several places, or some that are kept or sold and not on their shelf. */
export function useFigureQuestions(expectedOf: (edit: Edit) => number) {
  const { t, list } = useT();
  const confirm = useConfirm();

  /** Only whoever has counted knows what their figures lack. Answers with what is to be saved, if anything. */
  async function askToCorrect(
    edits: Edits,
    correct: (edit: Edit) => Edit,
    question: (differing: readonly Edit[]) => ConfirmOptions,
  ): Promise<Edits | null> {
    const corrected = new Map([...edits].map(([lineId, edit]) => [lineId, correct(edit)] as const));
    const differing = [...edits].flatMap(([lineId, edit]) => (corrected.get(lineId) === edit ? [] : edit));
    if (differing.length === 0) return edits;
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
    return agrees ? corrected : edits;
  }

  /** The question names the figures of each product. */
  const withFigures = (edits: readonly Edit[], figures: (edit: Edit) => readonly string[]) =>
    list(edits.map((edit) => `${edit.line.name} (${figures(edit).join(' + ')})`));

  function askAboutPacks(edits: Edits) {
    const read = (edit: Edit) => readFigures(figuresOf(edit), expectedOf(edit), { mayBePacks: true }).parts;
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

  const places = (
    differing: readonly Edit[],
    figures: (edit: Edit) => readonly number[],
  ): ConfirmOptions => ({
    title: t('inventory.counts.sheet.places_title'),
    message: t('inventory.counts.sheet.places', {
      goods: withFigures(differing, (edit) => figures(edit).map((quantity) => number(quantity, 6))),
    }),
    confirmLabel: t('inventory.counts.sheet.add_up'),
    cancelLabel: t('inventory.counts.sheet.counted_again'),
  });

  /** The goods may lie in several places. */
  function askAboutPlaces(edits: Edits) {
    const read = (edit: Edit) => readFigures(figuresOf(edit), expectedOf(edit));
    return askToCorrect(
      edits,
      (edit) => {
        const { total, parts } = read(edit);
        return parts.length > 1 ? { ...edit, text: String(total), earlier: [] } : edit;
      },
      (differing) => places(differing, (edit) => read(edit).parts.map(({ quantity }) => quantity)),
    );
  }

  /** Where two lists of one evening are entered as two counts, the second would take for missing what lies in the place of the first. */
  function askAboutSecondPlace(edits: Edits) {
    const lineIds = fromSecondPlace(edits);
    const isSecond = ({ line }: Edit) => lineIds.has(line.id);
    return askToCorrect(
      edits,
      (edit) => {
        if (!isSecond(edit)) return edit;
        const total = tidyQuantity(edit.line.in_stock + readCounted(edit.text)!);
        // What was sold since the lists is off the stock already.
        return { ...edit, text: String(total), earlier: [], counted: new Date().toISOString() };
      },
      (differing) => places(differing, ({ line, text }) => [line.in_stock, readCounted(text)!]),
    );
  }

  /** What a figure lacks though it is kept elsewhere or, below 0, has too much of though it is sold. */
  function offTheShelf(edit: Edit): number {
    const expected = expectedOf(edit);
    const missing = expected - (readCounted(edit.text) ?? expected);
    return tidyQuantity(missing > 0 ? Math.min(missing, edit.line.kept) : Math.max(missing, -edit.line.sold));
  }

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

  return [askAboutPacks, askAboutPlaces, askAboutSecondPlace, askAboutOffTheShelf];
}
