import { Camera, Check } from 'lucide-react';
import { useCallback } from 'react';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { failureNotice } from '../../core/refusals.ts';
import { Button, type ButtonProps, useToast } from '../../kit/index.ts';

/** Lets the person choose a picture and answers its stored path, or null when none was stored. */
export function usePickImage(): (name: string) => Promise<string | null> {
  const { t } = useT();
  const { push } = useToast();
  return useCallback(
    async (name) => {
      try {
        const { path, supported } = await call('app.selectImage', { name });
        if (supported) return path;
        push({
          title: t('fashion.picture.unavailable'),
          body: t('fashion.picture.unavailable_body'),
          level: 'warning',
        });
      } catch (failure) {
        push(failureNotice(t('fashion.picture.failed'), failure));
      }
      return null;
    },
    [push, t],
  );
}

type PictureButtonProps = {
  value: string | null;
  /** Gets null when the person picks again and ends without a picture. */
  onChange: (path: string | null) => void;
  /** The stored picture is named "{prefix}-{recordId}"; without a record the time takes the id's place. */
  prefix: string;
  recordId?: number;
  addLabel: string;
  addedLabel: string;
  size?: ButtonProps['size'];
};

/** A form's button for one picture: a sketch, a signature or a photo. */
export function PictureButton({
  value,
  onChange,
  prefix,
  recordId,
  addLabel,
  addedLabel,
  size = 'sm',
}: PictureButtonProps) {
  const pickImage = usePickImage();
  return (
    <Button
      type="button"
      size={size}
      icon={value ? Check : Camera}
      onClick={async () => onChange(await pickImage(`${prefix}-${recordId ?? Date.now()}`))}
    >
      {value ? addedLabel : addLabel}
    </Button>
  );
}
