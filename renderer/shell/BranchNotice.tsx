import { Building2 } from 'lucide-react';
import { useApp } from '../core/app.ts';
import { useT } from '../core/language.ts';
import { Notice } from '../kit/index.ts';

/** Whoever helps out in another branch would sell the goods of their own. */
export function BranchNotice({ className }: { className?: string }) {
  const { t } = useT();
  const branch = useApp((app) => app.session?.computer_branch);
  const own = useApp(
    ({ branches = [], session }) => branches.find(({ id }) => id === session?.branch_id)?.name,
  );
  if (!branch || !own) return null;
  return (
    <div className={className} role="status" data-no-print>
      <Notice tone="warn" icon={Building2}>
        {t('shell.other_branch', { branch, own })}
      </Notice>
    </div>
  );
}
