/** The arithmetic of the picture viewer. Points are measured from the stage's centre. */
export type Point = { x: number; y: number };
export type View = { zoom: number; offset: Point };

export const FITTED: View = { zoom: 1, offset: { x: 0, y: 0 } };
export const MOST_ZOOM = 4;
export const ZOOM_STEP = 2;

/** The same view at another zoom: what stands under the point stays under it. */
export function zoomTo({ zoom, offset }: View, wanted: number, around: Point = FITTED.offset): View {
  const next = Math.min(MOST_ZOOM, Math.max(1, wanted));
  if (next === 1) return FITTED;
  const grown = next / zoom;
  return {
    zoom: next,
    offset: {
      x: around.x - (around.x - offset.x) * grown,
      y: around.y - (around.y - offset.y) * grown,
    },
  };
}
