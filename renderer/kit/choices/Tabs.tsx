import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { useT } from '../../core/language.ts';
import { playCue } from '../../theme/sound/playCue.ts';
import { classes } from '../classes.ts';
import { useFieldLabel } from '../inputs/Field.tsx';
import './tabs.css';

export type Tab = { key: string; label: ReactNode; count?: number };

export type TabsProps = {
  tabs: readonly Tab[];
  active: string;
  onChange(key: string): void;
  /** The look of a page's own tabs; `<Page tabs>` sets it. */
  underlined?: boolean;
};

/** The parts of a page, one shown at a time. */
export function Tabs({ tabs, active, onChange, underlined }: TabsProps) {
  const { number } = useT();
  const bar = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => showOpenTab(bar.current), []);
  return (
    <div ref={bar} className={classes('tabs', underlined && 'underlined')} data-tab-reveal="">
      {tabs.map((tab) => (
        <button
          key={tab.key}
          type="button"
          className="tab"
          aria-pressed={tab.key === active}
          onPointerDown={() => playCue('press')}
          onClick={() => onChange(tab.key)}
        >
          {tab.label}
          {tab.count !== undefined && <span className="tab-count num">{number(tab.count)}</span>}
        </button>
      ))}
    </div>
  );
}

/** An address can open a tab that a narrow bar has no room for. */
function showOpenTab(bar: HTMLElement | null): void {
  const open = bar?.querySelector('[aria-pressed="true"]')?.getBoundingClientRect();
  if (!bar || !open) return;
  const { left, right } = bar.getBoundingClientRect();
  bar.scrollLeft += Math.max(0, open.right - right) + Math.min(0, open.left - left);
}

export type SegmentedProps<Value extends string> = {
  options: readonly { value: Value; label: ReactNode; disabled?: boolean }[];
  value: Value;
  onChange: (value: Value) => void;
  className?: string;
  'aria-label'?: string;
};

/** One choice out of a few, all in sight. */
export function Segmented<Value extends string>(props: SegmentedProps<Value>) {
  const label = useFieldLabel();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a form's borders and legend
    <div
      role="group"
      aria-label={props['aria-label']}
      aria-labelledby={props['aria-label'] ? undefined : label}
      className={classes('segmented', props.className)}
    >
      {props.options.map((option) => (
        <button
          key={option.value}
          type="button"
          aria-pressed={option.value === props.value}
          disabled={option.disabled}
          onPointerDown={() => playCue('press')}
          onClick={() => props.onChange(option.value)}
        >
          {option.label}
        </button>
      ))}
    </div>
  );
}
