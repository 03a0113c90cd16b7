export { previewSlips, previewWaitingSlips, SlipPreviews } from './SlipPreviews.tsx';
export { usePrintSlips } from './usePrintSlips.ts';
