import type { MouseEvent } from 'react';
import { LARGEST_QUANTITY, tidyQuantity } from '../../../shared/quantity.ts';
import { clamp } from '../../../shared/rounding.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { pressCue } from '../../theme/sound/playCue.ts';
import { Button } from '../buttons/Button.tsx';
import './numbers.css';

export type QuantityStepperProps = {
  value: number;
  onChange: (quantity: number) => void;
  /** What is counted; it names the group and its buttons. */
  name: string;
  min?: number;
  max?: number;
  disabled?: boolean;
  /** Makes the figure a button, for typing a quantity. */
  onType?: () => void;
  /** A screen's own names for the group and the buttons. */
  labels?: { group?: string; fewer?: string; more?: string; type?: string };
  /** Disables the minus and says why. */
  noFewerBecause?: string;
  /** Disables the plus and says why. */
  noMoreBecause?: string;
};

/** A quantity between a minus and a plus. A press on it never reaches the row that it stands in. */
export function QuantityStepper(props: QuantityStepperProps) {
  const { value, name, min = 1, max = LARGEST_QUANTITY, disabled, onType, labels } = props;
  const { noFewerBecause, noMoreBecause } = props;
  const { t } = useT();
  const step = (by: number) => props.onChange(clamp(tidyQuantity(value + by), min, max));
  const keepFromRow = (event: MouseEvent) => event.stopPropagation();
  const figure = number(value, 6);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the click is only stopped here, the buttons inside act
    <fieldset
      className="stepper"
      aria-label={labels?.group ?? name}
      disabled={disabled}
      onClick={keepFromRow}
    >
      <Step
        sign="−"
        label={labels?.fewer ?? t('common.stepper.fewer', { name })}
        offBecause={noFewerBecause}
        disabled={value <= min}
        onClick={() => step(-1)}
      />
      {onType ? (
        <button
          type="button"
          className="stepper-figure num"
          aria-label={`${figure}, ${labels?.type ?? t('common.stepper.type', { name })}`}
          {...pressCue}
          onClick={onType}
        >
          {figure}
        </button>
      ) : (
        <output className="stepper-figure num">{figure}</output>
      )}
      <Step
        sign="+"
        label={labels?.more ?? t('common.stepper.more', { name })}
        offBecause={noMoreBecause}
        disabled={value >= max}
        onClick={() => step(1)}
      />
    </fieldset>
  );
}

type StepProps = {
  sign: '−' | '+';
  label: string;
  offBecause: string | undefined;
  disabled: boolean;
  onClick: () => void;
};

/** Its sign is text: the browser paints every icon on its own, and a long cart has two on each line. */
function Step({ sign, label, offBecause, disabled, onClick }: StepProps) {
  return (
    <Button
      type="button"
      variant="subtle"
      size="sm"
      iconOnly
      title={offBecause ?? label}
      aria-label={label}
      disabled={disabled || Boolean(offBecause)}
      onClick={onClick}
    >
      {sign}
    </Button>
  );
}
