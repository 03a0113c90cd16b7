import { create } from 'zustand';

import { useApp } from './app.ts';
import { forgetUserNames } from './people.tsx';
import { readPreference, removePreference, savePreference } from './preferences.ts';

/**
 * A web host can serve these screens to browsers. A browser first opens one business, its workspace, and only then
 * does a person sign in. The desktop program has no such host, and its status is always "none".
 */

export type Workspace = {
  org_code: string;
  business_name: string;
  /** Set when the business was opened with the owner's account. */
  email?: string | null;
};

type AccountCredentials = { email: string; password: string; code?: string };

/** What a web host provides as `window.workspace`. A refusal rejects with a code and a message. */
export type WorkspaceBridge = {
  current(): Promise<{ gateway: boolean; workspace: Workspace | null }>;
  /** From then on, requests reach this business. */
  open(code: string): Promise<Workspace>;
  signIn(account: AccountCredentials): Promise<Workspace>;
  signOut(): Promise<void>;
};

type WorkspaceState = {
  status: 'checking' | 'none' | 'signed-out' | 'signed-in';
  workspace: Workspace | null;
};

const BUSINESS_CODE_KEY = 'zorvaline.business_code';
const OWNER_ASK_KEY = 'zorvaline.owner_sign_in';

export const useWorkspace = create<WorkspaceState>()(() => ({
  // Without a bridge there is nothing to check, and the desktop's start need not wait for a second render.
  status: globalThis.window?.workspace ? 'checking' : 'none',
  workspace: null,
}));

export async function checkWorkspace(): Promise<void> {
  try {
    const { gateway, workspace } = await bridge().current();
    if (gateway) return enterWorkspace(workspace);
  } catch {
    // A bridge that fails counts as none.
  }
  useWorkspace.setState({ status: 'none', workspace: null });
}

/** Shows this business, or none. Nothing that the window knew of the previous one is kept. */
export function enterWorkspace(workspace: Workspace | null): void {
  forgetUserNames();
  useApp.setState({ ...useApp.getInitialState(), deviceTheme: useApp.getState().deviceTheme }, true);
  useWorkspace.setState({ status: workspace ? 'signed-in' : 'signed-out', workspace });
}

/** Opens a business without showing it yet, so that a person can be signed in first. */
export function openWorkspaceQuietly(code: string): Promise<Workspace> {
  return bridge().open(code);
}

export async function openWorkspace(code: string): Promise<void> {
  enterWorkspace(await openWorkspaceQuietly(code));
}

export async function signInToWorkspace(account: AccountCredentials): Promise<void> {
  enterWorkspace(await bridge().signIn(account));
}

export async function signOutOfWorkspace(): Promise<void> {
  await bridge().signOut();
  enterWorkspace(null);
}

/** Remembers the open business's code for this browser's next visit. */
export function markWorkspaceOpened(): void {
  const code = useWorkspace.getState().workspace?.org_code;
  if (code) savePreference(BUSINESS_CODE_KEY, code);
}

export function rememberedBusinessCode(): string {
  return readPreference(BUSINESS_CODE_KEY) ?? '';
}

export function forgetBusinessCode(): void {
  removePreference(BUSINESS_CODE_KEY);
}

/** Makes this tab's next sign-in screen start on the owner's account. */
export function askForOwner(): void {
  sessionStorage.setItem(OWNER_ASK_KEY, '1');
}

export function takeOwnerAsk(): boolean {
  try {
    const asked = sessionStorage.getItem(OWNER_ASK_KEY) === '1';
    sessionStorage.removeItem(OWNER_ASK_KEY);
    return asked;
  } catch {
    return false;
  }
}

function bridge(): WorkspaceBridge {
  if (!window.workspace) throw new Error('This page is not served by a web host');
  return window.workspace;
}
