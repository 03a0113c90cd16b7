/*
 * Lets the user choose, photograph, replace or remove a picture or video, and hands stored files
 * back to the form. Chosen files and camera photos both go through `take`, which uploads them and
 * then calls `onStored` with the results. The component keeps no file of its own: the thumbnail
 * and the button's wording follow the `path` passed in, so they change once the parent has taken
 * the new path.
 */
import { Upload } from 'lucide-react';
import { useRef } from 'react';

import { useT } from '../../../core/language.ts';
import { TakePhotoButton } from '../../../features/camera/index.ts';
import { Button, Field, logoSrc, Row } from '../../../kit/index.ts';
import { type MediaKind, type StoredFile, useMediaUpload } from './useMediaUpload.ts';

/**
 * Narrows what the file chooser offers. Browsers treat `accept` as a suggestion, so it doesn't
 * guarantee the type of the file that arrives.
 */
const ACCEPT = { image: 'image/png,image/jpeg,image/webp,image/gif', video: 'video/mp4,video/webm' };

type FilePickProps = {
  label: string;
  hint: string;
  kind: MediaKind;
  /** The file in use. */
  path?: string | null;
  /** How many files may be chosen at once. */
  room?: number;
  /**
   * Replaces the usual wording, which is "replace" with a `path` and "choose" without one.
   */
  chooseLabel?: string;
  /**
   * The tuple type promises at least one file, so callers can destructure the first without a
   * check.
   */
  onStored: (files: [StoredFile, ...StoredFile[]]) => void;
  onRemove?: () => void;
};

/** Files are stored as soon as they are chosen; the design uses them once it is saved. */
export function FilePick({
  label,
  hint,
  kind,
  path,
  room = 1,
  chooseLabel,
  onStored,
  onRemove,
}: FilePickProps) {
  const { t } = useT();
  // The native input stays hidden; the button opens it through this ref.
  const chooser = useRef<HTMLInputElement>(null);
  const { busy, upload } = useMediaUpload(kind);
  // The form may be edited while the files are on their way.
  const latest = useRef(onStored);
  // Reassigned on every render, so an upload that ends later calls the newest handler. With the
  // handler from when it began, a parent that builds on its current values would write back old
  // ones and lose edits made meanwhile.
  latest.current = onStored;

  // Cuts the choice to `room` before uploading: with room for 2, the third of three files is never
  // sent. When nothing comes back, `first` is undefined and `onStored` isn't called, so the form
  // keeps what it had.
  async function take(files: readonly File[]) {
    const [first, ...others] = await upload(files.slice(0, room));
    if (first) latest.current([first, ...others]);
  }

  return (
    <Field group label={label} hint={hint}>
      <Row>
        {path && kind === 'image' && <img className="media-thumb" src={logoSrc(path)} alt="" />}
        {path && kind === 'video' && (
          <video className="media-thumb" src={logoSrc(path)} muted preload="metadata" />
        )}
        <input
          ref={chooser}
          hidden
          type="file"
          accept={ACCEPT[kind]}
          multiple={room > 1}
          onChange={({ target }) => {
            // Copies the selection into an array first, because the next line clears it.
            void take([...(target.files ?? [])]);
            // Without this, choosing the same file again would leave the value unchanged and fire
            // no change event, so a retry after a failed upload would do nothing.
            target.value = '';
          }}
        />
        <Button
          type="button"
          icon={Upload}
          loading={busy}
          disabled={room < 1}
          onClick={() => chooser.current?.click()}
        >
          {chooseLabel ?? t(path ? 'settings.sign_in.replace' : 'settings.sign_in.choose')}
        </Button>
        {kind === 'image' && (
          <TakePhotoButton disabled={busy || room < 1} onPhoto={(photo) => take([photo])} />
        )}
        {path && onRemove && (
          <Button type="button" variant="subtle" onClick={onRemove}>
            {t('common.actions.remove')}
          </Button>
        )}
      </Row>
    </Field>
  );
}
