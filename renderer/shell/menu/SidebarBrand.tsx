/*
 * Shows the business at the head of the sidebar, with its details taken from the app state and the
 * workspace. The compact form keeps only the mark; otherwise name, trade and a copyable code
 * follow, the last two only when there is something fit to show.
 */
import { businessTypeName } from '../../../shared/business/labels.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useWorkspace } from '../../core/workspace.ts';
import { BrandMark, classes, useToast } from '../../kit/index.ts';

/** Whose program this is: the business's mark, its name, its trade and its business code. */
export function SidebarBrand({ compact = false }: { compact?: boolean }) {
  const t = useT();
  // Uses || so that an empty name also falls through to the next source.
  const name = useApp((app) => app.organization?.name || app.settings?.business_name || 'Zorvaline');
  const type = useApp((app) => app.settings?.business_type);
  const tillCode = useApp((app) => app.org_code);
  // The workspace's code goes before the one in the app state. Only a code of exactly six digits
  // gets a badge.
  const code = useWorkspace().workspace?.org_code ?? tillCode ?? '';
  return (
    <div className={classes('sidebar-brand', compact && 'compact')}>
      <BrandMark placement="header" size={40} round name={name} />
      {!compact && (
        <div className="sidebar-brand-words">
          <strong title={name} dir="auto">
            {name}
          </strong>
          {type && <small>{businessTypeName(t, type)}</small>}
          {/^\d{6}$/.test(code) && <BusinessCodeBadge code={code} />}
        </div>
      )}
    </div>
  );
}

/**
 * Shown in two groups for reading, 123 456, but copied without the space as 123456. The ltr
 * direction keeps the groups in order in right-to-left languages.
 */
function BusinessCodeBadge({ code }: { code: string }) {
  const { t } = useT();
  const toast = useToast();
  // The toast appears only after the write succeeds. Without a clipboard, or when the write is
  // refused, the click ends quietly.
  const copy = () =>
    navigator.clipboard?.writeText(code).then(
      () => toast.push({ title: t('shell.org_code.copied'), level: 'success' }),
      () => {},
    );
  return (
    <button
      type="button"
      className="business-code num"
      dir="ltr"
      title={t('shell.org_code.title')}
      aria-label={t('shell.org_code.label', { code })}
      onClick={copy}
    >
      {code.slice(0, 3)} {code.slice(3)}
    </button>
  );
}
