export { SlipPreview } from './SlipPreview.tsx';
export { useSlipPrinting } from './useSlipPrinting.tsx';
