export { useSyncNow } from './useSyncNow.ts';
export { tillSyncText } from './tillSyncText.ts';
