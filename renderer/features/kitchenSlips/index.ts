export { printSlip } from './printSlip.ts';
export { SlipPreview } from './SlipPreview.tsx';
