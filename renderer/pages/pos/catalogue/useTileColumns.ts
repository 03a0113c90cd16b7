/*
 * Measures the product grid's box before the browser paints, then again on each resize, and turns
 * its inner width into a column count and a narrow flag.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { GRID_PADDING, TILE_TARGET, type TileSize, tileColumns, tileIsNarrow } from './tiles.ts';

/** Put `box` on the grid's scrolling box. Resizing draws again only when the columns change. */
export function useTileColumns(size: TileSize = 'medium') {
  const box = useRef<HTMLDivElement>(null);
  const [columns, setColumns] = useState<number>(TILE_TARGET[size]);
  const [narrow, setNarrow] = useState(false);
  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    const measure = () => {
      // The padding is not room for tiles: a box of 800 px leaves 794, which makes five narrow
      // medium columns.
      const inner = element.clientWidth - GRID_PADDING;
      const fitting = tileColumns(inner, size);
      setColumns(fitting);
      setNarrow(tileIsNarrow(inner, fitting));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [size]);
  return { box, columns, narrow };
}
