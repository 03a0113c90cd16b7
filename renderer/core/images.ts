/** Pictures are shrunk before they leave the page, since they are sent as base64, stored, and synced to every till. */

/** The maximum edge in pixels and size in bytes, for each use. */
export const IMAGE_USES = {
  avatar: { edge: 256, budget: 40_000 },
  logo: { edge: 512, budget: 80_000 },
  photo: { edge: 1200, budget: 250_000 },
  screen: { edge: 2400, budget: 700_000 },
} as const;

const IMAGE_QUALITY = 0.82;
export const LOGO_QUALITY = 0.9;
const QUALITY_STEPS = [0.82, 0.76, 0.7, 0.64];

const IMAGE_ACCEPT = 'image/png,image/jpeg,image/gif,image/webp,image/bmp,.png,.jpg,.jpeg,.gif,.webp,.bmp';

const EXTENSIONS = new Map([
  ['image/webp', 'webp'],
  ['image/png', 'png'],
  ['image/jpeg', 'jpg'],
  ['image/gif', 'gif'],
  ['image/svg+xml', 'svg'],
]);

function extensionFor(type: string): string {
  return EXTENSIONS.get(type) ?? 'img';
}

function budgetFor(edge: number): number {
  return Object.values(IMAGE_USES).find((use) => edge <= use.edge)?.budget ?? IMAGE_USES.screen.budget;
}

/** The maximum edge for the name that a picture is stored under. */
export function edgeForName(name: string): number {
  if (/logo/i.test(name)) return IMAGE_USES.logo.edge;
  return /avatar/i.test(name) ? IMAGE_USES.avatar.edge : IMAGE_USES.photo.edge;
}

export function renamed(name: string, type: string): string {
  return `${name.replace(/\.[^./\\]*$/, '') || 'image'}.${extensionFor(type)}`;
}

type Decoded = { image: CanvasImageSource; width: number; height: number; close(): void };

/** Decodes a picture, applying its EXIF orientation. Throws "unreadable" if the browser can't. */
export async function decode(file: Blob): Promise<Decoded> {
  try {
    const bitmap = await createImageBitmap(file, { imageOrientation: 'from-image' });
    return { image: bitmap, width: bitmap.width, height: bitmap.height, close: () => bitmap.close() };
  } catch {
    return decodeAsElement(file);
  }
}

/** Vector pictures have no bitmap to decode. */
async function decodeAsElement(file: Blob): Promise<Decoded> {
  const address = URL.createObjectURL(file);
  const image = new Image();
  image.src = address;
  try {
    await image.decode();
  } catch {
    URL.revokeObjectURL(address);
    throw new Error('unreadable');
  }
  return {
    image,
    width: image.naturalWidth,
    height: image.naturalHeight,
    close: () => URL.revokeObjectURL(address),
  };
}

export type EncodeOptions = {
  quality?: number;
  /** The source was a JPEG, so JPEG is an acceptable fallback. */
  photograph?: boolean;
  /** Ask for this type before any other. */
  type?: string;
};

export async function encodeCanvas(
  canvas: HTMLCanvasElement,
  { quality = IMAGE_QUALITY, photograph = false, type }: EncodeOptions = {},
): Promise<Blob> {
  const as = (wanted: string) => new Promise<Blob | null>((done) => canvas.toBlob(done, wanted, quality));
  const asked = type ? await as(type) : null;
  if (asked?.type === type && asked) return asked;
  const webp = await as('image/webp');
  if (webp?.type === 'image/webp') return webp;
  const encoded = (photograph && (await as('image/jpeg'))) || webp || (await as('image/png'));
  if (!encoded) throw new Error('The picture could not be written.');
  return encoded;
}

export type OptimiseOptions = {
  name?: string;
  maxEdge?: number;
  /** Scale by the width alone, for pictures that fill a screen. */
  maxWidth?: number;
  budget?: number;
  quality?: number;
  /** Leave a JPEG, PNG or WebP in its own type. */
  keepFormat?: boolean;
};

export type OptimisedImage = {
  blob: Blob;
  name: string;
  optimised: boolean;
  width: number;
  height: number;
  sourceWidth: number;
  sourceHeight: number;
};

/** Scales a picture down and re-encodes it until it fits its budget. Returns the original if that is no smaller. */
export async function optimiseImage(file: Blob, options: OptimiseOptions = {}): Promise<OptimisedImage> {
  const name = options.name ?? (file instanceof File && file.name ? file.name : 'image');
  const unread: OptimisedImage = {
    blob: file,
    name,
    optimised: false,
    width: 0,
    height: 0,
    sourceWidth: 0,
    sourceHeight: 0,
  };
  const decoded = await decode(file).catch(() => null);
  if (!decoded) return unread;
  try {
    const { width, height } = decoded;
    if (!width || !height) return unread;
    const asIs = { ...unread, width, height, sourceWidth: width, sourceHeight: height };
    if (isVectorOrAnimated(file, name)) return asIs;
    const canvas = draw(decoded, scaleFor(width, height, options));
    const blob = canvas && (await encodeWithin(canvas, file, options).catch(() => null));
    if (!blob || blob.size >= file.size) return asIs;
    return {
      ...asIs,
      blob,
      name: renamed(name, blob.type),
      optimised: true,
      width: canvas.width,
      height: canvas.height,
    };
  } finally {
    decoded.close();
  }
}

/** Drawing these on a canvas would rasterise them or drop the animation. */
function isVectorOrAnimated(file: Blob, name: string): boolean {
  return /^image\/(svg\+xml|gif)$/.test(file.type) || /\.(svg|gif)$/i.test(name);
}

function scaleFor(
  width: number,
  height: number,
  { maxWidth, maxEdge = IMAGE_USES.photo.edge }: OptimiseOptions,
): number {
  return Math.min(1, maxWidth ? maxWidth / width : maxEdge / Math.max(width, height));
}

function draw({ image, width, height }: Decoded, scale: number): HTMLCanvasElement | null {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  const context = canvas.getContext('2d');
  if (!context) return null;
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas;
}

async function encodeWithin(canvas: HTMLCanvasElement, file: Blob, options: OptimiseOptions): Promise<Blob> {
  const edge = options.maxWidth ? IMAGE_USES.screen.edge : (options.maxEdge ?? IMAGE_USES.photo.edge);
  const budget = options.budget ?? budgetFor(edge);
  const first = options.quality ?? IMAGE_QUALITY;
  const type = options.keepFormat && /^image\/(jpeg|png|webp)$/.test(file.type) ? file.type : undefined;
  const encode = (quality: number) =>
    encodeCanvas(canvas, { quality, type, photograph: file.type === 'image/jpeg' });
  let blob = await encode(first);
  for (const quality of QUALITY_STEPS.filter((step) => step < first)) {
    // PNG has no quality setting.
    if (blob.size <= budget || blob.type === 'image/png') break;
    blob = await encode(quality);
  }
  return blob;
}

/** A smaller file of the same picture; documents and pictures that can't be improved come back as they are. */
export async function shrinkPicture(
  file: File,
  options: Pick<OptimiseOptions, 'maxEdge' | 'keepFormat'> = {},
): Promise<File> {
  if (!/^image\/(jpeg|png|webp|bmp)$/.test(file.type)) return file;
  const { blob, optimised } = await optimiseImage(file, options);
  if (!optimised) return file;
  const name = blob.type === file.type ? file.name : renamed(file.name, blob.type);
  return new File([blob], name, { type: blob.type, lastModified: file.lastModified });
}

export function blobBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''));
    reader.onerror = () => reject(reader.error ?? new Error('The file could not be read.'));
    reader.readAsDataURL(blob);
  });
}

/** Opens the file chooser; null if the user cancels. With `camera`, a phone opens that camera instead. */
export function pickImageFile(camera?: 'environment' | 'user'): Promise<File | null> {
  return new Promise((resolve) => {
    const chooser = document.createElement('input');
    chooser.type = 'file';
    chooser.accept = camera ? 'image/*' : IMAGE_ACCEPT;
    if (camera) chooser.setAttribute('capture', camera);
    chooser.hidden = true;
    const answer = (file: File | null) => {
      chooser.remove();
      resolve(file);
    };
    chooser.addEventListener('change', () => answer(chooser.files?.[0] ?? null));
    chooser.addEventListener('cancel', () => answer(null));
    document.body.append(chooser);
    chooser.click();
  });
}
