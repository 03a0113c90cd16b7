import { pickImageFile } from './images.ts';

type ImageSource = () => Promise<File | null>;

let askForImage: ImageSource = pickImageFile;

/** Replaces the file chooser as the source of pictures, so that a window can also offer its camera. */
export function setImageSource(source: ImageSource): void {
  askForImage = source;
}

export const requestImage: ImageSource = () => askForImage();
