import { dateTime, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Modal } from '../../kit/index.ts';
import { useQuestion } from './useQuestion.ts';

type Counted = { id: number; at: string; missing: number; cashier_name: string };
type Seen = { amount: number; drawers: readonly Counted[] };

/**
 * Sends what may be why a drawer was counted short: a void whose cash was never paid, such as where a card was charged, or an expense
 * that nobody had entered. A payment that nobody had entered left it over. Where several counts were off, people choose the one. Draw
 * `cashQuestion` once, anywhere in the dialog that asks.
 */
export function useShortDrawer(
  about: 'sales.list.void.cash' | 'sales.payments.cash' | 'finance.expenses.cash',
) {
  const { t } = useT();
  const { question, asking } = useQuestion<Seen, number | false>('cash_missing');
  const { seen, answer } = question ?? {};
  const { amount = 0, drawers = [] } = seen ?? {};
  const [one, ...others] = drawers;
  const isOne = others.length === 0;
  const cashQuestion = (
    <Modal
      open={question !== null}
      onClose={() => answer?.(null)}
      size="sm"
      title={t(isOne ? `${about}.title` : 'sales.cash.which_drawer.title')}
      footer={
        <>
          <Button onClick={() => answer?.(false)}>{t(`${about}.held`)}</Button>
          {drawers.map(({ id, at, missing, cashier_name }) => (
            <Button key={id} onClick={() => answer?.(id)}>
              {isOne ? t(`${about}.lacked`) : dotted(cashier_name, dateTime(at), money(missing))}
            </Button>
          ))}
        </>
      }
    >
      {one && (
        <p>
          {isOne
            ? t(`${about}.body`, {
                when: dateTime(one.at),
                missing: money(one.missing),
                amount: money(amount),
              })
            : t('sales.cash.which_drawer.counted', { amount: money(amount) })}
        </p>
      )}
    </Modal>
  );
  return { askingCash: asking, cashQuestion };
}
