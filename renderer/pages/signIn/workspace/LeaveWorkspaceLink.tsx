/*
 * Draws a link that signs out of the open business, and disables itself while that attempt runs so
 * that a second press cannot start another.
 */
import { useT } from '../../../core/language.ts';
import { signOutOfWorkspace } from '../../../core/workspace.ts';
import { useAttempt } from '../../../kit/index.ts';
import { CardLink, type CardLinkProps } from '../CardLink.tsx';

export function LeaveWorkspaceLink(link: Pick<CardLinkProps, 'icon' | 'children'>) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  return (
    <CardLink
      {...link}
      disabled={busy}
      onClick={() => attempt(signOutOfWorkspace, { failed: t('auth.workspace.switch') })}
    />
  );
}
