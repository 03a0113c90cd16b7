import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { useShortDrawer } from './useShortDrawer.tsx';
import { useTakenByHand } from './useTakenByHand.tsx';
import { useWhichDrawer } from './useWhichDrawer.tsx';

type Said = Pick<ChannelInput<'workforce.addAdjustment'>, 'drawer' | 'explains_shortage' | 'taken_by_hand'>;

/**
 * Sends cash that may be entered only now. People say whether it was taken out by hand, or is why a drawer was counted wrong, or else
 * whose drawer it is. Draw `drawerQuestions` once, anywhere in the dialog that asks.
 */
export function useDrawerOfCash(about: Parameters<typeof useShortDrawer>[0]) {
  const { askingTaken, takenQuestion } = useTakenByHand();
  const { askingCash, cashQuestion } = useShortDrawer(about);
  const { askingDrawer, drawerQuestion } = useWhichDrawer();
  const sayingDrawer = <Answer,>(send: (said: Said) => Promise<Answer>) =>
    askingTaken((taken_by_hand) =>
      askingCash((explains_shortage) =>
        askingDrawer((drawer) => send({ taken_by_hand, explains_shortage, drawer })),
      ),
    );
  const drawerQuestions = (
    <>
      {takenQuestion}
      {cashQuestion}
      {drawerQuestion}
    </>
  );
  return { sayingDrawer, drawerQuestions };
}
