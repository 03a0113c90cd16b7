import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { useShortDrawer } from './useShortDrawer.tsx';
import { useWhichDrawer } from './useWhichDrawer.tsx';

type Said = Pick<ChannelInput<'workforce.addAdjustment'>, 'drawer' | 'explains_shortage'>;

/**
 * Sends cash that may be entered only now. People say whether it is why a drawer was counted wrong, or else whose drawer it is. Draw
 * `drawerQuestions` once, anywhere in the dialog that asks.
 */
export function useDrawerOfCash(about: Parameters<typeof useShortDrawer>[0]) {
  const { askingCash, cashQuestion } = useShortDrawer(about);
  const { askingDrawer, drawerQuestion } = useWhichDrawer();
  const sayingDrawer = <Answer,>(send: (said: Said) => Promise<Answer>) =>
    askingCash((explains_shortage) => askingDrawer((drawer) => send({ explains_shortage, drawer })));
  const drawerQuestions = (
    <>
      {cashQuestion}
      {drawerQuestion}
    </>
  );
  return { sayingDrawer, drawerQuestions };
}
