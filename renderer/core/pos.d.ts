import type { PosBridge } from '../../bridge/pos.ts';
import type { DevicePush } from './devicePush.ts';

declare global {
  interface Window {
    /** The page's only way to the main process. */
    readonly pos: PosBridge;
    readonly devicePush?: DevicePush;
  }
}
