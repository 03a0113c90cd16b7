import type { ChannelAnswer } from '../../main/ipc/answers.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { english } from '../../shared/i18n/english.ts';
import { requestImage } from './imageSource.ts';
import { blobBase64, edgeForName, LOGO_QUALITY, optimiseImage } from './images.ts';
import type { PosError } from './refusals.ts';
import { beginImageUpload } from './uploads.ts';

const MAX_STORED_IMAGE_BYTES = 2 * 1024 * 1024;

/**
 * Lets the user choose a picture, shrinks it and stores it. Screens call it as "app.selectImage", which is handled in
 * the page so that desktop, browser and phone all work the same way.
 */
export async function chooseAndStoreImage({
  name = 'image',
}: ChannelInput<'app.selectImage'> = {}): Promise<ChannelAnswer<'app.selectImage'>> {
  const file = await requestImage();
  if (!file) return { path: null, supported: true, cancelled: true };
  const finished = beginImageUpload();
  try {
    const picture = await optimiseImage(file, {
      maxEdge: edgeForName(name),
      quality: /logo/i.test(name) ? LOGO_QUALITY : undefined,
    });
    if (picture.blob.size > MAX_STORED_IMAGE_BYTES) throw tooLarge();
    const request = { name, file_name: picture.name, data: await blobBase64(picture.blob) };
    return (await window.pos.invoke('app.storeImage', request)) as ChannelAnswer<'app.storeImage'>;
  } finally {
    finished();
  }
}

function tooLarge(): PosError {
  const key = 'errors.assets.image_larger_than_2_mb_use';
  return { name: 'PosError', code: 'invalid_image', message: english(key), key };
}
