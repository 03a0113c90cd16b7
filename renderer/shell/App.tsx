import { useState } from 'react';
import { createHashRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';

import { UnsavedChangesGuard } from '../kit/index.ts';
import { Gate } from './Gate.tsx';
import type { Screens } from './screens.tsx';

/** Everything that a window draws; its address says which window it is. */
export function App({ screens }: { screens: Screens }) {
  // Only this kind of router can hold a navigation back while the person decides about unsaved changes.
  const [router] = useState(() =>
    createHashRouter([
      {
        path: '*',
        element: (
          <>
            <UnsavedChangesGuard />
            <Gate screens={screens} />
          </>
        ),
      },
    ]),
  );
  return <RouterProvider router={router} />;
}
