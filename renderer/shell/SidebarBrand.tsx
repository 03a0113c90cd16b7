/*
 * Draws the business's mark, with its name and trade beside it unless compact, when the mark
 * stands alone.
 */
import { businessTypeName } from '../../shared/business/labels.ts';
import { useApp } from '../core/app.ts';
import { useT } from '../core/language.ts';
import { BrandMark, classes } from '../kit/index.ts';

/** Whose program this is: the business's mark, its name and its trade. */
export function SidebarBrand({ compact = false }: { compact?: boolean }) {
  const t = useT();
  // With || an empty string falls through just as a missing value does: the organization's name,
  // then the one in the settings, then the fixed word.
  const name = useApp((app) => app.organization?.name || app.settings?.business_name || 'Zorvaline');
  const type = useApp((app) => app.settings?.business_type);
  return (
    <div className={classes('sidebar-brand', compact && 'compact')}>
      <BrandMark placement="header" size={40} round name={name} />
      {!compact && (
        <div className="sidebar-brand-words">
          <strong title={name}>{name}</strong>
          {type && <small>{businessTypeName(t, type)}</small>}
        </div>
      )}
    </div>
  );
}
