import { X } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { useT } from '../../core/language.ts';
import { pressCue } from '../../theme/sound/playCue.ts';
import { Icon, type IconType } from '../buttons/Icon.tsx';
import { classes } from '../classes.ts';
import { useFieldLabel } from '../inputs/Field.tsx';
import './chips.css';

export type ChipProps = ComponentProps<'button'> & {
  /** Leave it out for a chip that acts at once, like a preset phrase. */
  pressed?: boolean;
  icon?: IconType;
  count?: number;
};

/** One small choice or shortcut. Several stand in a `ChipRow`. */
export function Chip({ pressed, icon, count, className, children, ...props }: ChipProps) {
  const { number } = useT();
  return (
    <button
      type="button"
      aria-pressed={pressed}
      {...pressCue}
      {...props}
      className={classes('chip', className)}
    >
      {icon && <Icon icon={icon} />}
      {children}
      {count !== undefined && <span className="chip-count num">{number(count)}</span>}
    </button>
  );
}

/** A filter in force; a press takes it away. */
export function RemovableChip({ label, removeLabel, onRemove }: RemovableChipProps) {
  const { t } = useT();
  return (
    <Chip
      className="removable"
      aria-label={removeLabel ?? t('common.chips.remove', { name: label })}
      onClick={onRemove}
    >
      <bdi>{label}</bdi>
      <Icon icon={X} size={14} />
    </Chip>
  );
}

type RemovableChipProps = { label: string; removeLabel?: string; onRemove: () => void };

export type ChipRowProps = {
  /** Needed unless a `Field` around the row labels it. */
  'aria-label'?: string;
  /** Stays on one line and scrolls sideways, instead of wrapping. */
  scroll?: boolean;
  disabled?: boolean;
  className?: string;
  children: ReactNode;
};

export function ChipRow({ scroll, className, ...props }: ChipRowProps) {
  const label = useFieldLabel();
  return (
    <fieldset
      aria-labelledby={props['aria-label'] ? undefined : label}
      {...props}
      className={classes('chips', scroll && 'scroll', className)}
    />
  );
}

export type ChipOption<Value> = Pick<ChipProps, 'icon' | 'count' | 'disabled'> & {
  value: Value;
  label: ReactNode;
};

type ChoiceProps<Value> = Omit<ChipRowProps, 'children'> & { options: readonly ChipOption<Value>[] };

/** One choice out of a row of chips. A press on the chosen one reports it again. */
export function Chips<Value extends string | number | null>(
  props: ChoiceProps<Value> & { value: NoInfer<Value> | null; onChange: (value: Value) => void },
) {
  const { options, value: chosen, onChange, ...row } = props;
  return <ChipRow {...row}>{optionChips(options, (value) => value === chosen, onChange)}</ChipRow>;
}

/** Any number of choices; a newly chosen one goes to the end of the list. */
export function MultiChips<Value extends string | number>(
  props: ChoiceProps<Value> & { value: readonly Value[]; onChange: (values: Value[]) => void },
) {
  const { options, value: chosen, onChange, ...row } = props;
  const toggle = (value: Value) =>
    onChange(chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value]);
  return <ChipRow {...row}>{optionChips(options, (value) => chosen.includes(value), toggle)}</ChipRow>;
}

function optionChips<Value>(
  options: readonly ChipOption<Value>[],
  isChosen: (value: Value) => boolean,
  onPress: (value: Value) => void,
) {
  return options.map(({ value, label, ...chip }) => (
    <Chip key={String(value)} {...chip} pressed={isChosen(value)} onClick={() => onPress(value)}>
      {label}
    </Chip>
  ));
}
