/*
 * Lets a person choose a file for a field, uploads it and reports the stored file as the field's
 * answer. `choose` does the work in a fixed order: shrink, check type and size, then `store`, and
 * only a stored file reaches `onChange`. A refused or failed file leaves the earlier answer as it
 * was. `busy` covers the whole of this and drives both the button and the line of text below it.
 */
import { Paperclip, Upload, X } from 'lucide-react';
import { type ChangeEvent, useRef, useState } from 'react';
import type { CustomFieldFile } from '../../../shared/customFields/definition.ts';
import { allowedFileTypes, fileLimitKb } from '../../../shared/customFields/files.ts';
import { describeSizeIn } from '../../../shared/i18n/say.ts';
import { call } from '../../core/calls.ts';
import { blobBase64, IMAGE_USES, shrinkPicture } from '../../core/images.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, beginImageUpload, Icon, useToast } from '../../kit/index.ts';
import type { CustomFieldInputProps } from './CustomFieldInput.tsx';
import { isFileAnswer } from './displayCustomValue.ts';

/** A document or picture. It is stored when it is chosen, and becomes the record's with the record's save. */
export function FileInput({ module, def, value, onChange, disabled, preview }: CustomFieldInputProps) {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  const chooser = useRef<HTMLInputElement>(null);
  const [busy, setBusy] = useState(false);
  const types = allowedFileTypes(def.config);
  // Counted in units of 1024 bytes: a limit of 200 lets 204,800 bytes through and refuses 204,801.
  const limit = fileLimitKb(def.config);
  const size = describeSizeIn(translator, limit);

  // `type` is the ending that `choose` has already found among the accepted ones.
  async function store(file: File, type: string): Promise<CustomFieldFile> {
    // The answer is put together from the chosen file alone, in the shape an upload returns, so
    // the row below can show it.
    if (preview) return { file: `cf-${'0'.repeat(24)}.${type}`, name: file.name, size: file.size, type };
    // Replaces the browser's own reading error with a translated one, which `choose` then catches
    // and shows.
    const data = await blobBase64(file).catch(() => {
      throw new Error(t('customers.custom_fields.file_unreadable'));
    });
    return call('customFields.upload', {
      module,
      field_key: def.field_key,
      name: file.name,
      data: `data:;base64,${data}`,
    });
  }

  async function choose(event: ChangeEvent<HTMLInputElement>) {
    // Must be read before the input is cleared, because clearing it empties `files` too. The
    // `File` itself stays usable.
    const chosen = event.target.files?.[0];
    // So that the same file can be chosen again.
    event.target.value = '';
    // Without a chosen file the present answer stays.
    if (!chosen) return;
    setBusy(true);
    // The returned `done` has to be called however this ends, hence the `finally`.
    const done = beginImageUpload();
    try {
      // Shrinking comes before the checks, so the limit applies to the file that would be sent and
      // not to the one picked. `keepFormat` matters because the ending is compared with the
      // accepted types afterwards.
      const file = await shrinkPicture(chosen, { maxEdge: IMAGE_USES.screen.edge, keepFormat: true });
      // "Scan.PDF" gives "pdf". A name without a dot gives the whole name, as -1 + 1 starts the
      // slice at 0, so "README" becomes "readme" and is refused as a type.
      const extension = file.name.slice(file.name.lastIndexOf('.') + 1).toLowerCase();
      const type = types.find((accepted) => accepted === extension);
      if (!type) {
        const hint = { types: types.join(', ').toUpperCase() };
        toast.push({
          title: t('customers.custom_fields.wrong_type'),
          body: t('customers.custom_fields.wrong_type_hint', hint),
          level: 'warning',
        });
      } else if (file.size > limit * 1024) {
        toast.push({
          title: t('customers.custom_fields.too_large'),
          body: t('customers.custom_fields.too_large_hint', { size }),
          level: 'warning',
        });
      } else onChange(await store(file, type));
    } catch (failure) {
      // Failures of shrinking, reading and uploading all arrive here.
      toast.push({
        title: t('customers.custom_fields.upload_failed'),
        body: errorMessage(failure),
        level: 'error',
      });
    } finally {
      done();
      setBusy(false);
    }
  }

  // The size shown is at least 1: a file of 300 bytes would otherwise round to 0. A disabled field
  // keeps the row and the rules but loses the buttons. "jpeg" is left out of the rules' text only;
  // the chooser still accepts it.
  return (
    <div className="answer-file">
      {isFileAnswer(value) && (
        <div className="answer-file-row">
          <Icon icon={Paperclip} />
          <span className="answer-file-name">{value.name}</span>
          <small>{describeSizeIn(translator, Math.max(1, Math.round(value.size / 1024)))}</small>
          {!disabled && (
            <Button
              type="button"
              variant="subtle"
              size="sm"
              icon={X}
              iconOnly
              aria-label={t('customers.custom_fields.remove_file', { name: value.name })}
              onClick={() => onChange(null)}
            />
          )}
        </div>
      )}
      {!disabled && (
        <>
          <input
            ref={chooser}
            type="file"
            hidden
            accept={types.map((type) => `.${type}`).join(',')}
            onChange={choose}
          />
          <Button type="button" icon={Upload} loading={busy} onClick={() => chooser.current?.click()}>
            {t('customers.custom_fields.choose_file')}
          </Button>
        </>
      )}
      <p className="field-hint" aria-live="polite">
        {busy
          ? t('customers.custom_fields.adding_file')
          : t('customers.custom_fields.file_rules', {
              types: types
                .filter((type) => type !== 'jpeg')
                .join(', ')
                .toUpperCase(),
              size,
            })}
      </p>
    </div>
  );
}
