export { BranchField } from './BranchField.tsx';
export { switchBranch, useComputerBranch } from './switchBranch.ts';
export { useLeavingHint } from './useLeavingHint.ts';
export { useSharedPinWarning } from './useSharedPinWarning.ts';
