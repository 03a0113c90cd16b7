import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { appKind } from '../../core/hostVersion.ts';

/**
 * From now on the person works in that branch, with its stock and its drawer. Where the computer stands there, so does
 * everybody who signs in on it.
 */
export async function switchBranch(branch_id: number, options: { stands_here?: true } = {}): Promise<void> {
  useApp.getState().applyBootstrap(await call('auth.switchBranch', { branch_id, ...options }));
}

/**
 * The branch in which this computer stands, and null while nobody has said it. A phone stands nowhere, and a main till of an
 * older version doesn't tell.
 */
export const useComputerBranch = (): number | null | undefined =>
  useApp((app) => (appKind() === 'desktop' ? app.computer_branch : undefined));
