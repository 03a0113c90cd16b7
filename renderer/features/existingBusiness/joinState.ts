import { useEffect } from 'react';
import { create } from 'zustand';

import type { JoinState } from '../../../main/services/cloudBackups/records.ts';
import { call } from '../../core/calls.ts';

export const NO_JOIN: JoinState = { state: 'none' };

/** Shared by the join screen and its host, because the main process tells of a refusal only once. */
const useStore = create<{ join: JoinState | null }>()(() => ({ join: null }));
let asked = false;

export function setJoinState(join: JoinState): void {
  useStore.setState({ join });
}

/** Where this computer's request to join stands; null until the main process has answered. */
export function useJoinState(): JoinState | null {
  useEffect(() => {
    if (asked) return;
    asked = true;
    call('onboarding.joinStatus').then(setJoinState, () => setJoinState(NO_JOIN));
  }, []);
  return useStore(({ join }) => join);
}

/** Whether a request is under way, so that a host shows `JoinBusiness` and nothing else. */
export function useJoinWaiting(): boolean {
  const state = useJoinState()?.state;
  return state === 'waiting' || state === 'ready';
}
