/*
 * Offers a button once the device is found to have a camera, and hands the photo to `onPhoto`. It
 * draws nothing while the question is open, and a photo that was given up calls nothing.
 */
import { Camera } from 'lucide-react';
import { useEffect, useState } from 'react';

import { useT } from '../../core/language.ts';
import { Button, type ButtonProps } from '../../kit/index.ts';
import { type Facing, hasCamera } from './devices.ts';

type TakePhotoButtonProps = Pick<ButtonProps, 'disabled' | 'size'> & {
  facing?: Facing;
  label?: string;
  onPhoto: (photo: File) => void;
};

/** Shows only where there is a camera. */
export function TakePhotoButton({ facing, label, onPhoto, ...button }: TakePhotoButtonProps) {
  const { t } = useT();
  const [offered, setOffered] = useState(false);
  useEffect(() => void hasCamera().then(setOffered), []);
  if (!offered) return null;

  async function press() {
    // Loaded at the first press, so a screen with this button does not load the camera dialog
    // beforehand.
    const { takePhoto } = await import('./askForImage.tsx');
    const photo = await takePhoto({ facing });
    if (photo) onPhoto(photo);
  }

  return (
    <Button type="button" {...button} icon={Camera} onClick={press}>
      {label ?? t('common.image_source.take_photo')}
    </Button>
  );
}
