export { useSyncNow } from './useSyncNow.ts';
