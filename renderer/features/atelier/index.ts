/** What the screens of a fashion house share: the words for its codes, its tags, and its pictures and printouts. */

export { CancelDialog } from './CancelDialog.tsx';
export { PictureButton, usePickImage } from './pictures.tsx';
export { RiskTag, StageTrack } from './progress.tsx';
export { usePrintDocument } from './usePrintDocument.tsx';
export { useStages } from './useStages.ts';
export * from './words.ts';
