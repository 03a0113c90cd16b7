import { HashRouter } from 'react-router';

import { Gate } from './Gate.tsx';
import type { Screens } from './screens.tsx';

/** Everything that a window draws; its address says which window it is. */
export function App({ screens }: { screens: Screens }) {
  return (
    <HashRouter>
      <Gate screens={screens} />
    </HashRouter>
  );
}
