export { tillSyncText } from './tillSyncText.ts';
export { useSyncNow } from './useSyncNow.ts';
