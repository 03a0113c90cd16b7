import { useState } from 'react';

import { Input } from '../../kit/index.ts';

type Props = { value: number; onType: (text: string) => void; 'aria-label'?: string };

/** Shows exactly what is typed while it has the focus, and the number that was made of it once it is left. */
export function CountInput({ value, onType, ...rest }: Props) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <Input
      {...rest}
      className="num label-count"
      inputMode="numeric"
      autoComplete="off"
      value={typed ?? String(value)}
      onFocus={({ target }) => target.select()}
      onChange={({ target }) => {
        setTyped(target.value);
        onType(target.value);
      }}
      onBlur={() => setTyped(null)}
      onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.blur()}
    />
  );
}
