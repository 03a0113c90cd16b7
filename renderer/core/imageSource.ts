import { pickImageFile } from './images.ts';

type ImageSource = () => Promise<File | null>;

let askForImage: ImageSource = pickImageFile;

/** Where pictures come from: the file chooser alone, until a window offers its camera too. */
export function setImageSource(source: ImageSource): void {
  askForImage = source;
}

export const requestImage: ImageSource = () => askForImage();
