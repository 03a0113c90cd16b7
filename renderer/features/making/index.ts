export { useMakingT } from './useMakingT.ts';
