import { sayStartingText, storedStartingText } from '../../../shared/settings/startingTexts.ts';
import { useT } from '../../core/language.ts';
import type { FieldBinding } from '../../kit/index.ts';

/** For the field of a text that new businesses start with: it reads in the person's language until it is changed. */
export function useStartingText(field: FieldBinding<string>): FieldBinding<string> {
  const translator = useT();
  return {
    ...field,
    value: sayStartingText(translator, field.value),
    onChange: (text) => field.onChange(storedStartingText(translator, text)),
  };
}

/** For a list that new businesses start with, which a field shows one to a line. */
export function useStartingLists() {
  const translator = useT();
  const said = (item: string) => sayStartingText(translator, item);
  return {
    said,
    typed: (items: readonly string[]) => items.map(said).join('\n'),
    stored: (text: string) =>
      text
        .split('\n')
        .map((line) => storedStartingText(translator, line.trim()))
        .filter(Boolean),
  };
}
