import { appKind } from '../../core/hostVersion.ts';

/** Which camera: the one that looks at the person ("user"), or the one that looks away from them. */
export type Facing = 'environment' | 'user';

/** A phone or tablet in a browser, whose file chooser takes photos itself. */
export function isTouchDevice(): boolean {
  return appKind() !== 'desktop' && window.matchMedia('(pointer: coarse)').matches;
}

/** Whether to offer a camera. Where nobody can say, one is offered. */
export async function hasCamera(): Promise<boolean> {
  const { mediaDevices } = navigator;
  if (!mediaDevices?.getUserMedia) return isTouchDevice();
  if (!mediaDevices.enumerateDevices) return true;
  try {
    return (await mediaDevices.enumerateDevices()).some(({ kind }) => kind === 'videoinput');
  } catch {
    return true;
  }
}

export type CameraProblem = 'denied' | 'no_camera' | 'failed';

const PROBLEMS = new Map<string, CameraProblem>([
  ['NotAllowedError', 'denied'],
  ['SecurityError', 'denied'],
  ['PermissionDeniedError', 'denied'],
  ['NotFoundError', 'no_camera'],
  ['OverconstrainedError', 'no_camera'],
  ['DevicesNotFoundError', 'no_camera'],
]);

export function problemOf(failure: unknown): CameraProblem {
  return (failure instanceof Error && PROBLEMS.get(failure.name)) || 'failed';
}

export async function openCamera(facing: Facing): Promise<MediaStream> {
  if (!navigator.mediaDevices?.getUserMedia) throw new DOMException('No camera interface', 'NotFoundError');
  return navigator.mediaDevices.getUserMedia({
    audio: false,
    video: { facingMode: facing, width: { ideal: 1920 }, height: { ideal: 1080 } },
  });
}

export function stopCamera(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
