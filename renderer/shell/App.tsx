import { HashRouter } from 'react-router';

import { Gate } from './Gate.tsx';

/** Everything that a window draws; its address says which window it is. */
export function App() {
  return (
    <HashRouter>
      <Gate />
    </HashRouter>
  );
}
