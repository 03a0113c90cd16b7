/*
 * Collects a file and its details and sends both in one call. The file lives in its own state
 * beside the form's values, because it comes from a button and not from a form field. Choosing one
 * can fill in the title, and saving shrinks a picture, checks the size and encodes the content as
 * base64.
 */
import { useState } from 'react';
import { DOCUMENT_KINDS, MAX_DOCUMENT_BYTES } from '../../../../shared/hr/people.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { blobBase64, IMAGE_USES, shrinkPicture } from '../../../core/images.ts';
import { useT } from '../../../core/language.ts';
import {
  DateField,
  FormDialog,
  FormGrid,
  SelectField,
  TextField,
  ToggleField,
  useForm,
} from '../../../kit/index.ts';
import { FileButton } from '../FileButton.tsx';
import { PersonSelect, usePeople } from '../PersonSelect.tsx';

/** Adds a document for this person or, without one, for anybody or the whole business. */
export function UploadDialog({ userId, onClose }: { userId: number | null; onClose: () => void }) {
  const { t } = useT();
  const sensitive = useApp((app) => app.can('hr.sensitive'));
  // The list of people is needed only where a person can be picked. With a userId given, the
  // drop-down is not drawn and the query stays disabled.
  const people = usePeople(userId === null).data;
  const [file, setFile] = useState<File | null>(null);
  const form = useForm({
    initial: {
      user_id: userId,
      kind: userId ? 'contract' : 'policy',
      title: '',
      expires_on: '',
      confidential: false,
    },
    async save(values) {
      // The save button is already disabled without a file. This check also tells TypeScript that
      // file is not null below.
      if (!file) return false;
      // The size is measured after shrinking, so a large photo can still pass if its reduced copy
      // fits. The limit applies to the bytes before encoding, as base64 makes them about a third
      // longer.
      const sent = await shrinkPicture(file, { maxEdge: IMAGE_USES.screen.edge });
      if (sent.size > MAX_DOCUMENT_BYTES) throw new Error(t('hr.documents.too_big'));
      // The name is cut from the front, so that a name of 230 characters loses its first 30 and
      // keeps its extension.
      return call('hr.addDocument', {
        ...values,
        file_name: sent.name.slice(-200),
        data: await blobBase64(sent),
      });
    },
    onClose,
  });

  function choose(chosen: File) {
    setFile(chosen);
    // A title that was already typed is kept, also when another file is chosen. Only the last
    // extension is dropped: report.v2.pdf becomes report.v2.
    if (!form.values.title.trim()) form.set({ title: chosen.name.replace(/\.[^.]*$/, '') });
  }

  return (
    <FormDialog
      form={form}
      title={t('hr.documents.upload')}
      saveLabel={t('hr.documents.upload')}
      canSave={file !== null && form.values.title.trim() !== ''}
    >
      <FileButton
        label={file?.name ?? t('hr.documents.choose_file')}
        accept=".pdf,.png,.jpg,.jpeg,.webp,.docx"
        onChoose={choose}
      />
      {userId === null && (
        <PersonSelect
          {...form.field('user_id')}
          label={t('hr.field.name')}
          hint={t('hr.documents.person_hint')}
          people={people}
          allowNone
        />
      )}
      <TextField {...form.field('title')} label={t('hr.documents.title')} maxLength={200} required />
      <FormGrid>
        <SelectField
          {...form.field('kind')}
          label={t('hr.documents.kind')}
          options={DOCUMENT_KINDS.map((value) => ({ value, label: t(`hr.document_kind.${value}`) }))}
        />
        <DateField
          {...form.field('expires_on')}
          label={t('hr.documents.expires')}
          hint={t('hr.documents.expires_hint')}
        />
      </FormGrid>
      {sensitive && (
        <ToggleField
          {...form.field('confidential')}
          label={t('hr.documents.confidential')}
          hint={t('hr.documents.confidential_hint')}
        />
      )}
    </FormDialog>
  );
}
