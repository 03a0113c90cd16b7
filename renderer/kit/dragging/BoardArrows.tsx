import { ArrowLeft, ArrowRight } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { IconButton } from '../buttons/Button.tsx';

export type BoardArrowsProps<Stage> = {
  /** Identifies the card among all cards of the window. */
  card: string;
  stages: readonly Stage[];
  stage: Stage;
  labels: { back: string; on: string };
  onMove: (stage: Stage) => void;
};

/** The arrow pressed last. A moved card is drawn anew in its next column, and would lose the keyboard focus. */
let pressed: { card: string; step: number } | null = null;

/** The `actions` of a `BoardCard` that move it one column back or on. */
export function BoardArrows<Stage>({ card, stages, stage, labels, onMove }: BoardArrowsProps<Stage>) {
  const back = useRef<HTMLButtonElement>(null);
  const on = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (pressed?.card !== card) return;
    const arrows = pressed.step < 0 ? [back, on] : [on, back];
    pressed = null;
    if (document.activeElement?.matches('input, select, textarea')) return;
    arrows.find((arrow) => !arrow.current?.disabled)?.current?.focus();
  }, [card]);

  function arrow(step: number) {
    const target = stages[stages.indexOf(stage) + step];
    const onClick = () => {
      pressed = { card, step };
      if (target !== undefined) onMove(target);
    };
    return { variant: 'subtle', size: 'sm', disabled: target === undefined, onClick } as const;
  }
  return (
    <>
      <IconButton ref={back} icon={ArrowLeft} label={labels.back} {...arrow(-1)} />
      <IconButton ref={on} icon={ArrowRight} label={labels.on} {...arrow(1)} />
    </>
  );
}
