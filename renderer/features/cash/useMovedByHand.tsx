import { dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { Button, Modal } from '../../kit/index.ts';
import { useQuestion } from './useQuestion.ts';

type Movement = { at: string; name: string; reason: string };
/** `others` were as much, such as each day's fare. */
type Seen = Movement & { amount: number; back: number; came_in: boolean; others: Movement[] };

/**
 * Sends cash of a drawer. Somebody may have recorded it by hand when they took it out or put it in, and it would move twice. Draw
 * `byHandQuestion` once, anywhere in the dialog that asks.
 */
export function useMovedByHand() {
  const { t } = useT();
  const { question, asking } = useQuestion<Seen, boolean>('moved_by_hand');
  const { seen, answer } = question ?? {};
  const direction = seen?.came_in ? 'in' : 'out';
  const byHandQuestion = (
    <Modal
      open={question !== null}
      onClose={() => answer?.(null)}
      size="sm"
      title={t(`sales.cash.moved_by_hand.title_${direction}`)}
      footer={
        <>
          <Button onClick={() => answer?.(false)}>{t('sales.cash.moved_by_hand.other')}</Button>
          <Button onClick={() => answer?.(true)}>{t('sales.cash.moved_by_hand.same')}</Button>
        </>
      }
    >
      {seen && (
        <p>
          {t(`sales.cash.moved_by_hand.body_${direction}`, {
            name: seen.name,
            when: dateTime(seen.at),
            // Petty cash, less the change that was brought back.
            amount: [seen.amount, seen.back]
              .filter(Boolean)
              .map((one) => money(one))
              .join(' − '),
            reason: [
              storedText(seen.reason),
              ...seen.others.map(({ at, name, reason }) => `${name}, ${dateTime(at)}: ${storedText(reason)}`),
            ].join('; '),
          })}
        </p>
      )}
    </Modal>
  );
  return { askingByHand: asking, byHandQuestion };
}
