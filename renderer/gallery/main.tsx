/*
 * Starts the gallery page. The sample shop is opened before the first render, so controls that
 * send requests as they mount already find a bridge. The catch-all route shows the gallery
 * whatever the hash says.
 */
import '../theme/theme.css';
import { createRoot } from 'react-dom/client';
import { createHashRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import {
  ConfirmProvider,
  installPageBehaviours,
  SearchScanner,
  ToastProvider,
  UnsavedChangesGuard,
} from '../kit/index.ts';
import { Gallery } from './Gallery.tsx';
import { openSampleShop } from './sampleShop.ts';

installPageBehaviours();
openSampleShop();

const router = createHashRouter([
  {
    path: '*',
    element: (
      <>
        <UnsavedChangesGuard />
        <Gallery />
      </>
    ),
  },
]);

createRoot(document.getElementById('root')!).render(
  <ToastProvider>
    <SearchScanner />
    <ConfirmProvider>
      <RouterProvider router={router} />
    </ConfirmProvider>
  </ToastProvider>,
);
