import { Building2 } from 'lucide-react';
import { useApp } from '../core/app.ts';
import { useT } from '../core/language.ts';
import { switchBranch, useComputerBranch } from '../features/staff/index.ts';
import { Button, Notice, useAttempt } from '../kit/index.ts';

type BranchNoticeProps = {
  className?: string;
  /** For a page that loses something in another branch: it asks first, and may leave the step out. */
  onSwitch?: (step: () => Promise<unknown>) => Promise<unknown>;
};

/**
 * Asks where a new computer or that of an office stands: everybody begins to work in that branch. And whoever helps out in
 * another branch would sell the goods of their own.
 */
export function BranchNotice({ className, onSwitch = (step) => step() }: BranchNoticeProps) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const session = useApp((app) => app.session);
  const branches = useApp((app) => app.branches) ?? [];
  const place = useComputerBranch();
  if (!session || place === undefined) return null;

  const choices = branches.filter(({ id }) => session.branch_ids.includes(id));
  const branch = branches.find(({ id }) => id === place)?.name;
  const own = branches.find(({ id }) => id === session.branch_id)?.name;
  if (branch ? !own || choices.some(({ id }) => id === place) : choices.length < 2) return null;
  const sayWhere = (id: number) =>
    onSwitch(() =>
      attempt(() => switchBranch(id, { stands_here: true }), { failed: t('shell.account.could_not_switch') }),
    );
  return (
    <div className={className} role="status" data-no-print>
      {branch && own ? (
        <Notice tone="warn" icon={Building2}>
          {t('shell.other_branch', { branch, own })}
        </Notice>
      ) : (
        <Notice
          icon={Building2}
          action={choices.map(({ id, name }) => (
            <Button key={id} size="sm" disabled={busy} onClick={() => sayWhere(id)}>
              {name}
            </Button>
          ))}
        >
          {t('shell.which_branch')}
        </Notice>
      )}
    </div>
  );
}
