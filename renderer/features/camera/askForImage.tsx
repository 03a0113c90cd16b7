import { Camera, FolderOpen } from 'lucide-react';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';

import { pickImageFile } from '../../core/images.ts';
import { useT } from '../../core/language.ts';
import { Icon, Modal } from '../../kit/index.ts';
import { CameraView } from './CameraView.tsx';
import { type Facing, hasCamera, isTouchDevice } from './devices.ts';

type Options = { facing?: Facing };

/** A picture from the camera or from a file, as the person likes; nothing when they give up. */
export async function askForImage({ facing = 'environment' }: Options = {}): Promise<File | null> {
  return (await hasCamera()) ? openDialog('choice', facing) : pickImageFile();
}

/** A picture from the camera alone. */
export async function takePhoto({ facing = 'environment' }: Options = {}): Promise<File | null> {
  return isTouchDevice() ? pickImageFile(facing) : openDialog('camera', facing);
}

type Step = 'choice' | 'camera';

/** Stands outside the page that asks, which may itself be a dialog. */
function openDialog(step: Step, facing: Facing): Promise<File | null> {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  return new Promise((resolve) => {
    const answer = (picture: File | null | Promise<File | null>) => {
      resolve(picture);
      // React may not take a tree away while it is drawing it.
      setTimeout(() => {
        root.unmount();
        place.remove();
      });
    };
    root.render(<ImageSourceDialog first={step} facing={facing} onDone={answer} />);
  });
}

type ImageSourceDialogProps = {
  first: Step;
  facing: Facing;
  onDone: (picture: File | null | Promise<File | null>) => void;
};

function ImageSourceDialog({ first, facing, onDone }: ImageSourceDialogProps) {
  const { t } = useT();
  const [step, setStep] = useState(first);
  const atCamera = step === 'camera';
  return (
    <Modal
      open
      onClose={() => onDone(null)}
      size="sm"
      widthPx={atCamera ? 560 : undefined}
      title={t(atCamera ? 'common.image_source.camera_title' : 'common.image_source.title')}
    >
      {atCamera ? (
        <CameraView facing={facing} onDone={onDone} />
      ) : (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form
        <div className="image-sources" role="group" aria-label={t('common.image_source.title')}>
          <button
            type="button"
            onClick={() => (isTouchDevice() ? onDone(pickImageFile(facing)) : setStep('camera'))}
          >
            <Icon icon={Camera} size={28} />
            {t('common.image_source.take_photo')}
          </button>
          <button type="button" onClick={() => onDone(pickImageFile())}>
            <Icon icon={FolderOpen} size={28} />
            {t('common.image_source.choose_file')}
          </button>
        </div>
      )}
    </Modal>
  );
}
