/*
 * Runs a camera preview and turns one of its frames into a JPEG file. An effect opens the stream
 * and hangs it on the video; once the metadata has loaded a frame can be taken, and the photo
 * stands in place of the hidden video until it is used or dropped. The stream runs on meanwhile,
 * so a retake needs no new start. `onDone` gets the file, or null on cancel.
 */
import { Camera } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';

import { useT } from '../../core/language.ts';
import { Button, classes, Notice } from '../../kit/index.ts';
import { type CameraProblem, type Facing, openCamera, problemOf, stopCamera } from './devices.ts';
import './camera.css';

type Photo = { blob: Blob; address: string };

type CameraViewProps = { facing: Facing; onDone: (photo: File | null) => void };

/** The running camera, and the picture that was taken until the person is content with it. */
export function CameraView({ facing, onDone }: CameraViewProps) {
  const { t } = useT();
  const preview = useRef<HTMLVideoElement>(null);
  const [ready, setReady] = useState(false);
  const [problem, setProblem] = useState<CameraProblem | null>(null);
  const [attempt, setAttempt] = useState(0);
  const [photo, setPhoto] = useState<Photo | null>(null);

  // Runs again for another facing or a raised attempt, after the cleanup has stopped the stream of
  // the run before.
  useEffect(() => {
    let gone = false;
    let running: MediaStream | undefined;
    openCamera(facing).then(
      (stream) => {
        // This stream came after the cleanup had run, which could not stop it. Without this the
        // camera would stay on.
        if (gone) return stopCamera(stream);
        running = stream;
        if (!preview.current) return;
        preview.current.srcObject = stream;
        // Playing rejects when it is refused or interrupted; the empty handler keeps that from
        // becoming an unhandled rejection.
        preview.current.play().catch(() => {});
      },
      (failure) => {
        if (!gone) setProblem(problemOf(failure));
      },
    );
    return () => {
      gone = true;
      if (running) stopCamera(running);
    };
  }, [facing, attempt]);

  // Frees the photo's address when another photo or none takes its place, and when the view goes
  // away.
  useEffect(() => () => void (photo && URL.revokeObjectURL(photo.address)), [photo]);

  async function take() {
    if (!preview.current) return;
    const blob = await frameOf(preview.current, facing === 'user');
    if (blob) setPhoto({ blob, address: URL.createObjectURL(blob) });
  }

  function tryAgain() {
    // Clearing the problem brings the video element back in the same drawing that raises the
    // attempt, so the opening effect finds `preview` filled.
    setProblem(null);
    setReady(false);
    setAttempt(attempt + 1);
  }

  const mirrored = facing === 'user';
  return (
    <div className="camera">
      {problem ? (
        <Notice tone="bad">{t(`common.image_source.${problem}`)}</Notice>
      ) : (
        <div className="camera-box">
          <video
            ref={preview}
            muted
            playsInline
            hidden={photo !== null}
            className={classes(mirrored && 'mirror')}
            aria-label={t('common.image_source.preview')}
            onLoadedMetadata={() => setReady(true)}
          />
          {photo && <img src={photo.address} alt={t('common.image_source.captured')} />}
          {!ready && <span role="status">{t('common.image_source.starting')}</span>}
        </div>
      )}
      <div className="camera-actions">
        <Button onClick={() => onDone(null)}>{t('common.actions.cancel')}</Button>
        {problem && problem !== 'no_camera' && (
          <Button variant="primary" onClick={tryAgain}>
            {t('common.actions.try_again')}
          </Button>
        )}
        {photo && (
          <>
            <Button onClick={() => setPhoto(null)}>{t('common.image_source.retake')}</Button>
            <Button variant="primary" autoFocus onClick={() => onDone(fileOf(photo.blob))}>
              {t('common.image_source.use_photo')}
            </Button>
          </>
        )}
        {!problem && !photo && (
          <Button variant="primary" icon={Camera} disabled={!ready} onClick={take}>
            {t('common.image_source.capture')}
          </Button>
        )}
      </div>
    </div>
  );
}

function fileOf(blob: Blob): File {
  return new File([blob], `photo-${Date.now()}.jpg`, { type: 'image/jpeg' });
}

/** The picture that the camera shows now, at its own size; nothing while it has none. */
async function frameOf(video: HTMLVideoElement, mirrored: boolean): Promise<Blob | null> {
  const canvas = document.createElement('canvas');
  canvas.width = video.videoWidth;
  canvas.height = video.videoHeight;
  const brush = canvas.getContext('2d');
  // `videoWidth` is 0 until the video has its metadata, and an empty canvas gives no picture.
  if (!brush || canvas.width === 0) return null;
  if (mirrored) {
    // Flips the frame from left to right: on a canvas 1920 wide, x = 100 lands at 1820. Both calls
    // must come before the drawing, since they change only what is drawn after them.
    brush.translate(canvas.width, 0);
    brush.scale(-1, 1);
  }
  brush.drawImage(video, 0, 0);
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.95));
}
