export { BranchField } from './BranchField.tsx';
export { useLeavingHint } from './useLeavingHint.ts';
