import { useT } from '../../core/language.ts';
import { Button, Modal } from '../../kit/index.ts';
import { useQuestion } from './useQuestion.ts';

type Seen = {
  drawers: readonly { id: number; cashier_name: string }[];
  /** It can't be other cash. */
  needed: boolean;
};

/**
 * Sends a request that moves cash. Somebody who has no shift open says whose drawer it is. Draw `drawerQuestion` once, anywhere in
 * the dialog that asks.
 */
export function useWhichDrawer() {
  const { t } = useT();
  const { question, asking } = useQuestion<Seen, number | 'none'>('which_drawer');
  const { seen, answer } = question ?? {};
  const drawerQuestion = (
    <Modal
      open={question !== null}
      onClose={() => answer?.(null)}
      size="sm"
      title={t('sales.cash.which_drawer.title')}
      footer={
        <>
          {seen?.needed === false && (
            <Button onClick={() => answer?.('none')}>{t('sales.cash.which_drawer.none')}</Button>
          )}
          {seen?.drawers.map(({ id, cashier_name }) => (
            <Button key={id} onClick={() => answer?.(id)}>
              {cashier_name}
            </Button>
          ))}
        </>
      }
    >
      <p>{t('sales.cash.which_drawer.body')}</p>
    </Modal>
  );
  return { askingDrawer: asking, drawerQuestion };
}
