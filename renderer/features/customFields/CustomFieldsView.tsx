/*
 * Reads a record's fields and answers in one call and lists them as label and value. The effect in
 * `CustomFieldsView` fetches them whenever the module, record or refresh key changes, and the
 * drawing then picks a form for each answer: a file row, a dash or formatted text. File rows are
 * drawn by `StoredFile`, which can also save a copy through a call of its own.
 */
import { Download } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { ChannelAnswer } from '../../../main/ipc/answers.ts';
import type { FormField } from '../../../main/services/customFields/records.ts';
import { isEmptyValue } from '../../../shared/customFields/answers.ts';
import type { CustomFieldFile } from '../../../shared/customFields/definition.ts';
import { CUSTOM_IMAGE_TYPES } from '../../../shared/customFields/files.ts';
import type { CustomFieldModuleKey } from '../../../shared/customFields/modules.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, logoSrc, useSavedFile, useToast } from '../../kit/index.ts';
import { displayCustomValue, isFileAnswer } from './displayCustomValue.ts';
import './customFields.css';

export type CustomFieldsViewProps = {
  module: CustomFieldModuleKey;
  /**
   * Null or undefined while there is no saved record; nothing is then requested or drawn.
   */
  recordKey: string | null | undefined;
  /** The answers are read again when it changes. */
  refreshKey?: string | number | null;
};

/** A saved record's answers, to be read. Nothing shows where there are no fields that the person may see. */
export function CustomFieldsView({ module, recordKey, refreshKey }: CustomFieldsViewProps) {
  const { t } = useT();
  // Null until the first reading is done, and again after one that failed.
  const [record, setRecord] = useState<ChannelAnswer<'customFields.values'> | null>(null);

  // During a new reading the answers already there stay on screen, so a refresh after a save does
  // not make the list vanish and come back.
  useEffect(() => {
    let wanted = true;
    // A reply that arrives after the cleanup is dropped; otherwise a slow reply for an earlier
    // record could replace the answers of the present one.
    const show = (answer: typeof record) => wanted && setRecord(answer);
    if (recordKey) {
      // A failed reading hides the section without a message.
      call('customFields.values', { module, record_key: recordKey }).then(show, () => show(null));
    } else show(null);
    return () => {
      wanted = false;
    };
  }, [module, recordKey, refreshKey]);

  if (!recordKey || !record || record.fields.length === 0) return null;
  // A map holds only what was put into it, so a field key such as "constructor" cannot find
  // something that plain objects inherit.
  const answers = new Map(Object.entries(record.values));
  return (
    <section className="answers-view">
      <h3>{t('customers.custom_fields.more_details')}</h3>
      <dl>
        {record.fields.map((field) => {
          const answer = answers.get(field.field_key);
          // The order of the cases matters: a file answer is an object and needs its own row
          // before the rest is turned into text. A file field without a file goes on to the later
          // cases. `bdi` keeps an answer in a right-to-left script from reordering the text around
          // it.
          return (
            <div key={field.uuid}>
              <dt>{field.label}</dt>
              <dd>
                {field.field_type === 'file' && isFileAnswer(answer) ? (
                  <StoredFile module={module} recordKey={recordKey} field={field} file={answer} />
                ) : isEmptyValue(answer) ? (
                  <span className="muted">—</span>
                ) : (
                  <bdi>{displayCustomValue(field, answer)}</bdi>
                )}
              </dd>
            </div>
          );
        })}
      </dl>
    </section>
  );
}

type StoredFileProps = {
  module: CustomFieldModuleKey;
  recordKey: string;
  field: FormField;
  file: CustomFieldFile;
};

/**
 * One file answer: its picture if it has one, its name, and a button that saves a copy.
 */
function StoredFile({ module, recordKey, field, file }: StoredFileProps) {
  const { t } = useT();
  const toast = useToast();
  const reportSaved = useSavedFile();
  // Set when the picture cannot be loaded. The image is then taken away, while name and button
  // stay.
  const [unseen, setUnseen] = useState(false);
  // Judged by the stored type, not by the ending of the name.
  const picture = CUSTOM_IMAGE_TYPES.some((type) => type === file.type);

  async function saveCopy() {
    try {
      // The request names the record and the field instead of the file, so it asks for whatever
      // that field holds.
      const wanted = { module, record_key: recordKey, field_key: field.field_key };
      reportSaved(await call('customFields.download', wanted), {
        title: t('customers.custom_fields.file_saved'),
      });
    } catch (failure) {
      // Catches a refused download here, since the button's handler has nobody to pass a rejection
      // on to.
      toast.push({
        title: t('customers.custom_fields.save_file_failed'),
        body: errorMessage(failure),
        level: 'error',
      });
    }
  }

  return (
    <span className="answer-file-row">
      {picture && !unseen && <img src={logoSrc(file.file)} alt="" onError={() => setUnseen(true)} />}
      <span className="answer-file-name">{file.name}</span>
      <Button
        type="button"
        variant="subtle"
        size="sm"
        icon={Download}
        iconOnly
        aria-label={t('customers.custom_fields.save_copy', { name: file.name })}
        onClick={saveCopy}
      />
    </span>
  );
}
