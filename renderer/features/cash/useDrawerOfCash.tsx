import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { useMovedByHand } from './useMovedByHand.tsx';
import { useShortDrawer } from './useShortDrawer.tsx';
import { useWhichDrawer } from './useWhichDrawer.tsx';

type Said = Pick<ChannelInput<'workforce.addAdjustment'>, 'drawer' | 'explains_shortage' | 'moved_by_hand'>;

/**
 * Sends cash that may be entered only now. People say whether it was taken out by hand, or is why a drawer was counted wrong, or else
 * whose drawer it is. Draw `drawerQuestions` once, anywhere in the dialog that asks.
 */
export function useDrawerOfCash(about: Parameters<typeof useShortDrawer>[0]) {
  const { askingByHand, byHandQuestion } = useMovedByHand();
  const { askingCash, cashQuestion } = useShortDrawer(about);
  const { askingDrawer, drawerQuestion } = useWhichDrawer();
  const sayingDrawer = <Answer,>(send: (said: Said) => Promise<Answer>) =>
    askingByHand((moved_by_hand) =>
      askingCash((explains_shortage) =>
        askingDrawer((drawer) => send({ moved_by_hand, explains_shortage, drawer })),
      ),
    );
  const drawerQuestions = (
    <>
      {byHandQuestion}
      {cashQuestion}
      {drawerQuestion}
    </>
  );
  return { sayingDrawer, drawerQuestions };
}
