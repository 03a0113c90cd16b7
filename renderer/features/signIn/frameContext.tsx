import { createContext, type ReactNode, useContext } from 'react';

/** What the frame leaves to the form inside it. */
export type FrameContext = {
  logoOnForm: boolean;
  /** The product's logo stands beside the form already. */
  vendorOnMedia: boolean;
};

export const AuthFrameContext = createContext<FrameContext>({ logoOnForm: true, vendorOnMedia: false });

export function useAuthFrame(): FrameContext {
  return useContext(AuthFrameContext);
}

export function OnForm({ children }: { children: ReactNode }) {
  return useAuthFrame().logoOnForm ? children : null;
}
