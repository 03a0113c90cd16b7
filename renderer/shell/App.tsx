import { useState } from 'react';
import { createHashRouter, useRouteError } from 'react-router';
import { RouterProvider } from 'react-router/dom';

import { errorMessage } from '../core/refusals.ts';
import { ErrorState, UnsavedChangesGuard } from '../kit/index.ts';
import { WorkspaceGate } from './Gate.tsx';
import type { Screens } from './screens.tsx';

/** Everything that a window draws; its address says which window it is. */
export function App({ screens }: { screens: Screens }) {
  // Only this kind of router can hold a navigation back while the person decides about unsaved changes.
  const [router] = useState(() =>
    createHashRouter([
      {
        path: '*',
        errorElement: <WindowFailure />,
        element: (
          <>
            <UnsavedChangesGuard />
            <WorkspaceGate screens={screens} />
          </>
        ),
      },
    ]),
  );
  // The router catches what the frame throws; reported again, it reaches the program's log.
  return <RouterProvider router={router} onError={(failure) => reportError(failure)} />;
}

function WindowFailure() {
  return (
    <main className="gate">
      <ErrorState message={errorMessage(useRouteError())} onRetry={() => location.reload()} />
    </main>
  );
}
