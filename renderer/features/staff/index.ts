export { BranchField } from './BranchField.tsx';
export { switchBranch } from './switchBranch.ts';
export { useLeavingHint } from './useLeavingHint.ts';
