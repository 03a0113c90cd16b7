/*
 * Edits the note of one cart line, typed by hand or put together from presets. Both ways write to
 * the same text, which reaches the caller only on saving or clearing.
 */
import { useState } from 'react';
import { useT } from '../../../core/language.ts';
import { NotePresets } from '../../../features/modifiers/index.ts';
import { Button, Drawer, Input } from '../../../kit/index.ts';
import { onEnter } from './parts.tsx';

/**
 * Given to the presets as well as the input, because an input's maxLength limits typing and not
 * text set by code.
 */
const NOTE_LENGTH = 300;

export type NoteSheetProps = {
  lineName: string;
  initial?: string | null;
  presets?: readonly string[];
  /** An empty text clears the note. */
  onSave: (note: string) => void;
  onClose: () => void;
};

export function NoteSheet({ lineName, initial, presets = [], onSave, onClose }: NoteSheetProps) {
  const { t } = useT();
  // The initial note is read once, when the sheet mounts; a later change of it doesn't replace the
  // text.
  const [note, setNote] = useState(initial ?? '');
  // After trimming, a note of spaces alone is saved as an empty text.
  const save = () => onSave(note.trim());

  return (
    <Drawer
      touch
      size="sm"
      title={t('pos.edit.note.title')}
      description={lineName}
      onClose={onClose}
      footer={
        <>
          <Button type="button" onClick={() => onSave('')}>
            {t('pos.edit.note.clear')}
          </Button>
          <Button type="button" variant="primary" className="sheet-main-action" onClick={save}>
            {t('pos.edit.note.save')}
          </Button>
        </>
      }
    >
      <div className="sheet-stack">
        <NotePresets presets={presets} note={note} maxLength={NOTE_LENGTH} onChange={setNote} />
        <Input
          autoFocus
          data-scan-input="false"
          aria-label={t('pos.edit.note.title')}
          placeholder={t('pos.edit.note.placeholder')}
          maxLength={NOTE_LENGTH}
          value={note}
          onChange={(event) => setNote(event.target.value)}
          onKeyDown={onEnter(save)}
        />
      </div>
    </Drawer>
  );
}
