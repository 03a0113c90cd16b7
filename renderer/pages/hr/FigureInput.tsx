import { useState } from 'react';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { NumberInput, type NumberInputProps } from '../../kit/index.ts';

type FigureInputProps = Pick<NumberInputProps, 'aria-label' | 'disabled' | 'max'> & {
  stored: number;
  /** Answers whether it was saved. */
  save: (figure: number) => Promise<boolean>;
};

/** A figure in a table that is saved when it is left or entered. Empty is 0; text that is no figure sends nothing. */
export function FigureInput({ stored, save, ...input }: FigureInputProps) {
  // Null while the field shows what is stored, which may be rounded from what was sent.
  const [typed, setTyped] = useState<string | null>(null);

  async function commit(field: HTMLInputElement) {
    if (typed === null || !field.validity.valid) return;
    const figure = typed === '' ? 0 : readNumber(typed);
    if (figure === null) return;
    if (figure === stored || (await save(figure))) setTyped((now) => (now === typed ? null : now));
  }

  return (
    <NumberInput
      {...input}
      className="hr-figure"
      min={0}
      value={typed ?? stored}
      onChange={setTyped}
      onBlur={(event) => commit(event.currentTarget)}
      onUndo={() => setTyped(null)}
      onKeyDown={(event) => event.key === 'Enter' && commit(event.currentTarget)}
    />
  );
}
