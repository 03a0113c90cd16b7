import type { PosBridge } from '../../bridge/pos.ts';
import type { DevicePush } from './devicePush.ts';
import type { WorkspaceBridge } from './workspace.ts';

declare global {
  interface Window {
    /** The page's only way to the main process. */
    readonly pos: PosBridge;
    readonly devicePush?: DevicePush;
    readonly workspace?: WorkspaceBridge;
  }
}
