/** Taking a photo with the device's camera. */

export { askForImage, takePhoto } from './askForImage.tsx';
export { TakePhotoButton } from './TakePhotoButton.tsx';
