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
