/** The frame around the screens that are shown before anybody signs in. The settings draw it as a preview. */

export { AuthFrame, AuthScreen } from './AuthFrame.tsx';
export { OnForm, useAuthFrame } from './frameContext.tsx';
export { ThemeToggle } from './ThemeToggle.tsx';
