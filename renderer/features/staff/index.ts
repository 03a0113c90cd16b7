export { useLeavingHint } from './useLeavingHint.ts';
