import { createContext, type ReactNode, useContext } from 'react';
import { createPortal } from 'react-dom';

/** Where the heading of the page around takes up a tab's buttons; null until it is drawn. */
export const ActionsPlace = createContext<Element | null>(null);

/** The buttons of an open tab. They stand in the page's heading, as the page's own do. */
export function PageActions({ children }: { children: ReactNode }) {
  const place = useContext(ActionsPlace);
  return place && createPortal(children, place);
}
