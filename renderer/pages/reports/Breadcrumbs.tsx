/*
 * Shows the way from the first report down to the one on screen. Earlier steps are buttons that
 * hand their index to onSelect, and the home button hands over 0. The last step is plain text and
 * takes the focus whenever the path changes and has more than one step.
 */
import { ChevronRight, House } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useT } from '../../core/language.ts';
import { Icon, IconButton } from '../../kit/index.ts';
import type { DrillStep } from './useDrillPath.ts';

type Props = {
  path: readonly DrillStep[];
  titleOf: (report: string) => string;
  onSelect: (index: number) => void;
};

export function Breadcrumbs({ path, titleOf, onSelect }: Props) {
  const { t } = useT();
  // Attached to the last step only. Its tabIndex of -1 lets the effect focus it without adding a
  // stop for the Tab key.
  const current = useRef<HTMLSpanElement>(null);
  // The link that was pressed is gone with its table, and the keyboard would start again at the top of the window.
  useEffect(() => void (path.length > 1 && current.current?.focus()), [path]);
  // Must stay below the hooks, which have to run on every render whatever the path's length.
  if (path.length < 2) return null;
  return (
    <nav className="report-path" aria-label={t('reports.path.label')}>
      <IconButton
        size="sm"
        variant="ghost"
        icon={House}
        label={t('reports.path.home')}
        onClick={() => onSelect(0)}
      />
      <ol>
        {path.map(({ report, label }, index) => (
          <li key={index}>
            <Icon icon={ChevronRight} size={14} />
            {index < path.length - 1 ? (
              <button type="button" onClick={() => onSelect(index)}>
                {index === 0 ? titleOf(report) : label}
              </button>
            ) : (
              <span ref={current} tabIndex={-1} aria-current="page">
                <strong>{label}</strong> <span className="muted">{titleOf(report)}</span>
              </span>
            )}
          </li>
        ))}
      </ol>
    </nav>
  );
}
