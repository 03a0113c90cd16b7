/*
 * Draws a chip for each phrase and passes the lengthened note to the parent, which holds it.
 */
import { useT } from '../../core/language.ts';
import { Chip, ChipRow } from '../../kit/index.ts';

type Props = {
  presets: readonly string[];
  note: string;
  maxLength: number;
  onChange: (note: string) => void;
};

/** Usual phrases; a press adds one to the end of the note. */
export function NotePresets({ presets, note, maxLength, onChange }: Props) {
  const { t } = useT();
  if (presets.length === 0) return null;
  // "No salt" and the phrase "Well done" give "No salt, Well done". What goes past `maxLength` is
  // cut off, so a phrase can end up added in part.
  const add = (phrase: string) => (note.trim() ? `${note.trimEnd()}, ${phrase}` : phrase).slice(0, maxLength);
  return (
    <ChipRow aria-label={t('pos.edit.note.presets')}>
      {presets.map((phrase) => (
        <Chip key={phrase} onClick={() => onChange(add(phrase))}>
          {phrase}
        </Chip>
      ))}
    </ChipRow>
  );
}
