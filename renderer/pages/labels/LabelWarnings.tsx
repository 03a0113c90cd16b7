/*
 * Lists the warnings about a label sheet, with an icon that sets problems apart from mere
 * information.
 */
import { Info, TriangleAlert } from 'lucide-react';

import type { LabelWarning } from '../../../shared/labels/warnings.ts';
import { useT } from '../../core/language.ts';
import { Icon } from '../../kit/index.ts';
import { labelWarningText } from './words.ts';

export function LabelWarnings({ warnings }: { warnings: readonly LabelWarning[] }) {
  // Kept whole instead of taking out t, because labelWarningText needs the translator itself.
  const translator = useT();
  // An empty list would still be a stop for the Tab key.
  if (warnings.length === 0) return null;
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a long list scrolls, also from the keyboard
    <ul className="label-warnings" aria-label={translator.t('products.labels.warnings.title')} tabIndex={0}>
      {warnings.map((warning) => (
        <li key={`${warning.code} ${warning.values.code}`} data-level={warning.level}>
          <Icon icon={warning.level === 'problem' ? TriangleAlert : Info} />
          {labelWarningText(translator, warning)}
        </li>
      ))}
    </ul>
  );
}
