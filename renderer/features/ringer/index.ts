/** The alarm for what can't wait: food at the pass, a table that calls, a new kitchen ticket. */

export { AttentionRinger } from './AttentionRinger.tsx';
export { alertKindTitle } from './alertKindTitle.ts';
export {
  isRingTone,
  RING_TONES,
  RING_VIBRATION,
  type RingOptions,
  type RingTone,
  ringer,
  vibrate,
} from './ringer.ts';
export { useRinger, useRingerUnlock } from './useRinger.ts';
