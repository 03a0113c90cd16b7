/*
 * Shows a product's stored picture in a small rounded square, with an icon in its place when there
 * is no usable address or loading has failed.
 */
import { Image as Picture } from 'lucide-react';
import { useState } from 'react';
import { Icon } from '../buttons/Icon.tsx';
import { ZoomableImage } from './ImageViewer.tsx';
import { logoSrc } from './storedImage.ts';
import './pictures.css';

export type ProductThumbProps = { path?: string | null; size?: number; alt?: string; zoomable?: boolean };

/** The small square picture of a product, or its placeholder. */
export function ProductThumb({ path, size = 38, alt = '', zoomable = false }: ProductThumbProps) {
  // Holds the path that failed, not a flag, so a new `path` is tried afresh without a reset.
  const [failed, setFailed] = useState<string>();
  const source = path === failed ? undefined : logoSrc(path);
  // The corner is a quarter of the size, but at least 6: 38 gives 10, 20 gives 6.
  const box = { width: size, height: size, borderRadius: Math.max(6, Math.round(size / 4)) };
  const thumb = (
    <span className="thumb" style={box}>
      {source ? (
        <img src={source} alt={alt} loading="lazy" onError={() => setFailed(path ?? undefined)} />
      ) : (
        <Icon icon={Picture} size={Math.round(size / 2.4)} />
      )}
    </span>
  );
  // A placeholder has nothing to enlarge, so it stays plain even when `zoomable`.
  if (!zoomable || !source) return thumb;
  return (
    <ZoomableImage src={source} alt={alt} style={{ borderRadius: box.borderRadius }}>
      {thumb}
    </ZoomableImage>
  );
}
