import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';

/** From now on the person works in that branch, with its stock and its drawer. */
export async function switchBranch(branch_id: number): Promise<void> {
  useApp.getState().applyBootstrap(await call('auth.switchBranch', { branch_id }));
}
