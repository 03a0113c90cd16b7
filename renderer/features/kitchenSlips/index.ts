export { previewSlips, SlipPreviews } from './SlipPreviews.tsx';
export { usePrintSlips } from './usePrintSlips.ts';
